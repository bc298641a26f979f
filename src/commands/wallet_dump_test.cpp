/*
 * Checks that labels and times survive the way into a dump and back, and that text which was never
 * written by the encoder is handled without loss or error.
 */
#include "commands/wallet_dump.h"

#include <gtest/gtest.h>

TEST(WalletDump, KeepsAnyLabelInOneWord)
{
    EXPECT_EQ(EncodeDumpText("a b%c"), "a%20b%25c");
    EXPECT_EQ(EncodeDumpText("\xc3\xa9~\x7f"), "%c3%a9~\x7f");
    std::string all;
    for (int i = 0; i < 256; ++i)
        all += static_cast<char>(i);
    // Covers all 256 bytes, the zero byte among them, which a C string would end at.
    EXPECT_EQ(DecodeDumpText(EncodeDumpText(all)), all);
    EXPECT_EQ(DecodeDumpText("%C3%"), "\xc3%");
    EXPECT_EQ(DecodeDumpText("100%25"), "100%");
    EXPECT_EQ(DecodeDumpText("5%2"), "5%2");
}

TEST(WalletDump, ReadsTheTimesThatItWrites)
{
    // 951782400 is 29 February 2000, and -86400 is the day before 1970.
    for (const int64_t nTime : {int64_t{1}, int64_t{951'782'400}, int64_t{1'700'000'000}, int64_t{-86'400}})
        EXPECT_EQ(ParseDumpTime(FormatDumpTime(nTime)), nTime);
    for (const char* text : {"", "yesterday", "2024-02-30T00:00:00Z", "2024-01-01T24:00:00Z", "2024-01-01 00:00:00"})
        EXPECT_EQ(ParseDumpTime(text), 0) << text;
}
