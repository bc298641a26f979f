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

UniValue mnsync(const UniValue& params, bool fHelp)
{
    const std::string strMode = params.size() == 1 ? params[0].get_str() : "";
    if (fHelp || (strMode != "status" && strMode != "reset"))
        ThrowHelp(
            "mnsync \"status|reset\"\n"
            "\nTells how far the node has asked its peers about masternodes, or has it start over.\n"
            "\nArguments:\n"
            "1. \"status|reset\"    (string, required) 'status' to tell, 'reset' to start over\n"
            "\nResult of 'status' (times are in seconds since 1970, 0 for never):\n"
            "{\n"
            "  \"IsBlockchainSynced\": true|false,  (boolean) whether the block chain is up to date\n"
            "  \"lastMasternodeList\": n,           (numeric) when the last masternode was announced\n"
            "  \"lastMasternodeWinner\": n,         (numeric) when the last vote for a payment came\n"
            "  \"lastBudgetItem\": n,               (numeric) when the last news of budgets came\n"
            "  \"lastFailure\": n,                  (numeric) when nobody had an answer\n"
            "  \"nCountFailures\": n,               (numeric) how often that was so\n"
            "  \"sumMasternodeList\": n,            (numeric) masternodes that peers say they have sent\n"
            "  \"sumMasternodeWinner\": n,          (numeric) the same for votes for payments\n"
            "  \"sumBudgetItemProp\": n,            (numeric) the same for budget proposals and their votes\n"
            "  \"sumBudgetItemFin\": n,             (numeric) the same for final budgets and their votes\n"
            "  \"countMasternodeList\": n,          (numeric) peers that have said so of masternodes\n"
            "  \"countMasternodeWinner\": n,        (numeric) of votes for payments\n"
            "  \"countBudgetItemProp\": n,          (numeric) of budget proposals\n"
            "  \"countBudgetItemFin\": n,           (numeric) of final budgets\n"
            "  \"sumCommunityItemProp\": n,         (numeric) community proposals and votes that peers say they "
            "have sent\n"
            "  \"countCommunityItemProp\": n,       (numeric) peers that have said so\n"
            "  \"RequestedMasternodeAssets\": n,    (numeric) what the node asks for: 0 nothing yet, 1 sporks, 2 "
            "masternodes, 3 votes for payments, 4 budgets, 5 community proposals, 998 nothing after a failure, 999 "
            "nothing more\n"
            "  \"RequestedMasternodeAttempt\": n    (numeric) how many peers were asked for it\n"
            "}\n"
            "\nResult of 'reset':\n"
            "\"success\"\n"
            "\nExamples:\n",
            "\"status\"");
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
