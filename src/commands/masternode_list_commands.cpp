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

UniValue listmasternodes(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 1)
        ThrowHelp("listmasternodes ( \"filter\" )\n"
                  "\nGet a ranked list of masternodes\n"
                  "\nArguments:\n"
                  "1. \"filter\"    (string, optional) Filter search text. Partial match by txhash, status, or addr.\n"
                  "\nResult:\n"
                  "[\n"
                  "  {\n"
                  "    \"rank\": n,           (numeric) Masternode Rank (or 0 if not enabled)\n"
                  "    \"network\": \"type\",   (string) Network type (ipv4, ipv6, onion)\n"
                  "    \"txhash\": \"hash\",    (string) Collateral transaction hash\n"
                  "    \"outidx\": n,         (numeric) Collateral transaction output index\n"
                  "    \"status\": s,         (string) Status (ENABLED/EXPIRED/REMOVE/etc)\n"
                  "    \"addr\": \"addr\",      (string) Masternode VRX address\n"
                  "    \"version\": v,        (numeric) Masternode protocol version\n"
                  "    \"lastseen\": ttt,     (numeric) The time in seconds since epoch (Jan 1 1970 GMT) of the last "
                  "seen\n"
                  "    \"activetime\": ttt,   (numeric) The time in seconds that the masternode has been active\n"
                  "    \"lastpaid\": ttt      (numeric) The time in seconds since epoch (Jan 1 1970 GMT) it was last "
                  "paid\n"
                  "  }\n"
                  "  ,...\n"
                  "]\n"
                  "\nExamples:\n");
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

UniValue getmasternodecount(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("getmasternodecount\n"
                  "\nGet masternode count values\n"
                  "\nResult:\n"
                  "{\n"
                  "  \"total\": n,        (numeric) Total masternodes\n"
                  "  \"stable\": n,       (numeric) Stable count\n"
                  "  \"enabled\": n,      (numeric) Enabled masternodes\n"
                  "  \"inqueue\": n,      (numeric) Masternodes in queue\n"
                  "  \"ipv4\": n,         (numeric) Masternodes that listen on IPv4\n"
                  "  \"ipv6\": n,         (numeric) on IPv6\n"
                  "  \"onion\": n         (numeric) as onion services\n"
                  "}\n"
                  "\nExamples:\n");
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

UniValue masternodecurrent(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("masternodecurrent\n"
                  "\nGet current masternode winner\n"
                  "\nResult:\n"
                  "{\n"
                  "  \"protocol\": xxxx,        (numeric) Protocol version\n"
                  "  \"txhash\": \"xxxx\",      (string) Collateral transaction hash\n"
                  "  \"pubkey\": \"xxxx\",      (string) MN Public key\n"
                  "  \"lastseen\": xxx,       (numeric) Time since epoch of last seen\n"
                  "  \"activeseconds\": xxx,  (numeric) Seconds MN has been active\n"
                  "}\n"
                  "\nExamples:\n");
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

UniValue getmasternodewinners(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 3)
        ThrowHelp("getmasternodewinners ( blocks \"filter\" )\n"
                  "\nPrint the masternode winners for the last n blocks\n"
                  "\nArguments:\n"
                  "1. blocks      (string, optional) Number of previous blocks to show (default: 10)\n"
                  "2. filter      (string, optional) Search filter matching MN address\n"
                  "\nResult:\n"
                  "[\n"
                  "  {\n"
                  "    \"nHeight\": n,           (numeric) block height\n"
                  "    \"winner\": {             (object, or an array of them when there are several)\n"
                  "      \"address\": \"xxxx\",    (string) VRX MN Address\n"
                  "      \"nVotes\": n           (numeric) Number of votes for winner\n"
                  "    }\n"
                  "  }\n"
                  "  ,...\n"
                  "]\n"
                  "\nExamples:\n");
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

UniValue getmasternodescores(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 1)
        ThrowHelp("getmasternodescores ( blocks )\n"
                  "\nPrint list of winning masternode by score\n"
                  "\nArguments:\n"
                  "1. blocks      (string, optional) Show the last n blocks (default 10)\n"
                  "\nResult:\n"
                  "{\n"
                  "  xxxx: \"xxxx\"   (numeric : string) Block height : Masternode hash\n"
                  "  ,...\n"
                  "}\n"
                  "\nExamples:\n");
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

UniValue getmasternodestatus(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("getmasternodestatus\n"
                  "\nPrint masternode status\n"
                  "\nResult:\n"
                  "{\n"
                  "  \"txhash\": \"xxxx\",      (string) Collateral transaction hash\n"
                  "  \"outputidx\": n,        (numeric) Collateral transaction output index number\n"
                  "  \"netaddr\": \"xxxx\",     (string) Masternode network address\n"
                  "  \"addr\": \"xxxx\",        (string) VRX address for masternode payments\n"
                  "  \"status\": n,           (numeric) Masternode status\n"
                  "  \"message\": \"xxxx\"      (string) Masternode status message\n"
                  "}\n"
                  "\nExamples:\n");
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

UniValue masternodedebug(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("masternodedebug\n"
                  "\nPrint masternode status\n"
                  "\nResult:\n"
                  "\"status\"     (string) Masternode status message\n"
                  "\nExamples:\n");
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
