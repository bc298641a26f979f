#include "validation/script_check_queue.h"

#include "chaindata/transaction.h"
#include "foundation/assertion.h"
#include "foundation/log.h"
#include "foundation/threads.h"
#include "script/interpreter.h"
#include "script/signature_cache.h"
#include "validation/halt.h"

#include <boost/thread/thread.hpp>

#include <algorithm>
#include <condition_variable>
#include <exception>
#include <iterator>
#include <mutex>
#include <utility>

bool CScriptCheck::operator()()
{
    const CachingTransactionSignatureChecker checker(*pSpendingTx, nIn, fStoreInCache);
    return VerifyInputScript(pSpendingTx->vin[nIn].scriptSig, scriptPubKey, nFlags, checker, &error) ||
           ReportError("CScriptCheck(): %s:%d VerifySignature failed: %s", pSpendingTx->GetHash().ToText(), nIn,
                       ScriptErrorText(error));
}

// The waits are no interruption points: the queue ends its own threads, and the master must not leave before the last
// check has ended.
struct CScriptCheckQueue::Impl
{
    // What a thread runs at once.
    using Batch = std::vector<CScriptCheck>;
    static constexpr size_t kMaxBatch = 128;

    std::mutex cs;
    std::condition_variable workerWakeup;
    std::condition_variable masterWakeup;
    std::vector<CScriptCheck> vWaiting; // taken from the back
    size_t nPending = 0;                // waiting or running
    bool fAllPassed = true;
    std::exception_ptr failure; // a check could not be made
    bool fStopRequested = false;
    std::vector<boost::thread> threads;
    Batch vMasterBatch;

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
            workerWakeup.wait(lock, [this] { return fStopRequested || !vWaiting.empty(); });
            if (fStopRequested)
                return;
            RunBatch(lock, vBatch);
        }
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
        if (!vWaiting.empty())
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
    queue.failure = nullptr;
}

void CScriptCheckQueueControl::Add(std::vector<CScriptCheck>& checks)
{
    if (checks.empty())
        return;
    std::unique_lock lock(queue.cs);
    queue.vWaiting.insert(queue.vWaiting.end(), std::move_iterator(checks.begin()), std::move_iterator(checks.end()));
    queue.nPending += checks.size();
    const bool fWorkForTwo = queue.nPending > 1; // a single check is done before another thread has woken up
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
