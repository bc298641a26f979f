/*
 * Holds the recognition of output scripts against a table of texts, and the builders against what
 * recognition finds in their results. Every row goes through matching, the relay rule, the count
 * of elements to push and both ways of extracting destinations, so one row shows whether these
 * agree. The variables that take results start with old content where a function has to clear
 * them. The data carrier test changes a global option and has to restore it.
 */
#include "chaindata/script.h"
#include "foundation/encodings.h"
#include "foundation/options.h"
#include "script/script_text.h"
#include "script/standard.h"

#include <gtest/gtest.h>

namespace {

// Pushes, as ParseScriptText reads them.
const std::string kKey = "0x21 0x02" + std::string(64, '1');
// The first word is the length byte and the second the data: 0x41 stands for 65 bytes, which are
// 0x04 and 64 more from the 128 digits.
const std::string kFullKey = "0x41 0x04" + std::string(128, '1');
const std::string kNoKey = "0x21 0x05" + std::string(64, '1'); // of the right length only
const std::string kHash = "0x14 0x" + std::string(40, '2');

CKeyID IdOfKey(const std::string& push)
{
    // Cuts off everything up to the last x, which is the one before the data, since hex digits
    // contain none.
    return CPubKey(ParseHexBytes(push.substr(push.rfind('x') + 1))).GetID();
}

// Both destinations have the same 20 bytes, so only their types tell a key from a script. A mix-up
// of the two kinds would show.
const CKeyID kHashedKey(num160(ParseHexBytes(std::string(40, '2'))));
const CScriptID kHashedScript(num160(ParseHexBytes(std::string(40, '2'))));

} // namespace

