/*
 * Keeps the masternodes this node knows, by collateral, and decides which announcements and pings
 * from peers to take and pass on. TakeAnnouncement and TakePing check a message against a copy of
 * the entry, without holding cs throughout; StoreEntry and UpdateMasternodePing then look at the
 * live entry again under the lock, as it may have changed meanwhile. Rankings are made when asked
 * for and point into mapMasternodes, so adding, removing or reloading entries must clear them.
 * CheckAll compares the entries with the chain, CheckAndRemove drops those that are silent, spent
 * or outdated, and WriteTo and ReadFrom store the list.
 */
#include "masternode/masternode_list.h"

#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "foundation/log.h"
#include "masternode/chain_view.h"
#include "masternode/masternode_scores.h"
#include "masternode/sporks.h"
#include "net/peer_network.h"
#include "wallet/collateral.h"

#include <boost/thread/thread.hpp>

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <iterator>
#include <limits>

namespace {

// Seconds.
constexpr int64_t kBetweenAnnouncements = 5 * 60;
// By the signing times of two pings, not by their arrival.
constexpr int64_t kBetweenPings = 9 * 60;
constexpr int64_t kSeenFor = 260 * 60;
// An announcement must be this old to be ranked while the payment enforcement spork is on.
constexpr int64_t kRankedAfter = 8000;
constexpr int64_t kSecondsToCome = 15; // until all nodes have noticed
constexpr int64_t kBetweenListRequests = 3 * 60 * 60;
constexpr int64_t kBetweenEntryRequests = 10 * 60;

constexpr int kOldestPingBlock = 24; // below the tip
constexpr size_t kKeptRankings = 32;

// Whom we have asked for an entry matters as long as he is connected: the file's map stays empty.
using EntryQuestionsInFile = std::map<COutPoint, int64_t>;

} // namespace

CMasternodeMan::CMasternodeMan(const CMasternodeChain& chainIn, const CSporkManager& sporksIn, CPeerNetwork& networkIn)
    : chain(chainIn), sporks(sporksIn), network(networkIn)
{}

size_t CMasternodeMan::size() const
{
    LOCK(cs);
    return mapMasternodes.size();
}

// The result points into mapMasternodes: the caller holds cs for as long as he uses it. Null when
// the collateral is unknown.
const CMasternode* CMasternodeMan::FindEntry(const COutPoint& out) const
{
    const auto it = mapMasternodes.find(out);
    return it == mapMasternodes.end() ? nullptr : &it->second;
}

// Copies, so that a caller can go through them without the lock. They may be out of date by then;
// CheckAll looks up each entry again before changing it.
std::vector<CMasternode> CMasternodeMan::ListMasternodes() const
{
    LOCK(cs);
    std::vector<CMasternode> entries;
    entries.reserve(mapMasternodes.size());
    for (const auto& [out, entry] : mapMasternodes)
        entries.push_back(entry);
    return entries;
}

std::vector<std::pair<COutPoint, CPubKey>> CMasternodeMan::ListKeys() const
{
    LOCK(cs);
    std::vector<std::pair<COutPoint, CPubKey>> keys;
    keys.reserve(mapMasternodes.size());
    for (const auto& [out, entry] : mapMasternodes)
        keys.emplace_back(out, entry.pubKeyMasternode);
    return keys;
}

std::optional<CMasternode> CMasternodeMan::FindByVin(const COutPoint& out) const
{
    LOCK(cs);
    const CMasternode* pEntry = FindEntry(out);
    return pEntry ? std::optional(*pEntry) : std::nullopt;
}

std::optional<CMasternode> CMasternodeMan::FindByPubKey(const CPubKey& pubKeyMasternode) const
{
    LOCK(cs);
    // Several entries may have the same key, say after the owner moved to another collateral.
    // Those no longer alive are passed over, and the first other one wins.
    for (const auto& [out, entry] : mapMasternodes)
        if (entry.pubKeyMasternode == pubKeyMasternode && entry.IsAlive())
            return entry;
    return std::nullopt;
}

