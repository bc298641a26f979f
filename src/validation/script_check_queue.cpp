#include "validation/script_check_queue.h"

#include "chaindata/block.h"
#include "foundation/assertion.h"
#include "foundation/data_stream.h"
#include "foundation/log.h"
#include "foundation/threads.h"
#include "foundation/version.h"
#include "script/block_signature.h"
#include "script/checked_signatures.h"
#include "script/interpreter.h"
#include "script/signature_cache.h"
#include "validation/halt.h"

#include <boost/thread/thread.hpp>

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <exception>
#include <iterator>
#include <mutex>
#include <new>
#include <utility>

bool CScriptCheck::operator()()
{
    const CachingTransactionSignatureChecker checker(*pSpendingTx, nIn, fStoreInCache);
    return VerifyInputScript(pSpendingTx->vin[nIn].scriptSig, scriptPubKey, nFlags, checker, &error) ||
           ReportError("CScriptCheck(): %s:%d VerifySignature failed: %s", pSpendingTx->GetHash().ToText(), nIn,
                       ScriptErrorText(error));
}

namespace {

struct CBlockAhead
{
    const std::vector<unsigned char> bytes;
    const uint256 hashMerkleRoot;
    std::shared_ptr<const CBlock> pblock = nullptr; // once somebody has read it
    bool fSeen = false;    // nearly all of its inputs have turned out to be plain, valid payments
    bool fOverdue = false; // its turn has come
};

// Null unless the bytes are one block and nothing else, and there is memory for it. Else its turn will tell.
std::shared_ptr<const CBlock> ReadWholeBlock(std::span<const unsigned char> bytes)
{
    try {
        const auto pblock = std::make_shared<CBlock>();
        CByteReader reader(bytes, STREAM_DISK, ClientVersionNumber);
        reader >> *pblock;
        if (!reader.empty())
            return nullptr;
        pblock->FillMerkleCache(); // which the block's own check asks for
        return pblock;
    } catch (const std::exception&) {
        return nullptr;
    }
}

// Whether the claim is true. Then nobody has to check it again.
template<typename Claim>
bool VerifyAhead(const Claim& claim)
{
    const bool fValid = claim.Verify();
    if (fValid)
        CCheckedSignatures::Shared().Add(claim);
    return fValid;
}

bool VerifyInputAhead(const CTransaction& tx, uint32_t nIn)
{
    const CScript script = GuessSpentScript(tx, nIn);
    return !script.empty() && VerifyAhead(CInputClaim{tx, nIn, script});
}

bool VerifySignatureAhead(const CBlock& block)
{
    const auto claim = GetBlockSignatureClaim(block);
    return !claim || VerifyAhead(*claim);
}

} // namespace

// The waits are no interruption points: the queue ends its own threads, and the master must not leave before the last
// check has ended.
struct CScriptCheckQueue::Impl
{
    // What a thread runs at once.
    using Batch = std::vector<CScriptCheck>;
    static constexpr size_t kMaxBatch = 128;
    static constexpr size_t kMaxOthers = 3;

    mutable std::mutex cs;
    std::condition_variable workerWakeup;
    std::condition_variable masterWakeup;
    std::vector<CScriptCheck> vWaiting; // taken from the back
    size_t nPending = 0;                // waiting or running
    bool fAllPassed = true;
    std::exception_ptr failure; // a check could not be made
    bool fStopRequested = false;
    std::vector<boost::thread> threads;
    Batch vMasterBatch;
    std::deque<std::shared_ptr<CBlockAhead>> blocksAhead;  // in the order of their turns
    std::deque<std::shared_ptr<CBlockAhead>> unseenBlocks; // those that nobody has looked at
    size_t nBytesAhead = 0;
    bool fSeenAhead = false; // the block whose turn it is

    Impl() { vMasterBatch.reserve(kMaxBatch); }

    ~Impl()
    {
        {
            const std::lock_guard lock(cs);
            fStopRequested = true;
        }
        workerWakeup.notify_all();
        const boost::this_thread::disable_interruption untilJoined;
        for (boost::thread& thread : threads)
            thread.join();
    }

