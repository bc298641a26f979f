/*
 * Signs the inputs of a small transaction with the keys of three invented owners, then runs the
 * result through the interpreter or compares it with an expected script. The keys come from fixed
 * secrets, so the shared public keys and the 2-of-3 script are the same on each run. A store holds
 * the keys of the owners that a test names, which decides how far SignTxInput gets. Where owners
 * sign in turn, MergeSignatureScripts carries the earlier signatures over.
 */
#include "foundation/encodings.h"
#include "script/interpreter.h"
#include "script/keystore.h"
#include "script/script_text.h"
#include "script/signature_checker.h"
#include "script/signing.h"
#include "script/standard.h"

#include <gtest/gtest.h>

namespace {

// Three owners, one of whom writes the public key in full.
CKey KeyOf(int owner)
{
    CKey key;
    // Each byte of the secret is the owner's number, so KeyOf(1) gives the same key at every call.
    // The last argument is false for owner 2 alone, whose public key is therefore the long one.
    key.AssignSecret(std::vector<unsigned char>(CKey::SECRET_SIZE, static_cast<unsigned char>(owner)), owner != 2);
    return key;
}

// kTwoOfThree is built from this array at start-up, and variables of one source file are
// initialised from top to bottom, so the array has to stand above it.
const CPubKey kPubKeys[] = {KeyOf(1).DerivePubKey(), KeyOf(2).DerivePubKey(), KeyOf(3).DerivePubKey()};
const CScript kTwoOfThree = BuildMultisigScript(2, kPubKeys);

// Knows the 2-of-3 script whichever owners are named, so that a store with one key can still sign
// behind the hash of that script.
struct CStoreOf : CBasicKeyStore
{
    CStoreOf(std::initializer_list<int> owners)
    {
        for (const int owner : owners)
            AddKey(KeyOf(owner));
        AddCScript(kTwoOfThree);
    }
};

CScript PayTo(const CTxDestination& destination)
{
    return BuildScriptForDestination(destination);
}

CMutableTransaction TwoInputsAndOutputs()
{
    CMutableTransaction tx;
    // The two inputs spend different transactions. Even under 0x82, where a signature covers
    // neither the outputs nor the other input, their digests therefore differ.
    tx.vin = {CTxIn(uint256(1), 0), CTxIn(uint256(2), 0)};
    tx.vout = {CTxOut(1, {OP_1}), CTxOut(2, {OP_2})};
    return tx;
}

// Signs as people do who pass a transaction round: what others signed before stays.
void AddSignatures(const CKeyStore& owner, const CScript& scriptPubKey, CMutableTransaction& tx)
{
    // SignTxInput writes the script anew, so the earlier one has to be copied first. Its result is
    // not looked at: with one key of two it is false, though the signature is in the input.
    const CScript before = tx.vin[0].scriptSig;
    SignTxInput(owner, scriptPubKey, tx, 0, SIGHASH_ALL);
    tx.vin[0].scriptSig = MergeSignatureScripts(scriptPubKey, CTransaction(tx), 0, tx.vin[0].scriptSig, before);
}

} // namespace

TEST(Signing, SpendsEveryKindWithEveryHashType)
{
    CStoreOf store{1, 2, 3};
    std::vector<CScript> scripts{
        CScript() << kPubKeys[0] << OP_CHECKSIG,
        CScript() << kPubKeys[1] << OP_CHECKSIG,
        PayTo(kPubKeys[0].GetID()),
        PayTo(kPubKeys[1].GetID()),
        kTwoOfThree,
    };
    // The count is taken before the loop because the loop appends: five plain scripts become ten,
    // the second five paying to the hashes of the first.
    for (size_t i = 0, nPlain = scripts.size(); i < nPlain; ++i) {
        store.AddCScript(scripts[i]);
        scripts.push_back(PayTo(CScriptID(scripts[i])));
    }
    for (const CScript& script : scripts) {
        for (const uint32_t nHashType : {0x01, 0x02, 0x03, 0x81, 0x82, 0x83}) {
            SCOPED_TRACE(script.ToText() + " signed as " + std::to_string(nHashType));
            CMutableTransaction tx = TwoInputsAndOutputs();
            EXPECT_TRUE(SignTxInput(store, script, tx, 1, nHashType));
            const CScript& scriptSig = tx.vin[1].scriptSig;
            const MutableTransactionSignatureChecker checker(tx, 1), elsewhere(tx, 0);
            EXPECT_TRUE(VerifyInputScript(scriptSig, script, STANDARD_SCRIPT_CHECKS, checker));
            EXPECT_FALSE(VerifyInputScript(scriptSig, script, STANDARD_SCRIPT_CHECKS, elsewhere));
            EXPECT_EQ(MergeSignatureScripts(script, CTransaction(tx), 1, scriptSig, {}), scriptSig);
            EXPECT_EQ(MergeSignatureScripts(script, CTransaction(tx), 1, {}, scriptSig), scriptSig);
        }
    }
}

