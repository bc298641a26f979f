#include "masternode/payments.h"

#include "chainstate/block_index.h"
#include "foundation/clock.h"
#include "foundation/version.h"
#include "hashing/hashing_stream.h"
#include "masternode/budget_questions.h"
#include "masternode/chain_view.h"
#include "masternode/masternode_list.h"
#include "masternode/masternode_scores.h"
#include "masternode/sporks.h"

#include <algorithm>
#include <vector>

namespace {

std::optional<std::vector<CBudgetPayment>> ListBlockPayments(const CMasternodeBudgets& budgets, int nHeight,
                                                             const CBlockIndex& indexTip)
{
    const CBlockIndex* pindexParent = indexTip.AncestorAt(nHeight - 1);
    return budgets.ListBlockPayments(nHeight, pindexParent ? *pindexParent : indexTip);
}

} // namespace

CMasternodePayments::CMasternodePayments(const CMasternodeChain& chainIn, const CMasternodeMan& listIn,
                                         const CMasternodeBudgets& budgetsIn, const CSporkManager& sporksIn)
    : chain(chainIn), list(listIn), budgets(budgetsIn), sporks(sporksIn)
{}

CMasternodeQueue CMasternodePayments::GetNextMasternodeInQueueForPayment(int nBlockHeight) const
{
    constexpr int64_t kSecondsPerPayment = 156;
    const CBlockIndex* pindexTip = chain.GetTip();
    if (pindexTip == nullptr)
        return {};

    // A round of payments takes as many blocks as there are masternodes. Who came later than that waits, unless this
    // leaves too few.
    const size_t nEnabled = list.CountEnabledMasternodes();
    const int nMinProtocol = sporks.GetMinMasternodePaymentsProto();
    std::vector<CMasternode> entries = list.ListMasternodes();
    std::erase_if(entries, [&](const CMasternode& mn) {
        return !mn.IsEnabled() || mn.nProtocolVersion < nMinProtocol ||
               mn.GetCollateralAge(pindexTip->nHeight) < static_cast<int>(nEnabled);
    });
    const int64_t nLatest = GetNetworkAdjustedTime() - static_cast<int64_t>(nEnabled) * kSecondsPerPayment;
    const auto IsNew = [&](const CMasternode& mn) { return mn.sigTime > nLatest; };
    const auto nNew = static_cast<size_t>(std::ranges::count_if(entries, IsNew));
    if (entries.size() - nNew >= nEnabled / 3)
        std::erase_if(entries, IsNew);

    CMasternodeQueue queue{entries.size(), std::nullopt};
    const CBlockIndex* pindexScore = FindScoreBlock(pindexTip, nBlockHeight - 100);
    if (entries.empty() || pindexScore == nullptr)
        return queue;

    // Of the tenth that has waited longest, the block chooses one.
    std::vector<std::pair<int64_t, const CMasternode*>> waiting;
    for (const CMasternode& mn : entries)
        waiting.emplace_back(GetSecondsSincePayment(mn), &mn);
    std::ranges::stable_sort(waiting, std::greater(), [](const auto& entry) { return entry.first; });
    waiting.resize(std::min(waiting.size(), std::max<size_t>(nEnabled / 10, 1)));

    std::vector<COutPoint> collaterals;
    for (const auto& [nSeconds, pEntry] : waiting)
        collaterals.push_back(pEntry->vin.prevout);
    const std::vector<uint256> scores = CalculateScores(pindexScore->GetBlockHash(), collaterals);
    queue.next = *waiting[static_cast<size_t>(std::ranges::max_element(scores) - scores.begin())].second;
    return queue;
}

int64_t CMasternodePayments::GetLastPaymentTime(const CMasternode& /*mn*/) const
{
    return 0;
}

int64_t CMasternodePayments::GetSecondsSincePayment(const CMasternode& mn) const
{
    constexpr int64_t kMonth = 2'592'000;
    const int64_t nSeconds = GetNetworkAdjustedTime() - GetLastPaymentTime(mn);
    if (nSeconds < kMonth)
        return nSeconds;
    CHashingStream hasher(STREAM_HASH, PROTOCOL_VERSION);
    hasher << mn.vin << mn.sigTime;
    return kMonth + hasher.GetHash().ToCompact();
}

std::string CMasternodePayments::GetRequiredPaymentsString(int nBlockHeight) const
{
    std::string strProposals;
    const CBlockIndex* pindexTip = chain.GetTip();
    if (pindexTip && sporks.IsSporkEnabled(SPORK_13_ENABLE_SUPERBLOCKS))
        if (const auto payments = ListBlockPayments(budgets, nBlockHeight, *pindexTip))
            for (const CBudgetPayment& payment : *payments)
                strProposals += (strProposals.empty() ? "" : ",") + payment.hashProposal.ToText();
    return strProposals.empty() ? "Unknown" : strProposals;
}
