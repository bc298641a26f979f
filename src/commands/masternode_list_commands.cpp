#include "chainstate/block_index.h"
#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/masternode_texts.h"
#include "commands/node_wallet.h"
#include "masternode/announcement_builder.h"
#include "masternode/local_masternode.h"
#include "masternode/masternode_list.h"
#include "masternode/masternode_scores.h"
#include "masternode/payments.h"
#include "masternode/synchronisation.h"
#include "script/address.h"
#include "validation/chain_state.h"

#include <boost/thread/thread.hpp>
#include <univalue.h>

#include <algorithm>
#include <charconv>
#include <stdexcept>

// The commands that tell what the node knows of masternodes, and of its own one.

std::string ListStatusText(const CMasternode& entry)
{
    switch (entry.GetState()) {
    case MASTERNODE_PRE_ENABLED:
        break;
    case MASTERNODE_ENABLED:
        return "ENABLED";
    case MASTERNODE_EXPIRED:
        return "EXPIRED";
    case MASTERNODE_REMOVE:
        return "REMOVE";
    case MASTERNODE_COLLATERAL_SPENT:
        return "VIN_SPENT";
    }
    return "ACTIVE";
}

std::string CollateralAddressText(const CMasternode& entry)
{
    return CEncodedAddress(entry.pubKeyCollateralAddress.GetID()).ToBase58();
}

bool AnyContains(std::initializer_list<std::string> texts, const std::string& strFilter)
{
    return std::ranges::any_of(texts,
                               [&](const std::string& text) { return text.find(strFilter) != std::string::npos; });
}

