/*
 * Runs scripts written as text and compares the stacks or error codes they end with. Assemble
 * turns the text into bytes, Evaluate and Verify run them with a NameChecker in place of real
 * signature checks, and ErrorOf and StackOf wrap this for a single script on an empty stack.
 * NameChecker matches a signature to a key by one letter, so a table row can show order and
 * pairing without any cryptography. Most tests are such tables, with the row's text in the failure
 * message.
 */
#include "chaindata/script_number.h"
#include "foundation/encodings.h"
#include "script/hash160.h"
#include "script/interpreter.h"
#include "script/signature_checker.h"
#include "script/signature_format.h"

#include <gtest/gtest.h>

#include <random>
#include <sstream>

namespace {

using Bytes = std::vector<unsigned char>;

// Well-formed signatures and keys that only the checker below takes for real: "sigA" fits "keyA".
Bytes NamedElement(const std::string& name)
{
    // The last letter marks the owner: "sigA" becomes 30 06 02 01 41 02 01 01 and the hash type, a
    // DER signature with R = 0x41 and S = 1. Letters lie below 0x80, so R stays positive without a
    // zero in front.
    const auto owner = static_cast<unsigned char>(name.back());
    if (name.starts_with("sig"))
        return {0x30, 6, 2, 1, owner, 2, 1, 1, SIGHASH_ALL};
    Bytes key(CPubKey::COMPRESSED_PUBLIC_KEY_SIZE, owner);
    // A first byte of 2 fits a compressed key of 33 bytes. 5 fits no format, so strict encoding
    // refuses the "badkey" names, while the letter in the bytes behind it stays.
    key[0] = name.starts_with("badkey") ? 5 : 2;
    return key;
}

class NameChecker : public BaseSignatureChecker
{
public:
    bool CheckScriptSignature(std::span<const unsigned char> signature, std::span<const unsigned char> pubkey,
                              const CScript& scriptCode) const override
    {
        // Recorded before the answer, so that a failed check leaves its script code behind too.
        lastScriptCode = scriptCode;
        // Index 4 is the value of R and index 1 the first byte after the key's prefix, where
        // NamedElement puts the letter. The sizes are tested first, so short elements give false
        // instead of a read past their end.
        return signature.size() > 4 && pubkey.size() > 1 && signature[4] == pubkey[1];
    }

    // Mutable because the interpreter sees the checker as const. It holds the code of the latest
    // check only.
    mutable CScript lastScriptCode;
};

CScript AssembleWord(const std::string& word)
{
    CScript script;
    // Raw bytes go in without a push opcode, which lets a row build cut-off pushes or ones with a
    // needlessly long length.
    if (word[0] == '#')
        return CScript(ParseHexBytes(word.substr(1)));
    // Taking 2 from the size drops both angle brackets, and the operator picks the push opcode for
    // what remains.
    if (word[0] == '<')
        return script << ParseHexBytes(word.substr(1, word.size() - 2));
    // Lower case is left to names, so opcodes have to be written in capitals.
    if (std::islower(word[0]))
        return script << NamedElement(word);
    // Opcodes are looked up before numbers, because std::stoll would read "2DROP" as 2. The prefix
    // may be left out: "DUP" finds OP_DUP.
    for (unsigned code = 0; code <= 0xff; ++code)
        if (const auto opcode = static_cast<ScriptOpcode>(code);
            word == OpcodeName(opcode) || "OP_" + word == OpcodeName(opcode))
            return script << opcode;
    // A word that does not start with a number makes std::stoll throw, so a misspelt opcode such
    // as "DUPP" fails the test.
    return script << CScriptNumber(std::stoll(word));
}

// "17 DUP <0102> sigA #4c01ff NOP*3": numbers, opcodes, data, names, raw bytes, and how often.
CScript Assemble(const std::string& text)
{
    CScript script;
    std::istringstream words(text);
    for (std::string word; words >> word;) {
        // Without a star nStar is npos, and substr then takes the whole word.
        const size_t nStar = word.find('*');
        const CScript once = AssembleWord(word.substr(0, nStar));
        // Repeats the assembled bytes, not the word: "#4d0802 #00*520" is one push whose length
        // 0x0208, low byte first, covers the 520 zeros behind it.
        for (int n = nStar == std::string::npos ? 1 : std::stoi(word.substr(nStar + 1)); n > 0; --n)
            script.insert(script.end(), once.begin(), once.end());
    }
    return script;
}

ScriptErrorCode Evaluate(ScriptStack& stack, const CScript& script, uint32_t nFlags)
{
    // Needs no first value, since the interpreter writes the code on success as well as on
    // failure.
    ScriptErrorCode error;
    const bool fSuccess = EvaluateScript(stack, script, nFlags, NameChecker(), &error);
    // Every row that comes through here also checks that the bool and the code agree.
    EXPECT_EQ(fSuccess, error == SE_OK);
    return error;
}

ScriptErrorCode Verify(const CScript& scriptSig, const CScript& scriptPubKey, uint32_t nFlags)
{
    ScriptErrorCode error;
    const bool fSuccess = VerifyInputScript(scriptSig, scriptPubKey, nFlags, NameChecker(), &error);
    EXPECT_EQ(fSuccess, error == SE_OK);
    return error;
}

ScriptErrorCode ErrorOf(const std::string& script, uint32_t nFlags = 0)
{
    ScriptStack stack;
    return Evaluate(stack, Assemble(script), nFlags);
}

ScriptStack StackOf(const std::string& script)
{
    ScriptStack stack;
    // A failure is reported but does not stop the test, and the stack is returned as the script
    // left it.
    EXPECT_EQ(Evaluate(stack, Assemble(script), 0), SE_OK) << script;
    return stack;
}

CScript PayToScript(const CScript& redeemScript)
{
    CScript script;
    // This is the exact form that IsP2SH looks for: the hash as a single push between the two
    // opcodes.
    return script << OP_HASH160 << Hash160(redeemScript) << OP_EQUAL;
}

} // namespace

