#include "foundation/text.h"

#include <gtest/gtest.h>

TEST(Text, DropsWhatMayNotBeShown)
{
    EXPECT_EQ(SanitizeText("a<b>\nc\t\xc3\xa4%\"'&\\`$"), "abc");
    EXPECT_EQ(SanitizeText(std::string("x\0y", 3)), "xy");
    const std::string safe = "azAZ09 .,;_-/:?@()";
    EXPECT_EQ(SanitizeText(safe), safe);
}

TEST(Text, ReadsStrictNumbersOnlyWhole)
{
    const struct
    {
        std::string text;
        bool valid;
        int32_t n;
    } cases[] = {
        {"1234", true, 1234},
        {"+7", true, 7},
        {"-2147483648", true, INT32_MIN},
        {"2147483648", false, INT32_MAX},
        {"-99999999999999999999", false, INT32_MIN},
        {"7a", false, 7},
        {"0x10", false, 0},
        {"+", false, 0},
        {"+-5", false, 0},
    };
    for (const auto& [text, fValid, nExpected] : cases) {
        int32_t n = 42;
        EXPECT_EQ(ParseInt32Strict(text, &n), fValid) << text;
        EXPECT_EQ(n, nExpected) << text;
    }
    for (const std::string& text : {std::string(), std::string(" 7"), std::string("7 "), std::string("7\0", 2)}) {
        int32_t n = 42;
        EXPECT_FALSE(ParseInt32Strict(text, &n)) << text;
        EXPECT_EQ(n, 42) << "left alone";
    }
    EXPECT_TRUE(ParseInt64Strict("9223372036854775807"));
    EXPECT_FALSE(ParseInt64Strict("9223372036854775808"));
}

TEST(Text, ReadsStrictFloatingNumbers)
{
    double d = 0;
    EXPECT_TRUE(ParseDoubleStrict("1.5", &d));
    EXPECT_EQ(d, 1.5);
    EXPECT_TRUE(ParseDoubleStrict("-1e3", &d));
    EXPECT_EQ(d, -1000);
    for (const char* text : {"", "0x1p3", "1,5", "1.5 ", "1.5x", "1e", "1e999", "nan", "inf"})
        EXPECT_FALSE(ParseDoubleStrict(text)) << text;
}

TEST(Text, ReadsLenientNumbersAndSaturates)
{
    EXPECT_EQ(ToInt64("  -12abc"), -12);
    EXPECT_EQ(ToInt64("\t+3"), 3);
    EXPECT_EQ(ToInt64("abc"), 0);
    EXPECT_EQ(ToInt64(std::string(20, '9')), INT64_MAX);
    EXPECT_EQ(ToInt("4294967296"), INT32_MAX) << "wrapped around, it would name output 0";
    EXPECT_EQ(ToInt("-4294967296"), INT32_MIN);
    EXPECT_EQ(Int64ToString(INT64_MIN), "-9223372036854775808");
}

TEST(Text, WrapsParagraphsAtBlanks)
{
    EXPECT_EQ(WrapParagraph("aaa bbb ccc", 7, 2), "aaa bbb\n  ccc");
    EXPECT_EQ(WrapParagraph("  x   y  ", 79, 0), "x y");
    EXPECT_EQ(WrapParagraph("a " + std::string(100, 'w') + " b", 72, 0), "a\n" + std::string(100, 'w') + "\nb");
    EXPECT_EQ(WrapParagraph("  ", 72, 0), "");
}
