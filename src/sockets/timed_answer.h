#pragma once

#include "foundation/shutdown.h"

#include <boost/chrono/duration.hpp>
#include <boost/thread/condition_variable.hpp>
#include <boost/thread/mutex.hpp>

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <thread>

// The answer to a question that cannot be interrupted and may take long, or an empty one when it takes longer than
// `nLimitMs` or the node shuts down. Waiting is an interruption point. The question is asked on a thread of its own,
// which nobody waits for when the answer comes too late: so it may touch nothing but what it owns, and not throw.
template<typename Answer>
Answer AnswerInTime(std::function<Answer()> question, int64_t nLimitMs)
{
    struct Exchange
    {
        boost::mutex mutex;
        boost::condition_variable answered;
        bool fAnswered = false;
        Answer answer;
    };
    const auto exchange = std::make_shared<Exchange>();
    std::thread([exchange, question = std::move(question)] {
        Answer answer = question();
        const boost::lock_guard lock(exchange->mutex);
        exchange->answer = std::move(answer);
        exchange->fAnswered = true;
        exchange->answered.notify_one();
    }).detach();

    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(nLimitMs);
    boost::unique_lock lock(exchange->mutex);
    // In steps, since the main thread learns of a shut-down by asking.
    while (!exchange->fAnswered && !IsShutdownRequested() && std::chrono::steady_clock::now() < end)
        exchange->answered.wait_for(lock, boost::chrono::milliseconds(100));
    return exchange->fAnswered ? std::move(exchange->answer) : Answer{};
}