    void Work()
    {
        NameCurrentThread("varnex-scriptch");
        Batch vBatch;
        vBatch.reserve(kMaxBatch);
        std::unique_lock lock(cs);
        for (;;) {
            workerWakeup.wait(lock, [this] { return fStopRequested || HasWorkForAll() || !unseenBlocks.empty(); });
            if (fStopRequested)
                return;
            if (HasWorkForAll())
                RunBatch(lock, vBatch);
            else
                LookAtBlock(lock, vBatch);
        }
    }

    // What is left of the checks of a block that was looked at ahead, the master does before another thread has woken.
    bool HasWorkForAll() const { return !vWaiting.empty() && !fSeenAhead; }

    // Holds the lock except while it reads and checks. The checks of the block whose turn it is come first.
    void LookAtBlock(std::unique_lock<std::mutex>& lock, Batch& vBatch)
    {
        const std::shared_ptr<CBlockAhead> waiting = std::move(unseenBlocks.front());
        unseenBlocks.pop_front();
        lock.unlock();
        const std::shared_ptr<const CBlock> pblock = ReadWholeBlock(waiting->bytes);
        lock.lock();
        if (!pblock)
            return;
        waiting->pblock = pblock;
        size_t nOthers = 0;
        const auto look = [&](const auto& Verify) {
            while (HasWorkForAll())
                RunBatch(lock, vBatch);
            if (fStopRequested || waiting->fOverdue)
                return false;
            lock.unlock();
            try {
                nOthers += !Verify();
            } catch (const std::bad_alloc&) {
                ++nOthers; // its turn will tell
            }
            lock.lock();
            return true;
        };
        if (!look([&] { return VerifySignatureAhead(*pblock); }))
            return;
        for (const CTransaction& tx : pblock->vtx)
            for (uint32_t n = 0; n < tx.vin.size(); ++n) // the coinbase's is one of the others in any case
                if (!look([&] { return VerifyInputAhead(tx, n); }))
                    return;
        waiting->fSeen = nOthers <= kMaxOthers;
    }

    void WaitForAll(std::unique_lock<std::mutex>& lock)
    {
        while (nPending > 0) {
            if (vWaiting.empty())
                masterWakeup.wait(lock);
            else
                RunBatch(lock, vMasterBatch);
        }
    }

    // Holds the lock except while the checks run. The batches shrink with the queue, so that all threads end together.
    void RunBatch(std::unique_lock<std::mutex>& lock, Batch& vBatch)
    {
        const size_t nShares = 2 * (threads.size() + 1);
        const auto nTaken = static_cast<std::ptrdiff_t>(std::clamp<size_t>(vWaiting.size() / nShares, 1, kMaxBatch));
        std::move(vWaiting.end() - nTaken, vWaiting.end(), std::back_inserter(vBatch));
        vWaiting.erase(vWaiting.end() - nTaken, vWaiting.end());
        if (HasWorkForAll())
            workerWakeup.notify_one(); // who wakes the next, as long as there is work for one more
        bool fOk = fAllPassed;         // else nobody needs to know more

        lock.unlock();
        std::exception_ptr caught;
        try {
            fOk = fOk && std::ranges::all_of(vBatch, [](CScriptCheck& check) { return check(); });
        } catch (...) {
            caught = std::current_exception();
            fOk = false;
        }
        vBatch.clear();
        lock.lock();

        fAllPassed = fAllPassed && fOk;
        if (caught)
            failure = caught;
        nPending -= static_cast<size_t>(nTaken);
        if (nPending == 0)
            masterWakeup.notify_one();
    }
};

CScriptCheckQueue::CScriptCheckQueue(size_t nThreads) : impl(std::make_unique<Impl>())
{
    const std::lock_guard lock(impl->cs); // the threads look at their number
    impl->threads.reserve(nThreads);
    while (impl->threads.size() < nThreads)
        impl->threads.emplace_back([pImpl = impl.get()] { pImpl->Work(); });
}

