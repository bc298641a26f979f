/*
 * Takes in what peers send of transactions, blocks, alerts and bloom filters, and punishes the
 * sender for what breaks the rules. A transaction goes to the memory pool, and if accepted it is
 * relayed and frees the orphans that waited for it. A block first settles what its sender owes;
 * then it waits for its parent, or is taken in by the chain and perhaps refused. Verdicts on
 * blocks and transactions go back to the sender as "reject". The state of the peers' sync is
 * touched under cs_main, which HandleBlock gives up before the chain processes the block.
 */
#include "foundation/log.h"
#include "foundation/version.h"
#include "messages/chain_talk.h"
#include "messages/peer_messages.h"
#include "net/peer_network.h"
#include "net/settings.h"
#include "validation/alerts.h"
#include "validation/chain_state.h"

#include <deque>
#include <set>

// Transactions, blocks and alerts as they come from peers, and the filters of light clients.

namespace {

// What no valid transaction or block can be is not even read: that takes many times its size.
bool IsTooLarge(const CReceivedMessage& message)
{
    // A payload of exactly MAX_BLOCK_SIZE still passes. The log call stands behind the && and is
    // reached only beyond that; its false is turned into the result true.
    return message.vPayload.size() > MAX_BLOCK_SIZE &&
           !ReportError("message %s size() = %u", message.hdr.CommandText(), message.vPayload.size());
}

// Who reads nothing needs no reasons: there could be very many of them.
void SendReject(CNode& peer, const std::string& strCommand, const CValidationState& state, const uint256& hash)
{
    if (peer.IsSendQueueFull())
        return;
    peer.PushMessage("reject", strCommand, state.GetRejectCode(), state.GetRejectReason().substr(0, MAX_REJECT_REASON),
                     hash);
}

} // namespace

bool CPeerMessages::HandleTx(CNode& peer, CReceivedMessage& message)
{
    if (IsTooLarge(message))
        return Punish(peer, 100);
    CTransaction tx;
    message.vPayload >> tx;
    const uint256& txid = tx.GetHash();
    // Noted before the verdict: the sender has it, whether we accept it or not.
    peer.MarkInventoryKnown({MSG_TX, txid});

    LOCK(cs_main);
    // The question is answered even if the transaction turns out to be invalid, so no other peer
    // has to be asked because of it.
    network.requestTimes.Erase({MSG_TX, txid});
    CValidationState state;
    bool fMissingInputs = false;
    if (chain.AcceptToMemoryPool(state, tx, {}, &fMissingInputs)) {
        network.RelayTransactionToPeers(tx);
        LogFormatCategory("mempool", "AcceptToMemoryPool: peer=%d %s : accepted %s (poolsz %u)\n", peer.nPeerId,
                          peer.GetSubVersion(), txid.ToText(), chain.mempool.Count());
        AcceptOrphansOf(txid);
    } else if (fMissingInputs) {
        // The peer's id is kept with the orphan, so that a verdict reached later, in
        // AcceptOrphansOf, falls on the one who sent it.
        orphans.Add(tx, peer.nPeerId);
        if (const size_t nEvicted = orphans.Limit(settings.nMaxOrphanTransactions))
            LogFormatCategory("mempool", "mapOrphan overflow, removed %u tx\n", nEvicted);
    } else if (peer.fWhitelistedPeer) {
        // The pool has refused it, but what a whitelisted peer sends is passed on regardless. The
        // check of the state below still applies to it.
        network.RelayTransactionToPeers(tx);
    }

    if (state.IsInvalid()) {
        LogFormatCategory("mempool", "%s from peer=%d %s was not accepted into the memory pool: %s\n", txid.ToText(),
                          peer.nPeerId, peer.GetSubVersion(), state.GetRejectReason());
        SendReject(peer, "tx", state, txid);
        Misbehaving(peer.nPeerId, state.GetBanScore());
    }
    return true;
}

// The transaction is in the pool now, and with it whatever waited for it and is valid.
void CPeerMessages::AcceptOrphansOf(const uint256& txid)
{
    std::set<int> setPunished; // once is enough, and then their other orphans are not looked at
    // Each accepted orphan joins the queue, as others may wait for it in turn. If B spends A and C
    // spends B, A brings in B, and B then brings in C. The caller holds cs_main throughout.
    std::deque<uint256> queue{txid};
    for (; !queue.empty(); queue.pop_front()) {
        for (const auto& [tx, nFromPeer] : orphans.ChildrenOf(queue.front())) {
            // Skips the Erase below as well, so these orphans stay where they are.
            if (setPunished.contains(nFromPeer))
                continue;
            const uint256& hash = tx.GetHash();
            CValidationState state;
            bool fMissingInputs = false;
            if (chain.AcceptToMemoryPool(state, tx, {}, &fMissingInputs)) {
                LogFormatCategory("mempool", "   accepted orphan tx %s\n", hash.ToText());
                network.RelayTransactionToPeers(tx);
                queue.push_back(hash);
            } else if (fMissingInputs) {
                // Another parent is still missing, so it stays an orphan and may be tried again
                // when that one comes.
                continue;
            } else {
                // A refusal without a ban score costs the sender nothing, but the orphan is
                // removed all the same.
                if (state.IsInvalid() && state.GetBanScore() > 0) {
                    Misbehaving(nFromPeer, state.GetBanScore());
                    setPunished.insert(nFromPeer);
                    LogFormatCategory("mempool", "   invalid orphan tx %s\n", hash.ToText());
                }
                LogFormatCategory("mempool", "   removed orphan tx %s\n", hash.ToText());
            }
            // Reached when the orphan was accepted or refused for good; in neither case is there
            // anything left to wait for.
            orphans.Erase(hash);
        }
    }
}

