#pragma once

#include "foundation/amount.h"
#include "foundation/uint256.h"

#include <cstdint>

class CBlock;
class CBlockIndex;
class CTransaction;
struct COutPoint;

// What the layers above know that decides about blocks and transactions: masternodes and their payments, budgets,
// sporks, instant locks. These defaults are a chain without any of them; start-up plugs the real one in. There is one:
// budgets answer through the masternodes' layer.
//
// Any thread may call, often with cs_main held. Implementations take no lock that comes before it.
class CChainHooks
{
public:
    virtual ~CChainHooks() = default;

    // Whether a network-wide switch is on.
    virtual bool IsSporkEnabled(int /*nSpork*/) const { return false; }

    // The transaction that holds this output by an instant lock. Zero when none does.
    virtual uint256 InstantLockOn(const COutPoint& /*out*/) const { return {}; }
    // What a final instant lock counts for, beside the blocks on a transaction.
    virtual int GetQuickTXConfirmations(const uint256& /*txid*/) const { return 0; }
    // Whether a new block of ours may take this transaction, which came into the memory pool at that time. Else it has
    // to wait: masternodes may be about to lock its inputs for another one. With cs_main and the pool's lock held.
    virtual bool MayBeMined(const CTransaction& /*tx*/, int64_t /*nTime*/) const { return true; }
    // The memory pool has taken a transaction. With cs_main held.
    virtual void NotePooled(const CTransaction& /*tx*/) {}
    // The memory pool has refused a transaction of a peer. False when it turns out that an owner has not signed it: the
    // pool may have refused it for another reason, before it looked. With cs_main held.
    virtual bool NoteRefused(const CTransaction& /*tx*/) { return true; }
    // The memory pool is about to get it back from a block. With cs_main held, for thousands in a row: what takes long
    // has to wait.
    virtual void NoteReturned(const CTransaction& /*tx*/) {}
    // Asks the masternodes to lock the inputs for this transaction, which is in the memory pool. The caller offers it
    // to all peers, too.
    virtual void RequestInstantLock(const CTransaction& /*tx*/) {}

    // Whether a block may create so much money, and whether it pays whom it must. "No" means "not now": the block is
    // not invalid, but has to wait. Asked when a block of the last hour is connected and breaks no rule, but not when
    // its branch has waited already. `indexPrev` is its parent, `nExpected` what its height and fees allow. With
    // cs_main held.
    virtual bool IsBlockValueValid(const CBlock& /*block*/, const CBlockIndex& /*indexPrev*/, CAmount nExpected,
                                   CAmount nMinted) const
    {
        return nMinted <= nExpected;
    }
    virtual bool IsBlockPayeeValid(const CBlock& /*block*/, const CBlockIndex& /*indexPrev*/) const { return true; }
};
