/*
 * Limits how many users something may have at once. A grant takes a unit from the semaphore, by
 * waiting or by trying, and its destructor gives the unit back, so no path out of a scope can lose
 * one. Grants can be moved but not copied, which keeps one owner per unit.
 */
#pragma once

#include <boost/thread/condition_variable.hpp>
#include <boost/thread/mutex.hpp>

#include <utility>

// Counts what is left of something scarce.
class CCountingSemaphore
{
public:
    explicit CCountingSemaphore(int nCountIn) : nCount(nCountIn) {}

    // An interruption point.
    void Wait()
    {
        boost::unique_lock<boost::mutex> lock(mutex);
        // A wakeup promises nothing: it may be spurious, or another thread may have taken the unit
        // first.
        while (nCount < 1)
            condition.wait(lock);
        --nCount;
    }

    bool TryWait()
    {
        const boost::lock_guard<boost::mutex> lock(mutex);
        if (nCount < 1)
            return false;
        --nCount;
        return true;
    }

    void Post()
    {
        {
            const boost::lock_guard<boost::mutex> lock(mutex);
            ++nCount;
        }
        // Notified after unlocking, so that the woken thread does not run into a mutex still held.
        condition.notify_one();
    }

private:
    boost::mutex mutex;
    boost::condition_variable condition;
    int nCount;
};

// One unit of a semaphore, or none. It returns when the grant ends; moving hands it over.
class CSlotGrant
{
public:
    CSlotGrant() = default;
    CSlotGrant(CSlotGrant&& other) noexcept : semaphore(std::exchange(other.semaphore, nullptr)) {}
    CSlotGrant& operator=(CSlotGrant&& other) noexcept
    {
        // The unit held until now goes to `other` and is returned there.
        std::swap(semaphore, other.semaphore);
        other.Release();
        return *this;
    }
    ~CSlotGrant() { Release(); }

    static CSlotGrant Wait(CCountingSemaphore& semaphore)
    {
        semaphore.Wait();
        return CSlotGrant(semaphore);
    }
    // Holds nothing when no unit is left.
    static CSlotGrant Try(CCountingSemaphore& semaphore)
    {
        return semaphore.TryWait() ? CSlotGrant(semaphore) : CSlotGrant();
    }

    void Release()
    {
        // Cleared before posting, so a second Release, or the destructor after it, returns nothing
        // twice.
        if (auto* const held = std::exchange(semaphore, nullptr))
            held->Post();
    }
    explicit operator bool() const { return semaphore != nullptr; }

private:
    explicit CSlotGrant(CCountingSemaphore& semaphoreIn) : semaphore(&semaphoreIn) {}

    // Not owned: the semaphore has to outlive its grants.
    CCountingSemaphore* semaphore = nullptr;
};
