/*
 * Connects the chain and the network to the message loop. For each peer, ProcessMessages first
 * serves open requests, then queued announcements, and only then takes one message, checks it and
 * passes it to ProcessMessage, which finds the handler in kHandlers or among the layer messages.
 * Peers that come and go are queued under a lock of their own, and States() applies the queue
 * under cs_main before it gives out the states. Penalties add up in those states, and reaching the
 * limit marks the peer for a ban.
 */
#include "messages/peer_messages.h"

#include "chaindata/chain_params.h"
#include "foundation/assertion.h"
#include "foundation/exception_report.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/random.h"
#include "foundation/text.h"
#include "messages/chain_talk.h"
#include "net/peer_network.h"
#include "validation/chain_state.h"
#include "validation/checkpoints.h"
#include "validation/spork_ids.h"

#include <boost/thread/thread.hpp>

#include <algorithm>

// What the chain tells, as far as peers are concerned.
class CPeerMessages::CChainListener : public CValidationInterface
{
public:
    explicit CChainListener(CPeerMessages& messagesIn) : messages(messagesIn) {}

    void TipUpdated(const CBlockIndex* pindexNew) override { messages.AnnounceTip(pindexNew); }
    void BlockParentMissing(int nPeer) override
    {
        // The peer may have gone in the meantime, and then nobody is asked.
        if (const CNodeHandle peer = messages.network.FindPeerById(nPeer))
            messages.AskForBlocks(*peer, {});
    }
    void BlockReceived(const uint256& hash) override
    {
        // The signature of the override cannot demand the lock that States() requires, so it is
        // checked here.
        cs_main.AssertHeld();
        messages.States().MarkBlockReceived(hash);
    }
    void BlockRefused(int nPeer, const uint256& hash, const CValidationState& state) override
    {
        messages.BlockRefused(nPeer, hash, state);
    }

private:
    CPeerMessages& messages;
};

CMessageSettings MessageSettingsFromArgs()
{
    CMessageSettings settings;
    settings.nBanScore = static_cast<int>(GetArgInt64("-banscore", settings.nBanScore));
    // Without the lower bound, -1 would become the largest size_t and orphans would have no limit.
    // With it, -1 means 0.
    settings.nMaxOrphanTransactions = static_cast<size_t>(std::max<int64_t>(0, GetArgInt64("-maxorphantx", 100)));
    settings.fAlerts = GetArgFlag("-alerts", true);
    return settings;
}

int GetMinPeerProtocolVersion(bool fNewProtocolEnforced)
{
    return fNewProtocolEnforced ? 70920 : 70919;
}

int GetMinPeerProtocolVersion(const CChainHooks& hooks)
{
    return GetMinPeerProtocolVersion(hooks.IsSporkEnabled(SPORK_14_NEW_PROTOCOL_ENFORCEMENT));
}

CPeerMessages::CPeerMessages(CChainState& chainIn, CPeerNetwork& networkIn, const CMessageSettings& settingsIn,
                             CLayerMessages layerMessagesIn)
    : chain(chainIn),
      network(networkIn),
      settings(settingsIn),
      layerMessages(std::move(layerMessagesIn)),
      states(chain),
      hashAddressSalt(RandomHash256()),
      hashTrickleSalt(RandomHash256()),
      chainListener(std::make_shared<CChainListener>(*this))
{
    // ProcessMessage looks here first, so a layer message of the same name would be hidden, or
    // would run just when the built-in one is switched off.
    for (const CHandler& handler : kHandlers)
        ASSERT(layerMessages.FindMessage(std::string(handler.command)) == nullptr);
    chain.signals.Register(chainListener);

    CPeerEventSignals& signals = network.signals;
    connections.emplace_back(signals.GetHeight.connect([this] { return chain.GetChainHeight(); }));
    // The spork is looked up at each call, so a switch at run time counts from the next question
    // on.
    connections.emplace_back(
        signals.GetMinPeerVersion.connect([this] { return GetMinPeerProtocolVersion(chain.hooks); }));
    connections.emplace_back(signals.ProcessMessages.connect([this](CNode& peer) { return ProcessMessages(peer); }));
    connections.emplace_back(
        signals.SendMessages.connect([this](CNode& peer, bool fTrickle) { SendPeerMessages(peer, fTrickle); }));
    connections.emplace_back(signals.InitializeNode.connect([this](int nPeerId, CNode& peer) {
        // The talk is made at once, as it belongs to the peer itself. The state has to wait in the
        // queue for cs_main.
        peer.talk = std::make_unique<CChainTalk>();
        CPeerSyncState state;
        state.address = peer.peerAddress;
        state.strName = peer.strConnectName;
        QueuePeerChange({nPeerId, std::move(state)});
    }));
    connections.emplace_back(
        signals.FinalizeNode.connect([this](int nPeerId) { QueuePeerChange({nPeerId, std::nullopt}); }));
}

