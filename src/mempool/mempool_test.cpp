/*
 * Builds small families of transactions above a made-up chain and checks what the pool keeps,
 * gives back and counts. Confirmed puts a coin into the chain's view, Spend makes a transaction,
 * and Add also puts it into the pool. Out names an output for the next one to spend, so parents
 * have to be made before their children. The fixture's CheckConsistency then has the pool compare
 * its own books with those coins.
 */
#include "chaindata/chain_params.h"
#include "chainstate/coins_cache.h"
#include "mempool/mempool.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// Coins that the chain has, and a pool above them. A letter names a transaction.
class Mempool : public testing::Test
{
protected:
    // The network is a global choice, and the coinbase maturity that the pool asks for depends on
    // it.
    Mempool() { SelectNetworkParams(NET_MAIN); }

    // Spends the given outputs and has three of its own.
    static CTransaction Spend(const std::vector<COutPoint>& prevouts)
    {
        CMutableTransaction tx;
        for (const COutPoint& prevout : prevouts)
            tx.vin.push_back(CTxIn(prevout));
        // Three alike, so that several children can spend from one parent without a conflict.
        tx.vout.assign(3, CTxOut(UNITS_PER_COIN, CScript() << OP_1));
        return CTransaction(tx);
    }

    CTransaction Add(const std::vector<COutPoint>& prevouts)
    {
        const CTransaction tx = Spend(prevouts);
        pool.AddEntryUnchecked(CMemPoolEntry(tx, 1000, 0, 0, 100));
        return tx;
    }

    // An output of a transaction that the chain has.
    COutPoint Confirmed(int nHeight = 1, bool fFromCoinStake = false)
    {
        // A running number serves as the id, so each call makes a new coin and no transaction has
        // to exist for it.
        const uint256 txid(++nCoins);
        CCoinsCacheEditor editor = coinsTip.EditCoins(txid);
        editor->vout = {CTxOut(UNITS_PER_COIN, CScript() << OP_1)};
        editor->nHeight = nHeight;
        editor->fFromCoinStake = fFromCoinStake;
        return {txid, 0};
    }

    void CheckConsistency()
    {
        // Stands in for the chain's rules: each input must still be there to spend, and the
        // outputs are added for the children. The pool passes a layer above coinsTip, which itself
        // stays as it is.
        pool.CheckConsistency(coinsTip, [](const CTransaction& tx, CCoinsViewCache& coins) {
            for (const CTxIn& input : tx.vin)
                if (!coins.EditCoins(input.prevout.hash)->SpendIndex(input.prevout.n))
                    return false;
            *coins.EditCoins(tx.GetHash()) = CUnspentOutputs(tx, 1'000'000);
            return true;
        });
    }

    static std::vector<uint256> IdsOf(const std::vector<CTransaction>& vtx)
    {
        std::vector<uint256> vTxids;
        for (const CTransaction& tx : vtx)
            vTxids.push_back(tx.GetHash());
        // Sorted like the pool's own list, so that the order of removal does not matter but a
        // transaction returned twice would show.
        std::sort(vTxids.begin(), vTxids.end());
        return vTxids;
    }

