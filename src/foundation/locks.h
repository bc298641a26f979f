#pragma once

#include "foundation/assertion.h"

#include <atomic>
#include <mutex>
#include <thread>
#include <type_traits>
#include <utility>

// Who holds a lock is checked by clang, in every quick build; other compilers pass over the words:
//
//     std::vector<CPeer> peers GUARDED_BY(cs_peers); // for who holds the lock
//     void DropIdlePeers() REQUIRES(cs_peers);       // the caller holds it, and no LOCK stands within
#ifdef __clang__
#define LOCK_ATTRIBUTE_(x) __attribute__((x))
#else
#define LOCK_ATTRIBUTE_(x)
#endif
#define GUARDED_BY(cs) LOCK_ATTRIBUTE_(guarded_by(cs))
#define REQUIRES(...) LOCK_ATTRIBUTE_(requires_capability(__VA_ARGS__))

// The lock of the whole system, named cs_*. A thread that holds it may take it again.
class LOCK_ATTRIBUTE_(capability("lock")) CRecursiveMutex
{
public:
    void lock() LOCK_ATTRIBUTE_(acquire_capability())
    {
        if (!IsHeld()) {
            mutex.lock();
            owner.store(std::this_thread::get_id(), std::memory_order_relaxed);
        }
        ++nHolds;
    }
    bool try_lock() LOCK_ATTRIBUTE_(try_acquire_capability(true))
    {
        if (!IsHeld()) {
            if (!mutex.try_lock())
                return false;
            owner.store(std::this_thread::get_id(), std::memory_order_relaxed);
        }
        ++nHolds;
        return true;
    }
    void unlock() LOCK_ATTRIBUTE_(release_capability())
    {
        if (--nHolds == 0) {
            owner.store({}, std::memory_order_relaxed);
            mutex.unlock();
        }
    }

    // By the calling thread.
    bool IsHeld() const { return owner.load(std::memory_order_relaxed) == std::this_thread::get_id(); }

    // The first line of a function that clang cannot follow, as it is called through a table, a hook or an algorithm.
    // Clang believes it, and each run tests it.
    void AssertHeld() const LOCK_ATTRIBUTE_(assert_capability(this)) { ASSERT(IsHeld()); }

private:
    friend class CAllHolds;

    std::mutex mutex;
    std::atomic<std::thread::id> owner; // only the owner itself ever finds its own id here
    unsigned nHolds = 0;                // belongs to the owner
};

static_assert(std::is_trivially_destructible_v<CRecursiveMutex>, "Threads may take a static one after main ended.");

// Holds a lock to the end of its scope. Its name and place serve whoever debugs.
class LOCK_ATTRIBUTE_(scoped_lockable) CLockGuard
{
public:
    CLockGuard(CRecursiveMutex& mutex, const char* name, const char* file, int line, bool fTry = false)
        LOCK_ATTRIBUTE_(acquire_capability(mutex)) // an attempt, too: its test always follows
        : lock(mutex, std::defer_lock), pszName(name), pszFile(file), nLine(line)
    {
        if (fTry)
            (void)lock.try_lock();
        else
            lock.lock();
    }
    ~CLockGuard() LOCK_ATTRIBUTE_(release_capability()) = default;

    bool Owns() const { return lock.owns_lock(); }
    explicit operator bool() const { return Owns(); }

private:
    std::unique_lock<CRecursiveMutex> lock;
    [[maybe_unused]] const char* pszName;
    [[maybe_unused]] const char* pszFile;
    [[maybe_unused]] int nLine;
};

// However often the calling thread holds the lock, this lets go of it and takes it back just as often. Condition
// variables wait with it, boost::condition_variable_any as an interruption point:
//
//     LOCK(cs_main);
//     CAllHolds holds(cs_main);
//     while (!fReady)
//         condReady.wait(holds);
class CAllHolds
{
public:
    explicit CAllHolds(CRecursiveMutex& csIn) : cs(csIn) {}

    void unlock() LOCK_ATTRIBUTE_(no_thread_safety_analysis)
    {
        ASSERT(cs.IsHeld());
        nHolds = std::exchange(cs.nHolds, 1);
        cs.unlock();
    }
    void lock() LOCK_ATTRIBUTE_(no_thread_safety_analysis)
    {
        cs.lock();
        cs.nHolds = nHolds;
    }

private:
    CRecursiveMutex& cs;
    unsigned nHolds = 0;
};

// The other way round than a guard: the lock is free to the end of the scope.
class LOCK_ATTRIBUTE_(scoped_lockable) CUnlockedScope
{
public:
    explicit CUnlockedScope(CRecursiveMutex& cs) LOCK_ATTRIBUTE_(release_capability(cs)) : holds(cs) { holds.unlock(); }
    ~CUnlockedScope() LOCK_ATTRIBUTE_(release_capability()) { holds.lock(); }
    CUnlockedScope(const CUnlockedScope&) = delete;
    CUnlockedScope& operator=(const CUnlockedScope&) = delete;

private:
    CAllHolds holds;
};

#define LOCK_JOIN_(a, b) a##b
#define LOCK_NAME_(line) LOCK_JOIN_(lockGuard, line)

// LOCK(cs_main); holds the lock to the end of the scope.
#define LOCK(cs) const CLockGuard LOCK_NAME_(__LINE__)(cs, #cs, __FILE__, __LINE__)

// TRY_LOCK(cs_main, lockMain); if (!lockMain) ... makes one attempt and does not wait.
#define TRY_LOCK(cs, name) const CLockGuard name(cs, #cs, __FILE__, __LINE__, true)

// WITHOUT_LOCK(cs_main); lets go of a lock that callers hold, and takes it back at the end of the scope.
#define WITHOUT_LOCK(cs) const CUnlockedScope LOCK_NAME_(__LINE__)(cs)
