#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/random.h"
#include "governance/budget_manager.h"
#include "governance/sent_fee.h"
#include "masternode/chain_view.h"
#include "validation/chain_state.h"
#include "validation/reward.h"
#include "wallet/collateral.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_ledger.h"

#include <algorithm>
#include <iterator>
#include <utility>

// What a node does for final budgets by itself: see CBudgetAutomation.

namespace {

// One more than others ask for: their last block may still be on its way.
int64_t GetRequiredFeeDepth()
{
    return Params().GetProposalFeeConfirmations() + 1;
}

// Has payments that both make stand in the same place.
void TakePlacesOf(const std::vector<CBudgetPaymentItem>& others, std::vector<CBudgetPaymentItem>& payments)
{
    for (size_t i = 0; i < std::min(others.size(), payments.size()); ++i)
        if (const auto it = std::ranges::find(payments, others[i]); it != payments.end())
            std::swap(*it, payments[i]);
}

// The same for budgets that make the same payments.
uint256 HashOfPayments(CFinalizedBudget budget)
{
    budget.strBudgetName.clear();
    std::ranges::sort(budget.vecBudgetPayments, {}, &CBudgetPaymentItem::nProposalHash);
    return budget.GetHash();
}

} // namespace

CFinalizedBudget CBudgetManager::MakeFinalBudget(int nBlockStart) const
{
    CFinalizedBudget budget{.strBudgetName = "main", .nBlockStart = nBlockStart};
    for (const CVotedObject<CBudgetProposal>& proposal : GetBudget())
        budget.vecBudgetPayments.push_back({proposal.hash, proposal.object.address, proposal.object.nAmount});
    // When proposals come or go late, masternodes agree first with one budget and then with another, and blocks follow
    // both. They would leave out a payment that has two places.
    const auto budgets = GetFinalizedBudgets();
    const auto best = std::ranges::find_if(budgets, [&](const CVotedObject<CFinalizedBudget>& known) {
        return known.fValid && known.object.nBlockStart == nBlockStart;
    });
    if (best != budgets.end())
        TakePlacesOf(best->object.vecBudgetPayments, budget.vecBudgetPayments);
    return budget;
}

// Voting.

void CBudgetManager::RememberBudget(int nHeight)
{
    const int nBlockStart = NextCycleStart(nHeight);
    if (nBlockStart - nHeight > GetFinalizationBlocks()) {
        LOCK(cs);
        setRemembered.clear();
        return;
    }
    const CFinalizedBudget budget = MakeFinalBudget(nBlockStart);
    if (budget.vecBudgetPayments.empty())
        return;
    const uint256 hash = HashOfPayments(budget);
    LOCK(cs);
    setRemembered.insert(hash);
}

// Whoever has a tenth of the masternodes can change what all expect, each time that somebody has paid for it. In the
// end, what all have expected before is better than nothing.
std::optional<CVotedObject<CFinalizedBudget>>
CBudgetManager::FindRememberedBudget(std::vector<CVotedObject<CFinalizedBudget>> ranked) const
{
    std::erase_if(ranked, [&](const CVotedObject<CFinalizedBudget>& budget) {
        const uint256 hash = HashOfPayments(budget.object);
        LOCK(cs);
        return !budget.fValid || !setRemembered.contains(hash);
    });
    if (ranked.empty())
        return std::nullopt;
    const auto sound = std::ranges::find_if(
        ranked, [&](const CVotedObject<CFinalizedBudget>& budget) { return GetStatus(budget.object) == "OK"; });
    // He can also have his own proposals removed, one from each budget. He must not take the others with them.
    return sound != ranked.end() ? *sound : ranked.front();
}

bool CBudgetManager::HasVotedFor(const uint256& hash, const COutPoint& masternode) const
{
    const auto votes = finalBudgets.ListVotes(hash);
    return std::ranges::find(votes, masternode.HashKey(), &CCastVote<CFinalizedBudgetVote>::key) != votes.end();
}

