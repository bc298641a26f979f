#pragma once

class CTransaction;
struct COutPoint;

// What the wallet asks of the layers above it. These defaults are a node without peers and without masternodes.
class CWalletHooks
{
public:
    virtual ~CWalletHooks() = default;

    // Offers one of our transactions to all peers.
    virtual void RelayTransaction(const CTransaction& /*tx*/) {}
    // The same, and asks the masternodes to lock its inputs for it at once.
    virtual void RelayAndRequestLock(const CTransaction& tx) { RelayTransaction(tx); }
    // Whether masternodes have locked its inputs for it, and for good: then it is final.
    virtual bool IsLockFinal(const CTransaction& /*tx*/) const { return false; }
    // Their votes for that: below zero when there is no lock, or none can be relied upon.
    virtual int GetLockSignatureCount(const CTransaction& /*tx*/) const { return -1; }
    virtual bool IsLockTimedOut(const CTransaction& /*tx*/) const { return false; }

    // Whether a masternode runs on this locked output: then it stays locked. Called with cs_wallet held.
    virtual bool BacksMasternode(const COutPoint& /*out*/) const { return false; }
};