TEST(Signing, TellsWhatItCannotSign)
{
    const CScript inner = PayTo(CScriptID(kTwoOfThree)), data{OP_RETURN};
    CStoreOf store{1};
    store.AddCScript(inner);
    store.AddCScript(data);
    const struct
    {
        const char* what;
        CScript script;
        CScript scriptSig;
    } rows[] = {
        {"the key of somebody else", CScript() << kPubKeys[2] << OP_CHECKSIG, {}},
        {"its hash", PayTo(kPubKeys[2].GetID()), {}},
        {"an unknown redeem script", PayTo(CScriptID()), {}},
        {"a redeem script that pays to another", PayTo(CScriptID(inner)), CScript() << inner},
        {"data", data, {}},
        {"data behind a hash", PayTo(CScriptID(data)), CScript() << data},
        {"a script of no standard form", {OP_1}, {}},
    };
    for (const auto& row : rows) {
        CMutableTransaction tx = TwoInputsAndOutputs();
        // Something to overwrite: after a failure the input must hold what the row expects,
        // nothing or the bare redeem script, and not this old content.
        tx.vin[0].scriptSig = {OP_1};
        EXPECT_FALSE(SignTxInput(store, row.script, tx, 0, SIGHASH_ALL)) << row.what;
        EXPECT_EQ(tx.vin[0].scriptSig, row.scriptSig) << row.what;
    }
}

// Whoever has a signature of the digest that such inputs have can take all coins of the key.
TEST(Signing, NeverSignsASingleOutputThatIsNotThere)
{
    CMutableTransaction tx = TwoInputsAndOutputs();
    tx.vout.pop_back();
    for (const uint32_t nHashType : {0x03, 0x83}) {
        // The store does hold the key, so the refusal comes from output 1 being gone.
        EXPECT_FALSE(SignTxInput(CStoreOf({1}), PayTo(kPubKeys[0].GetID()), tx, 1, nHashType));
        EXPECT_TRUE(tx.vin[1].scriptSig.empty());
    }
}

TEST(Signing, FindsTheOutputInTheTransactionBefore)
{
    CMutableTransaction txFrom;
    // Output 1 pays to owner 1 and output 0 to no key, so signing works out only if prevout.n
    // picks the right one.
    txFrom.vout = {CTxOut(1, {OP_1}), CTxOut(1, PayTo(kPubKeys[0].GetID()))};
    CMutableTransaction tx = TwoInputsAndOutputs();
    tx.vin[0].prevout.n = 1;
    const CStoreOf store{1};
    EXPECT_TRUE(SignTxInputFromTx(store, CTransaction(txFrom), tx, 0, SIGHASH_ALL));
    tx.vin[0].prevout.n = 2;
    EXPECT_DEATH(SignTxInputFromTx(store, CTransaction(txFrom), tx, 0, SIGHASH_ALL), "prevout.n < txFrom.vout.size");
    // Input 2 is one past the end. The check of nIn has to come before anything is read from the
    // input.
    EXPECT_DEATH(SignTxInputFromTx(store, CTransaction(txFrom), tx, 2, SIGHASH_ALL), "nIn < tx.vin.size");
}

