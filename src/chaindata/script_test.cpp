/*
 * Tests scripts through hex texts, most of them tables of a script and what is expected of it.
 * Writing is checked at the sizes where the push prefix changes and then read back with ReadOp.
 * Reading gets scripts that are cut off or give huge lengths. The rest covers counting signature
 * checks, telling the kinds of payment apart and the printed form, which all rest on the same
 * decoding.
 */
#include "chaindata/script.h"
#include "chaindata/script_number.h"
#include "foundation/encodings.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace {

CScript ScriptOfHex(const char* hex)
{
    return CScript(ParseHexBytes(hex));
}

std::string RepeatHex(const char* hex, int nTimes)
{
    std::string text;
    while (nTimes-- > 0)
        text += hex;
    return text;
}

} // namespace

TEST(Script, PushesDataWithTheShortestPrefix)
{
    const struct
    {
        size_t nSize;
        const char* prefix;
    } cases[] = {{0, "00"},     {1, "01"},       {75, "4b"},        {76, "4c4c"},
                 {255, "4cff"}, {256, "4d0001"}, {65535, "4dffff"}, {65536, "4e00000100"}};
    // The sizes stand on both sides of each change of prefix: 75 and 76, 255 and 256, 65535 and
    // 65536.
    for (const auto& [nSize, prefix] : cases) {
        const std::vector<unsigned char> data(nSize, 0xda);
        const CScript script = CScript() << data << OP_DUP;
        EXPECT_EQ(HexEncode(script), prefix + HexEncode(data) + "76") << nSize;

        size_t position = 0;
        ScriptOpcode opcode;
        std::span<const unsigned char> pushed;
        ASSERT_TRUE(script.ReadOp(position, opcode, pushed)) << nSize;
        EXPECT_TRUE(std::equal(pushed.begin(), pushed.end(), data.begin(), data.end())) << nSize;
        // Only the one byte of OP_DUP may be left, so the push has taken neither too little nor
        // too much.
        EXPECT_EQ(position, script.size() - 1) << nSize;
    }
    // The operator pushes 4 as data, 01 04, although OP_4 exists; choosing opcodes is left to the
    // caller or to AppendNumber.
    EXPECT_EQ(HexEncode(CScript() << CScriptNumber(4) << OpcodeOfNumber(0) << OpcodeOfNumber(16)), "01040060");

    CScript numbers;
    for (const int64_t n : {-2, -1, 0, 1, 16, 17, 1000})
        AppendNumber(numbers, n);
    // One line for each number: only -1 to 16 become a single opcode, while 1000 is 0x03e8 with
    // its low byte first.
    EXPECT_EQ(HexEncode(numbers), "0182"
                                  "4f"
                                  "00"
                                  "51"
                                  "60"
                                  "0111"
                                  "02e803");
    EXPECT_THROW(CScript() << static_cast<ScriptOpcode>(0x100), std::runtime_error);
}

TEST(Script, ReadsNothingPastItsEnd)
{
    // Some miss part of the length, others part of the data. For 4e fb ff ff ff the data would
    // begin at 6, and 6 + 0xfffffffb is 1 in 32 bits, just where reading started.
    for (const char* hex : {"", "01", "4b00", "4c", "4c01", "4cff00", "4d", "4dff", "4d0100", "4dffff00", "4e",
                            "4e000000", "4e01000000", "4effffffff", "4effffffff00", "4efbffffff00", "4e0000008000"}) {
        // The instruction before shows that positions do not wrap round.
        const CScript script = ScriptOfHex((std::string("76") + hex).c_str());
        size_t position = 1;
        // Starts with a valid opcode, so that the test sees ReadOp overwrite it.
        ScriptOpcode opcode = OP_DUP;
        std::span<const unsigned char> data;
        EXPECT_FALSE(script.ReadOp(position, opcode, data)) << hex;
        EXPECT_EQ(opcode, OP_INVALIDOPCODE) << hex;
        EXPECT_EQ(position, 1U) << hex;
        // Only the empty rest counts as nothing but pushes; a cut off push does not.
        EXPECT_EQ(script.HasOnlyPushes(1), *hex == '\0') << hex;
    }
}