int64_t CMasternodeMan::LastSigTimeOfRanked() const
{
    // With the spork off the limit is the largest number, so that no announcement is too young and
    // callers need no second case.
    return sporks.IsSporkEnabled(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT) ? GetNetworkAdjustedTime() - kRankedAfter
                                                                         : std::numeric_limits<int64_t>::max();
}

size_t CMasternodeMan::CountEnabledMasternodes() const
{
    return CountEnabledMasternodes(sporks.GetMinMasternodePaymentsProto());
}

size_t CMasternodeMan::CountEnabledMasternodes(int nMinProtocol) const
{
    // One time for the whole count, so that all entries are judged at the same moment.
    const int64_t nNow = GetNetworkAdjustedTime();
    LOCK(cs);
    return static_cast<size_t>(std::ranges::count_if(mapMasternodes, [&](const auto& item) {
        return item.second.nProtocolVersion >= nMinProtocol && item.second.IsEnabled(nNow);
    }));
}

std::vector<COutPoint> CMasternodeMan::ListStableMasternodes() const
{
    const int nMinProtocol = sporks.GetMinPeerProtocolVersion();
    const int64_t nLastSigTime = LastSigTimeOfRanked();
    std::vector<COutPoint> stable;
    LOCK(cs);
    for (const auto& [out, entry] : mapMasternodes)
        if (entry.nProtocolVersion >= nMinProtocol && entry.sigTime <= nLastSigTime && entry.IsEnabled())
            stable.push_back(out);
    return stable;
}

CMasternodeNetworkCounts CMasternodeMan::CountNetworks() const
{
    LOCK(cs);
    CMasternodeNetworkCounts counts;
    for (const auto& [out, entry] : mapMasternodes)
        switch (entry.addr.GetNetworkType()) {
        case NET_IPV4:
            ++counts.ipv4;
            break;
        case NET_IPV6:
            ++counts.ipv6;
            break;
        case NET_ONION:
            ++counts.onion;
            break;
        default:
            break;
        }
    return counts;
}

// Ranks every known masternode, whatever its state, by its score for one block; callers leave out
// those they do not want. The caller must hold cs while he uses the result, since it refers to the
// cache and its items point into mapMasternodes. Empty when no score block is found for the
// height.
const CMasternodeMan::Ranking& CMasternodeMan::GetRanking(int nHeight) const
{
    static const Ranking noRanking;
    const CBlockIndex* pindex = FindScoreBlock(chain.GetTip(), nHeight);
    if (pindex == nullptr)
        return noRanking;
    const uint256& hashBlock = pindex->GetBlockHash();
    // Kept by hash and not by height: after a reorganisation the same height leads to another
    // block, and so to a new ranking.
    const auto it = std::ranges::find(rankings, hashBlock, &std::pair<uint256, Ranking>::first);
    if (it != rankings.end())
        return it->second;

    std::vector<COutPoint> collaterals;
    Ranking ranking;
    for (const auto& [out, entry] : mapMasternodes) {
        collaterals.push_back(out);
        ranking.push_back({0, &entry});
    }
    // Scores come in the order of the collaterals, so index i means the same masternode in all
    // three vectors.
    const std::vector<uint256> scores = CalculateScores(hashBlock, collaterals);
    for (size_t i = 0; i < ranking.size(); ++i)
        ranking[i].nScore = scores[i].ToCompact();
    // Highest score first. The compact form drops the lower digits, so two scores can be equal; a
    // stable sort then leaves them in the order of the map.
    std::ranges::stable_sort(ranking, std::greater(), &CRanked::nScore);

    // The ranking made first goes first, even if it was used a moment ago.
    if (rankings.size() == kKeptRankings)
        rankings.pop_front();
    return rankings.emplace_back(hashBlock, std::move(ranking)).second;
}

