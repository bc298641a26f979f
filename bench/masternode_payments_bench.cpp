/*
 * Times three steps of masternode payments: taking votes in, choosing who is paid next and
 * checking the payee of a block. The benchmarks each build a CPayingNetwork, whose constructor
 * adds blocks, then masternodes, then the votes of the best ranked, in that order because the
 * votes need the ranking and the height. A CMasternodePayments on top of it gets the votes through
 * TakeVote() where that is measured, and straight into its store elsewhere.
 */
#include "masternode/block_payments.h"
#include "masternode/budget_questions.h"
#include "masternode/masternodes_for_tests.h"
#include "masternode/payments.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <vector>

namespace {

// A node that knows so many masternodes, all enabled and long there, and their votes for a round of blocks.
struct CPayingNetwork
{
    explicit CPayingNetwork(uint32_t nMasternodes)
    {
        SelectNetworkParams(NET_TESTNET);
        SetMockTime(1'800'000'000);
        chain.AddBlocks(static_cast<int>(nMasternodes) * 2);
        for (uint32_t n = 1; n <= nMasternodes; ++n) {
            const CTestMasternode mn(n);
            chain.outputs[mn.vin.prevout] = {mn.Collateral(), 10};
            CMasternodeBroadcast mnb = mn.Announcement(chain);
            mnb.sigTime -= 200 * nMasternodes;
            list.UpdateMasternodeList(mnb);
        }
        const int nTip = chain.GetTip()->nHeight;
        // For 1,000 masternodes these are 1,250 heights, from nTip - 1,240 to nTip + 9. Ten voters
        // for each make 12,500 votes.
        for (int nHeight = nTip - static_cast<int>(nMasternodes) * 5 / 4 + 10; nHeight < nTip + 10; ++nHeight)
            for (const auto& [nRank, voter] : list.GetMasternodeRanks(nHeight - 100, 0)) {
                // This relies on the list being in order of rank: the first rank above 10 ends the
                // search.
                if (nRank > 10)
                    break;
                // The low 64 bits of the collateral hash give back the number that the test
                // masternode was made from, and so the object that can vote.
                const CTestMasternode mn(static_cast<uint32_t>(voter.vin.prevout.hash.Low64()));
                // Payees take turns by height: with 1,000 of them, height 1,999 pays number 1,000
                // and height 2,000 number 1.
                const CTestMasternode payee(1 + static_cast<uint32_t>(nHeight) % nMasternodes);
                votes.push_back(mn.VoteFor(payee, nHeight));
            }
    }

    // Later members are constructed from earlier ones, so the order of declaration matters.
    CTestMasternodeChain chain{0};
    CPeerNetwork network;
    CSporkManager sporks{network};
    CMasternodeMan list{chain, sporks, network};
    CMasternodeBudgets budgets;
    std::vector<CMasternodePaymentWinner> votes; // by height
};

// As a synchronisation brings them: 12,500 for 1,000 masternodes, by height or in any order.
void TakeVotesForPayments(benchmark::State& state)
{
    CPayingNetwork paying(1000);
    // Sorting by hash breaks up the order by height in which the constructor leaves the votes.
    if (state.range(0) != 0)
        std::ranges::sort(paying.votes, {}, &CMasternodePaymentWinner::GetHash);
    for (auto _ : state) {
        CMasternodePayments payments(paying.chain, paying.list, paying.budgets, paying.sporks, paying.network);
        for (const CMasternodePaymentWinner& vote : paying.votes)
            ASSERT(payments.TakeVote(vote) == PaymentVoteResult::Accepted);
    }
    state.counters["votes"] = static_cast<double>(paying.votes.size());
}
BENCHMARK(TakeVotesForPayments)->ArgName("shuffled")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->Iterations(1);

// What "getmasternodecount" asks, and each masternode for each block, of 2,000.
void ChooseNextMasternodeToPay(benchmark::State& state)
{
    CPayingNetwork paying(2000);
    CMasternodePayments payments(paying.chain, paying.list, paying.budgets, paying.sporks, paying.network);
    for (const CMasternodePaymentWinner& vote : paying.votes)
        payments.votes.Add(vote);
    // The votes reach up to nTip + 9, so this is the first height without any.
    const int nHeight = paying.chain.GetTip()->nHeight + 10;
    for (auto _ : state)
        ASSERT(payments.GetNextMasternodeInQueueForPayment(nHeight).next);
}
BENCHMARK(ChooseNextMasternodeToPay)->Unit(benchmark::kMillisecond);

// What a block costs that is being connected.
void CheckPayeeOfBlock(benchmark::State& state)
{
    CPayingNetwork paying(1000);
    CMasternodePayments payments(paying.chain, paying.list, paying.budgets, paying.sporks, paying.network);
    for (const CMasternodePaymentWinner& vote : paying.votes)
        payments.votes.Add(vote);
    const CBlockPayments blocks(payments, paying.list, paying.sporks);
    CMutableTransaction tx;
    tx.vout = {CTxOut(0, {}), CTxOut(1000 * UNITS_PER_COIN, {})};
    const CBlockIndex& tip = *paying.chain.GetTip();
    // The payee is added for the same tip that the check below uses, so that both look for the
    // same one.
    blocks.AddBlockPayeeOutputs(tx, tip);
    CBlock block;
    block.vtx.emplace_back();
    block.vtx.emplace_back(tx);
    for (auto _ : state)
        ASSERT(blocks.IsBlockPayeeValid(block, tip));
}
BENCHMARK(CheckPayeeOfBlock)->Unit(benchmark::kMicrosecond);

} // namespace
