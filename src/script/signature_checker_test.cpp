/*
 * Pins the signing digest to fixed values and checks which signatures the transaction checkers
 * accept. One serialized transaction serves all tests. The digest test covers the hash types on
 * each input, including those that have no output of their own. The checker tests sign with fixed
 * secrets, then change one circumstance at a time and expect a refusal unless the hash type leaves
 * that part unsigned.
 */
#include "script/interpreter.h"
#include "script/key.h"
#include "script/signature_checker.h"
#include "support/record_hex.h"

#include <gtest/gtest.h>

namespace {

// Three inputs with signature scripts and sequences of their own, and two outputs.
const std::string kTransaction = "02000000"
                                 "03"
                                 "1111111111111111111111111111111111111111111111111111111111111111"
                                 "00000000020151ffffffff"
                                 "2222222222222222222222222222222222222222222222222222222222222222"
                                 "07000000025152feffffff"
                                 "3333333333333333333333333333333333333333333333333333333333333333"
                                 "010000000005000000"
                                 "02"
                                 "00f2052a010000000151"
                                 "87d61200000000001976a914444444444444444444444444444444444444444488ac"
                                 "04030201";

// The digest must have been computed with the same hash type, because the checker reads the type
// from the last byte and computes the digest again from it.
std::vector<unsigned char> Sign(const CKey& key, const uint256& digest, uint32_t nHashType)
{
    std::vector<unsigned char> signature;
    EXPECT_TRUE(key.SignDer(digest, signature));
    signature.push_back(static_cast<unsigned char>(nHashType));
    return signature;
}

} // namespace

// The digests were computed by a few lines of another language from the description of the bytes.
TEST(SigningDigest, IsTheOneThatAllNodesCompute)
{
    // Types 0x00, 0x01, 0x04 and 0x12345601 all sign every output, yet their digests differ
    // because the type itself is hashed. In 0xe3 the lower five bits are 3 and the bit 0x80 is
    // set, so it is handled like 0x83, again with a digest of its own.
    const struct
    {
        uint32_t nIn, nHashType;
        const char* digest;
    } cases[] = {
        {1, 0x00, "28c0fffde486bf7ee01f184b1c91d38e2d1f1d14094d701ff2f8d897f8ba9657"},
        {1, 0x01, "fd8513c214b1191c455ed2ccbd28df39d264c807b96387b3329fc6d6f25230bf"},
        {1, 0x02, "07186e996e36a040b4634eeff79a689d61b0c7c4db311983eb86e798b7b0425d"},
        {1, 0x03, "18003ab82833b445a69cc7e443dc1ae9623313b7177baed365a49a569ea107d1"},
        {1, 0x04, "1cc614796f91f01dd19984741da514d98f1c4447a42c322633e3330298f54e8f"},
        {1, 0x81, "2067e30c9f46d3a9ea117358e740c67bcbf48cad95d71305e83fda8a7568b31e"},
        {1, 0x82, "c8a09d53582404ee2e77c3036b366662d055bb5f787eb5fc4d241b2ac07e4643"},
        {1, 0x83, "61bc15052e54612f7b737786ff5c05c38424a7474070c40825f6007a70db5ad7"},
        {1, 0xe3, "26d4ca5d44b74586afc4091b4c671cfd0d22b37fc72804be7e896940f3616be8"},
        {1, 0x12345601, "c318a67932cf95770ca9aaaa9a6b457220675e5000e01fb4e235f34ee6d4342b"},
        {0, 0x03, "a1e34fd46e653ae32cb1b77f54094cda003c84b87b062706640bc70b9fd6df06"},
        {2, 0x01, "529178f12c3c52c7b7651d4e19990b0150c5b3f7882fb048676854510aac4e1c"},
        {2, 0x02, "18c5b1163f6774fb1755d2c16f1e5ccf66722c0ca9d77dfdbd1cc44a15403166"},
        // There is no third output, and no fourth input.
        {2, 0x03, "0000000000000000000000000000000000000000000000000000000000000001"},
        {2, 0x83, "0000000000000000000000000000000000000000000000000000000000000001"},
        {3, 0x01, "0000000000000000000000000000000000000000000000000000000000000001"},
    };
    const auto tx = FromHex<CTransaction>(kTransaction);
    // Of the four separators, the two within pushed data are signed.
    const CScript scriptCode{OP_DUP, OP_CODESEPARATOR, 2, 0xab, 0xab, OP_CODESEPARATOR, OP_CHECKSIG};
    // What is hashed is OP_DUP, the push of two bytes and OP_CHECKSIG: five of the seven bytes. A
    // failure prints the hash type in decimal, so 131 means 0x83.
    for (const auto& test : cases)
        EXPECT_EQ(ComputeSigningDigest(scriptCode, tx, test.nIn, test.nHashType).ToText(), test.digest)
            << "input " << test.nIn << ", hash type " << test.nHashType;
}

