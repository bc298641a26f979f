/*
 * Answers questions about masternodes from what the node holds at that moment: the list with its
 * ranks and counts, the votes on who is paid, and the state of its own masternode. The functions
 * fetch this through Masternodes() and Node() and turn it into JSON. Where the height matters, the
 * tip is fetched once, so that a block that arrives meanwhile does not shift the heights within
 * one answer. getmasternodewinners and getmasternodescores walk the same range, set by FirstHeight
 * and kBlocksAhead. ListStatusText and AnyContains also serve listmasternodeconf, so that both
 * lists name and filter states alike.
 */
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
    // There is no default, so that a compiler can warn when a state is added without a text here.
    // MASTERNODE_PRE_ENABLED breaks out and ends at "ACTIVE", the word for one that is announced
    // but not at work yet.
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

// Derives the address from the collateral's public key. listmasternodes and getmasternodestatus
// show it as "addr", masternodecurrent as "pubkey".
std::string CollateralAddressText(const CMasternode& entry)
{
    return CEncodedAddress(entry.pubKeyCollateralAddress.GetID()).ToBase58();
}

// An empty filter is found at the start of any text, so it lets every row through. Otherwise one
// match in one of the texts is enough, and the case of letters counts: "EXP" is found in
// "EXPIRED", "exp" is not.
bool AnyContains(std::initializer_list<std::string> texts, const std::string& strFilter)
{
    return std::ranges::any_of(texts,
                               [&](const std::string& text) { return text.find(strFilter) != std::string::npos; });
}

