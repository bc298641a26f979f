/*
 * Works out from votes which payees are due soon and how long a masternode has waited. The
 * constructor reads the tallies around the tip once; the other methods only look up what it found,
 * so a new tip or new votes need a new object.
 */
#include "masternode/payment_schedule.h"

#include "chainstate/block_index.h"
#include "foundation/clock.h"
#include "foundation/version.h"
#include "hashing/hashing_stream.h"
#include "masternode/masternode_entry.h"
#include "masternode/payment_votes.h"

#include <algorithm>

namespace {

constexpr int kScheduledBlocks = 8; // above the tip
constexpr int kVotesOfPaid = 2;

// A number that each masternode has, so that not all of them wait alike.
uint32_t NumberOf(const CMasternode& mn)
{
    CHashingStream hasher(STREAM_HASH, PROTOCOL_VERSION);
    hasher << mn.vin << mn.sigTime;
    return hasher.GetHash().ToCompact();
}

} // namespace

CPaymentSchedule::CPaymentSchedule(const CPaymentVotes& votes, const CBlockIndex* pindexTip, int nBlocks)
{
    if (pindexTip == nullptr)
        return;
    // With the tip at 100 this covers 100 to 108, the tip included.
    for (int nHeight = pindexTip->nHeight; nHeight <= pindexTip->nHeight + kScheduledBlocks; ++nHeight) {
        const CBlockPayeeTally tally = votes.GetTally(nHeight);
        if (const CPayeeVotes* pPayee = tally.GetPayee())
            mapNextPayees.emplace(nHeight, pPayee->payeeScript);
    }
    // Goes from the tip down, and emplace keeps the first entry, so a payee ends up with the time
    // of its latest block. It needs two votes there, not the most.
    for (const CBlockIndex* pindex = pindexTip; pindex->nHeight > 0 && nBlocks > 0; pindex = pindex->pprev, --nBlocks)
        for (const CPayeeVotes& payee : votes.GetTally(pindex->nHeight).vecPayments)
            if (payee.nVotes >= kVotesOfPaid)
                mapBlockTimes.emplace(payee.payeeScript, pindex->nTime);
}

bool CPaymentSchedule::IsScheduled(const CScript& payee, int nNotBlockHeight) const
{
    // An entry for nNotBlockHeight is passed over, so a payee due at that height alone does not
    // count as scheduled.
    return std::ranges::any_of(mapNextPayees,
                               [&](const auto& item) { return item.first != nNotBlockHeight && item.second == payee; });
}

int64_t CPaymentSchedule::GetLastPaymentTime(const CMasternode& mn) const
{
    constexpr uint32_t kSpread = 150; // seconds
    const auto it = mapBlockTimes.find(mn.GetPayee());
    // Adds 0 to 149 seconds, the same for a masternode until its vin or sigTime changes.
    return it == mapBlockTimes.end() ? 0 : it->second + NumberOf(mn) % kSpread;
}

int64_t CPaymentSchedule::GetSecondsSincePayment(const CMasternode& mn) const
{
    constexpr int64_t kMonth = 2'592'000;
    const int64_t nSeconds = GetNetworkAdjustedTime() - GetLastPaymentTime(mn);
    // Without a known payment the time is 0, so the wait exceeds 30 days and the number alone sets
    // the order. The sum is still larger than any wait below a month.
    return nSeconds < kMonth ? nSeconds : kMonth + NumberOf(mn);
}
