#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/masternode_texts.h"
#include "commands/node_wallet.h"
#include "foundation/format.h"
#include "masternode/announcement_builder.h"
#include "masternode/local_masternode.h"
#include "masternode/masternode_config.h"
#include "masternode/masternode_list.h"
#include "masternode/synchronisation.h"
#include "net/peer_network.h"
#include "script/address.h"

#include <univalue.h>

#include <algorithm>
#include <array>
#include <stdexcept>

// The commands that start masternodes, and that tell what it takes.

namespace {

[[noreturn]] void ThrowStartHelp()
{
    ThrowHelp("startmasternode \"local|all|many|missing|disabled|alias\" lockwallet ( \"alias\" )\n"
              "\nAttempts to start one or more masternode(s)\n"
              "\nArguments:\n"
              "1. set         (string, required) Specify which set of masternode(s) to start.\n"
              "                 local: the one that this node runs\n"
              "                 all, many: all of masternode.conf\n"
              "                 missing: those of them that are not in the list of masternodes\n"
              "                 disabled: those of them that are not enabled\n"
              "                 alias: the one with this name in masternode.conf\n"
              "2. lockwallet  (string, required) \"true\" locks the wallet after the start.\n"
              "3. alias       (string) Masternode alias. Required if using 'alias' as the set.\n"
              "\nResult: (for 'local')\n"
              "\"status\"     (string) Masternode status message\n"
              "\nResult: (for other sets)\n"
              "{\n"
              "  \"overall\": \"xxxx\",     (string) Overall status message\n"
              "  \"detail\": [\n"
              "    {\n"
              "      \"alias\": \"xxxx\",   (string) Name of the masternode\n"
              "      \"result\": \"xxxx\",  (string) Whether it was started\n"
              "      \"error\": \"xxxx\"    (string) Why it was not\n"
              "    }\n"
              "    ,...\n"
              "  ]\n"
              "}\n"
              "\nExamples:\n",
              "\"alias\" \"false\" \"mn1\"", "\"alias\", \"false\", \"mn1\"");
}

UniValue StartLocal(bool fLockWallet)
{
    if (!Masternodes().local.IsOn())
        throw std::runtime_error("you must set masternode=1 in the configuration\n");
    if (Masternodes().local.GetState().status != ACTIVE_STARTED) {
        Masternodes().local.ManageStatus();
        if (fLockWallet)
            RequireWallet().Lock();
    }
    return Masternodes().local.GetState().GetStatus();
}

// What became of several starts.
class CStartSummary
{
public:
    void Add(bool fStarted, const UniValue& object)
    {
        ++(fStarted ? nStarted : nFailed);
        detail.push_back(object);
    }
    UniValue ToJson() const
    {
        UniValue object(UniValue::VOBJ);
        object.pushKV("overall", FormatString("Successfully started %d masternodes, failed to start %d, total %d",
                                              nStarted, nFailed, nStarted + nFailed));
        object.pushKV("detail", detail);
        return object;
    }

private:
    int nStarted = 0;
    int nFailed = 0;
    UniValue detail{UniValue::VARR};
};

UniValue StartAlias(const std::string& strAlias)
{
    UniValue object(UniValue::VOBJ);
    object.pushKV("alias", strAlias);
    bool fStarted = false;
    const auto& entries = Masternodes().config.GetEntries();
    const auto entry = std::ranges::find(entries, strAlias, &CMasternodeConfEntry::alias);
    if (entry == entries.end()) {
        object.pushKV("result", "failed");
        object.pushKV("error", "could not find alias in config. Verify with list-conf.");
    } else {
        std::string strError;
        fStarted = Masternodes().starter.Start(*entry, strError);
        object.pushKV("result", fStarted ? "successful" : "failed");
        if (!fStarted)
            object.pushKV("errorMessage", strError);
    }
    CStartSummary summary;
    summary.Add(fStarted, object);
    return summary.ToJson();
}

UniValue StartSet(const std::string& strSet)
{
    const bool fMissing = strSet == "missing", fDisabled = strSet == "disabled";
    const int32_t nAsset = Masternodes().sync.GetStatus().RequestedMasternodeAssets;
    if ((fMissing || fDisabled) && (nAsset <= MASTERNODE_SYNC_LIST || nAsset == MASTERNODE_SYNC_FAILED))
        throw std::runtime_error("You can't use this command until masternode list is synced\n");

    CStartSummary summary;
    for (const CMasternodeConfEntry& entry : Masternodes().config.GetEntries()) {
        const std::optional<COutPoint> collateral = entry.GetCollateral();
        if (!collateral)
            continue;
        const std::optional<CMasternode> listed = Masternodes().list.FindByVin(*collateral);
        if (listed && (fMissing || (fDisabled && listed->IsEnabled())))
            continue;
        std::string strError;
        const bool fStarted = Masternodes().starter.Start(entry, strError);
        UniValue object(UniValue::VOBJ);
        object.pushKV("alias", entry.alias);
        object.pushKV("result", fStarted ? "success" : "failed");
        object.pushKV("error", strError);
        summary.Add(fStarted, object);
    }
    return summary.ToJson();
}

UniValue startmasternode(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 2 || params.size() > 3)
        ThrowStartHelp();
    std::string strSet = params[0].get_str();
    if (strSet == "start")
        strSet = "local";
    else if (strSet.starts_with("start-"))
        strSet.erase(0, 6);
    constexpr std::array kSets = {"local", "all", "many", "missing", "disabled"};
    if (params.size() == 3 ? strSet != "alias" : std::ranges::find(kSets, strSet) == kSets.end())
        ThrowStartHelp();
    const bool fLockWallet = params[1].get_str() == "true";
    const std::string strAlias = params.size() == 3 ? params[2].get_str() : "";