CScriptCheckQueue::~CScriptCheckQueue() = default;

// No farther ahead than the threads need to be busy and done in time, nor than CCheckedSignatures can hold.
bool CScriptCheckQueue::HasRoomToLookAhead() const
{
    constexpr size_t kBlocksPerThread = 4;
    constexpr size_t kMaxBytes = 2'000'000;
    const std::lock_guard lock(impl->cs);
    return impl->nBytesAhead < kMaxBytes && impl->blocksAhead.size() < kBlocksPerThread * impl->threads.size();
}

void CScriptCheckQueue::LookAhead(std::vector<unsigned char> blockBytes)
{
    CBlockHead head;
    if (blockBytes.size() >= sizeof head)
        CByteReader(blockBytes, STREAM_DISK, ClientVersionNumber) >> head;
    const auto waiting = std::make_shared<CBlockAhead>(CBlockAhead{std::move(blockBytes), head.hashMerkleRoot});
    {
        const std::lock_guard lock(impl->cs);
        impl->blocksAhead.push_back(waiting);
        impl->unseenBlocks.push_back(waiting);
        impl->nBytesAhead += waiting->bytes.size();
    }
    impl->workerWakeup.notify_one();
}

std::shared_ptr<const CBlock> CScriptCheckQueue::FindBlockReadAhead(std::span<const unsigned char> blockBytes) const
{
    const std::lock_guard lock(impl->cs);
    const auto found = std::ranges::find_if(
        impl->blocksAhead, [&](const auto& waiting) { return std::ranges::equal(waiting->bytes, blockBytes); });
    return found == impl->blocksAhead.end() ? nullptr : (*found)->pblock;
}

bool CScriptCheckQueue::BeginTurnOf(const CBlock& block)
{
    const std::lock_guard lock(impl->cs);
    bool fFound = false;
    for (; !fFound && !impl->blocksAhead.empty(); impl->blocksAhead.pop_front()) {
        CBlockAhead& waiting = *impl->blocksAhead.front();
        fFound = waiting.hashMerkleRoot == block.hashMerkleRoot;
        waiting.fOverdue = true;
        impl->fSeenAhead = fFound && waiting.fSeen;
        impl->nBytesAhead -= waiting.bytes.size();
    }
    std::erase_if(impl->unseenBlocks, [](const auto& waiting) { return waiting->fOverdue; });
    return fFound;
}

CScriptCheckQueueControl::CScriptCheckQueueControl(CScriptCheckQueue& queueIn) : queue(*queueIn.impl)
{
    const std::lock_guard lock(queue.cs);
    ASSERT(queue.nPending == 0 && queue.fAllPassed);
}

CScriptCheckQueueControl::~CScriptCheckQueueControl()
{
    std::unique_lock lock(queue.cs);
    queue.fAllPassed = false; // spares the checks that have not begun
    queue.WaitForAll(lock);
    queue.fAllPassed = true;
    queue.fSeenAhead = false;
    queue.failure = nullptr;
}

void CScriptCheckQueueControl::Add(std::vector<CScriptCheck>& checks)
{
    if (checks.empty())
        return;
    std::unique_lock lock(queue.cs);
    queue.vWaiting.insert(queue.vWaiting.end(), std::move_iterator(checks.begin()), std::move_iterator(checks.end()));
    queue.nPending += checks.size();
    const bool fWorkForTwo = queue.nPending > 1 && queue.HasWorkForAll(); // a single check is done as quickly
    lock.unlock();
    if (fWorkForTwo)
        queue.workerWakeup.notify_one();
    checks.clear();
}

bool CScriptCheckQueueControl::Wait()
{
    std::unique_lock lock(queue.cs);
    queue.WaitForAll(lock);
    if (queue.failure) {
        const std::exception_ptr failure = queue.failure;
        lock.unlock();
        HaltNode("Out of memory while checking scripts");
        std::rethrow_exception(failure);
    }
    return queue.fAllPassed;
}