// Ranks start at 1 and count just those who pass the filter: if the best of three is not enabled,
// the second has rank 1 and the third rank 2. The result is -1 for one who is unknown or filtered
// out, and when there is no ranking.
int CMasternodeMan::GetMasternodeRank(const COutPoint& out, int nHeight, int nMinProtocol) const
{
    const int64_t nNow = GetNetworkAdjustedTime();
    const int64_t nLastSigTime = LastSigTimeOfRanked();
    LOCK(cs);
    int nRank = 0;
    for (const auto& [nScore, pEntry] : GetRanking(nHeight)) {
        if (pEntry->nProtocolVersion < nMinProtocol || pEntry->sigTime > nLastSigTime || !pEntry->IsEnabled(nNow))
            continue;
        ++nRank;
        if (pEntry->vin.prevout == out)
            return nRank;
    }
    return -1;
}

// Goes down the ranking and collects up to nMax masternodes that may vote on a lock at this
// height. nInAll also counts those whose collateral is too young, and nComing those whose place in
// the ranking may differ between nodes just now. Both cover the part of the ranking gone through
// before nMax was reached.
CLockVoters CMasternodeMan::ListLockVoters(int nLockHeight, int nMinProtocol, size_t nMax) const
{
    const int64_t nNow = GetNetworkAdjustedTime();
    const int64_t nLastSigTime = LastSigTimeOfRanked();
    CLockVoters voters;
    LOCK(cs);
    for (const auto& [nScore, pEntry] : GetRanking(nLockHeight)) {
        if (voters.collaterals.size() == nMax)
            break;
        if (pEntry->nProtocolVersion < nMinProtocol)
            continue;
        // For a lock at height 100 the collateral must be in block 98 or below. An unknown height,
        // 0, does not count as old.
        const bool fOldEnough = pEntry->nCollateralHeight != 0 && pEntry->nCollateralHeight < nLockHeight - 1;
        // Either the announcement is within 15 seconds of the age limit, on one side or the other,
        // or it is old enough and the masternode is just being enabled. With the spork off the
        // first difference is huge, so the second case decides.
        const bool fComes = std::abs(nLastSigTime - pEntry->sigTime) <= kSecondsToCome ||
                            (pEntry->sigTime <= nLastSigTime && pEntry->IsAboutToBeEnabled(nNow, kSecondsToCome));
        // Tested before the filter below, so one who already votes here can be counted as coming
        // too: other nodes may not have noticed him yet.
        if (fOldEnough && fComes && voters.collaterals.size() < CLockVoters::COUNTED)
            ++voters.nComing;
        if (pEntry->sigTime > nLastSigTime || !pEntry->IsEnabled(nNow))
            continue;
        ++voters.nInAll;
        if (fOldEnough)
            voters.collaterals.push_back(pEntry->vin.prevout);
    }
    return voters;
}

std::optional<CMasternode> CMasternodeMan::GetCurrentMasternode(int nHeight, int nMinProtocol) const
{
    LOCK(cs);
    // The first to pass has the highest score. The age of the announcement plays no part here,
    // unlike in GetMasternodeRank.
    for (const auto& [nScore, pEntry] : GetRanking(nHeight))
        if (pEntry->nProtocolVersion >= nMinProtocol && pEntry->IsEnabled())
            return *pEntry;
    return std::nullopt;
}

