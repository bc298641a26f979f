#pragma once

#include "foundation/locks.h"
#include "foundation/uint256.h"
#include "governance/proposals.h"
#include "governance/vote_messages.h"
#include "governance/voted_objects.h"
#include "masternode/budget_questions.h"
#include "masternode/cache_file.h"
#include "masternode/message_signer.h"

#include <cstddef>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

class CBlockIndex;
class CLayerMessages;
class CWallet;

// What this node does for final budgets by itself.
struct CBudgetAutomation
{
    // "-budgetvotemode": its masternode votes for the budget that it would make itself ("auto"), or it makes that one
    // and pays for it ("suggest").
    std::string strBudgetVoteMode = "auto";
    // None while this node runs no masternode.
    std::function<std::optional<CMasternodeVoter>()> GetVoter = [] { return std::optional<CMasternodeVoter>(); };
    CWallet* pWallet = nullptr; // outlives the manager; null when there is none
};

// The community's money. Anybody who burns a fee can propose to be paid from it; masternodes vote; and before each
// cycle a final budget, on which they vote too, fixes which block pays which proposal.
//
// Any thread may call, with no lock that comes after cs_main; what asks the chain for more than its tip says so.
class CBudgetManager : public CCachedState
{
public:
    explicit CBudgetManager(const CGovernanceWorld& world, CBudgetAutomation automation = {});

    // The lock of the final budgets comes before that of the proposals.
    CVotedObjects<CBudgetProposal> proposals;
    CVotedObjects<CFinalizedBudget> finalBudgets;

    // What the next cycle would pay if it began now, in the order of its blocks, each with its whole amount.
    std::vector<CVotedObject<CBudgetProposal>> GetBudget() const;
    // The one with the most votes first.
    std::vector<CVotedObject<CFinalizedBudget>> GetFinalizedBudgets() const;
    // The names of the proposals, or their hashes when nobody knows them, with "," between them.
    std::string GetProposalNames(const CFinalizedBudget& budget) const;
    // "OK", or what is strange about its payments.
    std::string GetStatus(const CFinalizedBudget& budget) const;

    // See CMasternodeBudgets. Reads blocks that it has not seen before.
    std::optional<CBlockBudget> ListBlockPayments(int nHeight, const CBlockIndex& indexBelow) const;

    // Finds out what is still valid, and votes for final budgets. Asks the chain.
    void CheckAndRemove();
    // After each block, without locks: all that is to be done in time.
    void NewBlock(int nHeight);
    // Its part for masternodes: remembers what the next cycle would pay, for their votes in the end.
    void RememberBudget(int nHeight);
    // Its part for whoever suggests final budgets: pays for the next one, unless there is one with the same payments,
    // and tells the network of it once the fee has its confirmations.
    void SubmitFinalBudget(int nHeight);

    void AddMessages(CLayerMessages& messages);

    // The form of "budget.dat". CheckAndRemove comes next.
    void WriteTo(CDataStream& stream) const override;
    void ReadFrom(CDataStream& stream) override;
    std::string ToString() const override;

protected:
    // What SubmitFinalBudget asks of the wallet, for tests to answer.

    // The payment of the fee, when it was sent before, and stands in pool or chain. Zero without one.
    virtual uint256 FindSentFee(const uint256& hash) const;
    virtual uint256 PayFee(const uint256& hash); // zero, with the reason in the log, when nothing was sent
    // How many blocks confirm the payment; below zero when it is lost, or there is none.
    virtual int GetFeeDepth(const uint256& txid) const;

private:
    using Outputs = std::vector<CTxOut>;

    // What the blocks from this one down to the start of their cycle have paid. None when one cannot be read.
    std::optional<Outputs> ListPaid(const CBlockIndex& index, int nCycleStart) const;

    // What GetBudget tells, for a cycle that it fits.
    CFinalizedBudget MakeFinalBudget(int nBlockStart) const;

    void VoteForMatchingBudget();
    // The first that has matched before, if possible one with the status "OK".
    std::optional<CVotedObject<CFinalizedBudget>>
    FindRememberedBudget(std::vector<CVotedObject<CFinalizedBudget>> ranked) const;
    bool HasVotedFor(const uint256& hash, const COutPoint& masternode) const;

    // Of SubmitFinalBudget.
    bool TakeTurn(int nHeight, int nBlockStart) REQUIRES(csNewBlock);
    bool IsUnderWay(const CFinalizedBudget& budget) const REQUIRES(csNewBlock);
    bool MayPayAgain(int nBlocksLeft) const REQUIRES(csNewBlock);
    void PayForNewBudget(int nHeight, int nBlockStart) REQUIRES(csNewBlock);
    void FinishBudget(const uint256& hash, const CFinalizedBudget& budget);

    const CGovernanceWorld world;
    const CBudgetAutomation automation;
    CNewcomerOffers<CBudgetProposal> proposalOffers{proposals, world};
    CNewcomerOffers<CFinalizedBudget> finalBudgetOffers{finalBudgets, world};

    // One at a time, or the fee of a budget might be paid twice. Before all other locks.
    mutable CRecursiveMutex csNewBlock;
    // By their hashes: those of the next cycle that this node has paid for. The payments cannot be found out again from
    // the fee, as votes change their order all the time.
    std::map<uint256, CFinalizedBudget> mapPaidBudgets GUARDED_BY(csNewBlock);
    // Each node has one turn in every tenth of the time, by chance, so that seldom several pay for the same budget. To
    // wait for a while without news would not do: one masternode could make news until nobody has time to agree.
    int nLastHeightOfTurn GUARDED_BY(csNewBlock) = 0;
    int nHeightOfTurn GUARDED_BY(csNewBlock) = 0; // 0 when it is over
    // How many votes each final budget had when the last block came.
    std::vector<int> vFinalVotes GUARDED_BY(csNewBlock);

    mutable CRecursiveMutex cs; // a leaf
    mutable std::map<uint256, Outputs> mapPaidByBlock GUARDED_BY(cs);
    std::set<uint256> setRemembered GUARDED_BY(cs); // of the next cycle: see HashOfPayments
};