// Every operation: what it needs, itself, what it leaves.
TEST(Interpreter, OperationsDoWhatTheyAlwaysDid)
{
    const struct
    {
        // What a row leaves is itself a script, run to get the expected stack, so the comparison
        // is of bytes. The rows mark edges: <0080> is a negative zero and false, WITHIN takes its
        // lower bound and not its upper, and ADD may leave 4294967294, which is longer than the
        // four bytes it accepts.
        std::string needs, operation, leaves;
    } cases[] = {
        {"1 2", "2DROP", ""},
        {"1 2", "2DUP", "1 2 1 2"},
        {"1 2 3", "3DUP", "1 2 3 1 2 3"},
        {"1 2 3 4", "2OVER", "1 2 3 4 1 2"},
        {"1 2 3 4 5 6", "2ROT", "3 4 5 6 1 2"},
        {"1 2 3 4", "2SWAP", "3 4 1 2"},
        {"1", "DROP", ""},
        {"1", "DUP", "1 1"},
        {"<8000>", "IFDUP", "<8000> <8000>"},
        {"<0080>", "IFDUP", "<0080>"},
        {"1 2", "NIP", "2"},
        {"1 2", "OVER", "1 2 1"},
        {"7 0", "PICK", "7 7"},
        {"7 8 9 2", "PICK", "7 8 9 7"},
        {"7 8 9 2", "ROLL", "8 9 7"},
        {"1 2 3", "ROT", "2 3 1"},
        {"1 2", "SWAP", "2 1"},
        {"1 2", "TUCK", "2 1 2"},
        {"", "1 2 TOALTSTACK 3 FROMALTSTACK", "1 3 2"},
        {"", "7 8 9 DEPTH", "7 8 9 3"},
        {"<aabbcc>", "SIZE", "<aabbcc> 3"},

        {"-1 <81>", "EQUAL", "1"},
        {"16 <10>", "EQUAL", "1"},
        {"0 <00>", "EQUAL", "0"},
        {"1 1", "EQUALVERIFY", ""},
        {"1", "VERIFY", ""},

        {"-1", "1ADD", "0"},
        {"0", "1SUB", "-1"},
        {"5", "NEGATE", "-5"},
        {"-5", "ABS", "5"},
        {"0", "NOT", "1"},
        {"-1", "NOT", "0"},
        {"-5", "0NOTEQUAL", "1"},
        {"<80>", "0NOTEQUAL", "0"},
        {"2147483647 2147483647", "ADD", "4294967294"},
        {"3 5", "SUB", "-2"},
        {"-1 2", "BOOLAND", "1"},
        {"<80> 1", "BOOLAND", "0"},
        {"<80> 1", "BOOLOR", "1"},
        {"0 0", "BOOLOR", "0"},
        {"<0100> 1", "NUMEQUAL", "1"},
        {"1 1", "NUMEQUALVERIFY", ""},
        {"1 1", "NUMNOTEQUAL", "0"},
        {"1 2", "LESSTHAN", "1"},
        {"2 2", "LESSTHAN", "0"},
        {"2 1", "GREATERTHAN", "1"},
        {"2 2", "GREATERTHAN", "0"},
        {"2 2", "LESSTHANOREQUAL", "1"},
        {"3 2", "LESSTHANOREQUAL", "0"},
        {"2 2", "GREATERTHANOREQUAL", "1"},
        {"2 3", "GREATERTHANOREQUAL", "0"},
        {"-2 1", "MIN", "-2"},
        {"-2 1", "MAX", "1"},
        {"1 1 3", "WITHIN", "1"},
        {"3 1 3", "WITHIN", "0"},
        {"0 1 3", "WITHIN", "0"},

        {"0", "RIPEMD160", "<9c1185a5c5e9fc54612808977ee8f548b2258d31>"},
        {"0", "SHA1", "<da39a3ee5e6b4b0d3255bfef95601890afd80709>"},
        {"0", "SHA256", "<e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855>"},
        {"0", "HASH160", "<b472a266d0bd89c13706a4132ccfb16f7c3b9fcb>"},
        {"0", "HASH256", "<5df6e0e2761359d30a8275058e299fcc0381534545f55cf43e41983f5d4c9456>"},

        {"sigA keyA", "CHECKSIG", "1"},
        {"sigB keyA", "CHECKSIG", "0"},
        {"0 keyA", "CHECKSIG", "0"},
        {"sigA keyA", "CHECKSIGVERIFY", ""},
        {"0 0 0", "CHECKMULTISIG", "1"},
        {"7 sigA 1 keyA keyB 2", "CHECKMULTISIG", "1"},
        {"0 sigA 1 keyA 1", "CHECKMULTISIGVERIFY", ""},

        {"", "NOP NOP1 NOP2 NOP3 NOP4 NOP5 NOP6 NOP7 NOP8 NOP9 NOP10", ""},
        {"", "1 IF 2 ELSE 3 ELSE 4 ENDIF", "2 4"},
        {"", "<80> IF 1 ELSE 2 ENDIF", "2"},
        {"", "0 NOTIF 1 NOTIF 2 ELSE 3 ENDIF ENDIF", "3"},
        {"", "0 IF 1 IF 2 ELSE 3 ENDIF NOTIF 4 ENDIF ELSE 5 ENDIF 6", "5 6"},
    };
    for (const auto& test : cases) {
        const std::string script = test.needs + " " + test.operation;
        EXPECT_EQ(StackOf(script), StackOf(test.leaves)) << script;
        // Rows without needs are left out: some need nothing, and a missing condition for IF has
        // another error code.
        if (!test.needs.empty()) {
            // Cutting at the first space drops the deepest element: "1 2 2DROP" becomes "2 2DROP",
            // one short. A row must therefore list no more than the operation takes, or this would
            // succeed. For "7 8 9 2 PICK" it is the index 2 that no longer fits the two elements
            // below it.
            EXPECT_EQ(ErrorOf(script.substr(script.find(' '))), SE_INVALID_STACK_OPERATION) << script;
        }
    }
}