std::vector<std::pair<int, CMasternode>> CMasternodeMan::GetMasternodeRanks(int nHeight, int nMinProtocol) const
{
    const int64_t nNow = GetNetworkAdjustedTime();
    std::vector<std::pair<int, CMasternode>> ranks;
    // The number is taken from the length of the list, so those with an old protocol leave no gap.
    const auto Add = [&](const CMasternode& entry) {
        if (entry.nProtocolVersion >= nMinProtocol)
            ranks.emplace_back(static_cast<int>(ranks.size()) + 1, entry);
    };
    LOCK(cs);
    const Ranking& ranking = GetRanking(nHeight);
    for (const auto& [nScore, pEntry] : ranking)
        if (pEntry->IsEnabled(nNow))
            Add(*pEntry);
    // Those not enabled follow in the order of the map, with numbers that go on from the last
    // enabled one. Without a score block the ranking is empty, and then they are left out as well.
    if (!ranking.empty())
        for (const auto& [out, entry] : mapMasternodes)
            if (!entry.IsEnabled(nNow))
                Add(entry);
    return ranks;
}

// Takes an announcement through the checks that need nothing but itself, then those against the
// known entry, then those against the chain. It is passed on to other nodes only if StoreEntry
// took it. A refusal leaves fAccepted unset; nPenalty is filled in by CheckAlone or
// CheckCollateral.
CMasternodeVerdict CMasternodeMan::TakeAnnouncement(const CMasternodeBroadcast& mnb)
{
    CMasternodeVerdict verdict;
    if (!mnb.CheckAlone(verdict.nPenalty))
        return verdict;
    if (mnb.nProtocolVersion < sporks.GetMinMasternodePaymentsProto()) {
        LogFormatCategory("masternode", "mnb - ignoring outdated Masternode %s protocol version %d\n",
                          mnb.vin.prevout.hash.ToText(), mnb.nProtocolVersion);
        return verdict;
    }

    const std::optional<CMasternode> known = FindByVin(mnb.vin.prevout);
    // Equal times are refused too, so that the same announcement coming from several peers is
    // taken once.
    if (known && known->sigTime >= mnb.sigTime) {
        ReportError("CMasternodeBroadcast::CheckAndUpdate - Bad sigTime %d for Masternode %20s %105s (existing "
                    "broadcast is at %d)",
                    mnb.sigTime, mnb.addr.ToString(), mnb.vin.ToText(), known->sigTime);
        return verdict;
    }
    CMasternode entry(mnb);
    // For an enabled masternode with the same owner key the collateral is not looked up again; its
    // height is carried over, or the new entry would start with 0. One marked as spent is not
    // enabled, so it has to pass CheckCollateral again.
    if (known && known->IsEnabled() && known->pubKeyCollateralAddress == mnb.pubKeyCollateralAddress) {
        if (known->sigTime > GetNetworkAdjustedTime() - kBetweenAnnouncements)
            return verdict;
        entry.nCollateralHeight = known->nCollateralHeight;
    } else if (const std::optional<int> nHeight = CheckCollateral(mnb, verdict.nPenalty)) {
        entry.nCollateralHeight = *nHeight;
    } else {
        return verdict;
    }
    if (known && !MayComeLate(mnb))
        return verdict;
    verdict.fAccepted = StoreEntry(entry);
    if (verdict.fAccepted)
        mnb.RelayAnnouncement(network);
    return verdict;
}

// This node may have missed one. But an owner can sign one for each second of the past, and have the whole network pass
// them on.
bool CMasternodeMan::MayComeLate(const CMasternodeBroadcast& mnb)
{
    LOCK(cs);
    // A recent announcement passes without a question to the map. For an older one the limit of
    // 300 seconds goes by collateral, so one owner does not hold up another.
    return mnb.sigTime > GetNetworkAdjustedTime() - kBetweenAnnouncements ||
           mapLateAnnouncements.MayAsk(mnb.vin.prevout, GetTime(), kBetweenAnnouncements);
}

const CBlockIndex* CMasternodeMan::FindConfirmingBlock(int nCollateralHeight) const
{
    const CBlockIndex* pindexTip = chain.GetTip();
    // The collateral's own block is its first confirmation, hence the - 1.
    return pindexTip ? pindexTip->AncestorAt(nCollateralHeight + COLLATERAL_DEPTH - 1) : nullptr;
}

