/*
 * Runs the program's own commands one after the other on a single thread. RunOwnRpcCommand either
 * throws or queues the command under the mutex, and starts the thread with the first one.
 * RunOwnCommands takes them out in order and hands each outcome to its `tell`. StopOwnRpcCommands
 * drops what is queued, then interrupts and joins the thread.
 */
#include "rpc/own_commands.h"

#include "foundation/threads.h"
#include "rpc/command_table.h"
#include "rpc/json_rpc.h"
#include "rpc/server.h"
#include "rpc/warmup.h"

#include <boost/thread/condition_variable.hpp>
#include <boost/thread/mutex.hpp>
#include <boost/thread/thread.hpp>

#include <deque>
#include <utility>

namespace {

struct OwnCommand
{
    std::string strMethod;
    UniValue params;
    TellRpcReply tell;
};

using Lock = boost::unique_lock<boost::mutex>;

boost::mutex mutexOwnCommands; // guards all below; not held while a command runs
boost::condition_variable commandCame;
std::deque<OwnCommand> ownCommands;
boost::thread ownCommandThread; // from the first command on

void RunAndTell(const OwnCommand& command)
{
    UniValue result, error;
    try {
        result = rpcCommandTable.Execute(command.strMethod, command.params);
    } catch (const UniValue& thrown) {
        // Catches error objects only. boost::thread_interrupted has to pass, so that it ends the
        // thread and `tell` is not called.
        error = thrown;
    }
    command.tell(result, error);
}

void RunOwnCommands()
{
    for (;;) {
        Lock lock(mutexOwnCommands);
        while (ownCommands.empty())
            commandCame.wait(lock);
        const OwnCommand command = std::move(ownCommands.front());
        ownCommands.pop_front();
        // Others can queue commands while this one runs, and even `tell` may do so without
        // deadlock.
        lock.unlock();
        RunAndTell(command);
    }
}

} // namespace

void RunOwnRpcCommand(const std::string& strMethod, const UniValue& params, TellRpcReply tell)
{
    if (std::string doing; GetRpcWarmupState(&doing))
        throw BuildRpcErrorObject(RPCErrorCode::InWarmup, doing);
    const Lock lock(mutexOwnCommands);
    // Asked under the mutex that StopOwnRpcCommands takes to clear the queue. As the server has
    // stopped running by then, a command is either queued in time to be cleared or refused here.
    if (!IsRpcServerRunning())
        throw BuildRpcErrorObject(RPCErrorCode::NotConnected, "Shutting down");
    ownCommands.push_back({strMethod, params, std::move(tell)});
    commandCame.notify_one();
    if (!ownCommandThread.joinable())
        ownCommandThread = boost::thread([] { RunNamedThread("rpcown", RunOwnCommands); });
}

void StopOwnRpcCommands()
{
    {
        const Lock lock(mutexOwnCommands);
        ownCommands.clear();
        ownCommandThread.interrupt();
    }
    // Joined without the mutex, since an interrupted wait must lock it again before the thread can
    // end. There is no thread when no command ever came.
    if (ownCommandThread.joinable())
        ownCommandThread.join();
}
