/*
 * Brings what a node knows of masternodes up to date by asking peers for one asset after the
 * other. Process drives it: it looks at chain, list and peers, then lets ChooseRequest under cs
 * pick a peer, wait, or move on through Enter, and sends the request once cs is released. What
 * comes back reaches NoteItemSeen and HandleCount, which set fAnswered and, for items, nLastEvent;
 * the next Process decides by these whether an asset is done. Nothing moves without regular calls
 * of Process, and a call of IsBlockchainSynced after a long pause throws all back to the
 * beginning.
 */
#include "masternode/synchronisation.h"

#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "masternode/budget_questions.h"
#include "masternode/chain_view.h"
#include "masternode/masternode_list.h"
#include "masternode/sporks.h"
#include "messages/layer_messages.h"
#include "net/peer_network.h"

#include <algorithm>
#include <array>
#include <limits>

namespace {

constexpr int64_t kHour = 3600;
constexpr int kMaxAttempts = 6;
constexpr int64_t kQuietSeconds = 10;       // after which no more news are to come
constexpr int64_t kSilentSeconds = 25;      // after which nobody will answer
constexpr int64_t kLongestSeconds = 5 * 60; // for one asset, while somebody makes news all the time
constexpr int64_t kRetrySeconds = 60;

using Status = CMasternodeSyncStatus;

struct CAssetRules
{
    const char* strMark; // on a peer that was asked
    bool fAskedAgain;    // when all starts over; peers punish who asks again for the others on the same connection
    int nEnough;         // peers
    int64_t Status::* pLastItem;
};

// The rows follow the order of MasternodeAsset, as RulesOf takes the number of the asset less one
// for the index. Sporks have no pLastItem because no answer to them is noted, so three requests
// are enough by themselves.
constexpr std::array<CAssetRules, 5> kAssetRules{{
    {"getspork", true, 3, nullptr},
    {"mnsync", true, 2, &Status::lastMasternodeList},
    {"mnwsync", false, 2, &Status::lastMasternodeWinner},
    {"busync", false, 2, &Status::lastBudgetItem},
    {"comsync", false, 2, &Status::lastCommunityItem},
}};

// Takes only the assets from SPORKS to COMMUNITY. INITIAL gives -1, which turns into a huge
// size_t, and at() throws, as it does for FAILED and FINISHED.
const CAssetRules& RulesOf(int nAsset)
{
    return kAssetRules.at(static_cast<size_t>(nAsset - MASTERNODE_SYNC_SPORKS));
}

// What peers count in "ssc".
struct CCountedItem
{
    int nId;
    MasternodeAsset asset;
    int32_t Status::* pSum;
    int32_t Status::* pCount;
};

constexpr std::array<CCountedItem, 5> kCountedItems{{
    {2, MASTERNODE_SYNC_LIST, &Status::sumMasternodeList, &Status::countMasternodeList},
    {3, MASTERNODE_SYNC_WINNERS, &Status::sumMasternodeWinner, &Status::countMasternodeWinner},
    {10, MASTERNODE_SYNC_BUDGET, &Status::sumBudgetItemProp, &Status::countBudgetItemProp},
    {11, MASTERNODE_SYNC_BUDGET, &Status::sumBudgetItemFin, &Status::countBudgetItemFin},
    {20, MASTERNODE_SYNC_COMMUNITY, &Status::sumCommunityItemProp, &Status::countCommunityItemProp},
}};

// Peers may say anything.
void AddClamped(int32_t& nSum, int32_t nMore)
{
    // The sum never falls below 0, so the upper bound never lies below the lower one, as
    // std::clamp demands. On a sum of 5, a count of -7 adds nothing, and the greatest int32_t adds
    // only what is left up to the limit.
    nSum += std::clamp<int32_t>(nMore, 0, std::numeric_limits<int32_t>::max() - nSum);
}

bool IsRegtest()
{
    return Params().GetNetworkId() == NET_REGTEST;
}

} // namespace