TEST(Interpreter, EveryLimitAndFailureHasItsCode)
{
    // A strict DER signature with R = 1 and an S of 0x21 = 33 bytes, whose leading 00 keeps it
    // positive. The rows below show that CHECK_DER_SIGNATURE alone accepts it and CHECK_LOW_S does
    // not.
    const std::string highS = "<30260201010221"
                              "00fffffffffffffffffffffffffffffffebaaedce6af48a03bbfd25e8cd036414001>";
    const uint32_t kNoFlag = 0;
    // Limits come in pairs, one row at the edge and one past it. "0 IF 1*9997 ENDIF" has 3 + 9997
    // = 10000 bytes, and its pushes are skipped so that the stack stays small. "RETURN 1*10000"
    // has one byte more and must fail for its size, which shows that nothing ran before.
    const struct
    {
        // Operations are counted to 201, and OP_CHECKMULTISIG adds its keys: 1 + 20 + 180 NOPs
        // just fits. IF and ENDIF count too, so 199 skipped NOPs fit between them and 200 do not.
        // In "1*999 TOALTSTACK 1" the stacks hold 999 and 1, together the 1000 allowed.
        std::string script;
        // A flag with ~ sets all the others, which shows that none of them brings in the rule of
        // the one left out. The long skipped branch runs with 0xff to show that the flags' rules
        // do not apply there.
        uint32_t nFlags;
        // Where a script breaks two rules, the code tells which is tested first: after IF and 200
        // NOPs, CAT is operation 202 and fails for the count, not for being disabled.
        ScriptErrorCode error;
    } cases[] = {
        {"", kNoFlag, SE_OK},

        {"<0000000000> 1ADD", kNoFlag, SE_UNKNOWN},
        {"<0100> 1ADD", CHECK_MINIMAL_PUSHES, SE_UNKNOWN},
        {"<0100> 1ADD", ~CHECK_MINIMAL_PUSHES, SE_OK},

        {"0 IF 1*9997 ENDIF", kNoFlag, SE_OK},
        {"RETURN 1*10000", kNoFlag, SE_SCRIPT_SIZE},
        {"#4d0802 #00*520", CHECK_MINIMAL_PUSHES, SE_OK},
        {"#4d0902 #00*521", kNoFlag, SE_PUSH_SIZE},
        {"0 IF #4e09020000 #00*521 ENDIF", kNoFlag, SE_PUSH_SIZE},
        {"NOP*201", kNoFlag, SE_OK},
        {"NOP*202", kNoFlag, SE_OP_COUNT},
        {"0 IF RESERVED*300 1*300 NOP*199 ENDIF", kNoFlag, SE_OK},
        {"0 IF NOP*200 ENDIF", kNoFlag, SE_OP_COUNT},
        {"0 IF NOP*200 CAT ENDIF", kNoFlag, SE_OP_COUNT},
        {"0 0 0*20 20 CHECKMULTISIG NOP*180", kNoFlag, SE_OK},
        {"0 0 0*20 20 CHECKMULTISIG NOP*181", kNoFlag, SE_OP_COUNT},
        {"NOP*181 20 CHECKMULTISIG", kNoFlag, SE_OP_COUNT},
        {"1*1000", kNoFlag, SE_OK},
        {"1*1001", kNoFlag, SE_STACK_SIZE},
        {"1*999 TOALTSTACK 1", kNoFlag, SE_OK},
        {"1*1000 TOALTSTACK 1", kNoFlag, SE_STACK_SIZE},
        {"1*1000 3DUP RETURN", kNoFlag, SE_STACK_SIZE},
        {"0 1 0 CHECKMULTISIG", kNoFlag, SE_SIG_COUNT},
        {"0 -1 0 CHECKMULTISIG", kNoFlag, SE_SIG_COUNT},
        {"21 CHECKMULTISIG", kNoFlag, SE_PUBKEY_COUNT},
        {"-1 CHECKMULTISIG", kNoFlag, SE_PUBKEY_COUNT},

        {"RETURN", kNoFlag, SE_OP_RETURN},
        {"0 VERIFY", kNoFlag, SE_VERIFY},
        {"1 2 EQUALVERIFY", kNoFlag, SE_EQUALVERIFY},
        {"0 sigA 1 keyB 1 CHECKMULTISIGVERIFY", kNoFlag, SE_CHECKMULTISIGVERIFY},
        {"sigA keyB CHECKSIGVERIFY", kNoFlag, SE_CHECKSIGVERIFY},
        {"1 2 NUMEQUALVERIFY", kNoFlag, SE_NUMEQUALVERIFY},

        {"RESERVED", kNoFlag, SE_BAD_OPCODE},
        {"VER", kNoFlag, SE_BAD_OPCODE},
        {"RESERVED1", kNoFlag, SE_BAD_OPCODE},
        {"RESERVED2", kNoFlag, SE_BAD_OPCODE},
        {"#ba", kNoFlag, SE_BAD_OPCODE},
        {"#ff", kNoFlag, SE_BAD_OPCODE},
        {"0 IF VERIF ENDIF", kNoFlag, SE_BAD_OPCODE},
        {"0 IF VERNOTIF ENDIF", kNoFlag, SE_BAD_OPCODE},
        {"0 IF #0200", kNoFlag, SE_BAD_OPCODE},
        {"0 IF VER RESERVED1 RETURN FROMALTSTACK VERIFY NOP1 #ba #ff #4c0101 ENDIF", 0xff, SE_OK},

        {"7 -1 PICK", kNoFlag, SE_INVALID_STACK_OPERATION},
        {"7 1 ROLL", kNoFlag, SE_INVALID_STACK_OPERATION},
        {"1 TOALTSTACK FROMALTSTACK FROMALTSTACK", kNoFlag, SE_INVALID_ALTSTACK_OPERATION},
        {"IF ENDIF", kNoFlag, SE_UNBALANCED_CONDITIONAL},
        {"1 IF", kNoFlag, SE_UNBALANCED_CONDITIONAL},
        {"0 IF 1 IF ENDIF", kNoFlag, SE_UNBALANCED_CONDITIONAL},
        {"1 ELSE", kNoFlag, SE_UNBALANCED_CONDITIONAL},
        {"1 IF ENDIF ENDIF", kNoFlag, SE_UNBALANCED_CONDITIONAL},

        {"<300602010102010104> 0 CHECKSIG", CHECK_STRICT_ENCODING, SE_SIG_HASHTYPE},
        {"<300602010102010180> 0 CHECKSIG", CHECK_STRICT_ENCODING, SE_SIG_HASHTYPE},
        {"<300602010102010104> 0 CHECKSIG", CHECK_DER_SIGNATURE | CHECK_LOW_S, SE_OK},
        {"<300602010102010183> 0 CHECKSIG", CHECK_STRICT_ENCODING, SE_PUBKEYTYPE},
        {"<01> 0 CHECKSIG", CHECK_STRICT_ENCODING, SE_SIG_DER},
        {"<01> 0 CHECKSIG", CHECK_DER_SIGNATURE, SE_SIG_DER},
        {"<01> 0 CHECKSIG", CHECK_LOW_S, SE_SIG_DER},
        {"<01> 0 CHECKSIG", ~(CHECK_STRICT_ENCODING | CHECK_DER_SIGNATURE | CHECK_LOW_S | CHECK_MINIMAL_PUSHES), SE_OK},
        {highS + " 0 CHECKSIG", CHECK_LOW_S, SE_SIG_HIGH_S},
        {highS + " 0 CHECKSIG", CHECK_DER_SIGNATURE, SE_OK},
        {"1 0 0 CHECKMULTISIG", CHECK_EMPTY_DUMMY, SE_SIG_NULLDUMMY},
        {"0 0 0 CHECKMULTISIG", CHECK_EMPTY_DUMMY, SE_OK},
        {"NOP1", CHECK_NO_SPARE_NOPS, SE_DISCOURAGE_UPGRADABLE_NOPS},
        {"NOP10", CHECK_NO_SPARE_NOPS, SE_DISCOURAGE_UPGRADABLE_NOPS},
        {"NOP", CHECK_NO_SPARE_NOPS, SE_OK},
    };
    for (const auto& test : cases)
        EXPECT_EQ(ErrorOf(test.script, test.nFlags), test.error) << test.script << ", flags " << test.nFlags;

    // The 0 makes IF skip the opcode, so the error can only come from the test that is made ahead
    // of skipping.
    for (const char* disabled : {"CAT", "SUBSTR", "LEFT", "RIGHT", "INVERT", "AND", "OR", "XOR", "2MUL", "2DIV", "MUL",
                                 "DIV", "MOD", "LSHIFT", "RSHIFT"})
        EXPECT_EQ(ErrorOf(std::string("0 IF ") + disabled + " ENDIF"), SE_DISABLED_OPCODE) << disabled;
}

