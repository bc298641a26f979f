#pragma once

#include "chaindata/script.h"
#include "script/script_error.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

class CBlock;
class CTransaction;

// One input whose script is still to be run.
class CScriptCheck
{
public:
    // The transaction outlives the check.
    CScriptCheck(const CScript& scriptPubKeyIn, const CTransaction& txSpending, uint32_t nInIn, uint32_t nFlagsIn,
                 bool fStoreInCacheIn)
        : scriptPubKey(scriptPubKeyIn),
          pSpendingTx(&txSpending),
          nIn(nInIn),
          nFlags(nFlagsIn),
          fStoreInCache(fStoreInCacheIn)
    {}

    // False, with the reason in the log, when the input may not spend its output.
    bool operator()();
    ScriptErrorCode GetScriptError() const { return error; }

private:
    CScript scriptPubKey;
    const CTransaction* pSpendingTx;
    uint32_t nIn;
    uint32_t nFlags;
    bool fStoreInCache;
    ScriptErrorCode error = SE_UNKNOWN;
};

// Runs script checks on several threads. One master at a time adds checks through a CScriptCheckQueueControl and joins
// in while it waits for them.
class CScriptCheckQueue
{
public:
    // Threads beside the master. Without any, the master runs all checks while it waits.
    explicit CScriptCheckQueue(size_t nThreads);
    ~CScriptCheckQueue();

    // Threads that have no checks to run look at blocks that wait for their turn, and put what they find valid into
    // CCheckedSignatures: the block's signature, and inputs that are plain payments. What they find otherwise means
    // nothing. A block takes many times its bytes once it is read, so there is room for few bytes.
    bool HasRoomToLookAhead() const;
    void LookAhead(std::vector<unsigned char> blockBytes);
    // The one with exactly these bytes, if somebody has read it already; else null.
    std::shared_ptr<const CBlock> FindBlockReadAhead(std::span<const unsigned char> blockBytes) const;
    // The turn of this block has come, and is over for whatever was handed in before it. False when the block was not
    // handed in: then nothing waits any more.
    bool BeginTurnOf(const CBlock& block);

private:
    friend class CScriptCheckQueueControl;
    struct Impl;
    std::unique_ptr<Impl> impl;
};

// The checks of one block. None outlives it, however its scope is left.
class CScriptCheckQueueControl
{
public:
    explicit CScriptCheckQueueControl(CScriptCheckQueue& queueIn);
    ~CScriptCheckQueueControl();
    CScriptCheckQueueControl(const CScriptCheckQueueControl&) = delete;

    // Empties the vector, which keeps its memory.
    void Add(std::vector<CScriptCheck>& checks);
    // No interruption point. True when every check passed. When a check ran out of memory, that says nothing of the
    // scripts: the node halts, and std::bad_alloc comes out here.
    bool Wait();

private:
    CScriptCheckQueue::Impl& queue;
};
