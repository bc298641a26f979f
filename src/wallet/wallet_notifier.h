#pragma once

#include "foundation/uint256.h"

#include <boost/thread/condition_variable.hpp>
#include <boost/thread/mutex.hpp>
#include <boost/thread/thread.hpp>

#include <deque>

// Runs the user's "-walletnotify" command for transactions, one after the other, on a thread of its own.
class CWalletNotifier
{
public:
    // Drops what still waits.
    ~CWalletNotifier();

    // Nothing without a command.
    void Notify(const uint256& txid);

private:
    void Run();

    boost::mutex mutex;
    boost::condition_variable wakeup;
    std::deque<uint256> queue;
    boost::thread thread; // once there is something to do
};