CPeerMessages::~CPeerMessages()
{
    // The slots and the listener refer to this object, so both are cut off before its members go.
    connections.clear();
    chain.signals.Unregister(chainListener.get());
}

void CPeerMessages::QueuePeerChange(CPeerChange change)
{
    {
        // This lock ends before cs_main is tried. States() takes the two in the opposite order,
        // cs_main first.
        LOCK(cs_peerChanges);
        vPeerChanges.push_back(std::move(change));
    }
    // When cs_main is busy, the change stays in the queue, and the next call of States() applies
    // it.
    TRY_LOCK(cs_main, lockMain);
    if (lockMain)
        States();
}

CPeerSyncStates& CPeerMessages::States()
{
    std::vector<CPeerChange> vChanges;
    {
        LOCK(cs_peerChanges);
        // The swap keeps the lock short, and the changes are then applied without it.
        vChanges.swap(vPeerChanges);
    }
    // The order of the queue matters: a peer that came and went between two calls is added first
    // and then removed, with its orphans and its turn.
    for (CPeerChange& change : vChanges) {
        if (change.newcomer) {
            states.Add(change.nPeerId, std::move(*change.newcomer));
            continue;
        }
        const CPeerSyncState& state = states.Get(change.nPeerId);
        // Only a peer that stayed connected without a penalty vouches for its address. The address
        // is read from the state, so this must come before the state is erased.
        if (state.nMisbehavior == 0 && state.fCurrentlyConnected)
            network.addressManager.MarkConnected(state.address);
        orphans.EraseOfPeer(change.nPeerId);
        turns.Remove(change.nPeerId);
        states.Erase(change.nPeerId);
    }
    return states;
}

void CPeerMessages::Misbehaving(int nPeerId, int nPenalty)
{
    CPeerSyncState* state = States().Find(nPeerId);
    // A peer may be gone when its penalty arrives, for example after a block of its was checked,
    // and then there is nothing to note.
    if (nPenalty == 0 || state == nullptr)
        return;
    const int nBefore = state->nMisbehavior;
    state->nMisbehavior += nPenalty;
    // True only for the penalty that crosses the limit. With a limit of 100, going from 90 to 110
    // sets the ban, and going on from 110 to 120 does not set it again.
    const bool fExceeded = nBefore < settings.nBanScore && state->nMisbehavior >= settings.nBanScore;
    state->fBanPending |= fExceeded;
    if (fExceeded)
        LogFormat("Misbehaving: %s (%d -> %d) BAN THRESHOLD EXCEEDED\n", state->strName, nBefore, state->nMisbehavior);
    else
        LogLimited("Misbehaving: %s (%d -> %d)\n", state->strName, nBefore, state->nMisbehavior);
}

bool CPeerMessages::Punish(const CNode& peer, int nPenalty)
{
    LOCK(cs_main);
    Misbehaving(peer.nPeerId, nPenalty);
    // A handler can end with this result, and ProcessMessages then logs the message as failed.
    return false;
}

bool CPeerMessages::GetPeerSyncStats(int nPeerId, CPeerSyncStats& stats)
{
    LOCK(cs_main);
    const CPeerSyncState* state = States().Find(nPeerId);
    if (state == nullptr)
        return false;
    const auto HeightOf = [](const CBlockIndex* pindex) { return pindex ? pindex->nHeight : -1; };
    // The empty list at the end drops heights that the caller's object may still hold from before.
    // A height of -1 means that no such block is known.
    stats = {state->nMisbehavior, HeightOf(state->pindexBestAnnounced), HeightOf(state->pindexLastCommon), {}};
    for (const CInFlightBlock& block : state->vBlocksInFlight)
        stats.vHeightsInFlight.push_back(block.pindex->nHeight);
    return true;
}