namespace {

constexpr int kBlocksAhead = 20; // for which masternodes may have voted, with the next one

const CCommandHelp kListMasternodesHelp{
    .usage = R"(listmasternodes ( "filter" ))",
    .purpose = "",
    .arguments = {{"filter", R"(string, optional, default="")", ""}},
    .result = {{.kind = "array",
                .members = {{.kind = "object",
                             .members = {{"rank", "numeric", ""},
                                         {"network", "string", ""},
                                         {"txhash", "string", ""},
                                         {"outidx", "numeric", ""},
                                         {"status", "string", ""},
                                         {"addr", "string", ""},
                                         {"version", "numeric", ""},
                                         {"lastseen", "numeric", ""},
                                         {"activetime", "numeric", ""},
                                         {"lastpaid", "numeric", ""}}}}}},
    .examples = {{R"("ENABLED")"}},
};

UniValue listmasternodes(const UniValue& params, bool fHelp)
{
    kListMasternodesHelp.Check(params, fHelp);
    const std::string strFilter = params.size() == 1 ? params[0].get_str() : "";
    const CBlockIndex* pindexTip = Node().chain.GetTip();
    if (pindexTip == nullptr)
        return 0;
    const CPaymentSchedule schedule = Masternodes().payments.GetSchedule();
    UniValue entries(UniValue::VARR);
    for (const auto& [nRank, entry] : Masternodes().list.GetMasternodeRanks(pindexTip->nHeight, 0)) {
        const std::string strStatus = ListStatusText(entry), strAddress = CollateralAddressText(entry);
        const std::string strTxid = entry.vin.prevout.hash.ToText();
        if (!AnyContains({strTxid, strStatus, strAddress}, strFilter))
            continue;
        UniValue object(UniValue::VOBJ);
        object.pushKV("rank", strStatus == "ENABLED" ? nRank : 0);
        object.pushKV("network", NetworkTypeName(entry.addr.GetNetworkType()));
        object.pushKV("txhash", strTxid);
        object.pushKV("outidx", uint64_t{entry.vin.prevout.n});
        object.pushKV("status", strStatus);
        object.pushKV("addr", strAddress);
        object.pushKV("version", entry.nProtocolVersion);
        object.pushKV("lastseen", entry.latestPing.sigTime);
        object.pushKV("activetime", entry.latestPing.sigTime - entry.sigTime);
        object.pushKV("lastpaid", schedule.GetLastPaymentTime(entry));
        entries.push_back(object);
    }
    return entries;
}

const CCommandHelp kGetMasternodeCountHelp{
    .usage = "getmasternodecount",
    .purpose = "",
    .result = {{.kind = "object",
                .members = {{"total", "numeric", ""},
                            {"stable", "numeric", ""},
                            {"enabled", "numeric", ""},
                            {"inqueue", "numeric", ""},
                            {"ipv4", "numeric", ""},
                            {"ipv6", "numeric", ""},
                            {"onion", "numeric", ""}}}},
};

UniValue getmasternodecount(const UniValue& params, bool fHelp)
{
    kGetMasternodeCountHelp.Check(params, fHelp);
    const CMasternodeMan& list = Masternodes().list;
    const CBlockIndex* pindexTip = Node().chain.GetTip();
    const CMasternodeQueue queue =
        Masternodes().payments.GetNextMasternodeInQueueForPayment(pindexTip ? pindexTip->nHeight : 0);
    const CMasternodeNetworkCounts networks = list.CountNetworks();
    UniValue object(UniValue::VOBJ);
    object.pushKV("total", uint64_t{list.size()});
    object.pushKV("stable", uint64_t{list.CountStableMasternodes()});
    object.pushKV("enabled", uint64_t{list.CountEnabledMasternodes()});
    object.pushKV("inqueue", uint64_t{queue.nWaiting});
    object.pushKV("ipv4", networks.ipv4);
    object.pushKV("ipv6", networks.ipv6);
    object.pushKV("onion", networks.onion);
    return object;
}

const CCommandHelp kMasternodeCurrentHelp{
    .usage = "masternodecurrent",
    .purpose = "",
    .result = {{.kind = "object",
                .members = {{"protocol", "numeric", ""},
                            {"txhash", "string", ""},
                            {"pubkey", "string", ""},
                            {"lastseen", "numeric", ""},
                            {"activeseconds", "numeric", ""}}}},
};

UniValue masternodecurrent(const UniValue& params, bool fHelp)
{
    kMasternodeCurrentHelp.Check(params, fHelp);
    const std::optional<CMasternode> winner = Masternodes().list.GetCurrentMasternode(0, 0);
    if (!winner)
        throw std::runtime_error("unknown");
    UniValue object(UniValue::VOBJ);
    object.pushKV("protocol", int64_t{winner->nProtocolVersion});
    object.pushKV("txhash", winner->vin.prevout.hash.ToText());
    object.pushKV("pubkey", CollateralAddressText(*winner));
    object.pushKV("lastseen", winner->latestPing.sigTime);
    object.pushKV("activeseconds", winner->latestPing.sigTime - winner->sigTime);
    return object;
}

// The number that the text begins with; what follows it does not matter. 0 without one.
int LeadingNumber(const std::string& text)
{
    int n = 0;
    std::from_chars(text.data(), text.data() + text.size(), n);
    return n;
}

// The heights from so many blocks before the tip on.
int FirstHeight(const CBlockIndex& tip, int nBlocks)
{
    return static_cast<int>(std::clamp<int64_t>(int64_t{tip.nHeight} - nBlocks, 0, tip.nHeight + kBlocksAhead));
}

// "ADDRESS:VOTES"
UniValue PayeeToJson(const std::string& text)
{
    const size_t nColon = text.find(':');
    UniValue object(UniValue::VOBJ);
    object.pushKV("address", text.substr(0, nColon));
    object.pushKV("nVotes", nColon == std::string::npos ? 0 : LeadingNumber(text.substr(nColon + 1)));
    return object;
}

UniValue PayeesToJson(const std::string& text)
{
    if (text.find(',') == std::string::npos)
        return PayeeToJson(text);
    UniValue payees(UniValue::VARR);
    for (size_t nStart = 0; nStart != std::string::npos;) {
        const size_t nEnd = text.find(',', nStart);
        payees.push_back(PayeeToJson(text.substr(nStart, nEnd - nStart)));
        nStart = text.find_first_not_of(", ", nEnd);
    }
    return payees;
}

const CCommandHelp kGetMasternodeWinnersHelp{
    .usage = R"(getmasternodewinners ( blocks "filter" ))",
    .purpose = "",
    .arguments = {{"blocks", R"(string, optional, default="10")", ""},
                  {"filter", R"(string, optional, default="")", ""}},
    .result = {{.kind = "array",
                .members =
                    {{.kind = "object",
                      .members = {{"nHeight", "numeric", ""},
                                  {"winner", "object", "", {{"address", "string", ""}, {"nVotes", "numeric", ""}}}}}}}},
    .examples = {{R"("20")"}},
};

UniValue getmasternodewinners(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 3)
        kGetMasternodeWinnersHelp.Throw();
    const int nBlocks = params.empty() ? 10 : LeadingNumber(params[0].get_str());
    const std::string strFilter = params.size() == 2 ? params[1].get_str() : "";
    const CBlockIndex* pindexTip = Node().chain.GetTip();
    if (pindexTip == nullptr)
        return 0;
    UniValue winners(UniValue::VARR);
    for (int nHeight = FirstHeight(*pindexTip, nBlocks); nHeight < pindexTip->nHeight + kBlocksAhead; ++nHeight) {
        const std::string text = Masternodes().payments.GetRequiredPaymentsString(nHeight);
        if (!AnyContains({text}, strFilter))
            continue;
        UniValue object(UniValue::VOBJ);
        object.pushKV("nHeight", nHeight);
        object.pushKV("winner", PayeesToJson(text));
        winners.push_back(object);
    }
    return winners;
}

