#pragma once

#include "foundation/amount.h"
#include "foundation/locks.h"
#include "validation/transaction_checks.h"

#include <cstddef>
#include <cstdint>
#include <functional>

class CChainHooks;
class CCoinsViewCache;
class CTransaction;
class CTxMemPool;
class CValidationState;
struct CMemPoolEntry;

// How a transaction comes to the memory pool.
struct CTxAdmission
{
    bool fLimitFree = true;        // free ones only as many as relaying allows
    bool fRejectAbsurdFee = false; // protects our own users from typing errors
    bool fIgnoreFees = false;
    // Called when nothing speaks against the transaction, before anybody can hear of it. With false it stays outside.
    std::function<bool()> writeDown = {};
};

// How many bytes of free transactions have come lately.
class CFreeRelayLimiter
{
public:
    // False when there were too many already; else counts these. The limit is CRelayPolicy::nFreeRelayLimit.
    bool Admit(size_t nBytes, int64_t nLimit);

private:
    CRecursiveMutex csFreeLimiter;
    double dFreeCount GUARDED_BY(csFreeLimiter) = 0;
    int64_t nLastTime GUARDED_BY(csFreeLimiter) = 0;
};

// Decides on transactions for one chain and its memory pool. The caller holds cs_main.
class CTxGate
{
public:
    CTxGate(CTxMemPool& mempoolIn, const CChainHooks& hooksIn, const CRelayPolicy& policyIn);

    // Adds the transaction to the pool if all rules allow it. `coinsTip` are the coins after the block at `nTipHeight`.
    // The state stays valid where nothing speaks against the transaction but that we have it, lack its inputs, or have
    // another one that spends them.
    bool AcceptToMemoryPool(CValidationState& state, const CTransaction& tx, CCoinsViewCache& coinsTip, int nTipHeight,
                            const CTxAdmission& admission, bool* pfMissingInputs = nullptr);
    // Whether it would be let in, standardness and signatures not asked for. Nothing changes.
    bool AcceptableInputs(CValidationState& state, const CTransaction& tx, CCoinsViewCache& coinsTip, int nTipHeight,
                          const CTxAdmission& admission, bool* pfMissingInputs = nullptr);

private:
    struct CCandidate;
    bool Judge(CCandidate& candidate, CCoinsViewCache& coinsTip, bool* pfMissingInputs);
    bool CheckAlone(const CCandidate& candidate) const;
    bool FetchInputs(const CCandidate& candidate, const CCoinsViewCache& view, bool* pfMissingInputs) const;
    bool CheckFee(const CCandidate& candidate, const CMemPoolEntry& entry) const;
    CAmount MinRelayFeeOf(const CMemPoolEntry& entry) const;

    CTxMemPool& mempool;
    const CChainHooks& hooks;
    const CRelayPolicy& policy;
    CFreeRelayLimiter limiterForPool;
    CFreeRelayLimiter limiterForTests;
};
