#pragma once

#include "chaindata/transaction.h"
#include "foundation/uint256.h"

#include <vector>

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

    // One of these the block at this height may make beside its reward, the best first. None: a masternode is paid.
    virtual std::vector<CBudgetPayment> ListBlockPayments(int /*nHeight*/) const { return {}; }
};
