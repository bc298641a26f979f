#pragma once

#include "chaindata/transaction.h"
#include "foundation/uint256.h"

#include <optional>

class CBlockIndex;

// An output in a block of the active chain.
struct CChainOutput
{
    CTxOut txout;
    int nHeight = 0; // of the block
};

// What masternodes ask of the chain: little enough that a test can stand in for a node. Functions take cs_main where
// they need it, for no longer than one look-up, so nobody calls them with a lock of the masternodes' layer. GetTip
// alone takes none.
class CMasternodeChain
{
public:
    virtual ~CMasternodeChain() = default;

    // Null without a tip. Hash, height and time of the tip and of its ancestors never change.
    virtual const CBlockIndex* GetTip() const = 0;
    // Blocks are read from files: what the chain says is old.
    virtual bool IsImporting() const = 0;
    // On whatever branch. None for an unknown block.
    virtual std::optional<int> FindBlockHeight(const uint256& hash) const = 0;
    // None when no block has the output, or one has spent it.
    virtual std::optional<CChainOutput> FindUnspentOutput(const COutPoint& out) const = 0;
    // Whether a transaction could spend this collateral now: none in the pool does, and no instant lock holds it.
    virtual bool IsSpendable(const COutPoint& collateral) const = 0;
};
