#include "foundation/clock.h"
#include "foundation/log.h"
#include "messages/batches.h"
#include "messages/peer_messages.h"
#include "net/peer_network.h"
#include "validation/chain_state.h"

#include <algorithm>

// Which blocks we ask for, and whom. While we are behind, one peer after the other sends us the chain; then everybody
// is asked at once for what he has.

bool CPeerMessages::IsBehind() const
{
    constexpr int64_t kRecentSeconds = 10 * 60;
    // Our clock may be fast, and strangers may say that it is slow.
    const int64_t nNow = std::min(GetTime(), GetNetworkAdjustedTime());
    return chain.IsInitialSync() || chain.chainActive.Tip()->nTime < nNow - kRecentSeconds;
}

void CPeerMessages::NoteKindOfList(CNode& peer, const std::vector<CInv>& vInv)
{
    constexpr size_t kFullList = 500; // of blocks, in an answer to "getblocks"
    LOCK(cs_main);
    CPeerSyncState& state = States().Get(peer.nPeerId);
    state.fNamesNews = std::ranges::count(vInv, MSG_BLOCK, &CInv::type) == 1;
    // Only of new blocks, or a peer could have us ask for the same ones for ever.
    if (vInv.size() >= kFullList && vInv.back().type == MSG_BLOCK && !IsInventoryKnown(vInv.back()))
        state.hashListEnd = vInv.back().hash;
}

// Notes what the peer has named. News is worth asking everybody for it at any time, or strangers could hold up the next
// block after a pause of the network.
bool CPeerMessages::IsBlockWantedAtOnce(CPeerSyncState& state, const uint256& hash)
{
    if (state.fNamesNews)
        state.namedBlocks.AddNews(hash);
    else
        state.namedBlocks.AddOlder(hash);
    if (IsImporting() || (IsBehind() && (!state.fNamesNews || turns.IsMakingProgress())))
        return false;
    state.namedBlocks.Ask(hash);
    return true;
}

void CPeerMessages::ContinueSync(CNode& peer, CPeerSyncState& state)
{
    const bool fBehind = IsBehind();
    if (fBehind)
        MakeRoom();
    if (fBehind && !turns.Holder())
        turns.Begin(GetTimeUs());
    if (turns.Has(peer.nPeerId)) {
        LoadInTurn(peer, state, fBehind);
    } else if (!fBehind && !peer.fLightClient) {
        if (!std::exchange(state.fSyncRequested, true))
            AskForBlocks(peer, {});
        // What was announced during the sync is not announced again, nor is what came before its parent.
        if (!turns.Holder())
            AskForNamed(peer, state, CNamedBlocks::MAX_SIZE, true);
    }
}

// The peer with the turn is asked what follows our tip, and again when it has sent all that.
void CPeerMessages::LoadInTurn(CNode& peer, CPeerSyncState& state, bool fBehind)
{
    constexpr size_t kNamesAhead = 2500; // to ask for more before the last ones have come spares the wait for an answer
    CNamedBlocks& named = state.namedBlocks;
    const CBlockIndex& tip = *chain.chainActive.Tip();
    const size_t nMost = turns.MaxBlocksOwed();
    const auto AskWhatFollowsTip = [&] {
        cs_main.AssertHeld();
        AskForBlocks(peer, {});
        turns.NoteQuestion(tip);
        peer.fPingRequested = true; // who has nothing to say answers that
        SendPing(peer);
    };
    if (turns.IsNew()) {
        if (!peer.HasBlockOrPart()) // what is still on its way is not asked for twice
            named.ForgetQuestions();
        state.fSyncRequested = true;
        AskWhatFollowsTip();
    }
    // Questions go first: they are answered after the blocks that were asked for before.
    if (state.hashListEnd && nMost > 0 && named.size() <= kNamesAhead)
        AskWhatFollows(peer, *std::exchange(state.hashListEnd, std::nullopt));
    if (named.CountOwed() <= nMost / 2)
        AskForNamed(peer, state, nMost - named.CountOwed(), turns.IsAnswerDue());
    if (nMost > 0 && named.CountOwed() == 0 && !turns.IsAskedAfter(tip.GetBlockHash()))
        AskWhatFollowsTip();

    // What it has sent may wait here: that is our time, unless it waits because the peer leaves our answers unread.
    const int64_t nNow = GetTimeUs();
    turns.Measure({.nNow = nNow,
                   .nHandledUntil = peer.IsSendQueueFull() ? nNow : peer.TakenUntilMicros(),
                   .fBlockArriving = peer.HasBlockOrPart(),
                   .fOwesBlocks = named.CountOwed() > 0,
                   .fAnswered = peer.nPendingPingNonce == 0,
                   .fBehind = fBehind});
}

