/*
 * Measures governance work with 2,000 masternodes: looking through community proposals after a new
 * block, finding the budget payments for a block, and listing all votes on offer. The data is put
 * together as a voted file and imported, which spares the benchmarks from sending 100,000 votes
 * one by one. Checking follows the import, and only then does the timing start.
 */
#include "governance/budget_manager.h"
#include "governance/community_vote_manager.h"
#include "governance/governance_for_tests.h"

#include <benchmark/benchmark.h>

namespace {

constexpr uint32_t kMasternodes = 2000;
constexpr uint32_t kQuestions = 200;
constexpr uint32_t kVotesOnEach = 500;

// A node that knows 200 community proposals with 100,000 votes.
struct CLargeCommunity : CTestGovernance
{
    CLargeCommunity() : CTestGovernance(kMasternodes)
    {
        CVotedFile<CCommunityProposal> file;
        for (uint32_t n = 0; n < kQuestions; ++n) {
            const CCommunityProposal question = Paid(CCommunityProposal{.strProposalName = std::to_string(n)});
            // Stored under its hash, so the proposal must be complete before this line; a later
            // change would leave it under the wrong key.
            auto& stored = file.mapObjects[question.GetHash()];
            stored.object = question;
            for (uint32_t i = 0; i < kVotesOnEach; ++i) {
                // Votes are kept by collateral, so a masternode that came up twice would replace
                // its own vote. With i * 3 below 1,500 the 500 are all different: question 0 takes
                // masternodes 0, 3, 6 and so on, question 1 starts at 7.
                const CTxIn& vin = vMasternodes[(n * 7 + i * 3) % kMasternodes].vin;
                stored.mapVotes[vin.prevout.HashKey()] = {vin, question.GetHash(), VOTE_YES, GetTime() - i};
            }
        }
        chain.AddBlocks(6);
        manager.proposals.Import(file);
        manager.proposals.CheckAndRemove();
        FinishSync();
        manager.NewBlock(); // offers all
    }

    // Built after the base class, whose world it uses.
    CCommunityVoteManager manager{world};
};

// What a new block costs, with the talk to one peer.
void LookAtCommunityAfterBlock(benchmark::State& state)
{
    CLargeCommunity large;
    for (auto _ : state) {
        // The chain grows by one block each round, and adding it is part of the time.
        large.chain.AddBlocks(1);
        large.manager.NewBlock();
    }
    state.counters["votes"] = static_cast<double>(large.manager.proposals.CountVotes());
}
BENCHMARK(LookAtCommunityAfterBlock)->Unit(benchmark::kMillisecond);

// With cs_main held, in the first 100 blocks of a cycle (0) and later (1): 100 payments for which all masternodes
// voted.
void AskForBudgetPayments(benchmark::State& state)
{
    CTestGovernance large(kMasternodes);
    CFinalizedBudget budget{.strBudgetName = "main", .nBlockStart = 288};
    for (uint64_t n = 0; n < CFinalizedBudget::MAX_PAYMENTS; ++n)
        budget.vecBudgetPayments.push_back(
            {uint256(n), BuildScriptForDestination(CKeyID(num160(n))), 10 * UNITS_PER_COIN});
    // Comes before the hash is taken, since what Paid returns is the budget that the votes must
    // name.
    budget = large.Paid(budget);
    CVotedFile<CFinalizedBudget> file;
    file.mapObjects[budget.GetHash()].object = budget;
    for (const CTestMasternode& mn : large.vMasternodes)
        file.mapObjects[budget.GetHash()].mapVotes[mn.vin.prevout.HashKey()] = {mn.vin, budget.GetHash()};
    CBudgetManager manager(large.world);
    manager.finalBudgets.Import(file);
    // Brings the tip to height 386, so that 387 is the next block.
    large.chain.AddBlocks(386 - large.chain.GetTip()->nHeight);
    manager.finalBudgets.CheckAndRemove();
    // With 100 payments from block 288 on, 387 is the last block that the budget pays and 388 the
    // first after it.
    const int nHeight = state.range(0) == 0 ? 387 : 388;
    for (auto _ : state)
        benchmark::DoNotOptimize(manager.ListBlockPayments(nHeight, *large.chain.GetTip()));
}
BENCHMARK(AskForBudgetPayments)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void OfferAllVotes(benchmark::State& state)
{
    CLargeCommunity large;
    // Nothing changes between the rounds, so each one lists the same votes.
    for (auto _ : state)
        benchmark::DoNotOptimize(large.manager.proposals.ListOffers(uint256()));
}
BENCHMARK(OfferAllVotes)->Unit(benchmark::kMillisecond);

} // namespace