bool CPeerMessages::HandleBlock(CNode& peer, CReceivedMessage& message)
{
    if (IsTooLarge(message))
        return Punish(peer, 100);
    // LookAhead may have handed over these same bytes already. Then the block that was read from
    // them is used, and the payload is not read a second time.
    std::shared_ptr<const CBlock> pblock = chain.FindBlockReadAhead({message.vPayload.data(), message.vPayload.size()});
    if (!pblock) {
        const auto pblockNew = std::make_shared<CBlock>();
        message.vPayload >> *pblockNew;
        pblock = pblockNew;
    }
    const uint256 hash = pblock->GetHash();
    LogFormatCategory("net", "received block %s peer=%d\n", hash.ToText(), peer.nPeerId);

    // Gathered under one lock and used after it is released, so they tell how things stood when
    // the block came.
    bool fParentKnown, fHaveData, fLookAhead;
    {
        LOCK(cs_main);
        States().MarkBlockReceived(hash);
        CPeerSyncState& peerState = States().Get(peer.nPeerId);
        // Also for a block that has come too early: it is an answer, and it shows which earlier
        // questions the peer has passed over.
        peerState.namedBlocks.Received(hash);
        // Only for a peer that has its turn in the initial sync and has had no block refused, so
        // that no signatures are checked in vain behind a bad block.
        fLookAhead = !peerState.fBlockRefused && chain.IsInitialSync() && turns.Has(peer.nPeerId);
        const CBlockIndex* pindex = chain.mapBlockIndex.Find(hash);
        fHaveData = pindex && (pindex->nStatus & BLOCK_HAVE_DATA);
        // A block that is in the index itself needs no search for its parent.
        fParentKnown = pindex || chain.mapBlockIndex.Find(pblock->hashPrevBlock);
        if (fParentKnown)
            peerState.namedBlocks.Erase(hash);
    }
    if (!fParentKnown) {
        // The name is not erased in this case, so the block can be asked for again once its parent
        // is here.
        WaitForParent(peer, *pblock);
        return true;
    }
    peer.MarkInventoryKnown({MSG_BLOCK, hash});
    if (fHaveData)
        LogFormatCategory("net", "%s : Already processed block %s, skipping ProcessNewBlock()\n", "ProcessMessage",
                          hash.ToText());
    // A block whose data we have counts as accepted. The || then skips TakeIn, so the sender of a
    // duplicate is not punished, and NoteAccepted still hears of it.
    if (fHaveData || TakeIn(peer, pblock, fLookAhead, message.nNumber))
        NoteAccepted(peer, hash, message);
    return true;
}

// False when it was refused.
bool CPeerMessages::TakeIn(CNode& peer, const std::shared_ptr<const CBlock>& pblock, bool fLookAhead, uint64_t nMessage)
{
    constexpr int64_t kClockRetrySeconds = 5;
    // Checked before the chain does any work on the block. The use is only counted further down,
    // once a block has been accepted, so refused blocks do not add to it.
    if (stakeUses.IsUsedUp(peer.peerAddress, *pblock))
        return Punish(peer, 10);

    // Has to come before ProcessNewBlock, or there would be no time in which the waiting blocks
    // could be checked alongside this one.
    if (fLookAhead)
        LookAhead(peer, *pblock, nMessage);
    else if (!chain.IsInitialSync())
        chain.BeginTurnOf(*pblock); // what still waits since the sync would keep its memory
    const uint256 hash = pblock->GetHash();
    CValidationState state;
    const bool fAccepted = chain.ProcessNewBlock(state, peer.nPeerId, pblock);
    if (fAccepted) {
        stakeUses.Add(peer.peerAddress, *pblock);
    } else {
        LOCK(cs_main);
        // The lock was not held while the block was processed, so the state is looked up afresh,
        // and the peer may have none any more.
        if (CPeerSyncState* peerState = States().Find(peer.nPeerId)) {
            // Set after any failure, even one of ours. From then on HandleBlock does not look
            // ahead for this peer.
            peerState->fBlockRefused = true;
            // Not after a failure of ours, such as a full disk: then the block has to come again.
            if (state.IsInvalid())
                peerState->namedBlocks.Refuse(hash);
        }
    }
    if (state.IsInvalid()) {
        SendReject(peer, "block", state, hash);
        Punish(peer, state.GetBanScore());
        // Our clock may be behind. Nobody announces a block twice, and without it we would stay behind it.
        if (state.GetRejectReason() == "time-too-new")
            peer.ScheduleRepeatedRequest({MSG_BLOCK, hash}, kClockRetrySeconds);
    }
    peer.DisconnectOldProtocol(GetMinPeerProtocolVersion(chain.hooks), "block");
    return fAccepted;
}

