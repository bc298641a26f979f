#pragma once

#include "sockets/socket.h"

#include <boost/thread/condition_variable.hpp>
#include <boost/thread/mutex.hpp>
#include <boost/thread/thread.hpp>

#include <atomic>
#include <chrono>
#include <functional>
#include <list>
#include <optional>

// A client's connection. It is served on a thread of its own, so that a slow client delays nobody else.
struct CRPCConnection
{
    using Clock = std::chrono::steady_clock;

    CSocket socket;
    CNetworkEndpoint peer;

    // Since when the client has owed us a request, or the rest of one; none while it is served.
    std::atomic<Clock::time_point> waitingSince = Clock::now();
    static constexpr Clock::time_point NOT_WAITING = Clock::time_point::max();

    boost::thread thread;
};

// The open connections.
class CRPCConnections
{
public:
    static constexpr size_t MAX_CONNECTIONS = 100;

    // `serve` runs on the thread of each connection, which ends with it.
    explicit CRPCConnections(std::function<void(CRPCConnection&)> serveIn) : serve(std::move(serveIn)) {}

    // When there are too many, this waits until one has ended. The one whose request we have awaited longest has to,
    // but not within a second: an honest client may be about to send it. Throws boost::thread_resource_error when the
    // system has no thread left.
    void Add(CSocket socket, const CNetworkEndpoint& peer);

    // Takes no more requests, lets the replies in progress leave for a few seconds, and then ends every connection.
    void Stop();

private:
    using Lock = boost::unique_lock<boost::mutex>;
    using List = std::list<CRPCConnection>;

    void Run(List::iterator connection);
    void JoinEnded();
    void EndLongestWaiting();

    const std::function<void(CRPCConnection&)> serve;
    boost::mutex mutex; // guards all below, and the closing of sockets
    boost::condition_variable connectionEnded;
    List open;
    List ended; // their threads are about to return
};
