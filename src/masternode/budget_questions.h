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

// What masternodes ask of the budgets, which stand above them. These defaults are a node without budgets. Any thread
// may call, without locks of the masternodes' layer.
class CMasternodeBudgets
{
public:
    virtual ~CMasternodeBudgets() = default;

    // Ask a peer for all that it knows. It answers once in a connection, so nobody is asked twice.
    virtual void AskForBudgets(CNode& /*peer*/) {}
    virtual void AskForCommunityProposals(CNode& /*peer*/) {}

    // One of these the block at this height may make beside its reward, the best first; an empty list means that it is
    // a masternode's turn, and null that this node cannot know. Whoever makes a block, checks one or looks ahead asks
    // this, so that nobody makes what he would refuse. `indexBelow` is the block's parent, or, when that does not exist
    // yet, the tip: what its branch has paid already is left out. The caller may hold cs_main.
    virtual std::optional<std::vector<CBudgetPayment>> ListBlockPayments(int /*nHeight*/,
                                                                         const CBlockIndex& /*indexBelow*/) const
    {
        return std::vector<CBudgetPayment>();
    }
};