TEST(ScriptErrorText, FitsTheCode)
{
    EXPECT_STREQ(ScriptErrorText(SE_OK), "No error");
    EXPECT_STREQ(ScriptErrorText(SE_BAD_OPCODE), "Opcode missing or not understood");
    EXPECT_STREQ(ScriptErrorText(SE_DISCOURAGE_UPGRADABLE_NOPS), "NOPx reserved for soft-fork upgrades");
    // A number without a text of its own gets this fallback rather than a null pointer.
    EXPECT_STREQ(ScriptErrorText(static_cast<ScriptErrorCode>(28)), "unknown error");
}

TEST(Interpreter, KnowsTheShortestPush)
{
    // Each push has a shorter form. "#0101" should be OP_1, "#4c4b" spends a length byte on 75
    // bytes that opcode 75 covers, and "#4dff00" spends two on 255. Lengths are written low byte
    // first.
    for (const char* push : {"#0101", "#0110", "#0181", "#4c00", "#4c0111", "#4c4b #11*75", "#4d4c00 #11*76",
                             "#4dff00 #11*255", "#4e00010000 #11*256"}) {
        EXPECT_EQ(ErrorOf(push, CHECK_MINIMAL_PUSHES), SE_MINIMALDATA) << push;
        // Without the flag the same bytes have to run, or the rule would bind scripts that did not
        // ask for it.
        EXPECT_EQ(ErrorOf(push), SE_OK) << push;
    }
    // The other side of the same edges: 75, 76, 255 and 256 bytes with the opcode that just fits.
    // "#0100" is right as it is, because a zero byte is not the empty element that OP_0 pushes.
    for (const char* push :
         {"0", "#0100", "#0111", "#0180", "#4b #11*75", "#4c4c #11*76", "#4cff #11*255", "#4d0001 #11*256"})
        EXPECT_EQ(ErrorOf(push, CHECK_MINIMAL_PUSHES), SE_OK) << push;
}

