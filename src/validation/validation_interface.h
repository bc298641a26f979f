#pragma once

#include "foundation/uint256.h"

#include <exception>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

class CBlock;
class CBlockIndex;
class CTransaction;
class CValidationState;
struct CBlockLocator;

// Whoever wants to know what becomes of blocks and transactions derives from this and overrides what it needs: the
// wallet, the notification publishers, the layer that talks to peers. Calls come from whatever thread did the work,
// with cs_main held unless said otherwise.
class CValidationInterface
{
public:
    virtual ~CValidationInterface() = default;

    // There is a new tip, outside of the initial sync. Without cs_main.
    virtual void TipUpdated(const CBlockIndex* /*pindexNew*/) {}
    // The transaction has entered the memory pool, or left the chain or the pool's favour (no block), or was connected
    // with this block.
    virtual void TransactionSynced(const CTransaction& /*tx*/, const CBlock* /*pblock*/) {}
    // The block was connected: calls TransactionSynced for each of its transactions, also for who overrides this to be
    // told of them together.
    virtual void BlockConnected(const CBlock& block);
    // Masternodes have locked the transaction's inputs for it.
    virtual void TransactionLocked(const CTransaction& /*tx*/) {}
    // The chain up to the locator's first block is safely on the disk.
    virtual void BestChainSet(const CBlockLocator& /*locator*/) {}
    // Something about this transaction may look different now: it has one more confirmation.
    virtual void TransactionUpdated(const uint256& /*txid*/) {}
    // A peer has announced or asked for an object with this hash.
    virtual void InventorySeen(const uint256& /*hash*/) {}
    virtual void ResendWalletTransactions() {}
    // A block was tried against the coins; the state says with what result. Not for a block that has to wait.
    virtual void BlockCheckDone(const CBlock& /*block*/, const CValidationState& /*state*/) {}
    // All blocks that lay on the disk are in the chain, also when there were none to import. Without cs_main.
    virtual void BlocksImported() {}
    // A new block was stored and the best chain activated. `nHeight` is that of the tip. Without cs_main.
    virtual void BlockAccepted(int /*nHeight*/) {}

    // For whoever talks to peers, which are numbers here.
    // The block came without its ancestors: ask this peer for them. Without cs_main.
    virtual void BlockParentMissing(int /*nPeer*/) {}
    // Nobody needs to be asked for this block any more.
    virtual void BlockReceived(const uint256& /*hash*/) {}
    // The block broke a rule when it was connected.
    virtual void BlockRefused(int /*nPeer*/, const uint256& /*hash*/, const CValidationState& /*state*/) {}
};

// The listeners of one chain. They are called in the order in which they were registered. A listener that is removed
// while another thread is inside it stays alive until that call returns.
class CValidationSignals
{
public:
    // Twice registered is twice called.
    void Register(std::shared_ptr<CValidationInterface> listener);
    void Unregister(const CValidationInterface* listener);
    void UnregisterAll();

    // signals.Notify(&CValidationInterface::TransactionSynced, tx, pblock);
    // Also tells those that come after one that throws.
    template<typename... Params, typename... Args>
    void Notify(void (CValidationInterface::*event)(Params...), Args&&... args) const
    {
        const std::shared_ptr<const Listeners> current = Snapshot();
        std::exception_ptr failure;
        for (const auto& listener : *current)
            try {
                (listener.get()->*event)(args...);
            } catch (...) {
                failure = std::current_exception();
            }
        if (failure)
            std::rethrow_exception(failure);
    }

private:
    using Listeners = std::vector<std::shared_ptr<CValidationInterface>>;
    std::shared_ptr<const Listeners> Snapshot() const;

    mutable std::mutex cs_listeners;
    std::shared_ptr<const Listeners> listeners = std::make_shared<const Listeners>(); // replaced, never changed
};
