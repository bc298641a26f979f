/*
 * Tests the gate to the memory pool through both of its entries, the one that adds and the one
 * that merely answers. The fixture puts coins straight into a coins cache, without blocks, and
 * builds transactions that spend them. `Judge` sends one through the gate and turns the outcome
 * into a word to compare; the ban score and the reject code can be read from `state` afterwards.
 * The gate holds the policy and the hooks by reference, so a test changes the rules by writing to
 * these members.
 */
#include "chaindata/chain_params.h"
#include "chainstate/coins_cache.h"
#include "chainstate/validation_state.h"
#include "foundation/clock.h"
#include "mempool/mempool.h"
#include "script/hash160.h"
#include "script/standard.h"
#include "validation/hooks.h"
#include "validation/tx_admission.h"

#include <gtest/gtest.h>

namespace {

constexpr int kTipHeight = 1'000;

struct CLocks : CChainHooks
{
    // The 7 is just a hash that belongs to no transaction here, so whoever spends the locked coin
    // is in conflict. A null hash means that there is no lock.
    uint256 InstantLockOn(const COutPoint& out) const override { return out == locked ? uint256(7) : uint256(); }
    COutPoint locked;
};

// A pool over coins of 1 VRX each, which anybody may spend with the answer OP_1.
class TransactionGate : public testing::Test
{
protected:
    static void SetUpTestSuite() { SelectNetworkParams(NET_MAIN); }
    TransactionGate()
    {
        // Off, so that a transaction without a fee is not turned away for its priority.
        // WantsFeesOrOldCoins switches it on for its last cases.
        policy.fRelayPriority = false;
        // The clock stands still, so what the free relay limiter has counted does not fade between
        // two calls.
        SetMockTime(1'000'000);
    }
    ~TransactionGate() override { SetMockTime(0); }

    static CScript Push(const CScript& script) { return CScript() << std::span<const unsigned char>(script); }
    static CScript PayTo(const CScript& script) { return BuildScriptForDestination(CScriptID(Hash160(script))); }

    // `nLockTime` differs with each call, and with it the txid, so no coin replaces an earlier
    // one. There are two equal outputs so that the entry still holds something after a test has
    // spent the first.
    COutPoint NewCoin(CAmount nValue = UNITS_PER_COIN, int nHeight = 1, bool fFromCoinBase = false)
    {
        CMutableTransaction tx;
        tx.nLockTime = ++nCoins;
        tx.vout = {CTxOut(nValue, PayTo(redeem)), CTxOut(nValue, PayTo(redeem))};
        CUnspentOutputs coins(CTransaction(tx), nHeight);
        // Set by hand, since a transaction without inputs does not count as a coinbase.
        coins.fFromCoinBase = fFromCoinBase;
        *coinsTip.EditCoins(tx.GetHash()) = coins;
        return {tx.GetHash(), 0};
    }

    // The fee comes out as `nFee` for a coin of 1 VRX. A coin that is worth less pays less: see
    // the child in the first test.
    CMutableTransaction Spend(const COutPoint& coin, CAmount nFee) const
    {
        CMutableTransaction tx;
        tx.vin.emplace_back(coin, Push(redeem));
        tx.vout.emplace_back(UNITS_PER_COIN - nFee, PayTo(redeem));
        return tx;
    }

    // What was said of the transaction: "accepted", "missing", "silent" when there is nothing against it, or the
    // reason.
    std::string Judge(const CMutableTransaction& mutableTx, const CTxAdmission& admission = {}, bool fForPool = true)
    {
        const CTransaction tx(mutableTx);
        state = {};
        // Starts as true, so the gate has to clear it also where it refuses before it looks for
        // inputs; else the answer would be "missing" instead of the reason.
        bool fMissing = true;
        const bool fAccepted = fForPool ? gate.AcceptToMemoryPool(state, tx, coinsTip, kTipHeight, admission, &fMissing)
                                        : gate.AcceptableInputs(state, tx, coinsTip, kTipHeight, admission, &fMissing);
        if (fAccepted) {
            EXPECT_TRUE(state.IsValid());
            // An accepted transaction must be in the pool after the one entry, and must not be
            // there after the other.
            EXPECT_EQ(mempool.Contains(tx.GetHash()), fForPool);
            return "accepted";
        }
        return fMissing ? "missing" : state.IsValid() ? "silent" : state.GetRejectReason();
    }
    std::string Test(const CMutableTransaction& tx) { return Judge(tx, {}, false); }

