#pragma once

#include "foundation/amount.h"

class CBlock;
class CBlockIndex;
class CMasternodeMan;
class CMasternodePayments;
class CSporkManager;
class CTransaction;
struct CMutableTransaction;

// What a block has to pay to masternodes and to the community. Whoever checks blocks and whoever makes them gets the
// same answer. Only a node that has heard of all votes can tell. The caller holds cs_main; `indexPrev` is the block's
// parent.
class CBlockPayments
{
public:
    CBlockPayments(const CMasternodePayments& payments, const CMasternodeMan& list, const CSporkManager& sporks);

    // Whether a block may create so much money. `nExpected` is what its height and fees allow.
    bool IsBlockValueValid(const CBlockIndex& indexPrev, CAmount nExpected, CAmount nMinted) const;
    // Whether it pays whom it must.
    bool IsBlockPayeeValid(const CBlock& block, const CBlockIndex& indexPrev) const;

    // Adds whom the next block has to pay to its coinbase or coinstake, which has its whole reward already. Masternodes
    // are paid out of that.
    void AddBlockPayeeOutputs(CMutableTransaction& tx, const CBlockIndex& indexPrev) const;

private:
    bool PaysMasternode(const CTransaction& tx, const CBlockIndex& indexPrev) const;
    void AddMasternodeOutput(CMutableTransaction& tx, const CBlockIndex& indexPrev) const;

    const CMasternodePayments& payments;
    const CMasternodeMan& list;
    const CSporkManager& sporks;
};