void CPeerMessages::AskForNamed(CNode& peer, CPeerSyncState& state, size_t nMost, bool fWithNews)
{
    const auto IsHere = [this](const uint256& hash) {
        cs_main.AssertHeld();
        return chain.mapBlockIndex.Find(hash) != nullptr;
    };
    CBatches<CInv> batches(peer, "getdata");
    for (const uint256& hash : state.namedBlocks.AskForNext(nMost, fWithNews, IsHere))
        batches.Add({MSG_BLOCK, hash});
    batches.Send();
}

void CPeerMessages::AskForBlocks(CNode& peer, const uint256& hashStop)
{
    CBlockLocator locator;
    {
        LOCK(cs_main);
        locator = chain.chainActive.BuildLocator();
    }
    peer.PushMessage("getblocks", locator, hashStop);
}

void CPeerMessages::AskWhatFollows(CNode& peer, const uint256& hash)
{
    CBlockLocator locator = chain.chainActive.BuildLocator();
    locator.vHashes.insert(locator.vHashes.begin(), hash);
    peer.PushMessage("getblocks", locator, uint256());
}

// Asks for what lies between, unless the turn of the peer will bring that. When the block comes a second time, the peer
// may have named its parent before, too. Who has much to read first is asked for the parent later (CNamedBlocks): such
// questions could fill the memory.
void CPeerMessages::WaitForParent(CNode& peer, const CBlock& block)
{
    const uint256 hash = block.GetHash();
    LOCK(cs_main);
    const bool fAgain = States().Get(peer.nPeerId).namedBlocks.NoteParent(hash, block.hashPrevBlock);
    if (!peer.IsSendQueueFull() && (!IsBehind() || !turns.IsMakingProgress()))
        AskForBlocks(peer, fAgain ? block.hashPrevBlock : hash);
}

void CPeerMessages::NoteAccepted(CNode& peer, const uint256& hash, const CReceivedMessage& message)
{
    LOCK(cs_main);
    States().ForgetName(hash);
    const CBlockIndex* pindex = chain.mapBlockIndex.Find(hash);
    if (turns.Has(peer.nPeerId) && chain.chainActive.Holds(pindex))
        turns.NoteBlock(*pindex, message.hdr.nMessageSize, message.nReceivedMicros);
}

// Those who send us nothing could take all places for peers that we call. But after the first sync it may be the
// network that makes no blocks.
void CPeerMessages::MakeRoom()
{
    constexpr int64_t kLookMicros = 1'000'000, kMinuteMicros = 60'000'000;
    constexpr int64_t kGreetingSeconds = 60;
    const auto IsUseless = [this](const CNode& peer) {
        cs_main.AssertHeld();
        return turns.IsUseless(peer.nPeerId) ||
               (!turns.Knows(peer.nPeerId) && GetTime() - peer.nConnectedTime > kGreetingSeconds);
    };
    const int64_t nNow = GetTimeUs();
    if (nNow < nNextRoomMicros)
        return;
    nNextRoomMicros = nNow + kLookMicros;
    std::vector<CNodeHandle> vCalled;
    for (const CNodeHandle& peer : network.Peers())
        if (peer->fTakesOutboundSlot)
            vCalled.push_back(peer);
    if (vCalled.empty() || vCalled.size() < network.outbound.CountSlots() ||
        !std::ranges::all_of(vCalled, [&](const CNodeHandle& peer) { return IsUseless(*peer); }))
        return;
    nNextRoomMicros = nNow + (chain.IsInitialSync() ? 1 : 10) * kMinuteMicros;
    LogFormat("No peer that we called sends blocks, disconnecting peer=%d\n", vCalled.front()->nPeerId);
    vCalled.front()->CloseSocketAndDisconnect();
}
