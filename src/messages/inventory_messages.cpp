/*
 * Takes in what peers announce, asks for what is new, and answers requests for blocks,
 * transactions and other objects. HandleInv and HandleGetData put a list into the peer's
 * CChainTalk in reverse, and ProcessInv and ProcessGetData work it off from the back in slices.
 * Chain data is looked up under cs_main, but blocks are read from disk without it. HandleGetBlocks
 * names a limited run of blocks and stores the last hash; when ServeBlock hands out that block, it
 * announces our tip so that the peer asks for more.
 */
#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/settings.h"
#include "messages/chain_talk.h"
#include "messages/peer_messages.h"
#include "net/filtered_block.h"
#include "net/peer_network.h"
#include "validation/chain_state.h"

#include <boost/thread/thread.hpp>

#include <algorithm>
#include <utility>
#include <vector>

// Who has which blocks, transactions and other objects, and hands them out.

namespace {

constexpr size_t kMaxInvItems = 50'000;
// A full list of 50,000 items thus takes at least 500 rounds.
constexpr size_t kSlice = 100; // of them are handled at a time, so that others have their turn

// The list must not be empty; both callers test that first. Taking from the back moves no other
// items, and the memory of a long list is given back once it is used up.
CInv TakeNext(std::vector<CInv>& vReversed)
{
    const CInv inv = vReversed.back();
    vReversed.pop_back();
    if (vReversed.empty())
        vReversed.shrink_to_fit();
    return inv;
}

} // namespace

// The two callers, NoteKindOfList and ProcessInv, hold cs_main while they ask.
bool CPeerMessages::IsInventoryKnown(const CInv& inv)
{
    switch (inv.type) {
    case MSG_TX:
        return chain.mempool.Contains(inv.hash) || orphans.Contains(inv.hash) ||
               chain.coinsTip->ContainsCoins(inv.hash);
    case MSG_BLOCK:
        return chain.mapBlockIndex.Find(inv.hash) != nullptr;
    default:
        const CLayerMessages::CObjectKind* kind = layerMessages.FindObjectKind(inv.type);
        return kind == nullptr || kind->IsKnown(inv.hash); // of no use to us without a layer that knows what it is
    }
}

bool CPeerMessages::HandleInv(CNode& peer, CReceivedMessage& message)
{
    std::vector<CInv> vInv;
    message.vPayload >> vInv;
    if (vInv.size() > kMaxInvItems) {
        Punish(peer, 20);
        return ReportError("message inv size() = %u", vInv.size());
    }
    // Has to come before the reversal, as it takes back() for the last block named, and before
    // ProcessInv, which relies on the fNamesNews set here.
    NoteKindOfList(peer, vInv);
    std::ranges::reverse(vInv);
    TalkWith(peer).vInvQueue = std::move(vInv);
    ProcessInv(peer);
    return true;
}

// One slice. The peer's next message waits for the last one.
void CPeerMessages::ProcessInv(CNode& peer)
{
    CChainTalk& talk = TalkWith(peer);
    // Gathered under the lock and sent after it is released, in one getdata of at most 100 items.
    std::vector<CInv> vToFetch;
    {
        LOCK(cs_main);
        CPeerSyncState& state = States().Get(peer.nPeerId);
        for (size_t nLeft = kSlice; nLeft > 0 && !talk.vInvQueue.empty(); --nLeft) {
            boost::this_thread::interruption_point();
            const CInv inv = TakeNext(talk.vInvQueue);
            peer.MarkInventoryKnown(inv);
            const bool fHave = IsInventoryKnown(inv);
            LogFormatCategory("net", "got inv: %s  %s peer=%d\n", inv.ToString(), fHave ? "have" : "new", peer.nPeerId);
            // Done for blocks that we have as well, since it concerns what the peer has.
            if (inv.type == MSG_BLOCK)
                states.UpdatePeerBestKnownBlock(state, inv.hash);
            // IsBlockWantedAtOnce also notes the name for later, so it must be called for each new
            // block even when the answer turns out to be no.
            if (!fHave && (inv.type == MSG_BLOCK ? IsBlockWantedAtOnce(state, inv.hash) : IsWantedAtOnce(peer, inv)))
                vToFetch.push_back(inv);
            chain.signals.Notify(&CValidationInterface::InventorySeen, inv.hash);
        }
    }
    if (!vToFetch.empty())
        peer.PushMessage("getdata", vToFetch);
}

// Else it is asked for later.
bool CPeerMessages::IsWantedAtOnce(CNode& peer, const CInv& inv)
{
    // A kind with fAskAll is requested from every peer that names something new of it. The rest is
    // scheduled, or passed over entirely during an import.
    const auto* kind = layerMessages.FindObjectKind(inv.type);
    if (kind && kind->fAskAll)
        return true;
    if (!IsImporting())
        peer.ScheduleInventoryRequest(inv);
    return false;
}

