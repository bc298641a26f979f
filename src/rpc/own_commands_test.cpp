/*
 * Takes the queue of own commands through the life of a node: refused during warm-up, run in order
 * afterwards, interrupted by the stop, and refused again. The steps depend on each other and on
 * global state, so their order is fixed. Two small commands serve for it: `answer` returns or
 * throws at once, `work` goes on until it is interrupted.
 */
#include "foundation/clock.h"
#include "rpc/command_table.h"
#include "rpc/json_rpc.h"
#include "rpc/own_commands.h"
#include "rpc/server.h"
#include "rpc/warmup.h"

#include <gtest/gtest.h>

#include <future>
#include <memory>

namespace {

UniValue answer(const UniValue& params, bool)
{
    if (params.empty())
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "No question");
    return params[0];
}

std::promise<void> workBegan;

UniValue work(const UniValue&, bool)
{
    // Tells the test that the command is running. A promise can be set only once, so `work` may
    // run only once in this process.
    workBegan.set_value();
    // The loop has no exit of its own: only an interruption during the sleep ends it, and
    // StopRPCThreads returns only after that.
    for (;;)
        SleepMillis(1000);
}

constexpr unsigned kFree = RPC_OK_SAFE_MODE | RPC_THREAD_SAFE;
constexpr CRPCCommandEntry kCommands[] = {{"test", "answer", answer, kFree}, {"test", "work", work, kFree}};

UniValue List(const char* text)
{
    UniValue params(UniValue::VARR);
    params.push_back(text);
    return params;
}

// The error code, or 0.
int Refusal()
{
    try {
        RunOwnRpcCommand("answer", List("too early, or too late"),
                         [](const UniValue&, const UniValue&) { ADD_FAILURE() << "The command was refused"; });
        return 0;
    } catch (const UniValue& error) {
        return error["code"].get_int();
    }
}

} // namespace

// In one test: a process starts and stops once.
TEST(OwnRpcCommands, RunFromTheStartOfTheNodeToItsStop)
{
    rpcCommandTable.Add(kCommands);
    StartRpcTimerThread();
    EXPECT_EQ(Refusal(), static_cast<int>(RPCErrorCode::InWarmup));
    EndRpcWarmup();

    std::string replies;
    std::promise<void> told;
    const auto note = [&](const UniValue& result, const UniValue& error) {
        // Runs on the command thread. A null error has no code and adds nothing after the blank; a
        // failed command has the result null.
        replies += result.write() + " " + error["code"].getValStr() + ";";
    };
    RunOwnRpcCommand("answer", List("one"), note);
    RunOwnRpcCommand("answer", UniValue(UniValue::VARR), note);
    RunOwnRpcCommand("question", UniValue(UniValue::VARR), note);
    RunOwnRpcCommand("answer", List("two"), [&](const UniValue& result, const UniValue& error) {
        note(result, error);
        told.set_value();
    });
    // The last command sets the promise, and as they run in order, the other three have been noted
    // by then. Only now may this thread read `replies`.
    told.get_future().wait();
    // -8 is the BadParameter that `answer` throws without a question, -32601 the MethodNotFound
    // for "question", which is not in the table.
    EXPECT_EQ(replies, "\"one\" ;null -8;null -32601;\"two\" ;");

    const auto never = std::make_shared<bool>(false);
    const auto tell = [never](const UniValue&, const UniValue&) { *never = true; };
    RunOwnRpcCommand("work", UniValue(UniValue::VARR), tell);
    RunOwnRpcCommand("answer", List("three"), tell);
    // From here on one command is running and "three" waits behind it, so the stop has to deal
    // with both kinds.
    workBegan.get_future().wait();
    StopRPCThreads();
    EXPECT_FALSE(*never);
    // The two are `never` and the copy in `tell`. The queued and the running command held one more
    // each, which would make 4 if the stop had left them.
    EXPECT_EQ(never.use_count(), 2) << "only `tell` itself keeps it";
    EXPECT_EQ(Refusal(), static_cast<int>(RPCErrorCode::NotConnected));
}