// Gives the height of the collateral if it is unspent, has the right amount and payee, and was
// confirmed before the owner signed. Only a wrong amount or payee sets a penalty; the other
// refusals may come from a chain that differs from the sender's.
std::optional<int> CMasternodeMan::CheckCollateral(const CMasternodeBroadcast& mnb, int& nPenalty) const
{
    const std::optional<CChainOutput> output = chain.FindUnspentOutput(mnb.vin.prevout);
    if (!output)
        return std::nullopt; // it may stand in a block that has not come yet
    if (output->txout != CTxOut(MASTERNODE_COLLATERAL, mnb.GetPayee())) {
        LogLimited("CMasternodeMan::ProcessMessage() : mnb - Got mismatched pubkey and vin\n");
        nPenalty = 33;
        return std::nullopt;
    }
    if (!chain.IsSpendable(mnb.vin.prevout))
        return std::nullopt;

    // The owner signs once the collateral has enough confirmations.
    const CBlockIndex* pindexConfirmed = FindConfirmingBlock(output->nHeight);
    if (pindexConfirmed == nullptr) {
        LogFormatCategory("masternode", "mnb - Input must have at least %d confirmations\n", COLLATERAL_DEPTH);
        return std::nullopt;
    }
    // Block time against signing time: an owner who signed before the last needed confirmation is
    // refused, even if the block is there by now.
    if (pindexConfirmed->nTime > mnb.sigTime) {
        LogFormatCategory("masternode", "mnb - Bad sigTime %d for Masternode %s (%i conf block is at %d)\n",
                          mnb.sigTime, mnb.vin.prevout.hash.ToText(), COLLATERAL_DEPTH, pindexConfirmed->nTime);
        return std::nullopt;
    }
    return output->nHeight;
}

bool CMasternodeMan::StoreEntry(const CMasternode& entry)
{
    LOCK(cs);
    const CMasternode* pKnown = FindEntry(entry.vin.prevout);
    // Compared again under the lock: between the caller's check and this one another thread may
    // have stored a newer announcement.
    if (pKnown && pKnown->sigTime >= entry.sigTime)
        return false;
    LogFormatCategory("masternode", "CMasternodeMan: %s Masternode %s - %i now\n", pKnown ? "Updating" : "Adding new",
                      entry.vin.ToText(), mapMasternodes.size() + (pKnown ? 0 : 1));
    if (pKnown) { // an owner who announces it every second would fill the memory of all nodes
        // Both hashes must be taken from the old entry before insert_or_assign overwrites what
        // pKnown points to.
        mapSeenBroadcasts.erase(pKnown->GetHash());
        mapSeenPings.erase(pKnown->latestPing.GetHash());
    } else {
        // Kept rankings lack the new masternode. An update needs no clearing: scores depend on
        // block and collateral, and the entry is overwritten in its place.
        rankings.clear();
    }
    mapMasternodes.insert_or_assign(entry.vin.prevout, entry);
    mapSeenBroadcasts.insert_or_assign(entry.GetHash(), entry);
    mapSeenPings.insert_or_assign(entry.latestPing.GetHash(), entry.latestPing);
    return true;
}

// Stores an announcement without checking or relaying it, so the checks are up to the caller. If
// the output is not found the height stays 0, which keeps the masternode out of ListLockVoters
// until CheckAll finds it.
void CMasternodeMan::UpdateMasternodeList(const CMasternodeBroadcast& mnb)
{
    CMasternode entry(mnb);
    if (const std::optional<CChainOutput> output = chain.FindUnspentOutput(mnb.vin.prevout))
        entry.nCollateralHeight = output->nHeight;
    StoreEntry(entry);
}

