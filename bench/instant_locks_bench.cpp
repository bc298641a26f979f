/*
 * Measures the question whether an output is locked, with no payments locked and with 1,000.
 */
#include "masternode/instant_locks.h"

#include <benchmark/benchmark.h>

namespace {

// As each input of each block and payment asks, while so many payments are locked.
void AskForInstantLock(benchmark::State& state)
{
    CLockVoters voters;
    voters.nInAll = CInstantLocks::VOTERS;
    for (uint32_t nVoter = 0; nVoter < CInstantLocks::VOTERS; ++nVoter)
        voters.collaterals.emplace_back(uint256(nVoter), 0);
    // Gives the same voters for every height. It refers to the local object, which is declared
    // first and so outlives the locks.
    CInstantLocks locks([&voters](int) { return voters; });
    for (int64_t i = 0; i < state.range(0); ++i) {
        CMutableTransaction tx;
        tx.vin.emplace_back(COutPoint(uint256(static_cast<uint64_t>(i)), 0));
        tx.vout.emplace_back(1, CScript());
        const CTransaction payment(tx);
        locks.AddTransaction(payment, {1}, LockRequest::Accepted);
        // Just as many votes as a lock needs, each from another voter.
        for (uint32_t nVoter = 0; nVoter < CInstantLocks::VOTES_TO_LOCK; ++nVoter)
            locks.AddVote({payment.GetHash(), COutPoint(uint256(nVoter), 0), 1});
    }
    // With 1,000 payments, number 500 spends output 0 of this hash. Output 1 is free, so the
    // search comes close but finds nothing.
    const COutPoint other(uint256(500), 1);
    for (auto _ : state)
        benchmark::DoNotOptimize(locks.InstantLockOn(other));
}
BENCHMARK(AskForInstantLock)->Arg(0)->Arg(1000);

} // namespace