TEST(TransactionSignatureChecker, AcceptsOnlyWhatWasSignedForThisInput)
{
    CKey key, otherKey;
    key.AssignSecret(std::vector<unsigned char>(32, 1), true);
    otherKey.AssignSecret(std::vector<unsigned char>(32, 2), true);
    const CPubKey pubkey = key.DerivePubKey();
    CScript script, otherScript;
    script << OP_CHECKSIG;
    otherScript << OP_NOP << OP_CHECKSIG;
    CMutableTransaction tx(FromHex<CTransaction>(kTransaction));
    const CTransaction signedTx(tx);
    // SIGHASH_NONE leaves the outputs unsigned, which the end of this test relies on.
    const auto signature = Sign(key, ComputeSigningDigest(script, signedTx, 1, SIGHASH_NONE), SIGHASH_NONE);

    const TransactionSignatureChecker checker(signedTx, 1);
    EXPECT_TRUE(checker.CheckScriptSignature(signature, pubkey, script));
    EXPECT_FALSE(checker.CheckScriptSignature(signature, pubkey, otherScript));
    EXPECT_FALSE(checker.CheckScriptSignature(signature, otherKey.DerivePubKey(), script));
    // A key that is one byte short is invalid and is refused before any digest is computed.
    EXPECT_FALSE(checker.CheckScriptSignature(signature, std::span(pubkey).first(32), script));
    EXPECT_FALSE(checker.CheckScriptSignature({}, pubkey, script));
    // Input 0 has another digest, since the script code then stands at another place in the
    // transaction.
    EXPECT_FALSE(TransactionSignatureChecker(signedTx, 0).CheckScriptSignature(signature, pubkey, script));
    auto otherType = signature;
    // The signature proper is untouched, but the checker now computes the digest for all outputs.
    otherType.back() = SIGHASH_ALL;
    EXPECT_FALSE(checker.CheckScriptSignature(otherType, pubkey, script));

    tx.vout.clear(); // which the hash type allows
    const MutableTransactionSignatureChecker withoutOutputs(tx, 1);
    // The lock time is signed under every hash type. The checker made before this line holds its
    // own copy and still accepts; one made afterwards copies the changed transaction and refuses.
    tx.nLockTime = 0;
    EXPECT_TRUE(withoutOutputs.CheckScriptSignature(signature, pubkey, script)) << "it looks at what changed later";
    EXPECT_FALSE(MutableTransactionSignatureChecker(tx, 1).CheckScriptSignature(signature, pubkey, script));
}

// Old blocks may hold such signatures, so refusing them would split the chain.
TEST(TransactionSignatureChecker, AcceptsSignaturesOfTheNumberOneWhereTheOutputIsMissing)
{
    CKey key;
    key.AssignSecret(std::vector<unsigned char>(32, 1), false);
    const auto tx = FromHex<CTransaction>(kTransaction);
    CScript scriptSig, scriptPubKey;
    // No transaction is needed to make this signature, only the number one as digest.
    scriptSig << Sign(key, uint256(1), SIGHASH_SINGLE);
    scriptPubKey << key.DerivePubKey() << OP_CHECKSIG;
    // Input 2 has no output 2, as there are only two outputs, so its digest is the number one.
    // Input 1 has its output and thus a real digest, which this signature does not fit.
    EXPECT_TRUE(VerifyInputScript(scriptSig, scriptPubKey, STANDARD_SCRIPT_CHECKS, TransactionSignatureChecker(tx, 2)));
    EXPECT_FALSE(
        VerifyInputScript(scriptSig, scriptPubKey, STANDARD_SCRIPT_CHECKS, TransactionSignatureChecker(tx, 1)));
}