TEST(Interpreter, KnowsTheOneStrictFormOfASignature)
{
    // The longest integer a signature may hold: 33 bytes, of which 00 keeps the ff behind it from
    // reading as negative. With tag and length it takes 35 bytes.
    const std::string r33 = "0221"
                            "00"
                            "ff" +
                            std::string(62, '0');
    EXPECT_TRUE(IsStrictDerSignature(ParseHexBytes("3006020101020101")));
    // Here the zero in front is needed, as 0x80 would be negative without it. The row "R padded"
    // has it before 7f, where it is not.
    EXPECT_TRUE(IsStrictDerSignature(ParseHexBytes("30080202008002020080")));
    // Two integers of 35 bytes make 70, or 0x46, and 72 bytes with the header. No hash type
    // follows, since this function takes the signature without it.
    EXPECT_TRUE(IsStrictDerSignature(ParseHexBytes("3046" + r33 + r33)));
    // Rows spoil one thing each and keep the rest consistent as far as they can. In "one byte too
    // long" S has 0x22 = 34 bytes and the outer length is raised to 0x47 to match, so only the
    // size of 73 is left to object to.
    const struct
    {
        const char* what;
        std::string hex;
    } cases[] = {
        {"empty", ""},
        {"a byte behind it", "300602010102010101"},
        {"one byte too long", "3047" + r33 + "022200ff" + std::string(64, '0')},
        {"no sequence", "3106020101020101"},
        {"outer length too short", "3005020101020101"},
        {"outer length too long", "3007020101020101"},
        {"R runs past the end", "3006020501020101"},
        {"R ends at the end", "3006020401020101"},
        {"S shorter than the rest", "300702010102010101"},
        {"S longer than the rest", "3006020101020201"},
        {"R is no integer", "3006030101020101"},
        {"S is no integer", "3006020101030101"},
        {"R empty", "3006020002020101"},
        {"S empty", "3006020201010200"},
        {"R negative", "3006020180020101"},
        {"S negative", "3006020101020180"},
        {"R padded", "30070202007f020101"},
        {"S padded", "30070201010202007f"},
    };
    for (const auto& test : cases)
        EXPECT_FALSE(IsStrictDerSignature(ParseHexBytes(test.hex))) << test.what;
}