bool CPeerMessages::HandleGetBlocks(CNode& peer, CReceivedMessage& message)
{
    constexpr int kMaxBlocks = 500;
    CBlockLocator locator;
    uint256 hashStop;
    message.vPayload >> locator >> hashStop;

    LOCK(cs_main);
    // Starts with the block after the last one we share. If the peer is already at our tip, there
    // is no next block and nothing is queued.
    const CBlockIndex* pindex = chain.chainActive.Next(chain.FindLocatorFork(locator));
    LogFormatCategory("net", "getblocks %d to %s limit %d from peer=%d\n", pindex ? pindex->nHeight : -1,
                      hashStop.IsNull() ? "end" : hashStop.ToText(), kMaxBlocks, peer.nPeerId);
    for (int nLeft = kMaxBlocks; pindex; pindex = chain.chainActive.Next(pindex)) {
        const uint256& hash = pindex->GetBlockHash();
        // The stop block itself is not named: with the fork at height 1000 and the stop at 1003,
        // the peer hears of 1001 and 1002.
        if (hash == hashStop) {
            LogFormatCategory("net", "  getblocks stopping at %d %s\n", pindex->nHeight, hash.ToText());
            break;
        }
        peer.QueueInventory({MSG_BLOCK, hash});
        if (--nLeft == 0) {
            LogFormatCategory("net", "  getblocks stopping at limit %d %s\n", pindex->nHeight, hash.ToText());
            // With the fork at 1000 and no stop in between, 1001 to 1500 are named and the hash of
            // 1500 is kept. ServeBlock waits for a request for that one.
            TalkWith(peer).hashNextInvBatch = hash;
            break;
        }
    }
    return true;
}

bool CPeerMessages::HandleMemPool(CNode& peer, CReceivedMessage&)
{
    TalkWith(peer).fMemPoolRequested = true;
    // If the list is not due yet, this does nothing and the request stays noted for a later call.
    SendMemPool(peer);
    return true;
}

// The filter is tried on every transaction. So whoever asks again gets the next list some seconds later, and after it
// has read the last one.
void CPeerMessages::SendMemPool(CNode& peer)
{
    constexpr int64_t kPauseMicros = 5'000'000;
    CChainTalk& talk = TalkWith(peer);
    const int64_t nNow = GetTimeUs();
    // The first list goes out at once. After one sent at second 10, a request at second 12 waits
    // until second 15 at least, and longer while anything is left to send.
    const bool fDue = talk.nNextMemPoolMicros == 0 || (talk.nNextMemPoolMicros <= nNow && peer.GetSendSize() == 0);
    if (!talk.fMemPoolRequested || !fDue)
        return;
    talk.fMemPoolRequested = false;
    talk.nNextMemPoolMicros = nNow + kPauseMicros;

    // The ids are copied so that both locks are free again before anything is sent.
    std::vector<CInv> vInv;
    {
        LOCK(chain.mempool.cs);
        LOCK(peer.cs_filter);
        for (const auto& [txid, entry] : chain.mempool.GetEntries())
            if (peer.peerFilter.MatchesTransaction(entry.tx))
                vInv.emplace_back(MSG_TX, txid);
    }
    // 120,000 matches go out as lists of 50,000, 50,000 and 20,000; without a match no message is
    // sent.
    for (size_t i = 0; i < vInv.size(); i += kMaxInvItems)
        peer.PushMessage(
            "inv", std::vector<CInv>(vInv.begin() + static_cast<ptrdiff_t>(i),
                                     vInv.begin() + static_cast<ptrdiff_t>(std::min(vInv.size(), i + kMaxInvItems))));
}

bool CPeerMessages::HandleGetData(CNode& peer, CReceivedMessage& message)
{
    std::vector<CInv> vInv;
    message.vPayload >> vInv;
    if (vInv.size() > kMaxInvItems) {
        Punish(peer, 20);
        return ReportError("message getdata size() = %u", vInv.size());
    }
    if (fDebugEnabled || vInv.size() != 1)
        LogFormatCategory("net", "received getdata (%u invsz) peer=%d\n", vInv.size(), peer.nPeerId);
    if (vInv.size() == 1 || (fDebugEnabled && !vInv.empty()))
        LogFormatCategory("net", "received getdata for: %s peer=%d\n", vInv[0].ToString(), peer.nPeerId);
    std::ranges::reverse(vInv);
    TalkWith(peer).vGetDataQueue = std::move(vInv);
    ProcessGetData(peer);
    return true;
}

