/*
 * Keeps a list of open connections, each served by its own thread, and a limit on their number.
 * Add puts an entry into `open`; its thread moves it to `ended` when serving is over; a later Add
 * or Stop joins the thread and destroys the entry, since a thread cannot join itself. One mutex
 * guards both lists, and connectionEnded wakes those who wait for `open` to shrink.
 */
#include "rpc/connections.h"

#include "foundation/threads.h"

#include <algorithm>

void CRPCConnections::Add(CSocket socket, const CNetworkEndpoint& peer)
{
    Lock lock(mutex);
    JoinEnded();
    while (open.size() >= MAX_CONNECTIONS) {
        EndLongestWaiting();
        // Wakes after 100 ms even when nothing has ended, so that a connection whose second of
        // grace runs out meanwhile is noticed.
        connectionEnded.wait_for(lock, boost::chrono::milliseconds(100));
    }
    const auto connection = open.emplace(open.end());
    connection->socket = std::move(socket);
    connection->peer = peer;
    try {
        connection->thread = boost::thread([this, connection] { Run(connection); });
    } catch (const boost::thread_resource_error&) {
        // Without a thread nothing would ever take the entry out of `open`, and Stop would wait
        // for it forever.
        open.erase(connection);
        throw;
    }
}

void CRPCConnections::Run(List::iterator connection)
{
    NameCurrentThread("varnex-rpc");
    serve(*connection);

    const Lock lock(mutex);
    CloseSocketHandle(connection->socket);
    // The node moves without being copied, so `connection` stays valid. Add holds the mutex until
    // `thread` is assigned, so even a very short connection cannot get here before that.
    ended.splice(ended.end(), open, connection);
    connectionEnded.notify_all();
}

void CRPCConnections::JoinEnded()
{
    // Joining under the mutex cannot deadlock: a thread gets into `ended` while it holds the mutex
    // and does not take it again.
    for (CRPCConnection& connection : ended)
        connection.thread.join();
    ended.clear();
}

void CRPCConnections::EndLongestWaiting()
{
    constexpr std::chrono::seconds grace(1);
    const auto longest = std::ranges::min_element(
        open, {}, [](const CRPCConnection& connection) { return connection.waitingSince.load(); });
    // A connection being served has NOT_WAITING, the largest time point. The difference is then
    // negative, and it is not cut off even when it is the minimum.
    if (CRPCConnection::Clock::now() - longest->waitingSince.load() >= grace)
        ShutDownSocket(longest->socket);
}

void CRPCConnections::Stop()
{
    constexpr boost::chrono::seconds patience(3);
    Lock lock(mutex);
    for (const CRPCConnection& connection : open)
        ShutDownSocket(connection.socket, SHUT_RD);
    connectionEnded.wait_for(lock, patience, [this] { return open.empty(); });

    for (CRPCConnection& connection : open) {
        ShutDownSocket(connection.socket);
        connection.thread.interrupt();
    }
    connectionEnded.wait(lock, [this] { return open.empty(); });
    JoinEnded();
}
