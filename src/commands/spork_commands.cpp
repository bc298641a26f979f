/*
 * Answers two console commands through which an operator looks at or changes network-wide state
 * held by the object that Masternodes() returns. One shows or restarts the masternode
 * synchronisation; the other lists the sporks, or signs a new value for one and relays it. The
 * handlers keep no state of their own: they read their parameters, call the sync or spork manager
 * and turn the outcome into JSON. The table near the end ties command names to handlers, and
 * SporkCommands hands that table out.
 */
#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "masternode/sporks.h"
#include "masternode/synchronisation.h"

#include <univalue.h>

#include <stdexcept>

// The commands for the network's switches, and for what the node asks its peers about masternodes.

namespace {

// Builds the answer for "mnsync status". The keys are the names that kSyncHelp lists, so a key
// added or renamed here needs the same change there.
UniValue DescribeSync(CMasternodeSync& sync)
{
    // Asked before the status is copied: if this call restarts the synchronisation, the fields
    // below already show the state after the restart. In the other order, the object could join a
    // fresh flag to counters that no longer hold.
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

// The two entries under result belong to the two modes: an object for status, a plain string for
// reset. The count members carry no text of their own, because the sentence on the "count" prefix
// covers them. Designated initialisers must stay in the order in which the struct declares its
// fields.
const CCommandHelp kSyncHelp{
    .usage = "mnsync \"status|reset\"",
    .purpose =
        "Tells how far this node has come in asking its peers about masternodes and budgets, or has it ask anew. "
        "Until it is done, coins don't stake.",
    .arguments = {{"status|reset", "string, required", "reset to ask anew"}},
    .result =
        {{.kind = "object",
          .text = "for status. What begins with \"last\" is a Unix time, 0 for never; with \"sum\", how many things "
                  "peers said that they have; with \"count\", how many peers said so",
          .members = {{"IsBlockchainSynced", "boolean", "whether it has the newest blocks"},
                      {"lastMasternodeList", "numeric", "news of masternodes"},
                      {"lastMasternodeWinner", "numeric", "news of votes on whom a block pays"},
                      {"lastBudgetItem", "numeric", "news of budgets"},
                      {"lastFailure", "numeric", "when nobody answered"},
                      {"nCountFailures", "numeric", "how often that happened"},
                      {"sumMasternodeList", "numeric", "masternodes"},
                      {"sumMasternodeWinner", "numeric", "votes on whom a block pays"},
                      {"sumBudgetItemProp", "numeric", "budget proposals and votes on them"},
                      {"sumBudgetItemFin", "numeric", "finalized budgets and votes on them"},
                      {"countMasternodeList", "numeric"},
                      {"countMasternodeWinner", "numeric"},
                      {"countBudgetItemProp", "numeric"},
                      {"countBudgetItemFin", "numeric"},
                      {"sumCommunityItemProp", "numeric", "community proposals and votes on them"},
                      {"countCommunityItemProp", "numeric"},
                      {"RequestedMasternodeAssets", "numeric",
                       "what it asks for now: 0 nothing yet, 1 sporks, 2 masternodes, 3 votes on whom a block pays, "
                       "4 budgets, 5 community proposals; 998 it has failed and tries again, 999 it has all"},
                      {"RequestedMasternodeAttempt", "numeric", "how often it has asked for that"}}},
         {"success", "string", "for reset"}},
    .examples = {{R"("status")"}},
};

// Tests its parameters itself, since the one it takes must be one of two words.
UniValue mnsync(const UniValue& params, bool fHelp)
{
    // The size is tested first, so params[0] is read only if it exists. With no parameter, or with
    // two, the mode stays empty, matches neither word and ends in the help below.
    const std::string strMode = params.size() == 1 ? params[0].get_str() : "";
    if (fHelp || (strMode != "status" && strMode != "reset"))
        kSyncHelp.Throw();
    if (strMode == "status")
        return DescribeSync(Masternodes().sync);
    // Only "reset" can get this far. The answer confirms the restart, not that the synchronisation
    // has finished; "mnsync status" follows its progress.
    Masternodes().sync.Reset();
    return "success";
}

// The loop that "spork show" and "spork active" share. The callable gets a spork's id, and what it
// returns becomes the value under that spork's name, so the two listings have the same keys and
// differ only in their values.
template<typename Describe>
UniValue ForEachSpork(const Describe& describe)
{
    UniValue object(UniValue::VOBJ);
    for (const int nSporkId : ListSporkIds())
        object.pushKV(SporkNameFromId(nSporkId), describe(nSporkId));
    return object;
}

// One parameter asks, two change something. The forms are tried in turn, and whatever fits none,
// such as no parameter or a single unknown word, falls through to the usage text at the end.
UniValue spork(const UniValue& params, bool)
{
    CSporkManager& sporks = Masternodes().sporks;
    if (params.size() == 1 && params[0].get_str() == "show")
        return ForEachSpork([&](int nSporkId) { return sporks.GetSporkValue(nSporkId); });
    // Gives the manager's verdict on whether a spork is in force, where "show" gives the value
    // that is set for it.
    if (params.size() == 1 && params[0].get_str() == "active")
        return ForEachSpork([&](int nSporkId) { return sporks.IsSporkEnabled(nSporkId); });
    if (params.size() == 2) {
        const int nSporkId = SporkIdFromName(params[0].get_str());
        // -1 is the id for an unknown name. The caller gets this message as an ordinary result,
        // not as an error, just like "failure" below, so a script has to read the text to know
        // whether the change went out.
        if (nSporkId == -1)
            return "Invalid spork name";
        return sporks.SignAndRelaySpork(nSporkId, params[1].get_int()) ? "success" : "failure";
    }
    // This text is put together when it is thrown, because its last part comes from the wallet at
    // that moment. That is why it is no constant like kSyncHelp.
    throw std::runtime_error(
        "spork <name> [<value>]\n"
        "<name> is the corresponding spork name, or 'show' to show all current spork settings, active to show which "
        "sporks are active<value> is a epoch datetime to enable or disable spork" +
        Node().wallet.GetPassphraseHelpNote());
}

// Ties names to handlers, so it has to stand below them. Neither handler asserts that cs_main is
// held, which fits RPC_THREAD_SAFE; one that did could not carry that flag.
constexpr CRPCCommandEntry kSporkCommands[] = {
    {"varnex", "mnsync", mnsync, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "spork", spork, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
};

} // namespace

// The span points into an array that lives as long as the program, so callers may keep it.
// Everything else here is in the unnamed namespace and reachable only through this table.
std::span<const CRPCCommandEntry> SporkCommands()
{
    return kSporkCommands;
}