namespace {

constexpr int kBlocksAhead = 20; // for which masternodes may have voted, with the next one

constexpr char kActiveSeconds[] = "seconds from its start to that time";
constexpr char kBlocksBack[] = "how many blocks to go back from the newest";
const CHelpValue kPaidAddressHelp{"addr", "string", "address of the 25,000 VRX, which gets the rewards"};
const CHelpValue kLastSeenHelp{"lastseen", "numeric", "Unix time of its last sign of life"};

const CCommandHelp kListMasternodesHelp{
    .usage = R"(listmasternodes ( "filter" ))",
    .purpose = "Lists the masternodes of the network.",
    .arguments = {{"filter", R"(string, optional, default="")",
                   "only those with this text in their txhash, status or addr"}},
    .result =
        {{.kind = "array",
          .members = {{.kind = "object",
                       .members = JoinHelp(
                           {{{"rank", "numeric", "1 is the best for the newest block; 0 if it is not ENABLED"},
                             {"network", "string", R"("ipv4", "ipv6" or "onion"; empty for a private address)"}},
                            CollateralHelp("outidx"),
                            {{"status", "string",
                              "how it is doing"
                              "\nENABLED: it works, and is paid"
                              "\nACTIVE: it has told the network, and is not at work yet"
                              "\nEXPIRED: it has been silent for two hours"
                              "\nREMOVE: it has been silent for longer, and leaves the list soon"
                              "\nVIN_SPENT: somebody has spent its 25,000 VRX"},
                             kPaidAddressHelp,
                             {"version", "numeric", "of the protocol that it speaks"},
                             kLastSeenHelp,
                             {"activetime", "numeric", kActiveSeconds},
                             {"lastpaid", "numeric", "Unix time of its last reward; 0 if that was long ago"}}})}}}},
    .examples = {{R"("ENABLED")"}},
};

// The rows keep the order in which GetMasternodeRanks gives them for the height of the tip.
UniValue listmasternodes(const UniValue& params, bool fHelp)
{
    kListMasternodesHelp.Check(params, fHelp);
    const std::string strFilter = params.size() == 1 ? params[0].get_str() : "";
    // Without a tip there is no height to rank for. The answer is then the number 0 and not an
    // array, so callers have to allow for both.
    const CBlockIndex* pindexTip = Node().chain.GetTip();
    if (pindexTip == nullptr)
        return 0;
    // Taken once before the loop, so that "lastpaid" comes from the same schedule in each row.
    const CPaymentSchedule schedule = Masternodes().payments.GetSchedule();
    UniValue entries(UniValue::VARR);
    for (const auto& [nRank, entry] : Masternodes().list.GetMasternodeRanks(pindexTip->nHeight, 0)) {
        const std::string strStatus = ListStatusText(entry), strAddress = CollateralAddressText(entry);
        const std::string strTxid = entry.vin.prevout.hash.ToText();
        // Only these three texts are searched: a filter cannot pick rows by network, rank or
        // version.
        if (!AnyContains({strTxid, strStatus, strAddress}, strFilter))
            continue;
        UniValue object(UniValue::VOBJ);
        // The rank counts for ENABLED ones alone. The others show 0, whatever place the ranking
        // gave them.
        object.pushKV("rank", strStatus == "ENABLED" ? nRank : 0);
        object.pushKV("network", NetworkTypeName(entry.addr.GetNetworkType()));
        object.pushKV("txhash", strTxid);
        object.pushKV("outidx", uint64_t{entry.vin.prevout.n});
        object.pushKV("status", strStatus);
        object.pushKV("addr", strAddress);
        object.pushKV("version", entry.nProtocolVersion);
        object.pushKV("lastseen", entry.latestPing.sigTime);
        // Runs from sigTime to the latest ping, not to the present: a sigTime of 1000 and a ping
        // at 4600 give 3600, and the value stands still once the pings stop.
        object.pushKV("activetime", entry.latestPing.sigTime - entry.sigTime);
        object.pushKV("lastpaid", schedule.GetLastPaymentTime(entry));
        entries.push_back(object);
    }
    return entries;
}

const CCommandHelp kGetMasternodeCountHelp{
    .usage = "getmasternodecount",
    .purpose = "Counts the masternodes of the network.",
    .result = {{.kind = "object",
                .members = {{"total", "numeric", "all that listmasternodes shows"},
                            {"stable", "numeric",
                             "ENABLED for long enough to vote on instant payments and on who is paid next"},
                            {"enabled", "numeric", "ENABLED, with a protocol that is still paid"},
                            {"inqueue", "numeric", "waiting for their turn to be paid"},
                            {"ipv4", "numeric", "with such an address"},
                            {"ipv6", "numeric"},
                            {"onion", "numeric"}}}},
};

UniValue getmasternodecount(const UniValue& params, bool fHelp)
{
    kGetMasternodeCountHelp.Check(params, fHelp);
    const CMasternodeMan& list = Masternodes().list;
    const CBlockIndex* pindexTip = Node().chain.GetTip();
    // Without a tip the queue is asked for height 0, so this command answers with an object either
    // way, unlike listmasternodes. Only the number of those waiting is used, not who is next.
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
    .purpose = "Shows the masternode with the best rank for the newest block. For those that are paid next, see "
               "getmasternodewinners.",
    .result = {{.kind = "object",
                .members = {{"protocol", "numeric", "version that it speaks"},
                            {"txhash", "string", kCollateralTx},
                            {"pubkey", "string", kPaidAddressHelp.text},
                            kLastSeenHelp,
                            {"activeseconds", "numeric", kActiveSeconds}}}},
};

UniValue masternodecurrent(const UniValue& params, bool fHelp)
{
    kMasternodeCurrentHelp.Check(params, fHelp);
    const std::optional<CMasternode> winner = Masternodes().list.GetCurrentMasternode(0, 0);
    // Having no masternode to show is an error here, not an empty object.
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
    // from_chars leaves n alone when it fails, so the 0 matters: "12abc" gives 12, while "abc", ""
    // and a number too large for an int give 0. It skips no spaces, so " 5" gives 0, but it takes
    // a minus, so "-5" gives -5.
    int n = 0;
    std::from_chars(text.data(), text.data() + text.size(), n);
    return n;
}

// The heights from so many blocks before the tip on.
int FirstHeight(const CBlockIndex& tip, int nBlocks)
{
    // Subtracts in 64 bits, since a very negative nBlocks would overflow an int. With the tip at
    // 1000, 10 blocks give 990 and 2000 blocks give 0. -50 gives 1020, where the loops of the
    // callers end, so they do not run at all.
    return static_cast<int>(std::clamp<int64_t>(int64_t{tip.nHeight} - nBlocks, 0, tip.nHeight + kBlocksAhead));
}

// "ADDRESS:VOTES"
UniValue PayeeToJson(const std::string& text)
{
    // Without a colon the whole text is the address, since substr up to npos takes everything, and
    // the votes are 0. So "Unknown" gives that address with "nVotes" 0.
    const size_t nColon = text.find(':');
    UniValue object(UniValue::VOBJ);
    object.pushKV("address", text.substr(0, nColon));
    object.pushKV("nVotes", nColon == std::string::npos ? 0 : LeadingNumber(text.substr(nColon + 1)));
    return object;
}

UniValue PayeesToJson(const std::string& text)
{
    // The comma decides the type of the answer: a single payee is a bare object, several are an
    // array.
    if (text.find(',') == std::string::npos)
        return PayeeToJson(text);
    UniValue payees(UniValue::VARR);
    // With "A:3, B:4", the first round takes "A:3" and moves on to index 5, past the comma and the
    // space. The second finds no more commas and takes the rest; searching on from npos gives
    // npos, which ends the loop.
    for (size_t nStart = 0; nStart != std::string::npos;) {
        const size_t nEnd = text.find(',', nStart);
        payees.push_back(PayeeToJson(text.substr(nStart, nEnd - nStart)));
        nStart = text.find_first_not_of(", ", nEnd);
    }
    return payees;
}

const CCommandHelp kGetMasternodeWinnersHelp{
    .usage = R"(getmasternodewinners ( blocks "filter" ))",
    .purpose = "Tells which masternode is paid by each block. They vote on that about ten blocks ahead.",
    .arguments = {{"blocks", R"(string, optional, default="10")", kBlocksBack},
                  {"filter", R"(string, optional, default="")", "only blocks with this text in the address"}},
    .result = {{.kind = "array",
                .members = {{.kind = "object",
                             .members = {{"nHeight", "numeric"},
                                         {"winner",
                                          "object or array",
                                          "an array of such objects where masternodes disagree",
                                          {{"address", "string",
                                            "who is paid; Unknown without votes; the hash of a budget proposal, if the "
                                            "block pays that"},
                                           {"nVotes", "numeric", "masternodes for it, up to 10"}}}}}}}},
    .examples = {{R"("20")"}},
};

UniValue getmasternodewinners(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 3)
        kGetMasternodeWinnersHelp.Throw();
    // Text that does not begin with a number counts as 0 and not as an error: the range then
    // starts at the tip itself.
    const int nBlocks = params.empty() ? 10 : LeadingNumber(params[0].get_str());
    const std::string strFilter = params.size() == 2 ? params[1].get_str() : "";
    const CBlockIndex* pindexTip = Node().chain.GetTip();
    if (pindexTip == nullptr)
        return 0;
    UniValue winners(UniValue::VARR);
    // With the tip at 1000 and the default of 10, this runs from 990 to 1019: ten blocks before
    // the tip, the tip, and 19 after it.
    for (int nHeight = FirstHeight(*pindexTip, nBlocks); nHeight < pindexTip->nHeight + kBlocksAhead; ++nHeight) {
        const std::string text = Masternodes().payments.GetRequiredPaymentsString(nHeight);
        // The filter sees the text of the height as a whole. Where masternodes disagree, one payee
        // that matches keeps all payees of that height.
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
    .purpose =
        "Tells which masternode has the best score for each block, which is drawn by lot. For those that are paid, "
        "see getmasternodewinners.",
    .arguments = {{"blocks", R"(string, optional, default="10")", kBlocksBack}},
    .result = {{.kind = "object",
                .members = {{"height", "string", "one for each height: transaction of the 25,000 VRX"}}}},
    .examples = {{R"("20")"}},
};

// Computes the scores anew for each height, in contrast to getmasternodewinners, which shows
// votes. The best one by score need not be the one that is paid.
UniValue getmasternodescores(const UniValue& params, bool fHelp)
{
    kGetMasternodeScoresHelp.Check(params, fHelp);
    int nBlocks = 10;
    // stoi throws invalid_argument for text without a number and out_of_range for one too large,
    // both of them logic_error. So "abc" is refused here, while getmasternodewinners takes it as
    // 0.
    try {
        if (!params.empty())
            nBlocks = std::stoi(params[0].get_str());
    } catch (const std::logic_error&) {
        throw std::runtime_error("Exception on param 2");
    }
    // Copied once for all heights. The position in this vector is what ties a score to its
    // masternode further down.
    std::vector<COutPoint> collaterals;
    for (const CMasternode& entry : Masternodes().list.ListMasternodes())
        collaterals.push_back(entry.vin.prevout);
    const CBlockIndex* pindexTip = Node().chain.GetTip();
    UniValue best(UniValue::VOBJ);
    // The loop needs at least one collateral: of an empty range, max_element returns the end, and
    // nBest would then lie outside the vector.
    if (pindexTip == nullptr || collaterals.empty())
        return best;
    for (int nHeight = FirstHeight(*pindexTip, nBlocks); nHeight < pindexTip->nHeight + kBlocksAhead; ++nHeight) {
        // The work grows with the heights times the masternodes. Here a request to interrupt the
        // thread can end a long run between two heights.
        boost::this_thread::interruption_point();
        // The scores of a height come from the block 100 below it. The last height of the loop is
        // 19 above the tip, so even its block lies 81 below the tip and is known already. A height
        // for which no block is found has no member in the answer.
        const CBlockIndex* pindexScore = FindScoreBlock(pindexTip, nHeight - 100);
        if (pindexScore == nullptr)
            continue;
        const std::vector<uint256> scores = CalculateScores(pindexScore->GetBlockHash(), collaterals);
        // On equal scores the first one wins. The distance from the beginning serves as an index
        // into collaterals, which relies on CalculateScores keeping their order.
        const auto nBest = std::ranges::max_element(scores) - scores.begin();
        best.pushKV(std::to_string(nHeight), collaterals[static_cast<size_t>(nBest)].hash.ToText());
    }
    return best;
}

const CCommandHelp kGetMasternodeStatusHelp{
    .usage = "getmasternodestatus",
    .purpose = "Tells how the masternode that this node runs (masternode=1) is doing.",
    .result = {{.kind = "object",
                .members = JoinHelp({CollateralHelp("outputidx"),
                                     {{"netaddr", "string", "IP and port that the network knows"},
                                      kPaidAddressHelp,
                                      {"status", "numeric",
                                       "how it is doing"
                                       "\n0: it has just started"
                                       "\n1: it waits for the newest blocks"
                                       "\n2: its 25,000 VRX need 15 confirmations"
                                       "\n3: it can't work"
                                       "\n4: it works"},
                                      {"message", "string", "the same in words, with the reason"}}})}},
};

UniValue getmasternodestatus(const UniValue& params, bool fHelp)
{
    kGetMasternodeStatusHelp.Check(params, fHelp);
    if (!Masternodes().local.IsOn())
        throw std::runtime_error("This is not a masternode");
    // One copy of the state serves all fields below, so that they fit together even if the state
    // changes meanwhile.
    const CActiveMasternodeState state = Masternodes().local.GetState();
    // Being on is not enough: the list has to contain the collateral, too. Until it does, the
    // error carries the local status text, so that the caller still learns what the masternode
    // waits for.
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
    .purpose =
        "Tells what the masternode that this node runs (masternode=1) waits for, also before the network knows it.",
    .result = {{"status", "string", "as the \"message\" of getmasternodestatus"}},
};

UniValue masternodedebug(const UniValue& params, bool fHelp)
{
    kMasternodeDebugHelp.Check(params, fHelp);
    const CActiveMasternodeState state = Masternodes().local.GetState();
    // The collateral is looked for only when the state is still ACTIVE_INITIAL although syncing
    // has finished. If the wallet has none, the error says so; in all other cases the plain status
    // text is the answer.
    if (state.status == ACTIVE_INITIAL && Masternodes().sync.IsSyncFinished()) {
        // Called as a check before the wallet's outputs are listed; the wallet that it returns is
        // not used.
        RequireWallet();
        if (Masternodes().starter.ListCollaterals().empty())
            throw std::runtime_error("Missing masternode input, please look at the documentation for instructions on "
                                     "masternode creation\n");
    }
    return state.GetStatus();
}

// The masternode command calls these functions directly, without regard to the flags here. An
// entry that loses RPC_THREAD_SAFE because it comes to expect locks would break that path.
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

// Refers to an array of static storage, so callers may keep the span.
std::span<const CRPCCommandEntry> MasternodeListCommands()
{
    return kMasternodeListCommands;
}