CMasternodeVerdict CMasternodeMan::TakePing(const CMasternodePing& ping)
{
    CMasternodeVerdict verdict;
    if (ping.IsFromFuture() || ping.IsFromPast()) { // no fault of the sender, whose clock may differ from ours
        LogFormatCategory("masternode",
                          "CMasternodePing::CheckAndUpdate - Signature rejected, too far into the %s %s\n",
                          ping.IsFromFuture() ? "future" : "past", ping.vin.prevout.hash.ToText());
        return verdict;
    }
    std::optional<CMasternode> entry = FindByVin(ping.vin.prevout);
    // Whoever sends a ping for a masternode we do not know may have its announcement.
    verdict.fAskSender = !entry;
    if (!entry || entry->vin != ping.vin || entry->nProtocolVersion < sporks.GetMinMasternodePaymentsProto()) {
        LogFormatCategory("masternode",
                          "CMasternodePing::CheckAndUpdate - Couldn't find compatible Masternode entry, vin: %s\n",
                          ping.vin.prevout.ToText());
        return verdict;
    }
    // With the last ping signed at 10000, one signed at 10539 is refused and one at 10540 goes on.
    // A ping we already have ends here too, before the costly check of its signature.
    if (!entry->IsAlive() || ping.sigTime < entry->latestPing.sigTime + kBetweenPings)
        return verdict;
    // A signature that does not match our key may mean that the masternode was announced anew with
    // another key, so the sender is worth asking.
    verdict.fAskSender = !ping.VerifySignature(entry->pubKeyMasternode);
    if (verdict.fAskSender || !IsBlockRecent(ping.blockHash))
        return verdict;

    verdict.fAccepted = UpdateMasternodePing(ping, entry->pubKeyMasternode);
    // Also put into the copy, so that IsEnabled judges by the new ping. One that is still
    // pre-enabled has its ping stored but not relayed.
    entry->latestPing = ping;
    if (verdict.fAccepted && entry->IsEnabled())
        ping.RelayPing(network);
    return verdict;
}

bool CMasternodeMan::IsBlockRecent(const uint256& hashBlock) const
{
    const std::optional<int> nHeight = chain.FindBlockHeight(hashBlock);
    const CBlockIndex* pindexTip = chain.GetTip();
    // With the tip at height 1000 the block must be at 976 or above. A block that the chain does
    // not know is not recent.
    return nHeight && pindexTip && *nHeight >= pindexTip->nHeight - kOldestPingBlock;
}

bool CMasternodeMan::UpdateMasternodePing(const CMasternodePing& ping, const CPubKey& pubKeyMasternode)
{
    LOCK(cs);
    const auto it = mapMasternodes.find(ping.vin.prevout);
    // The signature was checked against pubKeyMasternode without the lock. If the entry has
    // another key by now, the check says nothing about it.
    if (it == mapMasternodes.end() || it->second.pubKeyMasternode != pubKeyMasternode || !it->second.IsAlive())
        return false;
    it->second.latestPing = ping;
    // The kept announcement gets the new ping as well: FindSeenAnnouncement hands it out that way,
    // and CheckAndRemove goes by that ping when it drops old ones.
    mapSeenBroadcasts.insert_or_assign(it->second.GetHash(), it->second);
    mapSeenPings.insert_or_assign(ping.GetHash(), ping);
    return true;
}

std::optional<CMasternodeBroadcast> CMasternodeMan::FindSeenAnnouncement(const uint256& hash) const
{
    LOCK(cs);
    const auto it = mapSeenBroadcasts.find(hash);
    return it == mapSeenBroadcasts.end() ? std::nullopt : std::optional(it->second);
}

std::optional<CMasternodePing> CMasternodeMan::FindSeenPing(const uint256& hash) const
{
    LOCK(cs);
    const auto it = mapSeenPings.find(hash);
    return it == mapSeenPings.end() ? std::nullopt : std::optional(it->second);
}

namespace {

// The three hours go for strangers on the main network.
bool IsLimited(const CNode& peer)
{
    return Params().GetNetworkId() == NET_MAIN && !peer.peerAddress.IsPrivateRange() && !peer.peerAddress.IsLocalHost();
}

} // namespace

