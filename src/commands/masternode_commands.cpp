/*
 * Starts masternodes from the wallet, makes keys for them, lists the outputs and configuration
 * entries that they rest on, and forwards the old subcommands of masternode. startmasternode
 * settles which set is meant and goes to StartLocal, StartAlias or StartSet; the last two hand
 * entries to the starter and gather the outcomes in a CStartSummary. The lasting state is in the
 * objects behind Masternodes(), Node() and RequireWallet(), so the functions here keep nothing
 * between calls. masternode calls its targets directly, so their needs for locks must match its
 * own.
 */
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

// ManageStatus runs only while the status is not ACTIVE_STARTED, so that repeating the command on
// a started masternode just tells its status.
UniValue StartLocal(bool fLockWallet)
{
    if (!Masternodes().local.IsOn())
        throw std::runtime_error("you must set masternode=1 in the configuration\n");
    if (Masternodes().local.GetState().status != ACTIVE_STARTED) {
        Masternodes().local.ManageStatus();
        if (fLockWallet)
            RequireWallet().Lock();
    }
    // The state is fetched again, since ManageStatus may have changed it after the check above.
    return Masternodes().local.GetState().GetStatus();
}

// What became of several starts.
class CStartSummary
{
public:
    // The conditional yields the counter itself and not a copy, so ++ changes the member. Each
    // call also appends one row, which keeps the total equal to the length of detail.
    void Add(bool fStarted, const UniValue& object)
    {
        ++(fStarted ? nStarted : nFailed);
        detail.push_back(object);
    }
    UniValue ToJson() const
    {
        // Two starts and one failure give "Successfully started 2 masternodes, failed to start 1,
        // total 3".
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

// Starts the entry whose alias is exactly this text, upper and lower case included. If an alias
// occurs twice, the first entry is taken. The answer has the shape of that of StartSet, with a
// single row in detail.
UniValue StartAlias(const std::string& strAlias)
{
    UniValue object(UniValue::VOBJ);
    object.pushKV("alias", strAlias);
    bool fStarted = false;
    const auto& entries = Masternodes().config.GetEntries();
    const auto entry = std::ranges::find(entries, strAlias, &CMasternodeConfEntry::alias);
    if (entry == entries.end()) {
        // An unknown alias gives a row and not a thrown error, so a caller has to read the result.
        // The reason is under "error" here, but under "errorMessage" when the start itself fails.
        object.pushKV("result", "failed");
        object.pushKV("error", "could not find alias in config. Verify with list-conf.");
    } else {
        std::string strError;
        fStarted = Masternodes().starter.Start(*entry, strError);
        // The word is "successful" here and "success" in StartSet, so callers that compare it have
        // to know both.
        object.pushKV("result", fStarted ? "successful" : "failed");
        if (!fStarted)
            object.pushKV("errorMessage", strError);
    }
    CStartSummary summary;
    summary.Add(fStarted, object);
    return summary.ToJson();
}

// Works through the configuration in its order, and one failure does not stop the rest. "all" and
// "many" are not named here: with both flags false, no entry is passed over for being listed.
UniValue StartSet(const std::string& strSet)
{
    const bool fMissing = strSet == "missing", fDisabled = strSet == "disabled";
    const int32_t nAsset = Masternodes().sync.GetStatus().RequestedMasternodeAssets;
    // While the list is still coming in, a masternode at work could look missing, and starting it
    // again would cost it its place in the queue. "all" and "many" do not ask the list, so they
    // need not wait.
    if ((fMissing || fDisabled) && (nAsset <= MASTERNODE_SYNC_LIST || nAsset == MASTERNODE_SYNC_FAILED))
        throw std::runtime_error("You can't use this command until masternode list is synced\n");

    CStartSummary summary;
    for (const CMasternodeConfEntry& entry : Masternodes().config.GetEntries()) {
        const std::optional<COutPoint> collateral = entry.GetCollateral();
        // Without an output to refer to, the entry can be neither looked up nor started. It shows
        // up in neither the counts nor detail.
        if (!collateral)
            continue;
        const std::optional<CMasternode> listed = Masternodes().list.FindByVin(*collateral);
        // A masternode that is listed and enabled is passed over by both sets. One that is listed
        // but not enabled is passed over by "missing" and started by "disabled". One that is not
        // listed is started by both.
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

const CCommandHelp kStartMasternodeHelp{
    .usage = R"(startmasternode "local|all|many|missing|disabled|alias" lockwallet ( "alias" ))",
    .purpose = "Tells the network that your masternodes are at work, from the wallet that has their 25,000 VRX. It "
               "costs nothing, but one that works already goes to the end of the queue for its next reward, and cannot "
               "vote on instant payments for two hours: \"missing\" and \"disabled\" leave those alone.",
    .fNeedsUnlocked = true,
    .arguments = {{"set", "string, required",
                   "which ones"
                   "\nlocal: the one that this node runs (masternode=1)"
                   "\nall, many: all of your masternode.conf"
                   "\nmissing: those of them that listmasternodes doesn't show"
                   "\ndisabled: those of them that are not ENABLED there"
                   "\nalias: one of them"},
                  {"lockwallet", "string, required", "\"true\" to lock your wallet afterwards, else \"false\""},
                  kAliasHelp},
    .result = {{"status", "string", "with local: see masternodedebug"},
               {.kind = "object",
                .text = "with all others",
                .members = {{"overall", "string", "how many have started"},
                            {"detail",
                             "array",
                             "",
                             {{.kind = "object",
                               .members = {{"alias", "string"},
                                           {"result", "string", R"("success", with alias "successful", or "failed")"},
                                           {"error", "string, optional", "why not; empty if it started"},
                                           {"errorMessage", "string, optional", "why not, with alias"}}}}}}}},
    .examples = {{R"("alias", "false", "mn1")"}},
};

UniValue startmasternode(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 2 || params.size() > 3)
        kStartMasternodeHelp.Throw();
    // The old names arrive whole from masternode: "start" becomes "local", and "start-many" loses
    // its first 6 characters and becomes "many".
    std::string strSet = params[0].get_str();
    if (strSet == "start")
        strSet = "local";
    else if (strSet.starts_with("start-"))
        strSet.erase(0, 6);
    constexpr std::array kSets = {"local", "all", "many", "missing", "disabled"};
    // Three parameters go with "alias" and nothing else, two with one of kSets. As "alias" is not
    // in kSets, leaving out the name after it also ends in the help.
    if (params.size() == 3 ? strSet != "alias" : std::ranges::find(kSets, strSet) == kSets.end())
        kStartMasternodeHelp.Throw();
    // Only the text "true" locks; any other, even "TRUE", does not. A JSON boolean is no string,
    // so get_str throws on it.
    const bool fLockWallet = params[1].get_str() == "true";
    const std::string strAlias = params.size() == 3 ? params[2].get_str() : "";

    CNodeWallet& wallet = RequireWallet();
    // Stands before the starts, so that a locked wallet is refused once and not entry by entry.
    wallet.RequireUnlocked();
    if (strSet == "local")
        return StartLocal(fLockWallet);
    const UniValue summary = strSet == "alias" ? StartAlias(strAlias) : StartSet(strSet);
    // Comes after the starts, which need the wallet unlocked.
    if (fLockWallet)
        wallet.Lock();
    return summary;
}

const CCommandHelp kCreateMasternodeKeyHelp{
    .usage = "createmasternodekey",
    .purpose = "Shows a new secret key for a masternode. It is stored nowhere: write it into varnex.conf of the "
               "server, as masternodeprivkey, and into masternode.conf at home. Whoever has it can vote for your "
               "masternode, but not spend its coins.",
    .result = {{"key", "string"}},
};

// The key lives in local objects and in the answer alone, and the command asks for no wallet.
UniValue createmasternodekey(const UniValue& params, bool fHelp)
{
    kCreateMasternodeKeyHelp.Check(params, fHelp);
    CKey key;
    key.GenerateRandom(false);
    CEncodedSecret secret;
    secret.SetFromKey(key);
    return secret.ToBase58();
}

const CCommandHelp kGetMasternodeOutputsHelp{
    .usage = "getmasternodeoutputs",
    .purpose = "Lists the payments of exactly 25,000 VRX in your wallet, without rewards of blocks, which don't serve. "
               "Each can back one masternode: write it into masternode.conf. Masternodes whose outputs have the same "
               "address are paid as if they were one.",
    .result = {{.kind = "array", .members = {{.kind = "object", .members = CollateralHelp("outputidx")}}}},
};

UniValue getmasternodeoutputs(const UniValue& params, bool fHelp)
{
    kGetMasternodeOutputsHelp.Check(params, fHelp);
    // The returned wallet is not used: the call stands here as a check before the outputs are
    // listed.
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

const CCommandHelp kListMasternodeConfHelp{
    .usage = R"(listmasternodeconf ( "filter" ))",
    .purpose = "Lists the masternodes of your masternode.conf, as it was when the node started.",
    .arguments = {{"filter", R"(string, optional, default="")",
                   "only those with this text in their alias, address, txHash or status"}},
    .result = {{.kind = "array",
                .members = {{.kind = "object",
                             .members = {{"alias", "string"},
                                         {"address", "string", "IP and port"},
                                         {"privateKey", "string", "always \"hidden\""},
                                         {"txHash", "string", kCollateralTx},
                                         {"outputIndex", "string", kCollateralOutput},
                                         {"status", "string", "as listmasternodes tells it, or MISSING there"}}}}}},
    .examples = {{R"("MISSING")"}},
};

// Joins each entry of the configuration with the node's list by its collateral. The status is thus
// that of the moment of the call, even though the entries are those of the configuration. An entry
// that yields no collateral is left out.
UniValue listmasternodeconf(const UniValue& params, bool fHelp)
{
    kListMasternodeConfHelp.Check(params, fHelp);
    const std::string strFilter = params.size() == 1 ? params[0].get_str() : "";
    UniValue entries(UniValue::VARR);
    for (const CMasternodeConfEntry& entry : Masternodes().config.GetEntries()) {
        const std::optional<COutPoint> collateral = entry.GetCollateral();
        if (!collateral)
            continue;
        const std::optional<CMasternode> listed = Masternodes().list.FindByVin(*collateral);
        // "MISSING" is not a text of ListStatusText. It is set before the filter is applied, so
        // that filtering by it finds the entries that the list lacks.
        const std::string strStatus = listed ? ListStatusText(*listed) : "MISSING";
        if (!AnyContains({entry.alias, entry.ip, entry.txHash, strStatus}, strFilter))
            continue;
        UniValue object(UniValue::VOBJ);
        object.pushKV("alias", entry.alias);
        object.pushKV("address", entry.ip);
        // A fixed text, so that the private key of the entry does not reach the answer.
        object.pushKV("privateKey", "hidden");
        object.pushKV("txHash", entry.txHash);
        object.pushKV("outputIndex", entry.outputIndex);
        object.pushKV("status", strStatus);
        entries.push_back(object);
    }
    return entries;
}

const CCommandHelp kMasternodeConnectHelp{
    .usage = R"(masternodeconnect "address")",
    .purpose = "Tries once to connect to a masternode, and fails if nobody answers there.",
    .arguments = {{"address", "string, required", "IP, with or without a port"}},
    .examples = {{R"("192.0.2.4:5003")"}},
};

UniValue masternodeconnect(const UniValue& params, bool fHelp)
{
    kMasternodeConnectHelp.Check(params, fHelp);
    if (!Node().network.outbound.ConnectToPeer(CPeerAddress(CNetworkEndpoint(params[0].get_str()))))
        throw std::runtime_error("error connecting\n");
    return {};
}

// The old names of the commands.
struct CSubcommand
{
    std::string_view name;
    std::string_view command; // "" for none: the answer is null
};

// Several old names share startmasternode, which tells them apart by the name itself. Each command
// named here has to be registered in rpcCommandTable, since masternode goes on to call what Find
// returns.
constexpr CSubcommand kSubcommands[] = {
    {"count", "getmasternodecount"},      {"current", "masternodecurrent"},      {"debug", "masternodedebug"},
    {"genkey", "createmasternodekey"},    {"outputs", "getmasternodeoutputs"},   {"start", "startmasternode"},
    {"start-alias", "startmasternode"},   {"start-all", "startmasternode"},      {"start-many", "startmasternode"},
    {"start-missing", "startmasternode"}, {"start-disabled", "startmasternode"}, {"status", "getmasternodestatus"},
    {"list", "listmasternodes"},          {"list-conf", "listmasternodeconf"},   {"winners", "getmasternodewinners"},
    {"calcscore", "getmasternodescores"}, {"connect", "masternodeconnect"},      {"enforce", ""},
};

UniValue masternode(const UniValue& params, bool fHelp)
{
    const std::string strCommand = params.empty() ? "" : params[0].get_str();
    const auto subcommand = std::ranges::find(kSubcommands, strCommand, &CSubcommand::name);
    // A call without parameters gives the name "", which no row has, so it ends in this list as
    // well.
    if (fHelp || subcommand == std::end(kSubcommands)) {
        std::string text = "masternode \"command\"...\n"
                           "\nThis command is deprecated, please see individual command documentation for future "
                           "reference\n"
                           "\nAvailable commands:\n";
        // The names are padded to 14 characters, the length of "start-disabled", the longest of
        // them. A longer name would push its row out of the column.
        for (const CSubcommand& row : kSubcommands)
            text += FormatString("  %-14s - %s\n", std::string(row.name),
                                 row.command.empty() ? "does nothing" : "see " + std::string(row.command));
        throw std::runtime_error(text);
    }
    if (subcommand->command.empty())
        return {};
    // Only "startmasternode" knows the old names by itself.
    UniValue forwarded(UniValue::VARR);
    // For example, "list" "ENABLED" reaches listmasternodes as just "ENABLED", while "start-alias"
    // "false" "mn1" reaches startmasternode with all three, which it reads as the set "alias".
    for (size_t i = subcommand->command == "startmasternode" ? 0 : 1; i < params.size(); ++i)
        forwarded.push_back(params[i]);
    // The flags in the target's own table entry are not looked at here. That works because
    // masternode and all its targets have the same ones; a target that expects its caller to hold
    // locks would not fit in.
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

// The array has static storage, so the span stays valid as long as the program runs.
std::span<const CRPCCommandEntry> MasternodeCommands()
{
    return kMasternodeCommands;
}
