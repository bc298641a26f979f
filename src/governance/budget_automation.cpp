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
#include <utility>

// What a node does for final budgets by itself: see CBudgetAutomation.

namespace {

using Proposals = std::vector<CVotedObject<CBudgetProposal>>;

// How many blocks before its cycle a final budget can be made.
int FinalizationBlocks()
{
    switch (Params().GetNetworkId()) {
    case NET_MAIN:
        return 2880;
    case NET_TESTNET:
        return 64;
    default:
        return 8;
    }
}

bool Pays(const CFinalizedBudget& budget, const Proposals& expected)
{
    return std::ranges::equal(budget.vecBudgetPayments, expected,
                              [](const CBudgetPaymentItem& payment, const CVotedObject<CBudgetProposal>& proposal) {
                                  return payment.nProposalHash == proposal.hash &&
                                         payment.payee == proposal.object.address &&
                                         payment.nAmount == proposal.object.nAmount;
                              });
}

// How many blocks confirm the payment; below zero when it is lost, or there is none.
int GetDepthInWallet(const CWallet& wallet, const uint256& txid)
{
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    const CWalletTx* pwtx = wallet.ledger.GetWalletTx(txid);
    return pwtx ? pwtx->GetChainDepth() : -1;
}

// The id of the payment. Zero, with the reason in the log, when nothing was sent.
uint256 PayFee(CWallet& wallet, const uint256& hash)
{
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

} // namespace

void CBudgetManager::VoteForMatchingBudget()
{
    const std::optional<CMasternodeVoter> voter = automation.GetVoter();
    const CBlockIndex* pindexTip = world.chain.GetTip();
    if (!voter || automation.strBudgetVoteMode != "auto" || pindexTip == nullptr)
        return;
    // They tell of the next cycle alone. Before anybody has to decide about that, people may change their minds.
    const int nNextStart = NextCycleStart(pindexTip->nHeight);
    if (nNextStart - pindexTip->nHeight > FinalizationBlocks())
        return;
    const Proposals expected = GetBudget();
    if (expected.empty())
        return;
    for (const CVotedObject<CFinalizedBudget>& budget : finalBudgets.List()) {
        if (!budget.fValid || budget.object.nBlockStart != nNextStart || !Pays(budget.object, expected))
            continue;
        const auto votes = finalBudgets.ListVotes(budget.hash);
        const uint256 key = voter->collateral.HashKey();
        if (std::ranges::find(votes, key, &CCastVote<CFinalizedBudgetVote>::key) != votes.end())
            continue;
        if (RandomIntBelow(4) != 0) { // not all masternodes at once
            LogFormatCategory("mnbudget", "CFinalizedBudget::AutoCheck - waiting\n");
            continue;
        }
        LogFormatCategory("mnbudget", "CFinalizedBudget::AutoCheck - Finalized Budget Matches! Submitting Vote.\n");
        CFinalizedBudgetVote vote{CTxIn(voter->collateral), budget.hash, GetNetworkAdjustedTime()};
        std::string strError;
        if (!SignVote(vote, voter->key) || finalBudgets.AddVote(vote, strError) != VoteVerdict::Counted)
            LogFormatCategory("mnbudget", "CFinalizedBudget::SubmitVote : Error submitting vote - %s\n", strError);
    }
}

void CBudgetManager::SubmitFinalBudget(int nHeight)
{
    const int nBlockStart = NextCycleStart(nHeight);
    if (nBlockStart - nHeight > FinalizationBlocks())
        return;
    CFinalizedBudget budget{.strBudgetName = "main", .nBlockStart = nBlockStart};
    for (const CVotedObject<CBudgetProposal>& proposal : GetBudget())
        budget.vecBudgetPayments.push_back({proposal.hash, proposal.object.address, proposal.object.nAmount});
    const uint256 hash = budget.GetHash();
    std::string strError;
    if (budget.vecBudgetPayments.empty()) {
        LogFormatCategory("mnbudget", "CBudgetManager::SubmitFinalBudget - Found No Proposals For Period\n");
        return;
    }
    if (finalBudgets.IsKnown(hash)) {
        LogFormatCategory("mnbudget", "CBudgetManager::SubmitFinalBudget - Budget already exists - %s\n",
                          hash.ToText());
        return;
    }
    if (!finalBudgets.CheckRules(budget, strError)) {
        LogFormat("CBudgetManager::SubmitFinalBudget - Invalid finalized budget - %s \n", strError);
        return;
    }
    if (automation.pWallet == nullptr) {
        LogFormat("CBudgetManager::SubmitFinalBudget - There is no wallet to pay the fee from\n");
        return;
    }

    LOCK(csNewBlock);
    CWallet& wallet = *automation.pWallet;
    if (hashOfLastFee != hash)
        txidOfLastFee =
            FindSentFee(wallet, hash, CFinalizedBudget::kKind.nFee); // once, as large wallets take their time
    hashOfLastFee = hash;
    const int nDepth = GetDepthInWallet(wallet, txidOfLastFee);
    // One more than others ask for: their last block may still be on its way.
    const int64_t nRequired = Params().GetProposalFeeConfirmations() + 1;
    if (nDepth < 0) {
        if (nBlockStart - nHeight > nRequired) // or it would be paid for nothing
            txidOfLastFee = PayFee(wallet, hash);
        return;
    }
    if (nDepth < nRequired) {
        LogFormatCategory("mnbudget",
                          "CBudgetManager::SubmitFinalBudget - Collateral requires at least %d confirmations - %s - %d "
                          "confirmations\n",
                          nRequired, txidOfLastFee.ToText(), nDepth);
        return;
    }
    budget.nFeeTXHash = txidOfLastFee;
    if (finalBudgets.Add(budget, strError))
        LogFormatCategory("mnbudget", "CBudgetManager::SubmitFinalBudget - Done! %s\n", hash.ToText());
    else
        LogFormat("CBudgetManager::SubmitFinalBudget - Invalid finalized budget - %s \n", strError);
}