TEST(Interpreter, StrictEncodingRefusesHybridKeys)
{
    // The first byte decides the size: 2 and 3 go with 33 bytes, 4 with 65. Hybrid keys begin with
    // 6 or 7 and are refused at their full size, and the empty key must be refused without reading
    // its first byte.
    const struct
    {
        unsigned char first;
        size_t nSize;
        bool fAccepted;
    } cases[] = {{2, 33, true},  {3, 33, true},  {4, 65, true},  {6, 65, false}, {7, 65, false},
                 {5, 33, false}, {2, 65, false}, {4, 33, false}, {2, 32, false}, {0, 0, false}};
    for (const auto& test : cases) {
        // The parentheses matter: this makes nSize copies of the first byte, where braces would
        // list two elements.
        Bytes key(test.nSize, test.first);
        EXPECT_EQ(CheckPubKeyFormat(key, CHECK_STRICT_ENCODING, nullptr), test.fAccepted) << int{test.first};
        // With all flags but this one, even an empty or hybrid key passes.
        EXPECT_TRUE(CheckPubKeyFormat(key, ~CHECK_STRICT_ENCODING, nullptr));
    }
}

// Signatures and keys are used up from the top, and only what is reached has to be well-formed.
TEST(Interpreter, MultiSigNeedsTheOrderOfTheKeys)
{
    // The top signature is tried against the top key; a miss uses up the key alone, a match uses
    // up both. It ends once fewer keys than signatures are left. For "sigB sigA" sigA misses keyC
    // and keyB, and one key remains for two signatures. That is also why "<01> sigD" with two keys
    // fails before <01> is looked at.
    const struct
    {
        // Both strings end with their count, as the opcode expects it. In "sigB 1" for "badkeyA
        // keyB 2" keyB is on top and matches, so the bad key is not reached. With the keys swapped
        // it comes first and its format is the error.
        std::string signatures, keys;
        ScriptErrorCode error;
    } cases[] = {
        {"sigA sigB 2", "keyA keyB keyC 3", SE_OK},
        {"sigA sigC 2", "keyA keyB keyC 3", SE_OK},
        {"sigB sigC 2", "keyA keyB keyC 3", SE_OK},
        {"sigA sigB sigC 3", "keyA keyB keyC 3", SE_OK},
        {"sigB sigA 2", "keyA keyB keyC 3", SE_CHECKMULTISIGVERIFY},
        {"sigA sigA 2", "keyA keyB keyC 3", SE_CHECKMULTISIGVERIFY},
        {"sigA sigD 2", "keyA keyB keyC 3", SE_CHECKMULTISIGVERIFY},
        {"0 sigC 2", "keyA keyB keyC 3", SE_CHECKMULTISIGVERIFY},
        {"sigA sigA 2", "keyA keyA 2", SE_OK},

        {"sigB 1", "badkeyA keyB 2", SE_OK},
        {"sigB 1", "keyB badkeyA 2", SE_PUBKEYTYPE},
        {"<01> sigC 2", "keyA keyB keyC 3", SE_SIG_DER},
        {"<01> sigD 2", "keyA keyB 2", SE_CHECKMULTISIGVERIFY},
        {"0 1", "badkeyA 1", SE_PUBKEYTYPE},
        {"0", "badkeyA 1", SE_OK},
    };
    // The 0 in front is the extra element that the opcode takes. The VERIFY form turns a false
    // result into an error code that the row can name.
    for (const auto& test : cases)
        EXPECT_EQ(ErrorOf("0 " + test.signatures + " " + test.keys + " CHECKMULTISIGVERIFY", CHECK_STRICT_ENCODING),
                  test.error)
            << test.signatures << " for " << test.keys;
}

