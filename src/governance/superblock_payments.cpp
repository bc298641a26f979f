#include "chainstate/block_index.h"
#include "governance/budget_manager.h"
#include "masternode/chain_view.h"
#include "masternode/masternode_list.h"
#include "masternode/sporks.h"
#include "validation/reward.h"

#include <algorithm>
#include <set>
#include <utility>

// Which payments a block may make: making blocks and checking them follow this answer alone.

namespace {

// Whether the cycle has already paid what the budget has for this height. Blocks do not name proposals: when several
// get the same amount at the same address, each earlier one of them accounts for one payment.
bool IsPaidAlready(const CFinalizedBudget& budget, int nHeight, const CBudgetPaymentItem& payment,
                   const std::vector<CTxOut>& paid)
{
    std::set<uint256> others;
    for (int64_t n = budget.GetBlockStart(); n < nHeight; ++n) {
        const CBudgetPaymentItem earlier = *budget.GetPaymentByBlock(n);
        if (earlier.payee == payment.payee && earlier.nAmount == payment.nAmount &&
            earlier.nProposalHash != payment.nProposalHash)
            others.insert(earlier.nProposalHash);
    }
    const auto nPaid = std::ranges::count(paid, CTxOut(payment.nAmount, payment.payee));
    return static_cast<size_t>(nPaid) > others.size();
}

// What masternodes ask for with so many votes for a final budget. None when nobody may follow it. A vote is one step at
// most, and blocks of the next step are good, too. Only where one or two masternodes decide, the last vote has to reach
// everybody: else the owner of one of two could stake blocks that pay himself.
std::optional<CBlockBudget::Demand> DemandOf(int nVotes, int nMasternodes)
{
    if (nVotes > nMasternodes / 5 && nVotes >= 5)
        return CBlockBudget::REQUIRED;
    if (nVotes > nMasternodes / 10 && nVotes >= std::min(nMasternodes, 3))
        return CBlockBudget::WANTED;
    if (nVotes > nMasternodes / 20 && nVotes >= 2)
        return CBlockBudget::ALLOWED;
    return std::nullopt;
}

// So many votes behind the best final budget, another one drops out.
int GetDecidingLead(int nMasternodes)
{
    return std::max(nMasternodes / 10, 2);
}

} // namespace

std::optional<CBlockBudget> CBudgetManager::ListBlockPayments(int nHeight, const CBlockIndex& indexBelow) const
{
    const int nCycleStart = nHeight - nHeight % GetBudgetCycleBlocks();
    if (nHeight - nCycleStart >= BUDGET_PAYMENT_BLOCKS || nCycleStart <= 0)
        return CBlockBudget();
    // Once the change of its fee is spent, a budget that comes late looks unpaid.
    if (!world.transactions.HasTransactionIndex())
        return std::nullopt;

    const auto nMasternodes =
        static_cast<int>(world.list.CountEnabledMasternodes(world.sporks.GetMinPeerProtocolVersion()));
    const auto Votes = [](const CVotedObject<CFinalizedBudget>& stored) { return stored.votes.listed.nYeas; };
    std::vector<CVotedObject<CFinalizedBudget>> budgets = finalBudgets.List();
    std::erase_if(budgets, [&](const CVotedObject<CFinalizedBudget>& stored) {
        return !stored.fValid || stored.object.GetBlockStart() != nCycleStart || !DemandOf(Votes(stored), nMasternodes);
    });
    if (budgets.empty())
        return CBlockBudget();
    // They are in the order of their hashes, which decides between equal ones.
    std::ranges::stable_sort(budgets, std::greater(), Votes);
    const int nBest = Votes(budgets.front());
    std::erase_if(budgets, [&](const CVotedObject<CFinalizedBudget>& stored) {
        return Votes(stored) <= nBest - GetDecidingLead(nMasternodes);
    });
    // Only now: what the chosen budgets leave over is nobody's, also not a longer one's with few votes.
    const size_t nChosen = budgets.size();
    std::erase_if(budgets, [&](const CVotedObject<CFinalizedBudget>& stored) {
        return !stored.object.GetPaymentByBlock(nHeight);
    });

    const std::optional<Outputs> paid = ListPaid(indexBelow, nCycleStart);
    if (!paid)
        return std::nullopt;
    const bool fBeforeCycle = indexBelow.nHeight + 1 < nCycleStart; // somebody looks ahead
    const CAmount nLeft = fBeforeCycle ? GetCycleBudgetLimit(nCycleStart) : GetBudgetLeft(indexBelow);
    CBlockBudget due;
    size_t nPaying = 0;
    for (const CVotedObject<CFinalizedBudget>& stored : budgets) {
        const CBudgetPaymentItem payment = *stored.object.GetPaymentByBlock(nHeight);
        if (payment.nAmount > nLeft || IsPaidAlready(stored.object, nHeight, payment, *paid))
            continue;
        // When a better budget pays nobody here, those who know one masternode less, with its vote, may have dropped
        // this one.
        if (nPaying++ == 0 && Votes(stored) - 1 > nBest - GetDecidingLead(nMasternodes - 1))
            due.demand = *DemandOf(Votes(stored), nMasternodes);
        const CTxOut txout(payment.nAmount, payment.payee);
        if (std::ranges::find(due.payments, txout, &CBudgetPayment::txout) == due.payments.end())
            due.payments.push_back({payment.nProposalHash, txout});
    }
    if (nPaying < nChosen) // to others, it may be a masternode's turn
        due.demand = std::min(due.demand, CBlockBudget::WANTED);
    return due;
}

std::optional<std::vector<CTxOut>> CBudgetManager::ListPaid(const CBlockIndex& index, int nCycleStart) const
{
    std::map<uint256, Outputs> known;
    {
        LOCK(cs);
        known = mapPaidByBlock;
    }
    Outputs paid;
    std::map<uint256, Outputs> ofThisBranch;
    for (const CBlockIndex* pindex = &index; pindex && pindex->nHeight >= nCycleStart; pindex = pindex->pprev) {
        const uint256& hash = pindex->GetBlockHash();
        const auto it = known.find(hash);
        std::optional<Outputs> outputs = it != known.end() ? it->second : world.transactions.ReadPayments(*pindex);
        if (!outputs)
            return std::nullopt;
        paid.insert(paid.end(), outputs->begin(), outputs->end());
        ofThisBranch.emplace(hash, std::move(*outputs));
    }
    LOCK(cs);
    mapPaidByBlock = std::move(ofThisBranch);
    return paid;
}
