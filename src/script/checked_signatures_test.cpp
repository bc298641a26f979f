/*
 * Tests the store of verified claims and the guess of the script that an input spends. The store
 * tests work on local CCheckedSignatures objects rather than on the shared one, so no test sees
 * claims of another. CPayment supplies real signed transactions where a claim needs one; the other
 * store tests add made-up signatures, because Add takes the caller's word and verifies nothing.
 * The guess tests compare the result with the script that was really signed for, and run Verify
 * where a signature exists.
 */
#include "script/checked_signatures.h"
#include "script/key.h"
#include "script/keystore.h"
#include "script/signature_checker.h"
#include "script/signing.h"
#include "script/standard.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

// A transaction whose single input is validly signed for a script that pays to a fresh random key.
// Two payments therefore differ in key, script and transaction id.
struct CPayment
{
    CPayment()
    {
        key.GenerateRandom(true);
        keystore.AddKey(key);
        tx.vin.resize(1);
        // The output has to exist before the signing below, because SIGHASH_ALL covers the
        // outputs. That it pays the same script as the input spends is of no importance.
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
    // One signature differs in its last byte, the other merely has a zero behind it, so a name
    // that ignored length or trailing zeros would fail here.
    const std::vector<unsigned char> signature{1, 2, 3}, otherSignature{1, 2, 4}, longer{1, 2, 3, 0};
    const CPubKey pubkey(std::vector<unsigned char>(33, 2)), otherKey(std::vector<unsigned char>(33, 3));
    CCheckedSignatures checked;
    checked.Add(CSignatureClaim{uint256(1), pubkey, signature});
    EXPECT_TRUE(checked.Contains(CSignatureClaim{uint256(1), pubkey, signature}));
    EXPECT_FALSE(checked.Contains(CSignatureClaim{uint256(2), pubkey, signature}));
    EXPECT_FALSE(checked.Contains(CSignatureClaim{uint256(1), otherKey, signature}));
    for (const auto& other : {otherSignature, longer})
        EXPECT_FALSE(checked.Contains(CSignatureClaim{uint256(1), pubkey, other}));
    // The same 33 + 3 = 36 bytes as in the stored claim, but with the border moved: the key is
    // empty and the signature holds everything. The name must depend on where the key ends, not
    // just on the joined bytes.
    std::vector<unsigned char> keyAndSignature(pubkey.begin(), pubkey.end());
    keyAndSignature.insert(keyAndSignature.end(), signature.begin(), signature.end());
    EXPECT_FALSE(checked.Contains(CSignatureClaim{uint256(1), CPubKey(), keyAndSignature}));
    // Another store knows nothing of what was added to this one.
    EXPECT_FALSE(CCheckedSignatures().Contains(CSignatureClaim{uint256(1), pubkey, signature}));
}

// With one place for each number, some would have pushed out others.
TEST(CheckedSignatures, KeepAllThatCameLately)
{
    const std::vector<unsigned char> signature{1};
    CCheckedSignatures checked;
    // If the names spread evenly over the 16384 numbers, 700 claims make about 700 * 699 / 2 /
    // 16384 = 15 pairs that share one. With four places a claim is lost only when five meet on one
    // number, which is very unlikely here.
    for (uint64_t i = 0; i < 700; ++i)
        checked.Add(CSignatureClaim{uint256(i), {}, signature});
    for (uint64_t i = 0; i < 700; ++i)
        EXPECT_TRUE(checked.Contains(CSignatureClaim{uint256(i), {}, signature})) << i;
}

TEST(CheckedSignatures, ServeManyThreads)
{
    const std::vector<unsigned char> signature{1};
    CCheckedSignatures checked;
    std::vector<std::thread> threads;
    // All four threads add the same claims, 0 to 1999, and ask for 2000 to 3999, which nobody
    // adds. That answer must be false however the threads interleave. Whether an added claim is
    // still there is not asked, since later ones may have pushed it out.
    for (int nThread = 0; nThread < 4; ++nThread)
        threads.emplace_back([&] {
            for (uint64_t i = 0; i < 2'000; ++i) {
                checked.Add(CSignatureClaim{uint256(i), {}, signature});
                EXPECT_FALSE(checked.Contains(CSignatureClaim{uint256(i + 2'000), {}, signature}));
            }
        });
    // The threads use the store by reference, so they must end before it goes; destroying a thread
    // that was not joined would also end the program.
    for (std::thread& thread : threads)
        thread.join();
}

TEST(CheckedSignatures, KnowAnInputOnlyWithItsScript)
{
    const CPayment payment, other;
    // A CInputClaim holds references, so what it points to needs a name or must live until the end
    // of the same expression, as the temporaries below do.
    const CTransaction tx(payment.tx), otherTx(other.tx);
    const CScript script = payment.script(), otherScript = other.script();
    CCheckedSignatures checked;
    checked.Add(CInputClaim{tx, 0, script});
    // A second transaction object with the same content makes the same claim: the id counts, not
    // the address.
    EXPECT_TRUE(checked.Contains(CInputClaim{CTransaction(payment.tx), 0, payment.script()}));
    EXPECT_FALSE(checked.Contains(CInputClaim{tx, 0, otherScript}));
    // The transaction has no input 1, but Contains merely compares names and does not look the
    // input up.
    EXPECT_FALSE(checked.Contains(CInputClaim{tx, 1, script}));
    EXPECT_FALSE(checked.Contains(CInputClaim{otherTx, 0, script}));
}

TEST(GuessSpentScript, SeesWhatAPlainPaymentSpends)
{
    CPayment payment;
    const CScript script = GuessSpentScript(CTransaction(payment.tx), 0);
    EXPECT_EQ(script, payment.script());
    EXPECT_TRUE((CInputClaim{CTransaction(payment.tx), 0, script}.Verify()));
    // The script stays the one guessed before, so it is the changed amount alone that spoils the
    // signature.
    ++payment.tx.vout[0].nValue; // which is signed
    EXPECT_FALSE((CInputClaim{CTransaction(payment.tx), 0, script}.Verify()));
}

// Its reward goes to the key that has staked the coin.
TEST(GuessSpentScript, SeesWhatACoinstakeSpends)
{
    CPayment stake;
    const CScript script = CScript() << stake.key.DerivePubKey() << OP_CHECKSIG;
    // The new prevout and outputs void the signature that the constructor made, so the input is
    // signed again below, after the last change.
    stake.tx.vin[0].prevout = COutPoint(uint256(1), 0);
    // The empty first output marks a coinstake; the second one carries the reward, and its script
    // is what the guess can go by.
    stake.tx.vout = {CTxOut(0, {}), CTxOut(5, script)};
    ASSERT_TRUE(SignTxInput(stake.keystore, script, stake.tx, 0, SIGHASH_ALL));
    const CTransaction tx(stake.tx);
    EXPECT_EQ(GuessSpentScript(tx, 0), script);
    EXPECT_TRUE((CInputClaim{tx, 0, script}.Verify()));

    // With one more opcode the reward script is no longer just a key and OP_CHECKSIG, so it is not
    // offered as a guess.
    stake.tx.vout[1].scriptPubKey << OP_CHECKSIG; // nobody runs a stranger's script for nothing
    EXPECT_TRUE(GuessSpentScript(CTransaction(stake.tx), 0).empty());
}

TEST(GuessSpentScript, SeesNothingInAnythingElse)
{
    // A signature and a key, as the signed payment brings them. The variants below each spoil one
    // thing about this form.
    const CScript plain = CPayment().tx.vin[0].scriptSig;
    CScript longer = plain, noKey, alone;
    longer << OP_1;
    // A compressed public key starts with 2 or 3, so 33 bytes of 9 are none.
    noKey << std::vector<unsigned char>(72, 1) << std::vector<unsigned char>(33, 9);
    // A signature by itself is enough for a coinstake only, and the transaction below has no
    // outputs at all.
    alone << std::vector<unsigned char>(72, 1);
    CScript noSignature;
    // OP_0 pushes an empty value where the signature should stand.
    noSignature << OP_0 << std::vector<unsigned char>(33, 2);
    for (const CScript& script :
         {CScript(), CScript(std::span(plain.data(), plain.size() - 1)), longer, noKey, alone, noSignature}) {
        CMutableTransaction tx;
        tx.vin.resize(1);
        tx.vin[0].scriptSig = script;
        EXPECT_TRUE(GuessSpentScript(CTransaction(tx), 0).empty()) << script.ToText();
    }
}