// Hands out the blocks that wait behind this one, for their signatures to be checked meanwhile.
void CPeerMessages::LookAhead(CNode& peer, const CBlock& block, uint64_t nMessage)
{
    CChainTalk& talk = TalkWith(peer);
    // The number of the last message looked at. If that is 12 while message 10 is handled and the
    // turn goes on, 11 and 12 are not handed out twice. When BeginTurnOf returns false, the search
    // starts again behind 10.
    talk.nLookedAt = chain.BeginTurnOf(block) ? std::max(talk.nLookedAt, nMessage) : nMessage;
    while (chain.HasRoomToLookAhead()) {
        std::vector<unsigned char> bytes = peer.CopyBlockAfter(talk.nLookedAt);
        // No further block waits, though there would be room for one.
        if (bytes.empty())
            return;
        chain.LookAhead(std::move(bytes));
    }
}

bool CPeerMessages::HandleAlert(CNode& peer, CReceivedMessage& message)
{
    CChainTalk& talk = TalkWith(peer);
    CAlert alert;
    message.vPayload >> alert;
    const uint256 hash = alert.GetPayloadHash();
    if (talk.setKnownAlerts.contains(hash))
        return true;
    // A refused alert is not noted as known, so sending it again is punished again.
    if (!networkAlerts.AcceptAlert(alert)) {
        Punish(peer, 10);
        return true;
    }
    // Before the loop, which also comes to the sender: RelayAlertTo finds the hash in its set and
    // sends nothing back.
    talk.setKnownAlerts.insert(hash);
    for (const CNodeHandle& other : network.Peers())
        RelayAlertTo(*other, alert);
    return true;
}

// Once to each peer, and only while the alert concerns it, us or everybody.
void CPeerMessages::RelayAlertTo(CNode& peer, const CAlert& alert)
{
    // The insertion stands last, so a peer without a version yet, or an alert that is not active,
    // leaves no mark, and the alert can still be sent later.
    if (!alert.IsActive() || peer.nPeerVersion == 0 ||
        !TalkWith(peer).setKnownAlerts.insert(alert.GetPayloadHash()).second)
        return;
    if (alert.AppliesToVersion(peer.nPeerVersion, peer.GetSubVersion()) || alert.AppliesToMe() ||
        GetNetworkAdjustedTime() < alert.nRelayUntil)
        peer.PushMessage("alert", alert);
}

bool CPeerMessages::HandleFilterLoad(CNode& peer, CReceivedMessage& message)
{
    if (RefuseFilter(peer, message))
        return true;
    CPeerBloomFilter filter;
    message.vPayload >> filter;
    // Read into a local filter first, so cs_filter is held only for the move, and a payload that
    // ends early leaves the old filter as it was.
    if (filter.IsWithinSizeLimits()) {
        LOCK(peer.cs_filter);
        peer.peerFilter = std::move(filter);
    } else {
        Punish(peer, 100);
    }
    // A peer may have asked in its version message for no transactions until it loads a filter.
    // Now it gets them.
    peer.fAcceptsTxRelay = true;
    return true;
}

bool CPeerMessages::HandleFilterAdd(CNode& peer, CReceivedMessage& message)
{
    if (RefuseFilter(peer, message))
        return true;
    std::vector<unsigned char> vElement;
    message.vPayload >> vElement;
    // No script can push a larger element, so there would be nothing for it to match.
    if (vElement.size() > MAX_SCRIPT_ELEMENT_SIZE) {
        Punish(peer, 100);
        return true;
    }
    LOCK(peer.cs_filter);
    peer.peerFilter.InsertKey(vElement);
    return true;
}

bool CPeerMessages::HandleFilterClear(CNode& peer, CReceivedMessage& message)
{
    if (RefuseFilter(peer, message))
        return true;
    {
        LOCK(peer.cs_filter);
        peer.peerFilter = CPeerBloomFilter();
    }
    peer.fAcceptsTxRelay = true;
    return true;
}

// We did not offer to filter anything.
bool CPeerMessages::RefuseFilter(const CNode& peer, const CReceivedMessage& message)
{
    // The handlers read true as "already dealt with" and stop before they touch the payload or the
    // filter.
    if (nLocalServices & NODE_BLOOM)
        return false;
    LogLimited("bloom message=%s\n", message.hdr.CommandText());
    Punish(peer, 100);
    return true;
}