    CNodeWallet& wallet = RequireWallet();
    wallet.RequireUnlocked();
    if (strSet == "local")
        return StartLocal(fLockWallet);
    const UniValue summary = strSet == "alias" ? StartAlias(strAlias) : StartSet(strSet);
    if (fLockWallet)
        wallet.Lock();
    return summary;
}

UniValue createmasternodekey(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("createmasternodekey\n"
                  "\nCreate a new masternode private key\n"
                  "\nResult:\n"
                  "\"key\"    (string) Masternode private key\n"
                  "\nExamples:\n");
    CKey key;
    key.GenerateRandom(false);
    CEncodedSecret secret;
    secret.SetFromKey(key);
    return secret.ToBase58();
}

UniValue getmasternodeoutputs(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("getmasternodeoutputs\n"
                  "\nPrint all masternode transaction outputs\n"
                  "\nResult:\n"
                  "[\n"
                  "  {\n"
                  "    \"txhash\": \"xxxx\",    (string) output transaction hash\n"
                  "    \"outputidx\": n       (numeric) output index number\n"
                  "  }\n"
                  "  ,...\n"
                  "]\n"
                  "\nExamples:\n");
    RequireWallet();
    UniValue outputs(UniValue::VARR);
    for (const CCollateral& collateral : Masternodes().starter.ListCollaterals()) {
        UniValue object(UniValue::VOBJ);
        object.pushKV("txhash", collateral.out.hash.ToText());
        object.pushKV("outputidx", uint64_t{collateral.out.n});
        outputs.push_back(object);
    }
    return outputs;
}

UniValue listmasternodeconf(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 1)
        ThrowHelp("listmasternodeconf ( \"filter\" )\n"
                  "\nPrint masternode.conf in JSON format\n"
                  "\nArguments:\n"
                  "1. \"filter\"    (string, optional) Filter search text. Partial match on alias, address, txHash, or "
                  "status.\n"
                  "\nResult:\n"
                  "[\n"
                  "  {\n"
                  "    \"alias\": \"xxxx\",        (string) masternode alias\n"
                  "    \"address\": \"xxxx\",      (string) masternode IP address\n"
                  "    \"privateKey\": \"hidden\", (string) masternode private key\n"
                  "    \"txHash\": \"xxxx\",       (string) transaction hash\n"
                  "    \"outputIndex\": \"n\",     (string) transaction output index\n"
                  "    \"status\": \"xxxx\"        (string) masternode status\n"
                  "  }\n"
                  "  ,...\n"
                  "]\n"
                  "\nExamples:\n");
    const std::string strFilter = params.size() == 1 ? params[0].get_str() : "";
    UniValue entries(UniValue::VARR);
    for (const CMasternodeConfEntry& entry : Masternodes().config.GetEntries()) {
        const std::optional<COutPoint> collateral = entry.GetCollateral();
        if (!collateral)
            continue;
        const std::optional<CMasternode> listed = Masternodes().list.FindByVin(*collateral);
        const std::string strStatus = listed ? ListStatusText(*listed) : "MISSING";
        if (!AnyContains({entry.alias, entry.ip, entry.txHash, strStatus}, strFilter))
            continue;
        UniValue object(UniValue::VOBJ);
        object.pushKV("alias", entry.alias);
        object.pushKV("address", entry.ip);
        object.pushKV("privateKey", "hidden");
        object.pushKV("txHash", entry.txHash);
        object.pushKV("outputIndex", entry.outputIndex);
        object.pushKV("status", strStatus);
        entries.push_back(object);
    }
    return entries;
}