TEST(StandardScripts, AreToldFromAllOthers)
{
    // MATCH is for scripts that have a known form but are not relayed, such as multisig with four
    // keys.
    enum Verdict
    {
        NO_MATCH,
        MATCH,
        STANDARD
    };
    // The data rows lie on both sides of the default limit: OP_RETURN, two bytes of push and 80 of
    // data make 83, which passes, and one more byte makes 84. A 0x4c before the hash is accepted
    // in a script that pays to a key hash, but not in one that pays to a script hash, whose bytes
    // are fixed.
    const struct
    {
        std::string script;
        OutputScriptKind kind;
        Verdict verdict;
        int nSigArgs;
        // Left empty where the script pays nobody who can be named, even if it is standard, as
        // with a key that is invalid.
        std::vector<CTxDestination> destinations = {};
    } rows[] = {
        {kKey + " CHECKSIG", OUTPUT_PUBKEY, STANDARD, 1, {IdOfKey(kKey)}},
        {kFullKey + " CHECKSIG", OUTPUT_PUBKEY, STANDARD, 1, {IdOfKey(kFullKey)}},
        {kNoKey + " CHECKSIG", OUTPUT_PUBKEY, STANDARD, 1},
        {"0x20 0x" + std::string(64, '1') + " CHECKSIG", OUTPUT_NONSTANDARD, NO_MATCH, -1},
        {"0x42 0x" + std::string(132, '1') + " CHECKSIG", OUTPUT_NONSTANDARD, NO_MATCH, -1},
        {kKey + " CHECKSIG NOP", OUTPUT_NONSTANDARD, NO_MATCH, -1},
        {kKey, OUTPUT_NONSTANDARD, NO_MATCH, -1},

        {"DUP HASH160 " + kHash + " EQUALVERIFY CHECKSIG", OUTPUT_PUBKEYHASH, STANDARD, 2, {kHashedKey}},
        {"DUP HASH160 0x4c " + kHash + " EQUALVERIFY CHECKSIG", OUTPUT_PUBKEYHASH, STANDARD, 2, {kHashedKey}},
        {"DUP HASH160 " + kKey + " EQUALVERIFY CHECKSIG", OUTPUT_NONSTANDARD, NO_MATCH, -1},

        {"HASH160 " + kHash + " EQUAL", OUTPUT_SCRIPTHASH, STANDARD, 1, {kHashedScript}},
        {"HASH160 0x4c " + kHash + " EQUAL", OUTPUT_NONSTANDARD, NO_MATCH, -1},

        {"1 " + kKey + " 1 CHECKMULTISIG", OUTPUT_MULTISIG, STANDARD, 2, {IdOfKey(kKey)}},
        {"2 " + kKey + " " + kNoKey + " " + kFullKey + " 3 CHECKMULTISIG",
         OUTPUT_MULTISIG,
         STANDARD,
         3,
         {IdOfKey(kKey), IdOfKey(kFullKey)}},
        {"1 " + kNoKey + " 1 CHECKMULTISIG", OUTPUT_MULTISIG, STANDARD, 2},
        {"1 " + kNoKey + " " + kNoKey + " " + kNoKey + " " + kNoKey + " 4 CHECKMULTISIG", OUTPUT_MULTISIG, MATCH, 2},
        {"2 " + kKey + " 1 CHECKMULTISIG", OUTPUT_MULTISIG, NO_MATCH, 3},
        {"1 " + kKey + " 2 CHECKMULTISIG", OUTPUT_MULTISIG, NO_MATCH, 2},
        {"0 0 CHECKMULTISIG", OUTPUT_MULTISIG, NO_MATCH, 1},
        {"-1 " + kKey + " 1 CHECKMULTISIG", OUTPUT_NONSTANDARD, NO_MATCH, -1},

        {"RETURN", OUTPUT_NULLDATA, STANDARD, -1},
        {"RETURN 0x4c50 0x" + std::string(160, 'd'), OUTPUT_NULLDATA, STANDARD, -1},
        {"RETURN 0x4c51 0x" + std::string(162, 'd'), OUTPUT_NULLDATA, MATCH, -1},
        {"RETURN DUP", OUTPUT_NONSTANDARD, NO_MATCH, -1},
        {"RETURN 0x02ff", OUTPUT_NONSTANDARD, NO_MATCH, -1},
        {"", OUTPUT_NONSTANDARD, NO_MATCH, -1},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(row.script);
        const CScript script = ParseScriptText(row.script);
        OutputScriptKind kind;
        // An old element that has to go. If it stayed in front, its 1 would be read as m, and the
        // 2-of-3 row would report 2 elements instead of 3.
        ScriptSolutions solutions{{1}};
        EXPECT_EQ(MatchScriptTemplate(script, kind, solutions), row.verdict != NO_MATCH);
        EXPECT_EQ(kind, row.kind);
        EXPECT_EQ(SigArgsExpected(kind, solutions), row.nSigArgs);
        EXPECT_EQ(IsStandardScript(script, kind), row.verdict == STANDARD);
        // Asked again because IsStandardScript has to tell the kind even when it refuses the
        // script.
        EXPECT_EQ(kind, row.kind);

        // Must be gone afterwards, also when the function returns false.
        std::vector<CTxDestination> destinations{CNoDestination()};
        int nRequired = 0;
        EXPECT_EQ(ExtractScriptDestinations(script, kind, destinations, nRequired), !row.destinations.empty());
        EXPECT_EQ(destinations, row.destinations);
        CTxDestination destination;
        // Multisig never has a single destination, not even with one key.
        const bool fSingle = row.kind != OUTPUT_MULTISIG && !row.destinations.empty();
        EXPECT_EQ(ExtractScriptDestination(script, destination), fSingle);
        // On failure the destination keeps its initial value, CNoDestination.
        EXPECT_EQ(destination, fSingle ? row.destinations[0] : CNoDestination());
    }
}

TEST(StandardScripts, CarryNoDataWhereTheNodeWantsNone)
{
    OutputScriptKind kind;
    SetArg("-datacarrier", "0");
    EXPECT_FALSE(IsStandardScript({OP_RETURN}, kind));
    EXPECT_EQ(kind, OUTPUT_NULLDATA);
    // The options are global, so later checks would refuse data too if this one stayed set.
    argMap.erase("-datacarrier");
    EXPECT_TRUE(IsStandardScript({OP_RETURN}, kind));
}

TEST(StandardScripts, PayWhomTheyWereBuiltFor)
{
    for (const CTxDestination& destination : {CTxDestination(kHashedKey), CTxDestination(kHashedScript)}) {
        CTxDestination found;
        EXPECT_TRUE(ExtractScriptDestination(BuildScriptForDestination(destination), found));
        EXPECT_EQ(found, destination);
    }
    EXPECT_TRUE(BuildScriptForDestination(CNoDestination()).empty());

    // Skips the seven characters of the length word, the space and the second 0x, which leaves the
    // plain digits of the key.
    const CPubKey keys[] = {CPubKey(ParseHexBytes(kKey.substr(7))), CPubKey(ParseHexBytes(kFullKey.substr(7)))};
    EXPECT_EQ(BuildMultisigScript(1, keys), ParseScriptText("1 " + kKey + " " + kFullKey + " 2 CHECKMULTISIG"));
    // 17 is the first number without an opcode of its own, so building stops at m before it gets
    // to the keys.
    EXPECT_DEATH(BuildMultisigScript(17, keys), "n >= 0 && n <= 16");
}
