/*
 * Holds the proposals and final budgets of a node, ranks them by votes, and keeps them up to date
 * as blocks arrive. NewBlock drives the work: it checks what waits, remembers or submits a budget,
 * offers news to peers, and at some heights cleans up and votes. GetBudget turns proposals into
 * the payments of the next cycle, and the automatic part builds its budgets from that. WriteTo and
 * ReadFrom carry the state over a restart, with csNewBlock guarding the budgets that were paid
 * for.
 */
#include "governance/budget_manager.h"

#include "chainstate/block_index.h"
#include "foundation/log.h"
#include "foundation/random.h"
#include "foundation/text.h"
#include "masternode/chain_view.h"
#include "masternode/masternode_list.h"
#include "masternode/sporks.h"
#include "masternode/synchronisation.h"
#include "validation/reward.h"

#include <algorithm>
#include <functional>
#include <map>
#include <utility>

namespace {

constexpr int kBlocksBetweenChecks = 14;
// At one check in 14 blocks, this comes to some 20160 blocks on average.
constexpr int kChecksUntilAllIsOffered = 1440; // about

// The introduction goes before the first item alone: a and b with "X: " become "X: a,b".
void Append(std::string& strList, const std::string& strItem, const char* pszIntroduction = "")
{
    strList += (strList.empty() ? pszIntroduction : ",") + strItem;
}

} // namespace

CBudgetManager::CBudgetManager(const CGovernanceWorld& worldIn, CBudgetAutomation automationIn)
    : proposals(worldIn),
      finalBudgets(worldIn,
                   [this](const CFinalizedBudget& budget) {
                       // The callback captures this manager by address, so the manager must not
                       // move while the callback can be called.
                       return FormatString("Budget %s (%s) ", SanitizeText(budget.strBudgetName),
                                           GetProposalNames(budget));
                   }),
      world(worldIn),
      automation(std::move(automationIn))
{}

// What users see.

std::vector<CVotedObject<CBudgetProposal>> CBudgetManager::GetBudget() const
{
    const CBlockIndex* pindexTip = world.chain.GetTip();
    if (pindexTip == nullptr)
        return {};
    const int nCycle = GetBudgetCycleBlocks();
    // With a cycle of 100 blocks and the tip at 250, this gives 300 to 399. A tip at exactly 300
    // gives 400, as the cycle that has begun is no longer the next.
    const int nStart = pindexTip->nHeight - pindexTip->nHeight % nCycle + nCycle;
    const int nEnd = nStart + nCycle - 1;
    // Rounded down: 19 masternodes give 1, and as the surplus must be greater, a proposal then
    // needs 2.
    const auto nTenth =
        static_cast<int>(world.list.CountEnabledMasternodes(world.sporks.GetMinPeerProtocolVersion()) / 10);

    std::vector<CVotedObject<CBudgetProposal>> candidates = proposals.List();
    const auto Surplus = [](const CVotedObject<CBudgetProposal>& stored) {
        return stored.votes.listed.nYeas - stored.votes.listed.nNays;
    };
    std::erase_if(candidates, [&](const CVotedObject<CBudgetProposal>& stored) {
        const CBudgetProposal& proposal = stored.object;
        return !stored.fValid || proposal.nBlockStart > nStart || proposal.nBlockEnd < nEnd ||
               Surplus(stored) <= nTenth || !proposal.IsEstablished();
    });
    // The fee hash breaks ties, so that nodes with the same votes come to the same order.
    std::ranges::stable_sort(candidates, std::greater(), [&](const CVotedObject<CBudgetProposal>& stored) {
        return std::pair(Surplus(stored), stored.object.nFeeTXHash);
    });

    // A large one that does not fit leaves its place to smaller ones.
    CAmount nLeft = GetCycleBudgetLimit(nStart);
    std::vector<CVotedObject<CBudgetProposal>> budget;
    for (CVotedObject<CBudgetProposal>& stored : candidates) {
        // This goes on instead of stopping: with 100 left and amounts of 60, 50 and 40, the first
        // and the third get in.
        if (stored.object.nAmount > nLeft || budget.size() == CFinalizedBudget::MAX_PAYMENTS)
            continue;
        nLeft -= stored.object.nAmount;
        budget.push_back(std::move(stored));
    }
    return budget;
}

// Ranks by yes votes alone, then by fee hash. MakeFinalBudget and VoteForMatchingBudget take the
// first match, so a change of this order changes which budget gets the vote.
std::vector<CVotedObject<CFinalizedBudget>> CBudgetManager::GetFinalizedBudgets() const
{
    std::vector<CVotedObject<CFinalizedBudget>> budgets = finalBudgets.List();
    std::ranges::stable_sort(budgets, std::greater(), [](const CVotedObject<CFinalizedBudget>& stored) {
        return std::pair(stored.votes.listed.nYeas, stored.object.nFeeTXHash);
    });
    return budgets;
}

std::string CBudgetManager::GetProposalNames(const CFinalizedBudget& budget) const
{
    std::string strNames;
    for (const CBudgetPaymentItem& payment : budget.vecBudgetPayments) {
        const auto proposal = proposals.FindObject(payment.nProposalHash);
        // A budget may name proposals that this node does not know, and then the hash stands for
        // the name.
        Append(strNames, proposal ? SanitizeText(proposal->strProposalName) : payment.nProposalHash.ToText());
    }
    return strNames;
}