    uint64_t nCoins = 0;
    // Must come before coinsTip, which keeps its address.
    CCoinsView empty;
    CCoinsViewCache coinsTip{&empty};
    CTxMemPool pool{CFeePerKilobyte(10'000), true};
};

COutPoint Out(const CTransaction& tx, uint32_t n)
{
    return {tx.GetHash(), n};
}

} // namespace

TEST_F(Mempool, RemovesWithATransactionWhatDependsOnIt)
{
    const CTransaction a = Add({Confirmed()});
    const CTransaction b = Add({Out(a, 0)});
    // Depends on a directly and through b, and still has to be returned just once.
    const CTransaction c = Add({Out(a, 2), Out(b, 1)});
    const CTransaction other = Add({Confirmed()});
    CheckConsistency();

    EXPECT_EQ(IdsOf(pool.RemoveTx(a.GetHash())), IdsOf({a, b, c}));
    EXPECT_EQ(pool.ListTxids(), IdsOf({other}));
    EXPECT_EQ(pool.FindSpender(a.vin[0].prevout), nullptr);
    EXPECT_TRUE(pool.RemoveTx(a.GetHash()).empty());
    CheckConsistency();
}

// As after its block was disconnected, when it may not come back.
TEST_F(Mempool, RemovesWhatDependsOnATransactionThatIsNotInIt)
{
    // Never added to the pool; only its descendants are.
    const CTransaction gone = Spend({Confirmed()});
    const CTransaction a = Add({Out(gone, 1)});
    const CTransaction b = Add({Out(a, 0)});
    EXPECT_EQ(IdsOf(pool.RemoveTx(gone.GetHash())), IdsOf({a, b}));
    CheckConsistency();
}

TEST_F(Mempool, BlockTakesItsTransactionsAndWhatTheyContradict)
{
    const COutPoint disputed = Confirmed();
    const CTransaction confirmed = Add({Confirmed()});
    const CTransaction child = Add({Out(confirmed, 0)});
    // Spends two outputs, of which the block contradicts one. That is enough to lose.
    const CTransaction loser = Add({disputed, Confirmed()});
    const CTransaction childOfLoser = Add({Out(loser, 0)});
    const CTransaction winner = Spend({disputed});
    pool.PrioritiseTransaction(winner.GetHash(), 1, 1);

    // The child of the confirmed transaction stays, because its input is now in the chain. The
    // block's outputs are not put into coinsTip here, so a consistency check would not find that
    // input.
    EXPECT_EQ(IdsOf(pool.RemoveForNewBlock({confirmed, winner}, 101)), IdsOf({loser, childOfLoser}));
    EXPECT_EQ(pool.ListTxids(), IdsOf({child}));
    EXPECT_NE(pool.FindSpender(Out(confirmed, 0)), nullptr);
    double dPriority = 0;
    CAmount nFee = 0;
    pool.ApplyFeeDeltas(winner.GetHash(), dPriority, nFee);
    EXPECT_EQ(nFee, 0) << "remembered for a transaction that is done with";
}

TEST_F(Mempool, RewardsThatAreTooYoungAgainTakeTheirSpendersAlong)
{
    const int nMaturity = Params().GetCoinbaseMaturity();
    // One of its two inputs is a reward from height 91, and a single one that is too young
    // decides.
    const CTransaction young = Add({Confirmed(), Confirmed(91, true)});
    const CTransaction child = Add({Out(young, 0)});
    const CTransaction old = Add({Confirmed(90, true)});
    const CTransaction ordinary = Add({Confirmed(99)});
    // 91 + m - 91 = m, just old enough. One block lower it is m - 1, and the transaction goes with
    // its child, while the reward from height 90 is still exactly old enough.
    pool.RemoveImmatureCoinbaseSpends(coinsTip, 91 + nMaturity);
    EXPECT_EQ(pool.Count(), 4u);
    pool.RemoveImmatureCoinbaseSpends(coinsTip, 90 + nMaturity);
    EXPECT_EQ(pool.ListTxids(), IdsOf({old, ordinary}));
}

TEST_F(Mempool, AddsItsOutputsToAView)
{
    CMutableTransaction mutableTx(Spend({Confirmed()}));
    mutableTx.vout[1].scriptPubKey = CScript() << OP_RETURN;
    const CTransaction a(mutableTx);
    pool.AddEntryUnchecked(CMemPoolEntry(a, 0, 0, 0, 100));
    // Its spending shows in the pool's links alone: the view goes on offering output 0 until
    // RemoveSpentByPool is asked.
    Add({Out(a, 0)});
    const COutPoint confirmed = Confirmed();

    const CCoinsViewMemPool view(&coinsTip, pool);
    CUnspentOutputs coins;
    ASSERT_TRUE(view.ReadCoins(a.GetHash(), coins));
    EXPECT_EQ(coins.nHeight, MEMPOOL_HEIGHT);
    EXPECT_TRUE(coins.IsAvailable(0));
    EXPECT_FALSE(coins.IsAvailable(1)) << "although nobody can spend it";
    pool.RemoveSpentByPool(a.GetHash(), coins);
    EXPECT_FALSE(coins.IsAvailable(0));
    EXPECT_TRUE(coins.IsAvailable(2));

    EXPECT_TRUE(view.ReadCoins(confirmed.hash, coins));
    // That was its one output. What remains is an empty record, which the view must report as
    // missing.
    coinsTip.EditCoins(confirmed.hash)->SpendIndex(0);
    EXPECT_FALSE(view.ReadCoins(confirmed.hash, coins));
}

TEST_F(Mempool, CountsWhatItHolds)
{
    const CTransaction a = Add({Confirmed()});
    const CTransaction b = Add({Confirmed()});
    const uint64_t nSize = pool.TotalSize();
    const uint32_t nUpdates = pool.GetUpdateCount();
    // The old entry is taken out and the new one put in, so the size stays the same while the
    // update count rises by two.
    pool.AddEntryUnchecked(CMemPoolEntry(b, 0, 0, 0, 100)); // once more
    EXPECT_EQ(pool.TotalSize(), nSize);
    EXPECT_GT(pool.GetUpdateCount(), nUpdates);
    CheckConsistency();

    pool.PrioritiseTransaction(a.GetHash(), 2, 3);
    pool.PrioritiseTransaction(a.GetHash(), 2, 3);
    pool.Clear();
    EXPECT_EQ(pool.TotalSize(), 0u);
    double dPriority = 1;
    CAmount nFee = 1;
    pool.ApplyFeeDeltas(a.GetHash(), dPriority, nFee);
    // 1 from the caller and twice 2; for the fee, 1 and twice 3. Clear has left the deltas alone.
    EXPECT_EQ(dPriority, 5);
    EXPECT_EQ(nFee, 7);
}

TEST_F(Mempool, ConsistencyCheckFindsWhatCannotStandInTheChain)
{
    const COutPoint spent = Confirmed();
    Add({Confirmed()});
    Add({spent});
    CheckConsistency();
    // Spent in the chain without telling the pool, whose own links still agree. Only the
    // comparison with the coins can find it.
    coinsTip.EditCoins(spent.hash)->SpendIndex(0);
    // The check dies in a process of its own, and the text is looked for in what it prints.
    EXPECT_DEATH(CheckConsistency(), "IsAvailable");
}

TEST(MempoolEntry, PriorityGrowsWithValueAndAge)
{
    CMutableTransaction tx;
    tx.vout = {CTxOut(900, {})};
    const CMemPoolEntry entry(CTransaction(tx), 100, 0, 5, 10);
    EXPECT_DOUBLE_EQ(entry.GetPriorityAt(10), 5);
    // The inputs were worth 900 + 100 = 1000, counted for two blocks, on top of the 5 from the
    // start.
    EXPECT_DOUBLE_EQ(entry.GetPriorityAt(12), 5 + 2 * 1000.0 / entry.nModifiedSize);
    // 9 - 10 wraps around to 4'294'967'295 blocks. Times 1000, that stays above 1e9 for sizes up
    // to some 4'000 bytes.
    EXPECT_GT(entry.GetPriorityAt(9), 1e9);
}