void CPeerMessages::AnnounceTip(const CBlockIndex* pindexTip)
{
    constexpr int64_t kNearlySynced = 2000;
    const int nCheckpoint = GetCheckpointHeightEstimate(chain.settings.fUseCheckpoints);
    const CInv inv(MSG_BLOCK, pindexTip->GetBlockHash());
    for (const CNodeHandle& peer : network.Peers()) {
        // A peer that announced 10000 hears of tips from 8001 on. One that announced nothing, -1,
        // is measured by the checkpoint estimate instead.
        const int nAnnounced = peer->nAnnouncedHeight;
        // Who has far more blocks than we do, does not want ours.
        if (pindexTip->nHeight > (nAnnounced == -1 ? nCheckpoint : nAnnounced - kNearlySynced))
            peer->QueueInventory(inv);
    }
    network.WakeMessageHandler();
}

void CPeerMessages::BlockRefused(int nPeerId, const uint256& hash, const CValidationState& blockState)
{
    cs_main.AssertHeld();
    if (CPeerSyncState* state = States().Find(nPeerId)) {
        // The reject is only noted in the state here, with its reason cut to MAX_REJECT_REASON
        // characters.
        state->fBlockRefused = true;
        state->vBlockRejects.push_back(
            {blockState.GetRejectCode(), blockState.GetRejectReason().substr(0, MAX_REJECT_REASON), hash});
    }
    // Finds the state anew, so it does nothing for a peer that has gone, nor for a score of 0.
    Misbehaving(nPeerId, blockState.GetBanScore());
}

// The loop.

const std::array<CPeerMessages::CHandler, 18> CPeerMessages::kHandlers{{
    {"version", When::Always, &CPeerMessages::HandleVersion},
    {"verack", When::Always, &CPeerMessages::HandleVerack},
    {"addr", When::Always, &CPeerMessages::HandleAddr},
    {"getaddr", When::FromInboundPeers, &CPeerMessages::HandleGetAddr},
    {"ping", When::Always, &CPeerMessages::HandlePing},
    {"pong", When::Always, &CPeerMessages::HandlePong},
    {"reject", When::Always, &CPeerMessages::HandleReject},
    {"inv", When::Always, &CPeerMessages::HandleInv},
    {"getdata", When::Always, &CPeerMessages::HandleGetData},
    {"getblocks", When::Always, &CPeerMessages::HandleGetBlocks},
    {"getheaders", When::Always, &CPeerMessages::HandleGetBlocks},
    {"mempool", When::Always, &CPeerMessages::HandleMemPool},
    {"tx", When::Always, &CPeerMessages::HandleTx},
    {"block", When::NotWhileImporting, &CPeerMessages::HandleBlock},
    {"alert", When::WithAlerts, &CPeerMessages::HandleAlert},
    {"filterload", When::Always, &CPeerMessages::HandleFilterLoad},
    {"filteradd", When::Always, &CPeerMessages::HandleFilterAdd},
    {"filterclear", When::Always, &CPeerMessages::HandleFilterClear},
}};

bool CPeerMessages::IsImporting() const
{
    return chain.fImporting || chain.reindexing;
}

bool CPeerMessages::IsHandled(When when, const CNode& peer) const
{
    switch (when) {
    case When::Always:
        return true;
    case When::NotWhileImporting:
        return !IsImporting();
    case When::FromInboundPeers:
        return peer.fIncoming;
    case When::WithAlerts:
        return settings.fAlerts;
    }
    // Reached only by a value outside the enum.
    return false;
}

