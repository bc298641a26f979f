#pragma once

#include <boost/chrono/duration.hpp>
#include <boost/thread/condition_variable.hpp>
#include <boost/thread/mutex.hpp>

#include <cstdint>

// Tells one thread that there is work. A signal that comes while the thread is busy is not missed.
class CWorkFlag
{
public:
    void Raise()
    {
        {
            const boost::lock_guard<boost::mutex> lock(mutex);
            fRaised = true;
        }
        condition.notify_one();
    }

    // Returns once the flag is raised or the time is over, and lowers it. An interruption point.
    void WaitAndLower(int64_t nTimeoutMs)
    {
        boost::unique_lock<boost::mutex> lock(mutex);
        condition.wait_for(lock, boost::chrono::milliseconds(nTimeoutMs), [this] { return fRaised; });
        fRaised = false;
    }

private:
    boost::mutex mutex;
    boost::condition_variable condition;
    bool fRaised = false;
};