const CCommandHelp kGetMasternodeScoresHelp{
    .usage = "getmasternodescores ( blocks )",
    .purpose = "",
    .arguments = {{"blocks", R"(string, optional, default="10")", ""}},
    .result = {{.kind = "object", .members = {{"height", "string", ""}}}},
    .examples = {{R"("20")"}},
};

UniValue getmasternodescores(const UniValue& params, bool fHelp)
{
    kGetMasternodeScoresHelp.Check(params, fHelp);
    int nBlocks = 10;
    try {
        if (!params.empty())
            nBlocks = std::stoi(params[0].get_str());
    } catch (const std::logic_error&) {
        throw std::runtime_error("Exception on param 2");
    }
    std::vector<COutPoint> collaterals;
    for (const CMasternode& entry : Masternodes().list.ListMasternodes())
        collaterals.push_back(entry.vin.prevout);
    const CBlockIndex* pindexTip = Node().chain.GetTip();
    UniValue best(UniValue::VOBJ);
    if (pindexTip == nullptr || collaterals.empty())
        return best;
    for (int nHeight = FirstHeight(*pindexTip, nBlocks); nHeight < pindexTip->nHeight + kBlocksAhead; ++nHeight) {
        boost::this_thread::interruption_point();
        const CBlockIndex* pindexScore = FindScoreBlock(pindexTip, nHeight - 100);
        if (pindexScore == nullptr)
            continue;
        const std::vector<uint256> scores = CalculateScores(pindexScore->GetBlockHash(), collaterals);
        const auto nBest = std::ranges::max_element(scores) - scores.begin();
        best.pushKV(std::to_string(nHeight), collaterals[static_cast<size_t>(nBest)].hash.ToText());
    }
    return best;
}

const CCommandHelp kGetMasternodeStatusHelp{
    .usage = "getmasternodestatus",
    .purpose = "",
    .result = {{.kind = "object",
                .members = {{"txhash", "string", ""},
                            {"outputidx", "numeric", ""},
                            {"netaddr", "string", ""},
                            {"addr", "string", ""},
                            {"status", "numeric", ""},
                            {"message", "string", ""}}}},
};

UniValue getmasternodestatus(const UniValue& params, bool fHelp)
{
    kGetMasternodeStatusHelp.Check(params, fHelp);
    if (!Masternodes().local.IsOn())
        throw std::runtime_error("This is not a masternode");
    const CActiveMasternodeState state = Masternodes().local.GetState();
    const std::optional<CMasternode> entry = Masternodes().list.FindByVin(state.collateral);
    if (!entry)
        throw std::runtime_error("Masternode not found in the list of available masternodes. Current status: " +
                                 state.GetStatus());
    UniValue object(UniValue::VOBJ);
    object.pushKV("txhash", state.collateral.hash.ToText());
    object.pushKV("outputidx", uint64_t{state.collateral.n});
    object.pushKV("netaddr", state.service.ToString());
    object.pushKV("addr", CollateralAddressText(*entry));
    object.pushKV("status", state.status);
    object.pushKV("message", state.GetStatus());
    return object;
}

const CCommandHelp kMasternodeDebugHelp{
    .usage = "masternodedebug",
    .purpose = "",
    .result = {{"status", "string", ""}},
};

UniValue masternodedebug(const UniValue& params, bool fHelp)
{
    kMasternodeDebugHelp.Check(params, fHelp);
    const CActiveMasternodeState state = Masternodes().local.GetState();
    if (state.status == ACTIVE_INITIAL && Masternodes().sync.IsSyncFinished()) {
        RequireWallet();
        if (Masternodes().starter.ListCollaterals().empty())
            throw std::runtime_error("Missing masternode input, please look at the documentation for instructions on "
                                     "masternode creation\n");
    }
    return state.GetStatus();
}

constexpr CRPCCommandEntry kMasternodeListCommands[] = {
    {"varnex", "getmasternodecount", getmasternodecount, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "getmasternodescores", getmasternodescores, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "getmasternodestatus", getmasternodestatus, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "getmasternodewinners", getmasternodewinners, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "listmasternodes", listmasternodes, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "masternodecurrent", masternodecurrent, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "masternodedebug", masternodedebug, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
};

} // namespace

std::span<const CRPCCommandEntry> MasternodeListCommands()
{
    return kMasternodeListCommands;
}
