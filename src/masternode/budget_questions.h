#pragma once

#include "chaindata/transaction.h"
#include "foundation/uint256.h"

#include <optional>
#include <vector>

class CBlockIndex;
class CNode;

// A payment that the community has voted for.
struct CBudgetPayment
{
    uint256 hashProposal;
    CTxOut txout;
};

// What masternodes have decided about the payment of one block. Votes reach some nodes late, or never, and no single
// one may part the network: so there are steps between a payment that nobody may make and one that nobody may leave
// out.
struct CBlockBudget
{
    enum Demand
    {
        ALLOWED,  // whoever makes a block pays a masternode, but takes blocks with the payment, too
        WANTED,   // he makes the payment, but takes blocks without it, too
        REQUIRED, // he makes it, and a block without it has to wait
    };

    std::vector<CBudgetPayment> payments = {}; // one of these beside the reward, the best first. None: nobody may
    Demand demand = ALLOWED;                   // more only with payments

    // Whether a new block makes the first payment. Else it is a masternode's turn.
    bool IsDue() const { return demand != ALLOWED; }
};

// What masternodes ask of the budgets, which stand above them. These defaults are a node without budgets. Any thread
// may call, without locks of the masternodes' layer.
class CMasternodeBudgets
{
public:
    virtual ~CMasternodeBudgets() = default;

    // Ask a peer for all that it knows. It answers once in a connection, so nobody is asked twice.
    virtual void AskForBudgets(CNode& /*peer*/) {}
    virtual void AskForCommunityProposals(CNode& /*peer*/) {}

    // For the block at this height; null when this node cannot know. Whoever makes a block, checks one or looks ahead
    // asks this, so that nobody makes what he would refuse. `indexBelow` is the block's parent, or, when that does not
    // exist yet, the tip: what its branch has paid already is left out. The caller may hold cs_main.
    virtual std::optional<CBlockBudget> ListBlockPayments(int /*nHeight*/, const CBlockIndex& /*indexBelow*/) const
    {
        return CBlockBudget();
    }
};