TEST(Signing, GivesTheSameTransactionWhoeverOfTheOwnersSignsFirst)
{
    for (const CScript& script : {kTwoOfThree, PayTo(CScriptID(kTwoOfThree))}) {
        CMutableTransaction together = TwoInputsAndOutputs();
        EXPECT_TRUE(SignTxInput(CStoreOf({2, 3}), script, together, 0, SIGHASH_ALL));
        for (const auto& [first, second] : {std::pair(2, 3), std::pair(3, 2)}) {
            CMutableTransaction tx = TwoInputsAndOutputs();
            AddSignatures(CStoreOf({first}), script, tx);
            EXPECT_FALSE(VerifyInputScript(tx.vin[0].scriptSig, script, STANDARD_SCRIPT_CHECKS,
                                           MutableTransactionSignatureChecker(tx, 0)));
            AddSignatures(CStoreOf({first}), script, tx); // signing twice does not count twice
            AddSignatures(CStoreOf({second}), script, tx);
            // Equal bytes need signatures in the order of the keys, not of signing, and a
            // signature that comes out the same each time it is made.
            EXPECT_EQ(tx.vin[0].scriptSig, together.vin[0].scriptSig);
        }
    }
}

TEST(Signing, MergesOnlyWhatSignsTheInput)
{
    CMutableTransaction tx = TwoInputsAndOutputs();
    SignTxInput(CStoreOf({3}), kTwoOfThree, tx, 0, SIGHASH_ALL);
    const CScript valid = tx.vin[0].scriptSig;
    // A genuine signature of a key in the script, but made for input 1, so it must not count for
    // input 0.
    SignTxInput(CStoreOf({1}), kTwoOfThree, tx, 1, SIGHASH_ALL);
    const CScript elsewhere = tx.vin[1].scriptSig;
    const CScript rubbish = ParseScriptText("0 'a' 0x4c0130 17 2");

    CScript expected = valid; // and an empty element for the signature that is missing
    expected << OP_0;
    for (const CScript& other : {elsewhere, rubbish, valid, CScript()}) {
        EXPECT_EQ(MergeSignatureScripts(kTwoOfThree, CTransaction(tx), 0, valid, other), expected);
        EXPECT_EQ(MergeSignatureScripts(kTwoOfThree, CTransaction(tx), 0, other, valid), expected);
    }
    // Without a known form to go by, the longer script is kept, and the first of two that are
    // equally long.
    EXPECT_EQ(MergeSignatureScripts({OP_1}, CTransaction(tx), 0, ParseScriptText("'a'"), ParseScriptText("'b' 'c'")),
              ParseScriptText("'b' 'c'"));
    EXPECT_EQ(MergeSignatureScripts({OP_1}, CTransaction(tx), 0, ParseScriptText("'a'"), ParseScriptText("'b'")),
              ParseScriptText("'a'"));
}

TEST(Signing, MergesWhatAnOwnerWithSeveralPlacesSigned)
{
    CPubKey inFull = kPubKeys[0];
    ASSERT_TRUE(inFull.ToUncompressed());
    for (const CPubKey& again : {kPubKeys[0], inFull}) {
        // Owner 1 has places 0 and 2, so one secret has to provide two of the three signatures. A
        // merge that dropped the second as a duplicate would leave the input short.
        const CScript script = BuildMultisigScript(3, std::array{kPubKeys[0], kPubKeys[1], again});
        CStoreOf store{1, 2};
        CKey key;
        // The full form of the public key has another CKeyID, so the store needs it as a key of
        // its own.
        key.AssignSecret(KeyOf(1), false);
        store.AddKey(key);
        CMutableTransaction tx = TwoInputsAndOutputs();
        EXPECT_TRUE(SignTxInput(store, script, tx, 0, SIGHASH_ALL));
        const CScript& scriptSig = tx.vin[0].scriptSig;
        EXPECT_EQ(MergeSignatureScripts(script, CTransaction(tx), 0, scriptSig, {}), scriptSig);
    }
}