CMasternodeSync::CMasternodeSync(const CMasternodeChain& chainIn, CMasternodeMan& listIn, CMasternodeBudgets& budgetsIn,
                                 const CSporkManager& sporksIn, CPeerNetwork& networkIn)
    : chain(chainIn), list(listIn), budgets(budgetsIn), sporks(sporksIn), network(networkIn)
{}

// Asking has effects: each call moves nLastChainQuestion, and more than an hour between two calls
// undoes the synchronisation. A yes that comes from the age of the tip is kept until then, one
// that comes from the peers is worked out anew each time.
bool CMasternodeSync::IsBlockchainSynced()
{
    LOCK(cs);
    const int64_t nNow = GetTime();
    if (nLastChainQuestion != 0 && nNow - nLastChainQuestion > kHour) {
        Reset();
        fChainSynced = false;
    }
    nLastChainQuestion = nNow;
    const CBlockIndex* pindexTip = chain.GetTip();
    if (fChainSynced || pindexTip == nullptr || chain.IsImporting())
        return fChainSynced;
    fChainSynced = pindexTip->nTime + kHour >= nNow;
    if (fChainSynced)
        return true;

    // After a pause of the whole network nobody has a young block, and somebody has to make the next one.
    const CPeerList peers = network.Peers();
    const auto nNotAhead = std::ranges::count_if(peers, [&](const CNodeHandle& peer) {
        return peer->fHandshakeDone && peer->nAnnouncedHeight <= pindexTip->nHeight;
    });
    // Peers without a handshake count against it. Two of three that are not ahead suffice (4 > 3),
    // one of two does not (2 > 2), and without peers the answer is no (0 > 0).
    return 2 * static_cast<size_t>(nNotAhead) > peers.size();
}

bool CMasternodeSync::IsSyncFinished() const
{
    LOCK(cs);
    return status.RequestedMasternodeAssets == MASTERNODE_SYNC_FINISHED;
}

bool CMasternodeSync::HasFinishedOnce() const
{
    LOCK(cs);
    return fFinishedOnce;
}

CMasternodeSyncStatus CMasternodeSync::GetStatus() const
{
    LOCK(cs);
    return status;
}

void CMasternodeSync::Reset()
{
    LOCK(cs);
    StartOver();
    fFinishedOnce = false;
}

// Clears all of status but leaves fFinishedOnce alone, so a node that looks for masternodes again
// still counts as informed. Reset takes that back, too.
void CMasternodeSync::StartOver()
{
    status = {};
    Enter(MASTERNODE_SYNC_INITIAL);
}

// Each change of asset ends here, so that attempts, times, answers and seen items of one asset
// never count for the next. The sums and last times in status stay.
void CMasternodeSync::Enter(MasternodeAsset asset)
{
    status.RequestedMasternodeAssets = asset;
    status.RequestedMasternodeAttempt = 0;
    nAssetSyncStarted = nLastEvent = GetTime();
    fAnswered = false;
    mapSeen.clear();
    if (asset == MASTERNODE_SYNC_FINISHED) {
        fFinishedOnce = true;
        LogFormat("CMasternodeSync::GetNextAsset - Sync has finished\n");
    }
}