TEST(Interpreter, SignaturesSignTheScriptWithoutThemselves)
{
    // The signed code starts behind the last OP_CODESEPARATOR that ran; a skipped one does not
    // count, and later ones stay in. Pushes of the signature under test are then cut out wherever
    // they stand. The row with empty signatures loses its 0 pushes in the same way, but keeps
    // "#0100", whose 00 is data. With OP_CHECKMULTISIG both signatures go, and sigC stays.
    const struct
    {
        std::string script, signedCode;
    } cases[] = {
        {"keyA CHECKSIG", "keyA CHECKSIG"},
        {"1 CODESEPARATOR keyA CODESEPARATOR CHECKSIG CODESEPARATOR", "CHECKSIG CODESEPARATOR"},
        {"0 IF CODESEPARATOR ENDIF keyA CHECKSIG", "0 IF CODESEPARATOR ENDIF keyA CHECKSIG"},
        {"sigA sigA sigB 2DROP DROP keyA CHECKSIG sigA", "sigB 2DROP DROP keyA CHECKSIG"},
        // Another form of the same push stays, and so do the same bytes within other data.
        {"#4c09300602014102010101 DROP keyA CHECKSIG", "#4c09300602014102010101 DROP keyA CHECKSIG"},
        {"#0a09300602014102010101 DROP keyA CHECKSIG", "#0a09300602014102010101 DROP keyA CHECKSIG"},
        {"DROP 0 0 keyA CHECKSIG 0 #0100", "DROP keyA CHECKSIG #0100"},
        {"sigA sigB sigC 2DROP DROP 0 SWAP sigB 2 keyA keyB 2 CHECKMULTISIG",
         "sigC 2DROP DROP 0 SWAP 2 keyA keyB 2 CHECKMULTISIG"},
    };
    for (const auto& test : cases) {
        // The signature starts on the stack, so a script holds it only where the row puts it
        // there.
        ScriptStack stack = StackOf("sigA");
        // Named, unlike the temporary in Evaluate, because its record is read after the run.
        const NameChecker checker;
        // Success means only that the script ran to its end: the row with an empty signature
        // leaves false on the stack and passes here.
        EXPECT_TRUE(EvaluateScript(stack, Assemble(test.script), 0, checker)) << test.script;
        EXPECT_EQ(checker.lastScriptCode, Assemble(test.signedCode)) << test.script;
    }
}