void CMasternodeMan::DsegUpdate(CNode& peer)
{
    {
        LOCK(cs);
        // MayAsk comes first, so it is called for peers without a limit too; for them its answer
        // is ignored.
        if (!mapPeersWeAskedForList.MayAsk(peer.peerAddress, GetTime(), kBetweenListRequests) && IsLimited(peer)) {
            LogFormatCategory("masternode", "dseg - we already asked peer %i for the list; skipping...\n",
                              peer.nPeerId);
            return;
        }
    }
    peer.PushMessage("dseg", CTxIn());
}

bool CMasternodeMan::MayAnswerDseg(const CNode& peer)
{
    if (!IsLimited(peer))
        return true;
    LOCK(cs);
    return mapPeersAskedUsForList.MayAsk(peer.peerAddress, GetTime(), kBetweenListRequests);
}

void CMasternodeMan::AskForMN(CNode& peer, const CTxIn& vin)
{
    if (vin.prevout.IsNull())
        return; // that would ask for the whole list
    {
        LOCK(cs);
        // Peer and collateral together make the key: another peer can be asked for the same entry
        // at once.
        if (!mapEntriesWeAskedFor.MayAsk({peer.nPeerId, vin.prevout}, GetTime(), kBetweenEntryRequests))
            return;
    }
    LogFormatCategory("masternode", "CMasternodeMan::AskForMN - Asking node for missing entry, vin: %s\n",
                      vin.prevout.ToText());
    peer.PushMessage("dseg", CTxIn(vin.prevout, {}, vin.nSequence));
}

// Brings spent marks and collateral heights up to date with the chain. It goes through a copy of
// the list and takes cs anew for each entry, after the chain lookups, so that other threads get
// their turn.
void CMasternodeMan::CheckAll()
{
    // While blocks are being imported the chain is behind, and collaterals could seem to be
    // missing.
    if (chain.IsImporting())
        return;
    for (const CMasternode& entry : ListMasternodes()) {
        boost::this_thread::interruption_point();
        // Also of those that are not enabled: they may vote on budgets, and the same coins could back one after the
        // other.
        if (entry.fCollateralSpent)
            continue;
        const COutPoint& out = entry.vin.prevout;
        const bool fSpent = !chain.IsSpendable(out);
        const std::optional<CChainOutput> output = chain.FindUnspentOutput(out);

        LOCK(cs);
        // The entry may have been removed since the copy was made.
        const auto it = mapMasternodes.find(out);
        if (it == mapMasternodes.end())
            continue;
        it->second.fCollateralSpent = fSpent;
        // Without an output the last known height stays.
        if (!output)
            continue;
        it->second.nCollateralHeight = output->nHeight;
        // After a reorganisation it may stand in a later block. Who does not know the masternode yet refuses it then.
        const CBlockIndex* pindexConfirmed = FindConfirmingBlock(output->nHeight);
        // The same rule as in CheckCollateral, applied to the entry as it is now and not to the
        // copy. Forget makes the iterator invalid; nothing may use it after this.
        if (pindexConfirmed && pindexConfirmed->nTime > it->second.sigTime)
            Forget(it);
    }
}

void CMasternodeMan::OfferPreEnabled() const
{
    // Their pings are not relayed by TakePing yet, so the announcement is sent again, with the
    // newest ping inside. One whose ping is too old is left out.
    for (const CMasternode& entry : ListMasternodes())
        if (entry.GetState() == MASTERNODE_PRE_ENABLED && !entry.latestPing.IsFromPast())
            entry.RelayAnnouncement(network);
}

// The caller holds cs and goes on with the iterator returned, as the old one is gone.
CMasternodeMan::Entries::iterator CMasternodeMan::Forget(Entries::iterator it)
{
    LogFormatCategory("masternode", "CMasternodeMan: Removing inactive Masternode %s - %i now\n",
                      it->second.vin.ToText(), mapMasternodes.size() - 1);
    mapSeenBroadcasts.erase(it->second.GetHash()); // so that it can come again
    // They hold pointers to the entry that is about to be erased.
    rankings.clear();
    return mapMasternodes.erase(it);
}