void CBudgetManager::VoteForMatchingBudget()
{
    const std::optional<CMasternodeVoter> voter = automation.GetVoter();
    const CBlockIndex* pindexTip = world.chain.GetTip();
    if (!voter || automation.strBudgetVoteMode != "auto" || pindexTip == nullptr)
        return;
    // They tell of the next cycle alone. Before anybody has to decide about that, people may change their minds.
    const int nNextStart = NextCycleStart(pindexTip->nHeight);
    if (nNextStart - pindexTip->nHeight > GetFinalizationBlocks())
        return;
    const CFinalizedBudget expected = MakeFinalBudget(nNextStart);
    if (expected.vecBudgetPayments.empty())
        return;

    // The order follows votes, which any masternode can move. So all orders are as good, but only one gets the vote,
    // the first in the ranking that all nodes share: when the votes for two of them come near each other, blocks change
    // between them, and leave out a payment.
    const std::vector<CVotedObject<CFinalizedBudget>> known = GetFinalizedBudgets();
    std::vector<CVotedObject<CFinalizedBudget>> budgets;
    std::ranges::copy_if(known, std::back_inserter(budgets), [&](const CVotedObject<CFinalizedBudget>& budget) {
        return budget.fValid && budget.object.PaysTheSame(expected);
    });
    if (budgets.empty() && nNextStart - pindexTip->nHeight <= GetFinalizationTurnBlocks())
        if (const auto remembered = FindRememberedBudget(known))
            budgets.push_back(*remembered);
    if (budgets.empty() || std::ranges::any_of(budgets, [&](const CVotedObject<CFinalizedBudget>& budget) {
            return HasVotedFor(budget.hash, voter->collateral);
        }))
        return;
    if (RandomIntBelow(4) != 0) { // not all masternodes at once
        LogFormatCategory("mnbudget", "CFinalizedBudget::AutoCheck - waiting\n");
        return;
    }
    LogFormatCategory("mnbudget", "CFinalizedBudget::AutoCheck - Finalized Budget Matches! Submitting Vote.\n");
    CFinalizedBudgetVote vote{CTxIn(voter->collateral), budgets.front().hash, GetNetworkAdjustedTime()};
    std::string strError;
    if (!SignVote(vote, voter->key) || finalBudgets.AddVote(vote, strError) != VoteVerdict::Counted)
        LogFormatCategory("mnbudget", "CFinalizedBudget::SubmitVote : Error submitting vote - %s\n", strError);
}

// Making them.

void CBudgetManager::SubmitFinalBudget(int nHeight)
{
    const int nBlockStart = NextCycleStart(nHeight);
    if (nBlockStart - nHeight > GetFinalizationBlocks())
        return;
    LOCK(csNewBlock);
    std::erase_if(mapPaidBudgets, [&](const auto& paid) { return paid.second.nBlockStart != nBlockStart; });
    if (TakeTurn(nHeight, nBlockStart))
        PayForNewBudget(nHeight, nBlockStart);
    for (const auto& [hash, budget] : mapPaidBudgets)
        FinishBudget(hash, budget);
}

bool CBudgetManager::TakeTurn(int nHeight, int nBlockStart)
{
    const int nTurnBlocks = GetFinalizationTurnBlocks();
    const int nLastOfTurn = nHeight + (nBlockStart - nHeight - 1) % nTurnBlocks;
    if (nLastOfTurn != nLastHeightOfTurn) {
        nLastHeightOfTurn = nLastOfTurn;
        nHeightOfTurn = nLastOfTurn - RandomIntBelow(nTurnBlocks);
    }
    if (nHeight != nHeightOfTurn)
        return false;
    nHeightOfTurn = 0; // the height may come again, with blocks of another branch
    return true;
}

// Three fees are the most in a cycle. One of them waits for the end: whatever somebody does until then to have this
// node pay in vain, others have the time to vote his proposals down, and get a budget without them.
bool CBudgetManager::MayPayAgain(int nBlocksLeft) const
{
    const int nMaxFees = nBlocksLeft > 2 * GetFinalizationTurnBlocks() ? 2 : 3;
    return std::ranges::count_if(mapPaidBudgets,
                                 [&](const auto& paid) { return GetFeeDepth(paid.second.nFeeTXHash) >= 0; }) < nMaxFees;
}

