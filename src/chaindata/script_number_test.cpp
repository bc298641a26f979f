/*
 * Pins down the byte form of script numbers, from zero to both ends of 64 bits. Writing must give
 * the shortest form, and reading must return the same number or, when asked to, refuse a longer
 * form.
 */
#include "chaindata/script_number.h"
#include "foundation/encodings.h"

#include <gtest/gtest.h>

#include <limits>

TEST(ScriptNumber, HasOneShortestForm)
{
    const struct
    {
        int64_t n;
        const char* hex;
    } cases[] = {
        {0, ""},
        {1, "01"},
        {-1, "81"},
        {127, "7f"},
        {128, "8000"},
        {-128, "8080"},
        {255, "ff00"},
        {-255, "ff80"},
        {256, "0001"},
        {0x7fffffff, "ffffff7f"},
        {-0x7fffffff, "ffffffff"},
        {0x80000000, "0000008000"},
        {std::numeric_limits<int64_t>::max(), "ffffffffffffff7f"},
        {std::numeric_limits<int64_t>::min(), "000000000000008080"},
    };
    for (const auto& [n, hex] : cases) {
        EXPECT_EQ(HexEncode(CScriptNumber(n).ToBytes()), hex);
        const auto bytes = ParseHexBytes(hex);
        // Longer elements are refused as operands, so from 0x80000000 on, which takes 5 bytes,
        // only the writing is checked.
        if (bytes.size() <= CScriptNumber::MAX_OPERAND_SIZE) {
            EXPECT_EQ(CScriptNumber(bytes, true).ToInt64(), n) << hex;
        }
    }
    // 2^40 fits no int and is cut to the nearest one.
    EXPECT_EQ(CScriptNumber(int64_t{1} << 40).ToInt(), std::numeric_limits<int>::max());
    EXPECT_EQ(CScriptNumber(-(int64_t{1} << 40)).ToInt(), std::numeric_limits<int>::min());
}

TEST(ScriptNumber, RefusesLongerFormsOnRequest)
{
    const struct
    {
        const char* hex;
        int64_t n;
    } cases[] = {{"00", 0}, {"80", 0}, {"0080", 0}, {"0100", 1}, {"0180", -1}, {"7f000000", 127}, {"ff7f80", -0x7fff}};
    // Each element reads well when longer forms are allowed. In ff 7f 80 the last byte holds only
    // the sign, for which 7f has room: ff ff would do.
    for (const auto& [hex, n] : cases) {
        EXPECT_EQ(CScriptNumber(ParseHexBytes(hex), false).ToInt64(), n) << hex;
        EXPECT_THROW(CScriptNumber(ParseHexBytes(hex), true), scriptnum_error) << hex;
    }
    // The limit of 4 bytes holds even where longer forms are allowed.
    EXPECT_THROW(CScriptNumber(ParseHexBytes("0000000001"), false), scriptnum_error);
}
