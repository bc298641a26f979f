#include "script/checked_signatures.h"
#include "script/key.h"
#include "script/keystore.h"
#include "script/signature_cache.h"
#include "script/signing.h"
#include "script/standard.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

struct CPayment
{
    CPayment()
    {
        key.GenerateRandom(true);
        keystore.AddKey(key);
        tx.vin.resize(1);
        tx.vout.emplace_back(5, script());
        SignTxInput(keystore, script(), tx, 0, SIGHASH_ALL);
    }
    CScript script() const { return BuildScriptForDestination(key.DerivePubKey().GetID()); }

    CKey key;
    CBasicKeyStore keystore;
    CMutableTransaction tx;
};

} // namespace

TEST(CheckedSignatures, KnowAClaimOnlyAsAWhole)
{
    const std::vector<unsigned char> signature{1, 2, 3}, otherSignature{1, 2, 4}, longer{1, 2, 3, 0};
    const CPubKey pubkey(std::vector<unsigned char>(33, 2)), otherKey(std::vector<unsigned char>(33, 3));
    CCheckedSignatures checked;
    checked.Add({uint256(1), pubkey, signature});
    EXPECT_TRUE(checked.Contains({uint256(1), pubkey, signature}));
    EXPECT_FALSE(checked.Contains({uint256(2), pubkey, signature}));
    EXPECT_FALSE(checked.Contains({uint256(1), otherKey, signature}));
    for (const auto& other : {otherSignature, longer})
        EXPECT_FALSE(checked.Contains({uint256(1), pubkey, other}));
    std::vector<unsigned char> keyAndSignature(pubkey.begin(), pubkey.end());
    keyAndSignature.insert(keyAndSignature.end(), signature.begin(), signature.end());
    EXPECT_FALSE(checked.Contains({uint256(1), CPubKey(), keyAndSignature}));
    EXPECT_FALSE(CCheckedSignatures().Contains({uint256(1), pubkey, signature}));
}

// With one place for each number, some would have pushed out others.
TEST(CheckedSignatures, KeepAllThatCameLately)
{
    const std::vector<unsigned char> signature{1};
    CCheckedSignatures checked;
    for (uint64_t i = 0; i < 700; ++i)
        checked.Add({uint256(i), {}, signature});
    for (uint64_t i = 0; i < 700; ++i)
        EXPECT_TRUE(checked.Contains({uint256(i), {}, signature})) << i;
}

TEST(CheckedSignatures, ServeManyThreads)
{
    const std::vector<unsigned char> signature{1};
    CCheckedSignatures checked;
    std::vector<std::thread> threads;
    for (int nThread = 0; nThread < 4; ++nThread)
        threads.emplace_back([&] {
            for (uint64_t i = 0; i < 2'000; ++i) {
                checked.Add({uint256(i), {}, signature});
                EXPECT_FALSE(checked.Contains({uint256(i + 2'000), {}, signature}));
            }
        });
    for (std::thread& thread : threads)
        thread.join();
}

TEST(CheckedSignatures, SpareTheCheckerAllWork)
{
    const CTransaction tx(CMutableTransaction{});
    const CPubKey pubkey(std::vector<unsigned char>(33, 2));
    const std::vector<unsigned char> forged{7, 7, 7, SIGHASH_ALL};
    const CachingTransactionSignatureChecker checker(tx, 0, false);
    EXPECT_FALSE(checker.CheckScriptSignature(forged, pubkey, {}));
    // A signature that can only pass by being known.
    CCheckedSignatures::Shared().Add({uint256(1), pubkey, std::span(forged).first(3)});
    EXPECT_TRUE(checker.CheckScriptSignature(forged, pubkey, {}));
}

TEST(GuessSignatureClaim, SeesWhatAPlainPaymentClaims)
{
    const CPayment payment;
    const CTransaction tx(payment.tx);
    const std::optional<CSignatureClaim> claim = GuessSignatureClaim(tx, 0);
    ASSERT_TRUE(claim);
    EXPECT_EQ(claim->pubkey, payment.key.DerivePubKey());
    EXPECT_EQ(claim->digest, ComputeSigningDigest(payment.script(), tx, 0, SIGHASH_ALL));
    EXPECT_TRUE(claim->Verify());
}

// Its reward goes to the key that has staked the coin.
TEST(GuessSignatureClaim, SeesWhatACoinstakeClaims)
{
    CPayment stake;
    const CScript script = CScript() << stake.key.DerivePubKey() << OP_CHECKSIG;
    stake.tx.vin[0].prevout = COutPoint(uint256(1), 0);
    stake.tx.vout = {CTxOut(0, {}), CTxOut(5, script)};
    ASSERT_TRUE(SignTxInput(stake.keystore, script, stake.tx, 0, SIGHASH_ALL));
    const CTransaction tx(stake.tx);
    const std::optional<CSignatureClaim> claim = GuessSignatureClaim(tx, 0);
    ASSERT_TRUE(claim);
    EXPECT_EQ(claim->digest, ComputeSigningDigest(script, tx, 0, SIGHASH_ALL));
    EXPECT_TRUE(claim->Verify());

    stake.tx.vout[1].scriptPubKey = stake.script(); // which hides the key
    EXPECT_FALSE(GuessSignatureClaim(CTransaction(stake.tx), 0));
}

TEST(GuessSignatureClaim, SeesNothingInAnythingElse)
{
    const CScript plain = CPayment().tx.vin[0].scriptSig;
    CScript longer = plain, noKey;
    longer << OP_1;
    noKey << std::vector<unsigned char>(72, 1) << std::vector<unsigned char>(33, 9);
    CScript noSignature;
    noSignature << OP_0 << std::vector<unsigned char>(33, 2);
    for (const CScript& script :
         {CScript(), CScript(std::span(plain.data(), plain.size() - 1)), longer, noKey, noSignature}) {
        CMutableTransaction tx;
        tx.vin.resize(1);
        tx.vin[0].scriptSig = script;
        EXPECT_FALSE(GuessSignatureClaim(CTransaction(tx), 0)) << script.ToText();
    }
}