bool CBudgetManager::IsUnderWay(const CFinalizedBudget& budget) const
{
    if (finalBudgets.IsKnown(budget.GetHash()))
        return true;
    for (const CVotedObject<CFinalizedBudget>& known : finalBudgets.List())
        if (known.fValid && known.object.PaysTheSame(budget))
            return true;
    return std::ranges::any_of(mapPaidBudgets, [&](const auto& paid) {
        return paid.second.PaysTheSame(budget) && GetFeeDepth(paid.second.nFeeTXHash) >= 0;
    });
}

void CBudgetManager::PayForNewBudget(int nHeight, int nBlockStart)
{
    CFinalizedBudget budget = MakeFinalBudget(nBlockStart);
    if (budget.vecBudgetPayments.empty()) {
        LogFormatCategory("mnbudget", "CBudgetManager::SubmitFinalBudget - Found No Proposals For Period\n");
        return;
    }
    const uint256 hash = budget.GetHash();
    if (IsUnderWay(budget)) {
        LogFormatCategory("mnbudget", "CBudgetManager::SubmitFinalBudget - Budget already exists - %s\n",
                          hash.ToText());
        return;
    }
    std::string strError;
    if (!finalBudgets.CheckRules(budget, strError)) {
        LogFormat("CBudgetManager::SubmitFinalBudget - Invalid finalized budget - %s \n", strError);
        return;
    }
    budget.nFeeTXHash = FindSentFee(hash);
    const int nBlocksLeft = nBlockStart - nHeight;
    const bool fInTime = nBlocksLeft > GetRequiredFeeDepth(); // or it would be for nothing
    if (budget.nFeeTXHash.IsNull() && fInTime && MayPayAgain(nBlocksLeft))
        budget.nFeeTXHash = PayFee(hash);
    if (!budget.nFeeTXHash.IsNull())
        mapPaidBudgets.insert_or_assign(hash, budget);
}

void CBudgetManager::FinishBudget(const uint256& hash, const CFinalizedBudget& budget)
{
    if (finalBudgets.IsKnown(hash))
        return;
    const int nDepth = GetFeeDepth(budget.nFeeTXHash);
    if (nDepth < GetRequiredFeeDepth()) {
        LogFormatCategory("mnbudget",
                          "CBudgetManager::SubmitFinalBudget - Collateral requires at least %d confirmations - %s - %d "
                          "confirmations\n",
                          GetRequiredFeeDepth(), budget.nFeeTXHash.ToText(), nDepth);
        return;
    }
    std::string strError;
    if (finalBudgets.Add(budget, strError))
        LogFormatCategory("mnbudget", "CBudgetManager::SubmitFinalBudget - Done! %s\n", hash.ToText());
    else
        LogFormat("CBudgetManager::SubmitFinalBudget - Invalid finalized budget - %s \n", strError);
}

// The wallet.

uint256 CBudgetManager::FindSentFee(const uint256& hash) const
{
    return automation.pWallet ? ::FindSentFee(*automation.pWallet, hash, CFinalizedBudget::kKind.nFee) : uint256();
}

uint256 CBudgetManager::PayFee(const uint256& hash)
{
    if (automation.pWallet == nullptr) {
        LogFormat("CBudgetManager::SubmitFinalBudget - There is no wallet to pay the fee from\n");
        return {};
    }
    CWallet& wallet = *automation.pWallet;
    if (wallet.IsLocked() || wallet.IsOpenForStakingOnly()) {
        LogFormat("CBudgetManager::SubmitFinalBudget - The wallet is locked\n");
        return {};
    }
    CWalletTx wtx;
    CPoolKeyReservation changeKey(wallet);
    std::string strReason;
    if (!GetBudgetSystemCollateralTX(wallet, wtx, changeKey, hash, false)) {
        LogFormat("CBudgetManager::SubmitFinalBudget - Can't make collateral transaction\n");
        return {};
    }
    if (wallet.CommitTransaction(wtx, changeKey, strReason))
        return wtx.GetHash();
    ReportError("CBudgetManager::SubmitFinalBudget - %s", strReason);
    return {};
}

int CBudgetManager::GetFeeDepth(const uint256& txid) const
{
    if (automation.pWallet == nullptr)
        return -1;
    LOCK(cs_main);
    LOCK(automation.pWallet->cs_wallet);
    const CWalletTx* pwtx = automation.pWallet->ledger.GetWalletTx(txid);
    return pwtx ? pwtx->GetChainDepth() : -1;
}
