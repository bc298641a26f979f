#include "masternode/block_payments.h"

#include "chaindata/block.h"
#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "foundation/log.h"
#include "masternode/masternode_list.h"
#include "masternode/payments.h"
#include "masternode/sporks.h"
#include "validation/reward.h"

#include <algorithm>

namespace {

constexpr int kVotesToRequire = 6;

CAmount MasternodeShareAt(int nHeight, const CBlockIndex& indexPrev)
{
    return GetMasternodeShare(nHeight, GetBlockRewardAt(nHeight, indexPrev.nMoneyTotal));
}

// What the check asks for. A reward goes by the height of the block's parent, but this goes by its own: in the last
// block before a higher reward the masternode already gets its share of that.
CAmount RequiredShare(const CBlockIndex& indexPrev)
{
    return MasternodeShareAt(indexPrev.nHeight + 1, indexPrev);
}

// The transaction with the reward. Null when the block is too short to have it.
const CTransaction* FindReward(const CBlock& block, int nHeight)
{
    const size_t nIndex = nHeight > Params().GetLastPowHeight() ? 1 : 0; // behind the coinbase stands the coinstake
    return nIndex < block.vtx.size() ? &block.vtx[nIndex] : nullptr;
}

bool Makes(const CTransaction& tx, const CBudgetPayment& payment)
{
    return std::ranges::find(tx.vout, payment.txout) != tx.vout.end();
}

bool HasOutput(const CTransaction& tx, const CScript& payee, CAmount nMinValue)
{
    return std::ranges::any_of(tx.vout,
                               [&](const CTxOut& out) { return out.scriptPubKey == payee && out.nValue >= nMinValue; });
}

// False when the reward is too small.
bool TakeFromReward(CMutableTransaction& tx, CAmount nPayment)
{
    std::vector<CTxOut>& vout = tx.vout;
    // A coinstake begins with an empty output. Its reward may be split in two: then both come together again.
    while (vout.size() > 2 && vout.back().nValue < nPayment) {
        vout[vout.size() - 2].nValue += vout.back().nValue;
        vout.pop_back();
    }
    if (vout.back().nValue < nPayment)
        return false;
    vout.back().nValue -= nPayment;
    return true;
}

} // namespace

CBlockPayments::CBlockPayments(const CMasternodePayments& paymentsIn, const CMasternodeMan& listIn,
                               const CSporkManager& sporksIn)
    : payments(paymentsIn), list(listIn), sporks(sporksIn)
{}

bool CBlockPayments::IsBlockValueValid(const CBlock& block, const CBlockIndex& indexPrev, CAmount nExpected,
                                       CAmount nMinted) const
{
    if (nMinted <= nExpected)
        return true;
    const int nHeight = indexPrev.nHeight + 1;
    const auto budget = payments.ListBudgetPayments(nHeight, indexPrev);
    if (!budget)
        return true; // the chain's own limit still holds
    // What is created for another payment, or for none, would stay with whoever made the block.
    const CTransaction* pReward = FindReward(block, nHeight);
    return pReward && std::ranges::any_of(budget->payments, [&](const CBudgetPayment& payment) {
               return nMinted - nExpected <= payment.txout.nValue && Makes(*pReward, payment);
           });
}

bool CBlockPayments::IsBlockPayeeValid(const CBlock& block, const CBlockIndex& indexPrev) const
{
    const int nHeight = indexPrev.nHeight + 1;
    const CTransaction* pReward = FindReward(block, nHeight);
    if (pReward == nullptr)
        return false;
    const CTransaction& tx = *pReward;

    const auto budget = payments.ListBudgetPayments(nHeight, indexPrev);
    if (!budget)
        return true; // it may be the community's turn, or a masternode's
    if (std::ranges::any_of(budget->payments, [&](const CBudgetPayment& payment) { return Makes(tx, payment); }))
        return true;
    if (budget->demand == CBlockBudget::REQUIRED) {
        LogFormatCategory("masternode", "Invalid budget payment detected %s\n", tx.ToText());
        if (sporks.IsSporkEnabled(SPORK_9_MASTERNODE_BUDGET_ENFORCEMENT))
            return false;
    }
    if (PaysMasternode(tx, indexPrev))
        return true;
    LogFormatCategory("masternode", "Invalid mn payment detected %s\n", tx.ToText());
    return !sporks.IsSporkEnabled(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT);
}

bool CBlockPayments::PaysMasternode(const CTransaction& tx, const CBlockIndex& indexPrev) const
{
    const CAmount nRequired = RequiredShare(indexPrev);
    CBlockPayeeTally tally = payments.votes.GetTally(indexPrev.nHeight + 1);
    std::erase_if(tally.vecPayments, [](const CPayeeVotes& payee) { return payee.nVotes < kVotesToRequire; });
    return tally.vecPayments.empty() || std::ranges::any_of(tally.vecPayments, [&](const CPayeeVotes& payee) {
               return HasOutput(tx, payee.payeeScript, nRequired);
           });
}

void CBlockPayments::AddBlockPayeeOutputs(CMutableTransaction& tx, const CBlockIndex& indexPrev) const
{
    const auto budget = payments.ListBudgetPayments(indexPrev.nHeight + 1, indexPrev);
    if (!budget || !budget->IsDue())
        return AddMasternodeOutput(tx, indexPrev);
    const CTxOut& payment = budget->payments.front().txout;
    LogFormatCategory("mnbudget", "Budget payment to %s for %s\n", PayeeToText(payment.scriptPubKey),
                      FormatAmount(payment.nValue));
    tx.vout.push_back(payment);
}

void CBlockPayments::AddMasternodeOutput(CMutableTransaction& tx, const CBlockIndex& indexPrev) const
{
    CScript payee;
    const CBlockPayeeTally tally = payments.votes.GetTally(indexPrev.nHeight + 1);
    if (const CPayeeVotes* pVoted = tally.GetPayee())
        payee = pVoted->payeeScript;
    else if (const std::optional<CMasternode> current = list.GetCurrentMasternode(0, 0))
        payee = current->GetPayee();
    else {
        LogFormatCategory("masternode", "CreateNewBlock: Failed to detect masternode to pay\n");
        return;
    }

    CAmount nPayment = MasternodeShareAt(indexPrev.nHeight, indexPrev);
    if (sporks.IsSporkEnabled(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT))
        nPayment = std::max(nPayment, RequiredShare(indexPrev));
    if (!TakeFromReward(tx, nPayment))
        return;
    tx.vout.emplace_back(nPayment, payee);
    LogFormatCategory("masternode", "Masternode payment of %s to %s\n", FormatAmount(nPayment), PayeeToText(payee));
}