    // Needs no signature: whoever shows this script has met it.
    const CScript redeem{OP_1, OP_NOP};
    CCoinsView empty;
    CCoinsViewCache coinsTip{&empty};
    CRelayPolicy policy;
    CLocks hooks;
    CTxMemPool mempool{policy.minRelayFeeRate};
    // Comes after the pool, the hooks and the policy, to which it keeps references.
    CTxGate gate{mempool, hooks, policy};
    CValidationState state;
    uint32_t nCoins = 0;
    static constexpr CAmount kFee = 100'000;
};

TEST_F(TransactionGate, LetsTransactionsInWithTheirChildren)
{
    const CMutableTransaction parent = Spend(NewCoin(), kFee);
    // The parent's output is already short of one `kFee`, so taking off two leaves the child a fee
    // of one.
    CMutableTransaction child = Spend({parent.GetHash(), 0}, 2 * kFee);
    EXPECT_EQ(Judge(child), "missing");
    // Asked first to show that it leaves no trace: had it added the parent, the next line would
    // say "silent".
    EXPECT_EQ(Test(parent), "accepted");
    EXPECT_EQ(Judge(parent), "accepted");
    EXPECT_EQ(Judge(parent), "silent") << "known";
    EXPECT_EQ(Judge(child), "accepted");
    EXPECT_EQ(mempool.GetEntries().at(child.GetHash()).nFee, kFee);
    // One unit less gives another txid, while the coin stays the same.
    child.vout[0].nValue -= 1;
    EXPECT_EQ(Judge(child), "silent") << "the first one that spends the coin stays";
}

TEST_F(TransactionGate, NamesTheRuleThatIsBroken)
{
    const auto changed = [](CMutableTransaction tx, auto change) {
        change(tx);
        return tx;
    };
    // A fresh coin for each case; with a shared one, a transaction that got in would make the
    // later ones "silent".
    const auto good = [&] { return Spend(NewCoin(), kFee); };
    COutPoint spent = NewCoin();
    // Output 1 stays unspent, so the transaction is still known and the answer is "spent", not
    // "missing".
    coinsTip.EditCoins(spent.hash)->SpendIndex(0);
    hooks.locked = NewCoin();
    // Blocks 992 and 991, which are 8 and 9 below the tip: the border of maturity runs between
    // them.
    const COutPoint young = NewCoin(UNITS_PER_COIN, kTipHeight - 8, true);
    const COutPoint ripe = NewCoin(UNITS_PER_COIN, kTipHeight - 9, true);

    CScript checks; // 15 that are skipped, and counted
    checks << OP_0 << OP_IF;
    for (int i = 0; i < 15; ++i)
        checks << OP_CHECKSIG;
    checks << OP_ENDIF << OP_1;

    const struct
    {
        // The lock time of 1'001 is not yet passed in the next block, 1'001, and counts only
        // because the sequence number is not the highest. A fee of -1 pays out one unit more than
        // comes in. The script in the last case has another hash than the one the coin names, so
        // the comparison leaves false on the stack.
        CMutableTransaction tx;
        const char* reason;
        int nBanScore;
        RejectCode code;
        const char* reasonOfTest; // when only its inputs matter
    } cases[] = {
        {changed(good(), [](auto& tx) { tx.vout.clear(); }), "bad-txns-vout-empty", 10, REJECT_INVALID,
         "bad-txns-vout-empty"},
        {changed(good(), [](auto& tx) { tx.vin[0] = CTxIn(COutPoint(), {OP_1, OP_1}); }), "coinbase", 100,
         REJECT_INVALID, "coinbase"},
        {changed(good(), [](auto& tx) { tx.vout.insert(tx.vout.begin(), CTxOut(0, {})); }), "coinstake", 100,
         REJECT_INVALID, "accepted"},
        {changed(good(), [](auto& tx) { tx.nVersion = 2; }), "version", 0, REJECT_NONSTANDARD, "accepted"},
        {changed(good(), [](auto& tx) { tx.nLockTime = kTipHeight + 1, tx.vin[0].nSequence = 0; }), "non-final", 0,
         REJECT_NONSTANDARD, "accepted"},
        {changed(good(), [](auto& tx) { tx.vin[0].scriptSig.clear(); }), "silent", 0, REJECT_NONE, "accepted"},
        {Spend(spent, kFee), "bad-txns-inputs-spent", 0, REJECT_DUPLICATE, "bad-txns-inputs-spent"},
        {Spend(hooks.locked, kFee), "tx-lock-conflict", 0, REJECT_INVALID, "tx-lock-conflict"},
        {Spend(young, kFee), "bad-txns-premature-spend-of-coinbase", 0, REJECT_INVALID,
         "bad-txns-premature-spend-of-coinbase"},
        {Spend(ripe, kFee), "accepted", 0, REJECT_NONE, "accepted"},
        {Spend(NewCoin(), -1), "insufficient fee", 0, REJECT_INSUFFICIENT_FEE, "insufficient fee"},
        {changed(good(), [](auto& tx) { tx.vin[0].scriptSig = CScript() << std::vector<unsigned char>{OP_0, OP_NOP}; }),
         "mandatory-script-verify-flag-failed (Script evaluated without error but finished with a false/empty top "
         "stack element)",
         100, REJECT_INVALID, "accepted"},
    };
    for (const auto& c : cases) {
        // `Test` goes first because it changes nothing. After `Judge`, `state` holds the score and
        // the code that the next lines compare.
        EXPECT_EQ(Test(c.tx), c.reasonOfTest) << c.reason;
        EXPECT_EQ(Judge(c.tx), c.reason);
        EXPECT_EQ(state.GetBanScore(), c.nBanScore) << c.reason;
        EXPECT_EQ(state.GetRejectCode(), c.code) << c.reason;
    }
}

TEST_F(TransactionGate, CountsSignatures)
{
    CMutableTransaction tx = Spend(NewCoin(), kFee);
    // 8'000 signature checks are just allowed, and the single one added below makes 8'001. `Test`
    // is used since it does not ask whether such outputs are standard.
    tx.vout.emplace_back(0, CScript(std::vector<unsigned char>(8'000, OP_CHECKSIG)));
    EXPECT_EQ(Test(tx), "accepted");
    tx.vout.emplace_back(0, CScript{OP_CHECKSIG});
    EXPECT_EQ(Test(tx), "bad-txns-too-many-sigops");
    EXPECT_EQ(state.GetRejectCode(), REJECT_NONSTANDARD);
}

TEST_F(TransactionGate, WantsFeesOrOldCoins)
{
    const auto large = [&](CAmount nFee) {
        CMutableTransaction tx = Spend(NewCoin(), nFee);
        // Makes about 50 kB, so 400'000 and 600'000 are some 8'000 and 12'000 per kilobyte, with
        // the default rate in between.
        tx.vout.emplace_back(0, CScript(std::vector<unsigned char>(50'000)));
        return tx;
    };
    EXPECT_EQ(Test(large(400'000)), "insufficient fee");
    EXPECT_EQ(Test(large(600'000)), "accepted");
    const CMutableTransaction wanted = large(0);
    // Holds for this txid alone, so the same transaction is tested below; `large(0)` would make
    // another one, with a new coin.
    mempool.PrioritiseTransaction(wanted.GetHash(), 0, 1);
    EXPECT_EQ(Test(wanted), "accepted");
    EXPECT_EQ(Judge(large(400'000), {.fLimitFree = false}, false), "accepted");
    EXPECT_EQ(Judge(large(400'000), {.fIgnoreFees = true}, false), "accepted");

    policy.fRelayPriority = true;
    EXPECT_EQ(Test(Spend(NewCoin(), 0)), "accepted") << "a coin of a thousand blocks";
    EXPECT_EQ(Test(Spend(NewCoin(UNITS_PER_COIN, kTipHeight), 0)), "insufficient priority");
    EXPECT_EQ(state.GetRejectCode(), REJECT_INSUFFICIENT_FEE);

    const CTxAdmission ours{.fRejectAbsurdFee = true};
    policy.minRelayFeeRate = CFeePerKilobyte(100);
    // Amounts have a fixed width, so the size measured with a fee of 0 is also that of the two
    // transactions below. The limit itself still passes, one unit more does not.
    const CAmount nMost = 10'000 * policy.minRelayFeeRate.FeeFor(SerialSizeOf(Spend(NewCoin(), 0), STREAM_NETWORK, 0));
    EXPECT_EQ(Judge(Spend(NewCoin(), nMost), ours, false), "accepted");
    EXPECT_EQ(Judge(Spend(NewCoin(), nMost + 1), ours, false), "absurdly high fee");
}

TEST_F(TransactionGate, LimitsWhatIsFree)
{
    CFreeRelayLimiter limiter;
    // A limit of 15 stands for 150'000 bytes, compared with the count before the new bytes are
    // added: 149'999 is below it, so one more byte passes, and then 150'000 is not.
    EXPECT_TRUE(limiter.Admit(149'999, 15));
    EXPECT_TRUE(limiter.Admit(1, 15));
    EXPECT_FALSE(limiter.Admit(1, 15));
    SetMockTime(900'000);
    EXPECT_FALSE(limiter.Admit(1, 15)) << "a clock that was set back";
    // Ten minutes after the clock that was set back, which the refused call must have taken over.
    // Of 150'000 bytes some 55'000 are left: below the 60'000 of limit 6, above the 50'000 of
    // limit 5.
    SetMockTime(900'600);
    EXPECT_TRUE(limiter.Admit(1, 6)) << "about 37 % are left";
    EXPECT_FALSE(limiter.Admit(1, 5));

    // With 0 not even the first free transaction passes, while one that pays is not counted.
    policy.nFreeRelayLimit = 0;
    EXPECT_EQ(Test(Spend(NewCoin(), 0)), "rate limited free transaction");
    EXPECT_EQ(Test(Spend(NewCoin(), kFee)), "accepted");
}

} // namespace
