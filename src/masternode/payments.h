#pragma once

#include "foundation/locks.h"
#include "masternode/budget_questions.h"
#include "masternode/masternode_entry.h"
#include "masternode/payment_schedule.h"
#include "masternode/payment_votes.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class CMasternodeChain;
class CMasternodeMan;
class CPeerNetwork;
class CSporkManager;
struct CMasternodeVoter;

// The masternodes that wait for a payment.
struct CMasternodeQueue
{
    size_t nWaiting = 0;
    std::optional<CMasternode> next;
};

enum class PaymentVoteResult
{
    Accepted,
    Refused,
    UnknownVoter, // at least with this key
};

// Whom blocks are to pay: the ten best masternodes of a height vote for it, ten blocks ahead. Any thread may call. No
// lock is held while the list, the chain or the budgets are asked.
class CMasternodePayments
{
public:
    CMasternodePayments(const CMasternodeChain& chain, const CMasternodeMan& list, const CMasternodeBudgets& budgets,
                        const CSporkManager& sporks, CPeerNetwork& network);

    CPaymentVotes votes;

    // For the block at this height.
    CMasternodeQueue GetNextMasternodeInQueueForPayment(int nBlockHeight) const;
    CPaymentSchedule GetSchedule() const;

    // A vote that a peer has sent. Accepted ones are relayed.
    PaymentVoteResult TakeVote(const CMasternodePaymentWinner& vote);
    // Votes in the name of this node's own masternode, once for each height. Call it for the tenth block above each new
    // tip. False when there is no vote: others are better, or it is not a masternode's turn.
    bool ProcessBlock(int nBlockHeight, const CMasternodeVoter& voter);
    // The votes, by their hashes, that a peer needs who wants to know of so many blocks.
    std::vector<uint256> ListVotesForPeer(int nCountNeeded) const;
    void CleanPaymentList();

    // What the community has the block at this height pay: see CMasternodeBudgets. Nothing while that is switched off.
    std::optional<CBlockBudget> ListBudgetPayments(int nBlockHeight, const CBlockIndex& indexBelow) const;

    // What people see of a height: "ADDRESS:VOTES, ADDRESS:VOTES", or the proposals that its block is to pay. "Unknown"
    // without any.
    std::string GetRequiredPaymentsString(int nBlockHeight) const;

private:
    std::optional<CBlockBudget> ForeseeBudgetPayments(int nBlockHeight) const;
    bool IsInRange(int nBlockHeight) const;
    // Whether it is among the best for this height.
    bool IsVoter(const COutPoint& collateral, int nBlockHeight) const;
    bool AddAndRelay(const CMasternodePaymentWinner& vote);
    bool IsFirstVoteFor(int nBlockHeight); // of this node

    const CMasternodeChain& chain;
    const CMasternodeMan& list;
    const CMasternodeBudgets& budgets;
    const CSporkManager& sporks;
    CPeerNetwork& network;

    CRecursiveMutex cs;
    int nLastBlockHeight GUARDED_BY(cs) = 0; // for which this node has voted
};