UniValue masternodeconnect(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp("masternodeconnect \"address\"\n"
                  "\nAttempts to connect to specified masternode address\n"
                  "\nArguments:\n"
                  "1. \"address\"     (string, required) IP or net address to connect to\n"
                  "\nExamples:\n",
                  "\"192.0.2.4:5003\"");
    if (!Node().network.outbound.ConnectToPeer(CPeerAddress(CNetworkEndpoint(params[0].get_str()))))
        throw std::runtime_error("error connecting\n");
    return {};
}

// The old names of the commands.
struct CSubcommand
{
    std::string_view name;
    std::string_view command; // "" for none: the answer is null
    std::string_view help;
};

constexpr CSubcommand kSubcommands[] = {
    {"count", "getmasternodecount", "Print count information of all known masternodes"},
    {"current", "masternodecurrent", "Print info on current masternode winner"},
    {"debug", "masternodedebug", "Print masternode status"},
    {"genkey", "createmasternodekey", "Generate new masternodeprivkey"},
    {"outputs", "getmasternodeoutputs", "Print masternode compatible outputs"},
    {"start", "startmasternode", "Start masternode configured in varnex.conf"},
    {"start-alias", "startmasternode", "Start single masternode by assigned alias configured in masternode.conf"},
    {"start-all", "startmasternode", "Start all masternodes configured in masternode.conf"},
    {"start-many", "startmasternode", "The same"},
    {"start-missing", "startmasternode", "Start those of them that are not in the list of masternodes"},
    {"start-disabled", "startmasternode", "Start those of them that are not enabled"},
    {"status", "getmasternodestatus", "Print masternode status information"},
    {"list", "listmasternodes", "Print list of all known masternodes"},
    {"list-conf", "listmasternodeconf", "Print masternode.conf in JSON format"},
    {"winners", "getmasternodewinners", "Print list of masternode winners"},
    {"calcscore", "getmasternodescores", "Print the best masternode of each block"},
    {"connect", "masternodeconnect", "Connect to the node at an address"},
    {"enforce", "", "Does nothing"},
};

UniValue masternode(const UniValue& params, bool fHelp)
{
    const std::string strCommand = params.empty() ? "" : params[0].get_str();
    const auto subcommand = std::ranges::find(kSubcommands, strCommand, &CSubcommand::name);
    if (fHelp || subcommand == std::end(kSubcommands)) {
        std::string text = "masternode \"command\"...\n"
                           "\nSet of commands to execute masternode related actions\n"
                           "This command is deprecated, please see individual command documentation for future "
                           "reference\n\n"
                           "\nArguments:\n"
                           "1. \"command\"        (string or set of strings, required) The command to execute\n"
                           "\nAvailable commands:\n";
        for (const CSubcommand& row : kSubcommands)
            text += FormatString("  %-14s - %s\n", std::string(row.name), std::string(row.help));
        throw std::runtime_error(text);
    }
    if (subcommand->command.empty())
        return {};
    // Only "startmasternode" knows the old names by itself.
    UniValue forwarded(UniValue::VARR);
    for (size_t i = subcommand->command == "startmasternode" ? 0 : 1; i < params.size(); ++i)
        forwarded.push_back(params[i]);
    return rpcCommandTable.Find(subcommand->command)->actor(forwarded, false);
}

constexpr CRPCCommandEntry kMasternodeCommands[] = {
    {"varnex", "createmasternodekey", createmasternodekey, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "getmasternodeoutputs", getmasternodeoutputs, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "listmasternodeconf", listmasternodeconf, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "masternode", masternode, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "masternodeconnect", masternodeconnect, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "startmasternode", startmasternode, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
};

} // namespace

std::span<const CRPCCommandEntry> MasternodeCommands()
{
    return kMasternodeCommands;
}
