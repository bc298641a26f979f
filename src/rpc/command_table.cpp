/*
 * Looks commands up by name, checks whether the node's state permits them, and runs them with or
 * without the host's locks. Whatever goes wrong on the way leaves Execute as a JSON-RPC error
 * object. The help comes from the commands themselves: each is called with its help flag, and the
 * text that it throws is collected.
 */
#include "rpc/command_table.h"

#include "foundation/options.h"
#include "rpc/host.h"
#include "rpc/json_rpc.h"

#include <algorithm>
#include <cctype>

void CRPCCommandTable::Add(std::span<const CRPCCommandEntry> entries)
{
    // The map keeps the address of each row and a view of its name, so the array must live as long
    // as the table.
    for (const CRPCCommandEntry& entry : entries)
        mapByName[entry.name] = &entry;
}

const CRPCCommandEntry* CRPCCommandTable::Find(std::string_view name) const
{
    const auto it = mapByName.find(name);
    return it == mapByName.end() ? nullptr : it->second;
}

std::vector<std::string> CRPCCommandTable::ListCommandNames() const
{
    std::vector<std::string> names;
    for (const auto& [name, entry] : mapByName)
        names.emplace_back(name);
    return names;
}

// Throws an error object when the node is not in a state for this command.
static void RequireAllowed(const CRPCCommandEntry& entry)
{
    // Comes before safe mode, with the same code as an unknown name, so a node without a wallet
    // answers alike whether or not there is a warning.
    if (entry.reqWallet && !RpcHost().IsWalletLoaded())
        throw BuildRpcErrorObject(RPCErrorCode::MethodNotFound, "Method not found (disabled)");
    if (entry.okSafeMode)
        return;
    const std::string warning = RpcHost().GetRpcWarning();
    if (!warning.empty() && !GetArgFlag("-disablesafemode", false))
        throw BuildRpcErrorObject(RPCErrorCode::RefusedInSafeMode, "Safe mode: " + warning);
}

UniValue CRPCCommandTable::Execute(const std::string& strMethod, const UniValue& params) const
{
    const CRPCCommandEntry* entry = Find(strMethod);
    if (!entry)
        throw BuildRpcErrorObject(RPCErrorCode::MethodNotFound, "Method not found");
    RequireAllowed(*entry);
    // Only standard exceptions are turned into error objects here. An error object that the
    // command threw itself is a UniValue, is not caught, and keeps its own code.
    try {
        if (entry->threadSafe)
            return entry->actor(params, false);
        return RpcHost().RunLocked([&] { return entry->actor(params, false); });
    } catch (const std::exception& e) {
        throw BuildRpcErrorObject(RPCErrorCode::GeneralFailure, e.what());
    }
}

// A command tells its help by throwing it.
static std::string AskForHelp(RPCActor actor)
{
    try {
        actor(UniValue(), true);
    } catch (const std::exception& e) {
        return e.what();
    } catch (const UniValue& error) {
        return error["message"].getValStr();
    }
    return "";
}

static std::string CategoryHeading(std::string_view category)
{
    std::string heading = "== " + std::string(category) + " ==\n";
    // Index 3 is the first letter after "== ": "util" becomes "== Util ==". `toupper` must not get
    // a negative value, hence the inner cast.
    heading[3] = static_cast<char>(std::toupper(static_cast<unsigned char>(heading[3])));
    return heading;
}

std::string CRPCCommandTable::HelpText(const std::string& strCommand) const
{
    std::vector<const CRPCCommandEntry*> entries;
    for (const auto& [name, entry] : mapByName) {
        // Hidden commands are missing from the list but can be asked for by name. The wallet rule
        // below holds for both.
        const bool fWanted = strCommand.empty() ? entry->category != "hidden" : name == strCommand;
        if (fWanted && (!entry->reqWallet || RpcHost().IsWalletLoaded()))
            entries.push_back(entry);
    }
    if (!strCommand.empty())
        return entries.empty() ? "help: unknown command: " + strCommand : AskForHelp(entries.front()->actor);

    // The rows come from the map in the order of their names, and a stable sort keeps that order
    // within each category.
    std::ranges::stable_sort(entries, {}, &CRPCCommandEntry::category);
    std::string text;
    std::string_view category;
    for (const CRPCCommandEntry* entry : entries) {
        if (entry->category != category) {
            text += category.empty() ? "" : "\n";
            text += CategoryHeading(entry->category);
            category = entry->category;
        }
        const std::string help = AskForHelp(entry->actor);
        // Only the usage line. Without a line feed `find` returns npos, and the whole help is
        // taken.
        text += help.substr(0, help.find('\n')) + "\n";
    }
    // Drops the last line feed. For an empty text the size wraps round to the largest number, and
    // `substr` returns "".
    return text.substr(0, text.size() - 1);
}