void CMasternodeSync::Process()
{
    // They have locks of their own, which come before ours.
    const bool fSynced = IsBlockchainSynced() || IsRegtest();
    const bool fHasMasternodes = list.CountEnabledMasternodes() > 0;
    const bool fPaymentsEnforced = sporks.IsSporkEnabled(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT);
    const std::vector<CNodeHandle> vPeers = ListPeersToAsk();

    CRequest request;
    {
        LOCK(cs);
        // A reference, so that the checks below see what StartOver and Enter have just set.
        const int32_t& nAsset = status.RequestedMasternodeAssets;
        const int64_t nNow = GetTime();
        // Otherwise the waiting times would be negative, and a clock set back by five hours would
        // stop everything for as long.
        const bool fClockSetBack = nNow < nLastEvent;
        if (nAsset == MASTERNODE_SYNC_FINISHED && fHasMasternodes)
            return;
        if (nAsset == MASTERNODE_SYNC_FAILED && nNow <= status.lastFailure + kRetrySeconds && !fClockSetBack)
            return;
        if (nAsset >= MASTERNODE_SYNC_FAILED)
            StartOver();
        if (nAsset == MASTERNODE_SYNC_INITIAL) {
            // Without this, ChooseRequest would pass over the peers that were asked for sporks and
            // the list in the round before.
            ClearFulfilledRequests();
            Enter(MASTERNODE_SYNC_SPORKS);
        }
        LogFormatCategory("masternode", "CMasternodeSync::Process() - RequestedMasternodeAssets %d\n", nAsset);
        if (vPeers.empty() || (nAsset >= MASTERNODE_SYNC_LIST && !fSynced) || fClockSetBack) {
            nAssetSyncStarted = nLastEvent = nNow; // nobody's time runs out meanwhile
            return;
        }
        // Blocks that have to pay masternodes need both.
        const bool fEssential =
            nAsset == MASTERNODE_SYNC_WINNERS || (nAsset == MASTERNODE_SYNC_LIST && !fHasMasternodes);
        request =
            IsRegtest() ? ChooseRegtestRequest(vPeers.front()) : ChooseRequest(vPeers, fPaymentsEnforced && fEssential);
    }
    // Only now, with cs released, because Send calls the list, whose lock comes before ours.
    if (request.peer)
        Send(request);
}

std::vector<CNodeHandle> CMasternodeSync::ListPeersToAsk() const
{
    const int nMinVersion = sporks.GetMinPeerProtocolVersion();
    const CPeerList peers = network.Peers();
    std::vector<CNodeHandle> vPeers;
    std::ranges::copy_if(peers, std::back_inserter(vPeers), [&](const CNodeHandle& peer) {
        return peer->fHandshakeDone && peer->nPeerVersion >= nMinVersion;
    });
    return vPeers;
}

void CMasternodeSync::ClearFulfilledRequests()
{
    for (const CNodeHandle& peer : network.Peers())
        for (const CAssetRules& rules : kAssetRules)
            if (rules.fAskedAgain)
                peer->ClearFulfilledRequest(rules.strMark);
}

// Asks one peer per call, the first without the mark of this asset. An empty request means that it
// waits or has moved on; a new asset is first asked for in the next call of Process.
CMasternodeSync::CRequest CMasternodeSync::ChooseRequest(const std::vector<CNodeHandle>& vPeers, bool fEssential)
{
    const CAssetRules& rules = RulesOf(status.RequestedMasternodeAssets);
    const int64_t nNow = GetTime();
    int32_t& nAttempt = status.RequestedMasternodeAttempt;
    // Comes first, since steady news keeps nLastEvent too young for the quiet period below.
    if (fAnswered && nNow - nAssetSyncStarted >= kLongestSeconds) {
        GetNextAsset();
        return {};
    }

    const auto next = std::ranges::find_if(
        vPeers, [&](const CNodeHandle& peer) { return !peer->HasFulfilledRequest(rules.strMark); });
    const bool fEnough = nAttempt >= rules.nEnough && (fAnswered || rules.pLastItem == nullptr);
    if (fEnough || next == vPeers.end()) {
        if (nNow - nLastEvent >= kQuietSeconds)
            GetNextAsset();
        return {};
    }
    // With calls every five seconds and enough peers, a silent asset is asked for 5, 10, 15, 20
    // and 25 seconds after Enter and given up at 30, so time runs out before the sixth attempt.
    if (!fAnswered && (nAttempt >= kMaxAttempts || nNow - nAssetSyncStarted > kSilentSeconds)) {
        if (fEssential)
            Fail();
        else
            GetNextAsset();
        return {};
    }
    (*next)->FulfilledRequest(rules.strMark);
    ++nAttempt;
    nLastEvent = nNow;
    return {*next, {MasternodeAsset{status.RequestedMasternodeAssets}}};
}

void CMasternodeSync::GetNextAsset()
{
    const int32_t nAsset = status.RequestedMasternodeAssets;
    // Adding one works only below COMMUNITY, as the numbers jump from 5 to 998.
    Enter(nAsset == MASTERNODE_SYNC_COMMUNITY ? MASTERNODE_SYNC_FINISHED : MasternodeAsset{nAsset + 1});
}

