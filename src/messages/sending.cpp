#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/random.h"
#include "hashing/double_sha256.h"
#include "messages/batches.h"
#include "messages/chain_talk.h"
#include "messages/peer_messages.h"
#include "net/peer_network.h"
#include "validation/chain_state.h"

// What leaves without being asked for: pings, addresses, news, and our own questions.

namespace {

// Payments that a peer hears of before it has answered a ping, in bytes. It asks for them before it answers. If it
// asked for many at once, it would wait for them for long, and what we say about blocks would wait here or there as
// well. When both sides did that, each would have so many questions of the other that it would stop reading.
constexpr size_t kMaxPaymentBytesNamed = 1'000'000;
constexpr size_t kUsualPaymentBytes = 1000; // of one whose name has waited here for long

} // namespace

void CPeerMessages::SendPeerMessages(CNode& peer, bool fTrickle)
{
    if (peer.nPeerVersion == 0)
        return;
    SendMemPool(peer);
    SendInventory(peer, fTrickle); // without the lock: news of a block cannot wait until the chain has time
    SendPing(peer);
    TRY_LOCK(cs_main, lockMain);
    if (!lockMain)
        return; // a block connects: the next round comes soon

    CPeerSyncState& state = States().Get(peer.nPeerId);
    AdvertiseDaily();
    if (fTrickle)
        SendAddresses(peer);
    for (const CBlockRejectNote& note : std::exchange(state.vBlockRejects, {}))
        peer.PushMessage("reject", std::string("block"), note.code, note.strReason, note.hash);
    CarryOutBan(peer, state); // after it was told why
    if (!IsImporting()) {
        ContinueSync(peer, state);
        peer.fSendsChain = turns.Has(peer.nPeerId);
        chain.signals.Notify(&CValidationInterface::ResendWalletTransactions);
    }
    DisconnectIfStalling(peer, state);
    if (!peer.IsDisconnectRequested() && !IsImporting())
        RequestData(peer, state);
}

void CPeerMessages::SendPing(CNode& peer)
{
    constexpr int64_t kPingIntervalMicros = 120'000'000;
    const int64_t nNow = GetTimeUs();
    const bool fDue = peer.nPendingPingNonce == 0 && (peer.nPingStartMicros + kPingIntervalMicros < nNow ||
                                                      TalkWith(peer).nPaymentBytesNamed >= kMaxPaymentBytesNamed);
    if (!peer.fPingRequested && !fDue)
        return;
    uint64_t nNonce = 0;
    while (nNonce == 0)
        nNonce = RandomHash256().Low64();
    peer.fPingRequested = false;
    peer.nPingStartMicros = nNow;
    peer.nPendingPingNonce = nNonce;
    peer.PushMessage("ping", nNonce);
}

// Peers forget us, and our address may have changed.
void CPeerMessages::AdvertiseDaily()
{
    constexpr int64_t kDay = 24 * 60 * 60;
    const int64_t nNow = GetTime();
    if (nNow - nLastAdvertised <= kDay || chain.IsInitialSync())
        return;
    for (const CNodeHandle& peer : network.Peers()) {
        if (nLastAdvertised != 0)
            peer->setKnownAddresses.clear();
        network.localAddresses.AdvertizeLocal(*peer);
    }
    nLastAdvertised = nNow;
}

void CPeerMessages::SendAddresses(CNode& peer)
{
    CBatches<CPeerAddress> batches(peer, "addr");
    for (const CPeerAddress& address : std::exchange(peer.vAddressesToAnnounce, {}))
        if (peer.setKnownAddresses.Insert(address))
            batches.Add(address);
    batches.Send();
}

void CPeerMessages::CarryOutBan(CNode& peer, CPeerSyncState& state)
{
    if (!std::exchange(state.fBanPending, false))
        return;
    const std::string strAddress = peer.peerAddress.ToString();
    if (peer.fWhitelistedPeer) {
        LogFormat("Warning: not punishing whitelisted peer %s!\n", strAddress);
        return;
    }
    peer.CloseSocketAndDisconnect();
    if (peer.peerAddress.IsLocalHost())
        LogFormat("Warning: not banning local peer %s!\n", strAddress);
    else
        network.banList.BanAddress(peer.peerAddress, BanReason::NodeMisbehaving);
}

bool CPeerMessages::IsDownloadSource(const CNode& peer, const CPeerSyncState& state) const
{
    return state.fPreferred || (!peer.fLightClient && !peer.fOneShotConnection && !states.HasPreferredPeer());
}

