#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "masternode/sporks.h"
#include "masternode/synchronisation.h"

#include <univalue.h>

#include <stdexcept>

// The commands for the network's switches, and for what the node asks its peers about masternodes.

namespace {

UniValue DescribeSync(CMasternodeSync& sync)
{
    const bool fChainSynced = sync.IsBlockchainSynced(); // may start the synchronisation anew
    const CMasternodeSyncStatus status = sync.GetStatus();
    UniValue object(UniValue::VOBJ);
    object.pushKV("IsBlockchainSynced", fChainSynced);
    object.pushKV("lastMasternodeList", status.lastMasternodeList);
    object.pushKV("lastMasternodeWinner", status.lastMasternodeWinner);
    object.pushKV("lastBudgetItem", status.lastBudgetItem);
    object.pushKV("lastFailure", status.lastFailure);
    object.pushKV("nCountFailures", status.nCountFailures);
    object.pushKV("sumMasternodeList", status.sumMasternodeList);
    object.pushKV("sumMasternodeWinner", status.sumMasternodeWinner);
    object.pushKV("sumBudgetItemProp", status.sumBudgetItemProp);
    object.pushKV("sumBudgetItemFin", status.sumBudgetItemFin);
    object.pushKV("countMasternodeList", status.countMasternodeList);
    object.pushKV("countMasternodeWinner", status.countMasternodeWinner);
    object.pushKV("countBudgetItemProp", status.countBudgetItemProp);
    object.pushKV("countBudgetItemFin", status.countBudgetItemFin);
    object.pushKV("sumCommunityItemProp", status.sumCommunityItemProp);
    object.pushKV("countCommunityItemProp", status.countCommunityItemProp);
    object.pushKV("RequestedMasternodeAssets", status.RequestedMasternodeAssets);
    object.pushKV("RequestedMasternodeAttempt", status.RequestedMasternodeAttempt);
    return object;
}

const CCommandHelp kSyncHelp{
    .usage = "mnsync \"status|reset\"",
    .purpose = "",
    .arguments = {{"status|reset", "string, required", ""}},
    .result = {{.kind = "object",
                .text = "",
                .members = {{"IsBlockchainSynced", "boolean", ""},
                            {"lastMasternodeList", "numeric", ""},
                            {"lastMasternodeWinner", "numeric", ""},
                            {"lastBudgetItem", "numeric", ""},
                            {"lastFailure", "numeric", ""},
                            {"nCountFailures", "numeric", ""},
                            {"sumMasternodeList", "numeric", ""},
                            {"sumMasternodeWinner", "numeric", ""},
                            {"sumBudgetItemProp", "numeric", ""},
                            {"sumBudgetItemFin", "numeric", ""},
                            {"countMasternodeList", "numeric", ""},
                            {"countMasternodeWinner", "numeric", ""},
                            {"countBudgetItemProp", "numeric", ""},
                            {"countBudgetItemFin", "numeric", ""},
                            {"sumCommunityItemProp", "numeric", ""},
                            {"countCommunityItemProp", "numeric", ""},
                            {"RequestedMasternodeAssets", "numeric", ""},
                            {"RequestedMasternodeAttempt", "numeric", ""}}},
               {"success", "string", ""}},
    .examples = {{R"("status")"}},
};

UniValue mnsync(const UniValue& params, bool fHelp)
{
    const std::string strMode = params.size() == 1 ? params[0].get_str() : "";
    if (fHelp || (strMode != "status" && strMode != "reset"))
        kSyncHelp.Throw();
    if (strMode == "status")
        return DescribeSync(Masternodes().sync);
    Masternodes().sync.Reset();
    return "success";
}

template<typename Describe>
UniValue ForEachSpork(const Describe& describe)
{
    UniValue object(UniValue::VOBJ);
    for (const int nSporkId : ListSporkIds())
        object.pushKV(SporkNameFromId(nSporkId), describe(nSporkId));
    return object;
}

UniValue spork(const UniValue& params, bool)
{
    CSporkManager& sporks = Masternodes().sporks;
    if (params.size() == 1 && params[0].get_str() == "show")
        return ForEachSpork([&](int nSporkId) { return sporks.GetSporkValue(nSporkId); });
    if (params.size() == 1 && params[0].get_str() == "active")
        return ForEachSpork([&](int nSporkId) { return sporks.IsSporkEnabled(nSporkId); });
    if (params.size() == 2) {
        const int nSporkId = SporkIdFromName(params[0].get_str());
        if (nSporkId == -1)
            return "Invalid spork name";
        return sporks.SignAndRelaySpork(nSporkId, params[1].get_int()) ? "success" : "failure";
    }
    throw std::runtime_error(
        "spork <name> [<value>]\n"
        "<name> is the corresponding spork name, or 'show' to show all current spork settings, active to show which "
        "sporks are active<value> is a epoch datetime to enable or disable spork" +
        Node().wallet.GetPassphraseHelpNote());
}

constexpr CRPCCommandEntry kSporkCommands[] = {
    {"varnex", "mnsync", mnsync, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "spork", spork, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
};

} // namespace

std::span<const CRPCCommandEntry> SporkCommands()
{
    return kSporkCommands;
}
