#pragma once

#include "chaindata/transaction.h"
#include "foundation/amount.h"
#include "foundation/uint256.h"

#include <optional>
#include <string>
#include <vector>

class CBlockIndex;

struct CFoundTransaction
{
    CTransaction tx;
    const CBlockIndex* pindex = nullptr; // its block, on whatever branch; null in the pool
    int nLockConfirmations = 0;          // what a final instant lock counts for
};

// What proposals and budgets ask of the chain, beside CMasternodeChain. It takes cs_main and reads the disk, so nobody
// calls it with a lock of this room.
class CBudgetChain
{
public:
    virtual ~CBudgetChain() = default;

    virtual std::optional<CFoundTransaction> FindTransaction(const uint256& txid) const = 0;
    // Without an index, a transaction is found only until its outputs are spent.
    virtual bool HasTransactionIndex() const = 0;
    // The outputs with which a block pays its maker and others: those of the coinstake, or of the coinbase. None when
    // the block cannot be read.
    virtual std::optional<std::vector<CTxOut>> ReadPayments(const CBlockIndex& index) const = 0;
    // With the next block, those are judged anew that budgets did not allow.
    virtual void RetryWaitingBlocks() const {}
};

// Blocks on this one, with itself; 0 for null, and when it is not in the chain of this tip. No lock is needed.
int GetDepth(const CBlockIndex* pindexTip, const CBlockIndex* pindex);

// The payment that burns the fee of an object.
struct CFee
{
    enum State
    {
        MISSING,
        WRONG,       // it is no such payment
        UNCONFIRMED, // in no block of the chain
        YOUNG,
        GOOD,
        FOUND_BEFORE, // and nobody can find it again without an index
    };
    State state = MISSING;
    const CBlockIndex* pindex = nullptr; // its block in the active chain

    bool IsPaid() const { return state == GOOD || state == FOUND_BEFORE; }
    // After a reorganisation.
    bool MayComeBack() const { return state == UNCONFIRMED || state == YOUNG; }
    // Whether nobody has to look for it again.
    bool StandsIn(const CBlockIndex* pindexTip) const
    {
        return state == FOUND_BEFORE || (state == GOOD && GetDepth(pindexTip, pindex) > 0);
    }
};

// Whether it burns at least `nAmount` for the object. False with the reason.
bool PaysFee(const CTransaction& tx, const uint256& hashObject, CAmount nAmount, std::string& strError);

// Looks for the payment of at least `nAmount` that carries the hash of the object. `strError` tells why it is not good.
CFee FindFee(const CBudgetChain& chain, const CBlockIndex* pindexTip, const uint256& txid, const uint256& hashObject,
             CAmount nAmount, std::string& strError);