// Works off one slice and leaves the rest in vGetDataQueue. The slice ends early after one block,
// which may cost a slow read and much room, or when the send queue is full.
void CPeerMessages::ProcessGetData(CNode& peer)
{
    CChainTalk& talk = TalkWith(peer);
    std::vector<CInv> vNotFound;
    bool fBlockServed = false;
    for (size_t nLeft = kSlice; nLeft > 0 && !fBlockServed && !talk.vGetDataQueue.empty() && !peer.IsSendQueueFull();
         --nLeft) {
        boost::this_thread::interruption_point();
        const CInv inv = TakeNext(talk.vGetDataQueue);
        // Counts as served even if ServeBlock sends nothing. Blocks that we lack or withhold do
        // not appear in the notfound message either.
        fBlockServed = inv.type == MSG_BLOCK || inv.type == MSG_FILTERED_BLOCK;
        if (fBlockServed)
            ServeBlock(peer, inv);
        else if (inv.HasKnownType() && !ServeObject(peer, inv))
            vNotFound.push_back(inv);
        // Taken this late on purpose: held any earlier, it would cover the disk read in
        // ServeBlock.
        LOCK(cs_main);
        chain.signals.Notify(&CValidationInterface::InventorySeen, inv.hash);
    }
    if (!vNotFound.empty())
        peer.PushMessage("notfound", vNotFound);
}

// False when the object is not there.
bool CPeerMessages::ServeObject(CNode& peer, const CInv& inv)
{
    // What was relayed lately is sent as the stored bytes, whatever its type. The memory pool and
    // the layers are tried after that.
    if (const std::shared_ptr<const CDataStream> bytes = network.relayCache.Find(inv)) {
        peer.PushMessage(inv.GetCommand(), *bytes);
        return true;
    }
    if (inv.type == MSG_TX) {
        CTransaction tx;
        const bool fFound = chain.mempool.FindTx(inv.hash, tx);
        if (fFound)
            peer.PushMessage("tx", tx);
        return fFound;
    }
    const CLayerMessages::CObjectKind* kind = layerMessages.FindObjectKind(inv.type);
    return kind && kind->Serve(peer, inv.hash);
}

// Of the blocks that are not in the chain, others may have those that were replaced lately. Older ones would tell them
// who we are.
bool CPeerMessages::MayServe(const CBlockIndex& index) const
{
    // A block off the chain needs valid signatures, no failure mark and a height near the tip. If
    // the reorg depth were 100 and the tip at 5000, one at 4901 would be served and one at 4900
    // refused.
    return chain.chainActive.Holds(&index) ||
           ((index.nStatus & BLOCK_VALID_MASK) >= BLOCK_VALID_SIGNATURES && !(index.nStatus & BLOCK_FAILED_MASK) &&
            chain.chainActive.Height() - index.nHeight < Params().GetMaxReorgDepth());
}

void CPeerMessages::ServeBlock(CNode& peer, const CInv& inv)
{
    CBlockIndex entry;
    uint256 hashTip;
    {
        LOCK(cs_main);
        const CBlockIndex* pindex = chain.mapBlockIndex.Find(inv.hash);
        if (pindex == nullptr)
            return;
        if (!MayServe(*pindex)) {
            LogLimited("ProcessGetData(): ignoring request from peer=%i for old block that isn't in the main chain\n",
                       peer.nPeerId);
            return;
        }
        // A copy, because the entry in the index may change once the lock is gone. The tip's hash
        // is taken under the same lock.
        entry = *pindex;
        hashTip = chain.chainActive.Tip()->GetBlockHash();
    }
    if (!(entry.nStatus & BLOCK_HAVE_DATA))
        return;

    // Without the lock: the disk may be slow.
    const std::shared_ptr<const CBlock> pblock = chain.ReadBlock(entry);
    if (!pblock) {
        LogLimited("ProcessGetData(): cannot read block %s for peer=%d\n", inv.hash.ToText(), peer.nPeerId);
        return;
    }
    if (inv.type == MSG_BLOCK)
        peer.PushMessage("block", *pblock);
    else
        ServeFilteredBlock(peer, *pblock);

    // Has the peer come to the end of what it knows? Then it hears of our tip, and asks for what lies between.
    if (uint256& hashNext = TalkWith(peer).hashNextInvBatch; inv.hash == hashNext) {
        // Sent directly, whether or not the peer has heard of the tip before, since it is the cue
        // for its next getblocks. Clearing the hash makes that happen once for each run.
        peer.PushMessage("inv", std::vector<CInv>{{MSG_BLOCK, hashTip}});
        hashNext.SetNull();
    }
}

void CPeerMessages::ServeFilteredBlock(CNode& peer, const CBlock& block)
{
    // Filled inside the block below, so that the filter is locked during the matching but not
    // while messages are sent.
    std::optional<CFilteredBlock> filtered;
    {
        LOCK(peer.cs_filter);
        filtered.emplace(block, peer.peerFilter);
    }
    // Goes ahead of the transactions, so the peer can tell which block they belong to. Those that
    // it already knows are left out.
    peer.PushMessage("merkleblock", *filtered);
    for (const auto& [nIndex, txid] : filtered->vMatchedTxn)
        if (!peer.KnowsInventory({MSG_TX, txid}))
            peer.PushMessage("tx", block.vtx[nIndex]);
}