// FindRememberedBudget compares the result with "OK", so that word is more than text for users. A
// budget without payments gets it too.
std::string CBudgetManager::GetStatus(const CFinalizedBudget& budget) const
{
    std::string strUnknown, strMismatch;
    for (const CBudgetPaymentItem& payment : budget.vecBudgetPayments) {
        const auto proposal = proposals.FindObject(payment.nProposalHash);
        if (!proposal)
            Append(strUnknown, payment.nProposalHash.ToText(),
                   "Unknown proposal hash! Check this proposal before voting: ");
        else if (proposal->address != payment.payee || proposal->nAmount != payment.nAmount)
            Append(strMismatch, payment.nProposalHash.ToText(), "Budget payee/nAmount doesn't match our proposal! ");
    }
    return strUnknown.empty() && strMismatch.empty() ? "OK" : strUnknown + strMismatch;
}

// Upkeep.

void CBudgetManager::CheckAndRemove()
{
    proposals.CheckAndRemove(); // first: final budgets are compared with them
    finalBudgets.CheckAndRemove();
    // Last, so that the vote is chosen from what is left after both checks.
    VoteForMatchingBudget();
}

void CBudgetManager::NewBlock(int nHeight)
{
    if (world.sync.GetStatus().RequestedMasternodeAssets <= MASTERNODE_SYNC_BUDGET)
        return;
    // SubmitFinalBudget takes csNewBlock again in the same thread, so it must stay a lock that
    // allows this.
    LOCK(csNewBlock);
    // Waiting objects are checked before RememberBudget and SubmitFinalBudget, which both build a
    // budget from the proposals.
    proposals.CheckWaiting();
    finalBudgets.CheckWaiting();
    proposals.ForgetSpentVoters();
    finalBudgets.ForgetSpentVoters();
    RememberBudget(nHeight);
    // Paying belongs to "suggest" and voting to "auto", so one node does not do both by itself.
    if (automation.strBudgetVoteMode == "suggest")
        SubmitFinalBudget(nHeight);
    if (world.sync.IsSyncFinished()) { // at once: the next block may be one that they cannot judge without the votes
        proposalOffers.Send();
        finalBudgetOffers.Send();
    }
    // Whoever was not there before a superblock hears of the votes only after he has refused it.
    std::vector<int> votes;
    for (const CVotedObject<CFinalizedBudget>& budget : finalBudgets.List())
        votes.push_back(budget.votes.listed.nYeas);
    // The exchange copies votes and returns the old list, so votes is still whole for the
    // comparison. A change from 3, 1 to 3, 2 has the blocks tried again, and so does a new budget
    // without votes, since the list grows.
    if (std::exchange(vFinalVotes, votes) != votes)
        world.transactions.RetryWaitingBlocks();
    if (nHeight % kBlocksBetweenChecks != 0)
        return;
    if (world.sync.IsSyncFinished()) {
        const bool fAll = RandomIntBelow(kChecksUntilAllIsOffered) == 0;
        OfferToAll(world, CBudgetProposal::kKind, proposals.TakeNews(fAll));
        OfferToAll(world, CFinalizedBudget::kKind, finalBudgets.TakeNews(fAll));
    }
    // This does not wait for the end of synchronisation, unlike the offers above.
    CheckAndRemove();
}

// The talk of peers.

void CBudgetManager::AddMessages(CLayerMessages& messages)
{
    AddVotedObjectMessages(messages, proposals, world);
    AddVotedObjectMessages(messages, finalBudgets, world);
    // One request serves both kinds: a peer that asks for proposals is offered final budgets as
    // well.
    AddSyncRequest(messages, CBudgetProposal::kKind, world, [this](CNode& peer, const uint256& hash) {
        SendOffers(peer, CBudgetProposal::kKind, proposals.ListOffers(hash));
        SendOffers(peer, CFinalizedBudget::kKind, finalBudgets.ListOffers(hash));
    });
}

// The file.

void CBudgetManager::WriteTo(CDataStream& stream) const
{
    const CVotedFile<CBudgetProposal> asked = proposals.Export();
    const CVotedFile<CFinalizedBudget> decided = finalBudgets.Export();
    // The maps of all objects and votes that were ever seen: what there is stands below, but for these budgets.
    const std::map<uint256, CBudgetProposal> seenProposals;
    const std::map<uint256, CBudgetVote> seenVotes;
    const std::map<uint256, CFinalizedBudgetVote> seenApprovals;
    {
        LOCK(csNewBlock);
        // ReadFrom expects these four maps in this order. Three are written empty to keep their
        // places, and the third carries the paid budgets.
        stream << seenProposals << seenVotes << mapPaidBudgets << seenApprovals;
    }
    stream << asked.mapEarlyVotes << decided.mapEarlyVotes << asked.mapObjects << decided.mapObjects;
}

// Everything is read into local variables first, so a read that throws leaves the manager as it
// was.
void CBudgetManager::ReadFrom(CDataStream& stream)
{
    std::map<uint256, CBudgetProposal> seenProposals;
    std::map<uint256, CFinalizedBudget> seenBudgets;
    CVotedFile<CBudgetProposal> asked, seen;
    CVotedFile<CFinalizedBudget> decided, seenDecisions;
    stream >> seenProposals >> seen.mapEarlyVotes >> seenBudgets >> seenDecisions.mapEarlyVotes;
    stream >> asked.mapEarlyVotes >> decided.mapEarlyVotes >> asked.mapObjects >> decided.mapObjects;
    proposals.Import(asked);
    finalBudgets.Import(decided);
    LOCK(csNewBlock);
    // For a fee that is not in the wallet, GetFeeDepth gives -1. Such a budget does not count in
    // MayPayAgain or IsUnderWay, and FinishBudget does not add it.
    mapPaidBudgets = std::move(seenBudgets); // those that others have paid for do no harm
}

std::string CBudgetManager::ToString() const
{
    return FormatString("Proposals: %d, Budgets: %d, Proposal Votes: %d, Budget Votes: %d", proposals.size(),
                        finalBudgets.size(), proposals.CountVotes(), finalBudgets.CountVotes());
}