TEST(Script, CountsSignatureChecks)
{
    const struct
    {
        const char* hex;
        unsigned nRough, nAccurate;
    } cases[] = {
        {"", 0, 0},
        {"76ac", 1, 1},
        {"acad", 2, 2},
        {"52ae", 20, 2},
        {"60af", 20, 16},
        {"00ae", 20, 20},
        {"0102ae", 20, 20}, // a number of keys that is data
        {"5276ae", 20, 20}, // not the instruction before
        {"ac02ac", 1, 1},   // cut off
        {"ac4cff00acac", 1, 1},
    };
    // The rough count takes 20 for each check of several signatures; the accurate one takes 2 for
    // 52 ae, as 52 is OP_2. What comes before a cut off instruction still counts.
    for (const auto& [hex, nRough, nAccurate] : cases) {
        EXPECT_EQ(ScriptOfHex(hex).CountSigOps(false), nRough) << hex;
        EXPECT_EQ(ScriptOfHex(hex).CountSigOps(true), nAccurate) << hex;
    }
}

TEST(Script, CountsTheChecksOfTheScriptThatAHashStoodFor)
{
    // OP_HASH160, a push of 20 bytes and OP_EQUAL. The hash need not fit the redeem script, as
    // counting does not compare them.
    const CScript payToHash = ScriptOfHex(("a914" + RepeatHex("11", 20) + "87").c_str());
    const struct
    {
        const char* scriptSig;
        unsigned nCount;
    } cases[] = {
        {"0353aeac", 4}, {"02acac0353aeac", 4}, {"", 0}, {"76", 0}, {"0353aeac61", 0}, {"0353aeac05ac", 0},
    };
    // The push 53 ae ac holds a check with 3 keys and a single one, 4 in all. Checks in an earlier
    // push add nothing, and an answer with another opcode or a cut off end counts 0.
    for (const auto& [scriptSig, nCount] : cases)
        EXPECT_EQ(payToHash.CountRedeemSigOps(ScriptOfHex(scriptSig)), nCount) << scriptSig;
    // This script pays to no hash, so its own 3 are counted and the pushed ac is ignored.
    EXPECT_EQ(ScriptOfHex("53ae").CountRedeemSigOps(ScriptOfHex("01ac")), 3U);
}

TEST(Script, TellsWhatItPaysTo)
{
    const struct
    {
        std::string hex;
        bool fScriptHash, fKeyHash;
    } cases[] = {
        {"a914" + RepeatHex("11", 20) + "87", true, false},
        {"a94c14" + RepeatHex("11", 20) + "87", false, false},
        {"a914" + RepeatHex("11", 20) + "88", false, false},
        {"76a914" + RepeatHex("11", 20) + "88ac", false, true},
        {"76a94c13" + RepeatHex("11", 19) + "88ac", false, true}, // any one push
        {"76a913" + RepeatHex("11", 20) + "88ac", false, false},  // two instructions
        {"76a915" + RepeatHex("11", 20) + "88ac", false, false},  // a push over the next instruction
        {"76a914" + RepeatHex("11", 20) + "88", false, false},
        {"", false, false},
    };
    // Both questions are put to each script, so that no kind is taken for the other. With 13
    // before 20 bytes the push ends one byte early, with 15 it swallows OP_EQUALVERIFY; the size
    // is 25 each time.
    for (const auto& [hex, fScriptHash, fKeyHash] : cases) {
        EXPECT_EQ(ScriptOfHex(hex.c_str()).IsP2SH(), fScriptHash) << hex;
        EXPECT_EQ(ScriptOfHex(hex.c_str()).IsKeyHashPayment(), fKeyHash) << hex;
    }
}

TEST(Script, ReadsAsText)
{
    const struct
    {
        const char* hex;
        const char* text;
    } cases[] = {
        {"", ""},
        {"76a9050102030405"
         "88ac",
         "OP_DUP OP_HASH160 0102030405 OP_EQUALVERIFY OP_CHECKSIG"},
        {"00"
         "4f"
         "51"
         "60"
         "50",
         "0 -1 1 16 OP_RESERVED"},
        {"0181"
         "04ffffffff"
         "4c00",
         "-1 -2147483647 0"},
        {"61"
         "ae"
         "af"
         "b1"
         "b9"
         "ba"
         "ff",
         "OP_NOP OP_CHECKMULTISIG OP_CHECKMULTISIGVERIFY OP_NOP2 OP_NOP10 OP_UNKNOWN OP_INVALIDOPCODE"},
        {"87"
         "05ab",
         "OP_EQUAL [error]"},
    };
    // The text cannot always be turned back: the opcode 4f and the pushed byte 81 both print as
    // -1. Five bytes are the shortest data shown as hex, and a cut off push ends the text with a
    // mark.
    for (const auto& [hex, text] : cases)
        EXPECT_EQ(ScriptOfHex(hex).ToText(), text);
}
