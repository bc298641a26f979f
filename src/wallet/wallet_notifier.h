#pragma once

#include "foundation/uint256.h"

#include <boost/thread/condition_variable.hpp>
#include <boost/thread/mutex.hpp>
#include <boost/thread/thread.hpp>

#include <deque>
#include <memory>

// Runs the user's "-walletnotify" command for transactions, one after the other, on a thread of its own.
class CWalletNotifier
{
public:
    // Takes a few seconds for what still waits, and drops the rest. A command that runs on is left alone: it may itself
    // be waiting for the node.
    ~CWalletNotifier();

    // Nothing without a command.
    void Notify(const uint256& txid);

private:
    struct CQueue
    {
        boost::mutex mutex;
        boost::condition_variable wakeup;
        std::deque<uint256> txids;
        bool fComplete = false; // nothing more comes
    };
    static void Run(CQueue& queue);

    const std::shared_ptr<CQueue> queue = std::make_shared<CQueue>(); // the thread's too, which may end later
    boost::thread thread;                                             // once there is something to do
};