void CMasternodeSync::Fail()
{
    LogFormat("CMasternodeSync::Process - ERROR - Sync has failed, will retry later\n");
    Enter(MASTERNODE_SYNC_FAILED);
    status.lastFailure = GetTime();
    ++status.nCountFailures;
}

// Tests want to be done soon, and their chains are old: one peer is asked for everything, more than once.
CMasternodeSync::CRequest CMasternodeSync::ChooseRegtestRequest(const CNodeHandle& peer)
{
    // The value before the increment counts: 0 to 2 ask for sporks, 3 for the list, 4 and 5 for
    // the rest, and 6 finishes. The asset stays at SPORKS until then, and no peer gets a mark.
    const int nAttempt = status.RequestedMasternodeAttempt++;
    if (nAttempt < 3)
        return {peer, {MASTERNODE_SYNC_SPORKS}};
    if (nAttempt == 3)
        return {peer, {MASTERNODE_SYNC_LIST}};
    if (nAttempt < kMaxAttempts)
        return {peer, {MASTERNODE_SYNC_WINNERS, MASTERNODE_SYNC_BUDGET, MASTERNODE_SYNC_COMMUNITY}};
    Enter(MASTERNODE_SYNC_FINISHED);
    return {};
}

void CMasternodeSync::Send(const CRequest& request)
{
    CNode& peer = *request.peer;
    for (const MasternodeAsset asset : request.vAssets) {
        if (asset == MASTERNODE_SYNC_SPORKS)
            peer.PushMessage("getsporks");
        else if (asset == MASTERNODE_SYNC_LIST)
            list.DsegUpdate(peer);
        else if (asset == MASTERNODE_SYNC_WINNERS)
            peer.PushMessage("mnget", static_cast<int32_t>(list.CountEnabledMasternodes()));
        else if (asset == MASTERNODE_SYNC_BUDGET)
            budgets.AskForBudgets(peer);
        else if (asset == MASTERNODE_SYNC_COMMUNITY)
            budgets.AskForCommunityProposals(peer);
    }
}

void CMasternodeSync::NoteMasternodeListItemSeen(const uint256& hash)
{
    NoteItemSeen(MASTERNODE_SYNC_LIST, hash);
}

void CMasternodeSync::NoteWinnerItemSeen(const uint256& hash)
{
    NoteItemSeen(MASTERNODE_SYNC_WINNERS, hash);
}

// The asset has to lie between LIST and COMMUNITY, because sporks have no pLastItem to write to.
// News of an asset that is not the present one only moves its last time and prolongs nothing.
void CMasternodeSync::NoteItemSeen(MasternodeAsset asset, const uint256& hash)
{
    constexpr int kMaxCounted = 2;
    LOCK(cs);
    const int64_t nNow = GetTime();
    if (status.RequestedMasternodeAssets == asset) {
        if (++mapSeen[hash] > kMaxCounted)
            return;
        nLastEvent = nNow;
        fAnswered = true;
    }
    status.*RulesOf(asset).pLastItem = nNow;
}

void CMasternodeSync::AddMessages(CLayerMessages& messages)
{
    messages.AddMessage("ssc", [this](CNode&, CDataStream& payload, const CLayerMessages::PunishSender&) {
        int32_t nItem = 0, nCount = 0;
        payload >> nItem >> nCount;
        HandleCount(nItem, nCount);
    });
}

// Drops unknown items and counts for an asset that is not the present one. It leaves nLastEvent
// alone, so a count shows that somebody answers but never prolongs the wait, however often it
// comes.
void CMasternodeSync::HandleCount(int nItem, int nCount)
{
    const auto item = std::ranges::find(kCountedItems, nItem, &CCountedItem::nId);
    LOCK(cs);
    if (item == kCountedItems.end() || status.RequestedMasternodeAssets != item->asset)
        return;
    LogFormatCategory("masternode", "CMasternodeSync:ProcessMessage - ssc - got inventory count %d %d\n", nItem,
                      nCount);
    AddClamped(status.*item->pSum, nCount);
    AddClamped(status.*item->pCount, 1);
    fAnswered = true; // also when there is nothing
}
