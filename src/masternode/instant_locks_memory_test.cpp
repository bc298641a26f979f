#include "masternode/lock_network_for_tests.h"

#include <string>

// Those who stake know as many payments as they keep, and all of these have so many votes. Some have come by with a
// masternode and many coins, or the day is busy. Then a flood of free requests comes.
class FullMemory : public InstantLockNetwork, public testing::WithParamInterface<size_t>
{
protected:
    void KeepPayments(const std::vector<size_t>& listeners, int nLockHeight)
    {
        const auto voters = nodes[0]->list.ListLockVoters(nLockHeight, 0, kVoters).collaterals;
        for (uint32_t n = 0; n < CInstantLocks::MAX_LOCKS; ++n) {
            const CTransaction tx = MakeUnsignedPayment({COutPoint(uint256(1'000'000), n)});
            for (const size_t i : listeners) {
                nodes[i]->locks.AddTransaction(tx, {nLockHeight}, LockRequest::Accepted);
                for (size_t nVote = 0; nVote < GetParam(); ++nVote)
                    nodes[i]->locks.AddVote(CConsensusVote(tx.GetHash(), voters[nVote], nLockHeight));
            }
        }
    }
};

// He has no masternode and no stake. Those who stake know a rival first, which they would soon put into a block.
TEST_P(FullMemory, LosesNoFinalPayment)
{
    stakers = {10, 11, 12};
    LiveOn(60);
    const Coins coin = TakeCoins(1);
    const int nLockHeight = HeightOf(coin[0].first) + 3;
    KeepPayments(stakers, nLockHeight);
    for (uint32_t n = 0; n < 2'000; ++n)
        At(n * 5, [this, n, nLockHeight] {
            for (const size_t i : stakers)
                nodes[i]->locks.AddTransaction(MakeUnsignedPayment({COutPoint(uint256(2'000'000), n)}), {nLockHeight},
                                               LockRequest::Refused);
        });
    const CTransaction tx = Pay(coin), rival = Pay(coin, 2'000'000);
    for (size_t i = 0; i < kNodes; ++i)
        Ask(i, std::ranges::count(stakers, i) > 0 ? rival : tx);
    Run(10);
    EXPECT_TRUE(IsFinalEverywhere(tx));
    LiveOn(20 * 60);
    Run(10);
    ExpectFinalInChain();
}

// So far from the masternodes, votes come long after the request. Before them, as many free requests have come as there
// is room for.
TEST_F(InstantLockNetwork, LosesNoFinalPaymentWhenAFloodIsFasterThanVotes)
{
    stakers = {10, 11, 12};
    fStakersBehindShop = true;
    for (uint32_t n = 0; n < 6'000; ++n)
        At(n, [this, n] {
            for (uint32_t nOutput = 0; nOutput < 50; ++nOutput)
                for (const size_t i : stakers)
                    nodes[i]->locks.AddTransaction(MakeUnsignedPayment({COutPoint(uint256(2'000'000 + n), nOutput)}),
                                                   {30}, LockRequest::Refused);
        });
    Run(1);
    const Coins coin = TakeCoins(1);
    const CTransaction tx = Pay(coin), rival = Pay(coin, 2'000'000);
    for (size_t i = kHonest; i < kNodes; ++i)
        Ask(i, i < kNodes - 1 ? rival : tx);
    Run(10);
    EXPECT_TRUE(IsFinalEverywhere(tx));
    LiveOn(20 * 60);
    Run(10);
    ExpectFinalInChain();
}

INSTANTIATE_TEST_SUITE_P(Votes, FullMemory, testing::Values(3, CInstantLocks::VOTES_TO_CONTEND, 7),
                         [](const auto& param) { return std::to_string(param.param); });