TEST(VerifyInputScript, LeavesTrueOnTop)
{
    // The first script's stack is the second one's start: 1 and 2 become 3, which equals 3. Only
    // the top counts at the end, so "0 1" passes, while an empty stack and the negative zero
    // <0080> do not.
    const struct
    {
        std::string scriptSig, scriptPubKey;
        uint32_t nFlags;
        ScriptErrorCode error;
    } cases[] = {
        {"0 1", "", 0, SE_OK},
        {"1 2", "ADD 3 EQUAL", 0, SE_OK},
        {"", "", 0, SE_EVAL_FALSE},
        {"1", "<0080>", 0, SE_EVAL_FALSE},
        {"RETURN", "1", 0, SE_OP_RETURN},
        {"1", "RETURN", 0, SE_OP_RETURN},
        {"1 NOP", "", 0, SE_OK},
        {"1 NOP", "", CHECK_SIGNATURE_PUSHES, SE_SIG_PUSHONLY},
        // Neither branches nor the second stack reach from one script into the other.
        {"1 1 IF", "ENDIF", 0, SE_UNBALANCED_CONDITIONAL},
        {"1 TOALTSTACK", "FROMALTSTACK", 0, SE_INVALID_ALTSTACK_OPERATION},
    };
    for (const auto& test : cases)
        EXPECT_EQ(Verify(Assemble(test.scriptSig), Assemble(test.scriptPubKey), test.nFlags), test.error)
            << test.scriptSig << " for " << test.scriptPubKey;
}

TEST(VerifyInputScript, RunsTheScriptWhoseHashWasPaid)
{
    // The arguments run against the redeem script: an extra 1 below sigA does no harm, but DROP
    // leaves an empty stack, which is false. "1 NOP" is refused although CHECK_SIGNATURE_PUSHES is
    // not set, as CHECK_P2SH demands pushes by itself.
    const struct
    {
        std::string arguments, redeemScript;
        ScriptErrorCode error;
    } cases[] = {
        {"sigA", "keyA CHECKSIG", SE_OK}, {"1 sigA", "keyA CHECKSIG", SE_OK}, {"sigB", "keyA CHECKSIG", SE_EVAL_FALSE},
        {"1", "DROP", SE_EVAL_FALSE},     {"", "RETURN", SE_OP_RETURN},       {"1 NOP", "NOP", SE_SIG_PUSHONLY},
    };
    for (const auto& test : cases) {
        const CScript redeemScript = Assemble(test.redeemScript);
        CScript scriptSig = Assemble(test.arguments);
        // Adds the whole script as one element on top of the arguments, where OP_HASH160 finds it.
        scriptSig << redeemScript;
        EXPECT_EQ(Verify(scriptSig, PayToScript(redeemScript), CHECK_P2SH), test.error) << test.redeemScript;
        // Without the flag the right hash is enough.
        EXPECT_EQ(Verify(scriptSig, PayToScript(redeemScript), 0), SE_OK);
        // The hash of another script makes OP_EQUAL leave false, and this is found before the
        // redeem script or the pushes are looked at. No row may use "1" as its redeem script, or
        // the hash would fit.
        EXPECT_EQ(Verify(scriptSig, PayToScript(Assemble("1")), CHECK_P2SH), SE_EVAL_FALSE);
    }
}

TEST(Interpreter, RandomScriptsDoNoHarm)
{
    // A fixed seed gives the same scripts on each run, so a failure can be repeated.
    std::mt19937 random(1);
    for (int i = 0; i < 20'000; ++i) {
        // Mostly small numbers, then mostly operations.
        CScript script;
        // Up to 11 numbers from 0 to 5, so that operations find operands, and small enough to
        // serve as counts and indexes.
        for (size_t n = random() % 12; n > 0; --n)
            script << OpcodeOfNumber(random() % 6);
        // Up to 29 bytes. Seven in eight are drawn from the 110 opcodes starting with OP_1NEGATE;
        // the rest may be any byte, including pushes that run past the end.
        for (size_t n = random() % 30; n > 0; --n)
            script.push_back(static_cast<unsigned char>(random() % 8 ? OP_1NEGATE + random() % 110 : random()));
        ScriptStack stack;
        // Any of the 32 bits may be set, also those without a flag.
        const auto nFlags = static_cast<uint32_t>(random());
        // The code is ignored, but Evaluate and Verify still check that it agrees with the bool.
        Evaluate(stack, script, nFlags);
        Verify(script, script, nFlags);
    }
}
