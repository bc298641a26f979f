#pragma once

#include <mutex>

// The lock of the whole system, named cs_*. A thread that holds it may take it again.
using CRecursiveMutex = std::recursive_mutex;

// Holds a lock to the end of its scope. Its name and place serve whoever debugs.
class CLockGuard
{
public:
    CLockGuard(CRecursiveMutex& mutex, const char* name, const char* file, int line, bool fTry = false)
        : lock(mutex, std::defer_lock), pszName(name), pszFile(file), nLine(line)
    {
        if (fTry)
            lock.try_lock();
        else
            lock.lock();
    }

    bool Owns() const { return lock.owns_lock(); }
    explicit operator bool() const { return Owns(); }

private:
    std::unique_lock<CRecursiveMutex> lock;
    [[maybe_unused]] const char* pszName;
    [[maybe_unused]] const char* pszFile;
    [[maybe_unused]] int nLine;
};

#define LOCK_JOIN_(a, b) a##b
#define LOCK_NAME_(line) LOCK_JOIN_(lockGuard, line)

// LOCK(cs_main); holds the lock to the end of the scope.
#define LOCK(cs) const CLockGuard LOCK_NAME_(__LINE__)(cs, #cs, __FILE__, __LINE__)

// TRY_LOCK(cs_main, lockMain); if (!lockMain) ... makes one attempt and does not wait.
#define TRY_LOCK(cs, name) const CLockGuard name(cs, #cs, __FILE__, __LINE__, true)
