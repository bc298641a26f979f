/*
 * Checks both directions of the script text format against fixed bytes: what each kind of word
 * turns into, which words are refused, and that formatted scripts parse back to the same bytes.
 */
#include "chaindata/script.h"
#include "foundation/encodings.h"
#include "script/script_text.h"

#include <gtest/gtest.h>

TEST(ScriptText, IsReadWordByWord)
{
    // Numbers up to 16 have opcodes of their own, so 16 gives 60 while 17 is pushed as 0111. 128
    // needs a second byte, because the top bit of the last byte is the sign: 8000, and 8080 for
    // -128. Numbers beyond 64 bits stop at the nearest limit.
    const struct
    {
        const char* text;
        const char* hex;
    } rows[] = {
        {"", ""},
        {" \t\n", ""},
        {"1 2 ADD\t3\nEQUAL ", "5152935387"},
        {"OP_ADD ADD RESERVED OP_NOP10 2DROP", "939350b96d"},
        {"-1 0 - 16 17 -17", "4f00006001110191"},
        {"128 -128 255", "028000028080"
                         "02ff00"},
        {"9223372036854775808", "08ffffffffffffff7f"},
        {"-9223372036854775808", "09000000000000008080"},
        {"0x4c01ff 0xAB", "4c01ffab"},
        {"'abc' '' '''", "036162630001"
                         "27"},
    };
    for (const auto& row : rows)
        EXPECT_EQ(HexEncode(ParseScriptText(row.text)), row.hex) << row.text;
    // 76 bytes are one too many for a push whose opcode is the length itself, so 4c and a length
    // byte, here also 4c, come before the first 'a' (61).
    EXPECT_EQ(HexEncode(ParseScriptText("'" + std::string(76, 'a') + "'")).substr(0, 6), "4c4c61");
}

TEST(ScriptText, WithAnyOtherWordIsRefused)
{
    // Names are case-sensitive, and 'a b' falls apart into two words that each have only one
    // quote.
    for (const char* text : {"add", "OP_PUSHDATA1", "OP_1", "OP_UNKNOWN", "OP_", "0x", "0xabc", "0Xab", "'", "'a b'",
                             "1.5", "+1", "1\r", "--1"})
        EXPECT_THROW(ParseScriptText(text), std::runtime_error) << text;
}

TEST(ScriptText, LosesNoByteOfAScript)
{
    const std::string hash(40, 'a');
    const struct
    {
        std::string hex;
        std::string text;
    } rows[] = {
        {"", ""},
        {"76a914" + hash + "88ac", "DUP HASH160 0x14 0x" + hash + " EQUALVERIFY CHECKSIG"},
        {"004f5160", "0 -1 1 16"},
        {"50b0bafe", "0x50 0xb0 0xba 0xfe"},
        {"4c00"
         "4c01ff"
         "4d0100ff",
         "0x4c00 0x4c01 0xff 0x4d0100 0xff"},
        {"614c", "NOP 0x4c"},
        {"af05aabb", "CHECKMULTISIGVERIFY 0x05aabb"},
    };
    for (const auto& row : rows) {
        const CScript script(ParseHexBytes(row.hex));
        EXPECT_EQ(FormatScriptText(script), row.text);
        EXPECT_EQ(ParseScriptText(row.text), script);
    }
}