// Returns false only for a wrong message start. A bad header, a wrong checksum or a failed handler
// costs that one message, and the result is still true.
bool CPeerMessages::ProcessMessages(CNode& peer)
{
    const CChainTalk& talk = TalkWith(peer);
    ProcessGetData(peer);
    // Asked after ProcessGetData, whose answers may have filled the queue. When it is full, open
    // requests and announcements do not end the round, and TakeMessage is told so.
    const bool fAnswersOnly = peer.IsSendQueueFull();
    if (peer.IsDisconnectRequested() || (!fAnswersOnly && !talk.vGetDataQueue.empty()))
        return true; // answers leave in the order of the requests
    // Announcements that wait are dealt with before a new message is taken, and they use up this
    // round.
    if (!fAnswersOnly && !talk.vInvQueue.empty()) {
        ProcessInv(peer);
        return true;
    }
    std::optional<CReceivedMessage> message = peer.TakeMessage(fAnswersOnly);
    if (!message)
        return true;

    const CMessageHeader& header = message->hdr;
    const std::string strCommand = header.CommandText();
    // The command comes from the peer, so log lines show the sanitized text, while the search for
    // a handler uses the exact one.
    const std::string strShown = SanitizeText(strCommand);
    if (header.pchStart != Params().GetMessageStart()) {
        LogLimited("PROCESSMESSAGE: INVALID MESSAGESTART %s peer=%d\n", strShown, peer.nPeerId);
        return false;
    }
    if (!header.IsValid()) {
        LogLimited("PROCESSMESSAGE: ERRORS IN HEADER %s peer=%d\n", strShown, peer.nPeerId);
        return true;
    }
    // Computed over the payload as received, before any handler reads from it.
    const uint32_t nChecksum = MessageChecksum({message->vPayload.begin(), message->vPayload.end()});
    if (nChecksum != header.nChecksum) {
        LogLimited("ProcessMessages(%s, %u bytes): CHECKSUM ERROR nChecksum=%08x hdr.nChecksum=%08x\n", strShown,
                   header.nMessageSize, nChecksum, header.nChecksum);
        return true;
    }

    // Stays false when an exception is caught below, so the failure is logged as well.
    bool fHandled = false;
    try {
        fHandled = ProcessMessage(peer, *message, strCommand);
        boost::this_thread::interruption_point();
    } catch (const std::ios_base::failure& e) {
        // Streams throw this when a payload cannot be read. The peer is told only while its send
        // queue has room.
        if (!peer.IsSendQueueFull())
            peer.PushMessage("reject", strCommand, REJECT_MALFORMED, std::string("error parsing message"));
        const std::string_view text = e.what();
        if (text.find("end of data") != text.npos)
            LogLimited("ProcessMessages(%s, %u bytes): Exception '%s' caught, normally caused by a message being "
                       "shorter than its stated length\n",
                       strShown, header.nMessageSize, text);
        else
            LogLimited("ProcessMessages(%s, %u bytes): Exception '%s' caught\n", strShown, header.nMessageSize, text);
    } catch (const boost::thread_interrupted&) {
        // This type does not derive from std::exception. Without its own clause the last one would
        // swallow it, and the thread would not stop when interrupted.
        throw;
    } catch (const std::exception& e) {
        ReportExceptionContinue(&e, "ProcessMessages()");
    } catch (...) {
        ReportExceptionContinue(nullptr, "ProcessMessages()");
    }
    if (!fHandled)
        LogLimited("ProcessMessage(%s, %u bytes) FAILED peer=%d\n", strShown, header.nMessageSize, peer.nPeerId);
    return true;
}

bool CPeerMessages::ProcessMessage(CNode& peer, CReceivedMessage& message, const std::string& strCommand)
{
    RandAddSeedPerfmon();
    LogFormatCategory("net", "received: %s (%u bytes) peer=%d\n", SanitizeText(strCommand), message.vPayload.size(),
                      peer.nPeerId);
    const std::optional<int>& nDrop = network.options.nDropMessagesTest;
    // For tests: with 10, about one message in ten is lost. It counts as handled, so no failure is
    // logged.
    if (nDrop && RandomIntBelow(*nDrop) == 0) {
        LogFormat("dropmessagestest DROPPING RECV MESSAGE\n");
        return true;
    }
    // Until the version is known, any other message costs one point and reaches no handler. With
    // the default limit of 100, the hundredth leads to a ban.
    if (peer.nPeerVersion == 0 && strCommand != "version")
        return Punish(peer, 1);

    const auto handler = std::ranges::find(kHandlers, strCommand, &CHandler::command);
    // A built-in message that is switched off falls through to the search below, which finds
    // nothing, as the constructor has ruled out shared names.
    if (handler != kHandlers.end() && IsHandled(handler->when, peer))
        return (this->*handler->Handle)(peer, message);
    // A layer handler reports faults through the callback alone. Its messages count as handled
    // even when it punishes the peer.
    if (const CLayerMessages::MessageHandler* Handle = layerMessages.FindMessage(strCommand))
        (*Handle)(peer, message.vPayload, [&](int nPenalty) { Punish(peer, nPenalty); });
    return true;
}
