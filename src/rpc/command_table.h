#pragma once

#include <univalue.h>

#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// A command: takes its positional parameters and returns the result.
//
// With `fHelp`, or with a number of parameters that it does not take, it throws std::runtime_error with its help text,
// the usage line first. It reports a failure by throwing what BuildRpcErrorObject returns.
using RPCActor = UniValue (*)(const UniValue& params, bool fHelp);

// How a command runs. Without any of these it is refused in safe mode, runs under cs_main (and cs_wallet, if there is a
// wallet) and needs no wallet.
enum RPCCommandFlags : unsigned
{
    RPC_PLAIN = 0,
    RPC_OK_SAFE_MODE = 1 << 0, // runs also while something is wrong with the chain
    RPC_THREAD_SAFE = 1 << 1,  // takes the locks that it needs by itself
    RPC_REQ_WALLET = 1 << 2,   // unknown while no wallet is loaded
    RPC_AT_ONCE = 1 << 3,      // runs however many commands are at work
};

// One row of the command table. Each group of commands has an array of them:
//
//   constexpr CRPCCommandEntry kChainCommands[] = {
//       {"blockchain", "getblockcount", getblockcount, RPC_OK_SAFE_MODE},
//       {"hidden", "invalidateblock", invalidateblock, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
struct CRPCCommandEntry
{
    std::string_view category; // its heading in the list of commands, which leaves "hidden" out
    std::string_view name;
    RPCActor actor;
    bool okSafeMode;
    bool threadSafe;
    bool reqWallet;
    bool atOnce;

    constexpr CRPCCommandEntry(std::string_view categoryIn, std::string_view nameIn, RPCActor actorIn, unsigned nFlags)
        : category(categoryIn),
          name(nameIn),
          actor(actorIn),
          okSafeMode(nFlags & RPC_OK_SAFE_MODE),
          threadSafe(nFlags & RPC_THREAD_SAFE),
          reqWallet(nFlags & RPC_REQ_WALLET),
          atOnce(nFlags & RPC_AT_ONCE)
    {}
};

// The commands by name. Filled before the first one runs; then any thread may use it.
class CRPCCommandTable
{
public:
    explicit CRPCCommandTable(std::span<const CRPCCommandEntry> entries = {}) { Add(entries); }

    // The rows stay where they are. Of two rows with one name the later counts.
    void Add(std::span<const CRPCCommandEntry> entries);

    // Null for a name that is not exactly one of them.
    const CRPCCommandEntry* Find(std::string_view name) const;
    // All names in order, the hidden ones too.
    std::vector<std::string> ListCommandNames() const;

    // Runs a command under its locks. Every failure, whatever the command threw, is thrown as an error object.
    UniValue Execute(const std::string& strMethod, const UniValue& params) const;

    // The full help of one command, or the usage lines of all, by category. Without a line feed at the end.
    std::string HelpText(const std::string& strCommand) const;

private:
    std::map<std::string_view, const CRPCCommandEntry*> mapByName;
};

// The commands of this process. From the start it has `help` and `stop`.
extern CRPCCommandTable rpcCommandTable;
