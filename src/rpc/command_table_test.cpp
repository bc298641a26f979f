/*
 * Runs a small table of made-up commands against a made-up host, and then the real `help` and
 * `stop` of the process. Each made-up command returns a number of its own, so a result shows which
 * row ran. The host's wallet, warning and lock counter are set or read by the tests to follow the
 * checks that come before a command. Options and the shutdown flag are global, so a test that
 * changes them puts them back.
 */
#include "foundation/options.h"
#include "foundation/shutdown.h"
#include "rpc/command_table.h"
#include "rpc/host.h"
#include "rpc/json_rpc.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <stdexcept>

using testing::ElementsAre;

namespace {

// A node in any state, which counts the commands that ran under its locks.
class CTestHost : public CRPCHost
{
public:
    // The table reaches its host through a global pointer, which must not outlast this object.
    CTestHost() { SetRpcHost(this); }
    ~CTestHost() override { SetRpcHost(nullptr); }

    bool IsWalletLoaded() const override { return fWallet; }
    std::string GetRpcWarning() const override { return warning; }
    UniValue RunLocked(const std::function<UniValue()>& command) const override
    {
        ++nLocked;
        return command();
    }

    bool fWallet = false;
    std::string warning;
    // Mutable, as RunLocked is const and still has to count.
    mutable int nLocked = 0;
};

// Behaves as an RPCActor should: asked for help, or given a parameter, it throws its help text.
// The number is a template argument because an actor is a plain function pointer and can carry no
// state.
template<int nResult>
UniValue Answer(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        throw std::runtime_error("answer" + std::to_string(nResult) + "\n\nAnswers.\n");
    return nResult;
}

// Throws an error object even when asked for help, so its message stands in the list of commands.
UniValue Fail(const UniValue&, bool)
{
    throw BuildRpcErrorObject(RPCErrorCode::KeypoolRanOut, "No key.");
}

constexpr CRPCCommandEntry kCommands[] = {
    {"util", "plain", Answer<1>, RPC_PLAIN},         {"util", "safe", Answer<2>, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"wallet", "pay", Answer<3>, RPC_REQ_WALLET},    {"hidden", "secret", Answer<4>, RPC_OK_SAFE_MODE},
    {"chain", "twice", Answer<5>, RPC_OK_SAFE_MODE}, {"chain", "fail", Fail, RPC_OK_SAFE_MODE},
};
// Has the name of a row above, with another category and another result, to show that the later
// row replaces the earlier one.
constexpr CRPCCommandEntry kLaterCommands[] = {{"hidden", "twice", Answer<6>, RPC_OK_SAFE_MODE}};

struct CommandTable : testing::Test
{
    // `table` already holds `kCommands` here, as members are initialised before the body runs.
    CommandTable() { table.Add(kLaterCommands); }

    // The result or the error.
    std::string Run(const std::string& name, const UniValue& params = UniValue::VARR)
    {
        // A success gives the result as JSON, such as "6", and a failure the code and the message,
        // such as "-12 No key.".
        try {
            return table.Execute(name, params).write();
        } catch (const UniValue& error) {
            return error["code"].getValStr() + " " + error["message"].getValStr();
        }
    }

    CTestHost host;
    CRPCCommandTable table{kCommands};
};

TEST_F(CommandTable, FindsExactNamesOnlyAndTheLaterOfTwoRows)
{
    EXPECT_EQ(table.Find("plain")->name, "plain");
    for (const char* name : {"Plain", "plain ", "plai", ""})
        EXPECT_EQ(table.Find(name), nullptr) << name;
    EXPECT_EQ(Run("twice"), "6");
    EXPECT_THAT(table.ListCommandNames(), ElementsAre("fail", "pay", "plain", "safe", "secret", "twice"));
}

TEST_F(CommandTable, AsksForTheLocksUnlessTheCommandTakesThem)
{
    // "safe" takes its own locks, so the counter stays at 0. "plain" runs through the host and
    // raises it to 1.
    EXPECT_EQ(Run("safe"), "2");
    EXPECT_EQ(host.nLocked, 0);
    EXPECT_EQ(Run("plain"), "1");
    EXPECT_EQ(host.nLocked, 1);
}

TEST_F(CommandTable, RefusesInTheOrderUnknownWalletSafeMode)
{
    // The warning is set from the start, so the first two answers show that the name and the
    // wallet are checked before safe mode.
    host.warning = "Odd blocks";
    EXPECT_EQ(Run("nothing"), "-32601 Method not found");
    EXPECT_EQ(Run("pay"), "-32601 Method not found (disabled)");
    host.fWallet = true;
    EXPECT_EQ(Run("pay"), "-2 Safe mode: Odd blocks");
    EXPECT_EQ(Run("safe"), "2");

    SetArg("-disablesafemode", "1");
    EXPECT_EQ(Run("pay"), "3");
    argMap.erase("-disablesafemode");
}

TEST_F(CommandTable, ReportsWhatACommandThrows)
{
    UniValue params(UniValue::VARR);
    params.push_back(1);
    // The help text arrives as a std::runtime_error and gets the general code -1, while the error
    // object of "fail" keeps its -12.
    EXPECT_EQ(Run("safe", params), "-1 answer2\n\nAnswers.\n");
    EXPECT_EQ(Run("fail"), "-12 No key.");
}

TEST_F(CommandTable, ListsUsageLinesByCategory)
{
    // "secret" is hidden, and so is "twice" through its later row, though the earlier one was in
    // "chain". "pay" is missing until there is a wallet.
    EXPECT_EQ(table.HelpText(""), "== Chain ==\nNo key.\n\n== Util ==\nanswer1\nanswer2");
    host.fWallet = true;
    EXPECT_EQ(table.HelpText(""), "== Chain ==\nNo key.\n\n== Util ==\nanswer1\nanswer2\n\n== Wallet ==\nanswer3");
}

TEST_F(CommandTable, HelpsWithHiddenCommandsByName)
{
    EXPECT_EQ(table.HelpText("secret"), "answer4\n\nAnswers.\n");
    // A command that needs a wallet is treated as unknown, just as when it is run.
    EXPECT_EQ(table.HelpText("pay"), "help: unknown command: pay") << "without a wallet";
    EXPECT_EQ(table.HelpText("nothing"), "help: unknown command: nothing");
}

TEST(ControlCommands, HelpAndStop)
{
    const auto Run = [](const char* name, const char* params) {
        UniValue array;
        // The parameters are written as JSON text and parsed into an array.
        array.read(params);
        try {
            return rpcCommandTable.Execute(name, array).get_str();
        } catch (const UniValue& error) {
            return error["code"].write();
        }
    };
    EXPECT_EQ(Run("help", "[]"), "== Control ==\nhelp ( \"command\" )\nstop");
    EXPECT_EQ(Run("help", R"(["stop"])"), "stop\n\nStop Varnex server.");
    // A number is no command name, and the exception for the wrong type becomes the general error.
    EXPECT_EQ(Run("help", "[1]"), "-1");
    // Two parameters are too many: the command throws its help instead of stopping, as the flag
    // shows.
    EXPECT_EQ(Run("stop", "[1,2]"), "-1");
    EXPECT_FALSE(IsShutdownRequested());
    EXPECT_EQ(Run("stop", "[true]"), "Varnex server stopping");
    EXPECT_TRUE(IsShutdownRequested());
    // Otherwise later tests in this process would find a shutdown under way.
    fShutdownRequested = false;
}

} // namespace