void CMasternodeMan::CheckAndRemove(bool fForceExpired)
{
    const int nMinProtocol = sporks.GetMinMasternodePaymentsProto();
    const int64_t nOldest = GetNetworkAdjustedTime() - kSeenFor;
    LOCK(cs);
    for (auto it = mapMasternodes.begin(); it != mapMasternodes.end();) {
        const CMasternode& entry = it->second;
        // An expired one stays unless the caller forces it out, since a new ping cannot revive it
        // but a new announcement may. Those silent for 130 minutes or with spent collateral go in
        // any case.
        const bool fStays = entry.IsAlive() || (entry.GetState() == MASTERNODE_EXPIRED && !fForceExpired);
        it = fStays && entry.nProtocolVersion >= nMinProtocol ? std::next(it) : Forget(it);
    }
    mapPeersAskedUsForList.EraseBefore(GetTime());
    mapPeersWeAskedForList.EraseBefore(GetTime());
    mapEntriesWeAskedFor.EraseBefore(GetTime());
    mapLateAnnouncements.EraseBefore(GetTime());
    // By the signing time of the last ping: 260 minutes, twice the silence after which an entry
    // itself is removed.
    std::erase_if(mapSeenBroadcasts, [&](const auto& item) { return item.second.latestPing.sigTime < nOldest; });
    std::erase_if(mapSeenPings, [&](const auto& item) { return item.second.sigTime < nOldest; });
}

void CMasternodeMan::WriteTo(CDataStream& stream) const
{
    LOCK(cs);
    // The count, the entries and the maps must stand in the order in which ReadFrom takes them.
    // Late announcements and questions for single entries are not saved.
    PutCompactSize(stream, mapMasternodes.size());
    for (const auto& [out, entry] : mapMasternodes)
        entry.WriteTo(stream);
    SerializeMany(stream, mapPeersAskedUsForList, mapPeersWeAskedForList, EntryQuestionsInFile(), mapSeenBroadcasts,
                  mapSeenPings);
}

void CMasternodeMan::ReadFrom(CDataStream& stream)
{
    // Everything is read into a second object first. If the stream ends early or holds a bad
    // entry, the exception leaves this list as it was.
    CMasternodeMan read(chain, sporks, network);
    LOCK(read.cs);
    for (uint64_t nLeft = ReadCompactSize(stream); nLeft > 0; --nLeft) {
        CMasternode entry;
        entry.ReadFrom(stream);
        // If a collateral comes twice, the first entry is kept.
        read.mapMasternodes.emplace(entry.vin.prevout, entry);
    }
    EntryQuestionsInFile unused;
    UnserializeMany(stream, read.mapPeersAskedUsForList, read.mapPeersWeAskedForList, unused, read.mapSeenBroadcasts,
                    read.mapSeenPings);

    LOCK(cs);
    mapMasternodes = std::move(read.mapMasternodes);
    mapPeersAskedUsForList = std::move(read.mapPeersAskedUsForList);
    mapPeersWeAskedForList = std::move(read.mapPeersWeAskedForList);
    mapSeenBroadcasts = std::move(read.mapSeenBroadcasts);
    mapSeenPings = std::move(read.mapSeenPings);
    // The rankings still point to entries of the list just replaced.
    rankings.clear();
}

std::string CMasternodeMan::ToString() const
{
    LOCK(cs);
    return FormatString(
        "Masternodes: %d, peers who asked us for Masternode list: %d, peers we asked for Masternode list: "
        "%d, entries in Masternode list we asked for: %d",
        mapMasternodes.size(), mapPeersAskedUsForList.size(), mapPeersWeAskedForList.size(),
        mapEntriesWeAskedFor.size());
}