// Most transactions wait for a call with `fTrickle`, so that nobody can tell by the time where one comes from. When the
// peer has heard of enough then, the others follow once it has answered a ping.
void CPeerMessages::SendInventory(CNode& peer, bool fTrickle)
{
    CChainTalk& talk = TalkWith(peer);
    size_t& nNamed = talk.nPaymentBytesNamed;
    talk.fPaymentsDue |= fTrickle;
    const bool fAll = talk.fPaymentsDue && nNamed < kMaxPaymentBytesNamed;
    const auto MustWait = [&](const CInv& inv) {
        if (inv.type != MSG_TX)
            return false;
        const uint256 salted = inv.hash ^ hashTrickleSalt;
        if (nNamed >= kMaxPaymentBytesNamed ||
            (!fAll && (DoubleSha256({salted.data(), salted.size()}).Low64() & 3) != 0))
            return true;
        const std::shared_ptr<const CDataStream> bytes = network.relayCache.Find(inv);
        nNamed += bytes ? bytes->size() : kUsualPaymentBytes;
        return false;
    };

    std::vector<CInv> queue;
    size_t nWaiting;
    {
        LOCK(peer.cs_inventory);
        queue.swap(peer.vInventoryQueue);
        nWaiting = fAll ? 0 : peer.nInventoryWaiting;
    }
    // What waits stands in front, and waits again unless this is its turn.
    const auto itSend = std::stable_partition(queue.begin() + static_cast<ptrdiff_t>(nWaiting), queue.end(), MustWait);
    talk.fPaymentsDue = talk.fPaymentsDue && nNamed >= kMaxPaymentBytesNamed;
    std::vector<CInv> vToSend;
    {
        LOCK(peer.cs_inventory);
        for (auto it = itSend; it != queue.end(); ++it)
            if (peer.setKnownInventory.Insert(*it))
                vToSend.push_back(*it);
        queue.erase(itSend, queue.end());
        peer.nInventoryWaiting = queue.size();
        queue.insert(queue.end(), peer.vInventoryQueue.begin(), peer.vInventoryQueue.end()); // has come meanwhile
        queue.swap(peer.vInventoryQueue);
    }
    CBatches<CInv> batches(peer, "inv");
    for (const CInv& inv : vToSend)
        batches.Add(inv);
    batches.Send();
}

// A peer that keeps everybody waiting has to go.
void CPeerMessages::DisconnectIfStalling(CNode& peer, const CPeerSyncState& state)
{
    constexpr int64_t kStallingMicros = 2'000'000;
    const int64_t nNow = GetTimeUs();
    if (state.nStallingSinceMicros != 0 && state.nStallingSinceMicros < nNow - kStallingMicros) {
        LogFormat("Peer=%d is stalling block download, disconnecting\n", peer.nPeerId);
        peer.CloseSocketAndDisconnect();
        return;
    }
    if (state.vBlocksInFlight.empty())
        return;
    const CInFlightBlock& oldest = state.vBlocksInFlight.front();
    const int64_t nMaxMicros = 500'000 * Params().GetBlockSpacing() * (4 + static_cast<int64_t>(oldest.nQueuedBefore));
    if (oldest.nTimeMicros < nNow - nMaxMicros) {
        LogFormat("Timeout downloading block %s from peer=%d, disconnecting\n", oldest.pindex->GetBlockHash().ToText(),
                  peer.nPeerId);
        peer.CloseSocketAndDisconnect();
    }
}

void CPeerMessages::RequestData(CNode& peer, CPeerSyncState& state)
{
    CBatches<CInv> batches(peer, "getdata");
    if (!peer.fLightClient && IsDownloadSource(peer, state)) {
        std::optional<int> staller;
        for (const CBlockIndex* pindex : states.FindBlocksToDownload(state, staller)) {
            const uint256& hash = pindex->GetBlockHash();
            LogFormat("Requesting block %s (%d) peer=%d\n", hash.ToText(), pindex->nHeight, peer.nPeerId);
            states.MarkBlockInFlight(peer.nPeerId, pindex);
            batches.Add({MSG_BLOCK, hash});
        }
        if (state.vBlocksInFlight.empty() && staller && states.Get(*staller).nStallingSinceMicros == 0) {
            states.Get(*staller).nStallingSinceMicros = GetTimeUs();
            LogFormatCategory("net", "Stall started peer=%d\n", *staller);
        }
    }

    const int64_t nNow = GetTimeUs();
    while (const std::optional<CInv> inv = peer.TakeDueRequest(nNow)) {
        if (IsInventoryKnown(*inv))
            continue;
        LogFormatCategory("net", "Requesting %s peer=%d\n", inv->ToString(), peer.nPeerId);
        batches.Add(*inv);
    }
    batches.Send();
}
