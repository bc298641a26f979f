#pragma once

#include "foundation/locks.h"
#include "foundation/uint256.h"
#include "messages/layer_messages.h"
#include "messages/orphan_transactions.h"
#include "messages/peer_sync_states.h"
#include "messages/stake_uses.h"
#include "messages/sync_turns.h"
#include "net/peer.h"
#include "validation/main_lock.h"

#include <boost/signals2/connection.hpp>

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class CBlock;
class CChainHooks;
class CChainState;
class CPeerNetwork;
class CValidationInterface;
struct CAlert;

struct CMessageSettings
{
    int nBanScore = 100;                 // "-banscore": who reaches it is banned
    size_t nMaxOrphanTransactions = 100; // "-maxorphantx"
    bool fAlerts = true;                 // "-alerts": believe in them and pass them on
};
CMessageSettings MessageSettingsFromArgs();

// The oldest protocol version that peers may speak, before and after the network's switch to the newest one.
int GetMinPeerProtocolVersion(bool fNewProtocolEnforced);
int GetMinPeerProtocolVersion(const CChainHooks& hooks); // now

// What a node says to its peers about the chain, and what it makes of what they say: it greets them, asks for blocks
// and transactions and hands them out, and punishes who breaks the rules.
//
// It works from its making to its end, whenever the network has something to handle or the chain something to tell.
// Chain and network outlive it. Make it before the network starts, and destroy it after the network has stopped and
// nobody gives blocks to the chain any more.
class CPeerMessages
{
public:
    CPeerMessages(CChainState& chain, CPeerNetwork& network, const CMessageSettings& settings = {},
                  CLayerMessages layerMessages = {});
    ~CPeerMessages();
    CPeerMessages(const CPeerMessages&) = delete;
    CPeerMessages& operator=(const CPeerMessages&) = delete;

    // The peer has broken a rule. When its penalties reach the limit, its address is banned.
    void Misbehaving(int nPeerId, int nPenalty) REQUIRES(cs_main);
    // False when there is no such peer. Takes cs_main.
    bool GetPeerSyncStats(int nPeerId, CPeerSyncStats& stats);

private:
    class CChainListener;

    // When a message is handled at all. Otherwise it is ignored, as unknown ones are.
    enum class When
    {
        Always,
        NotWhileImporting,
        FromInboundPeers,
        WithAlerts,
    };
    struct CHandler
    {
        std::string_view command;
        When when;
        // False, for the log, when the peer is at fault.
        bool (CPeerMessages::*Handle)(CNode& peer, CReceivedMessage& message);
    };
    static const std::array<CHandler, 18> kHandlers;

    // The loop, on the thread "msghand": first what a peer wants, then what we want.
    bool ProcessMessages(CNode& peer);
    bool ProcessMessage(CNode& peer, CReceivedMessage& message, const std::string& strCommand);
    bool IsHandled(When when, const CNode& peer) const;
    bool IsImporting() const;
    bool Punish(const CNode& peer, int nPenalty); // takes cs_main; always false

    // Handshake and addresses.
    bool HandleVersion(CNode& peer, CReceivedMessage& message);
    bool HandleVerack(CNode& peer, CReceivedMessage& message);
    bool HandleAddr(CNode& peer, CReceivedMessage& message);
    bool HandleGetAddr(CNode& peer, CReceivedMessage& message);
    bool HandlePing(CNode& peer, CReceivedMessage& message);
    bool HandlePong(CNode& peer, CReceivedMessage& message);
    bool HandleReject(CNode& peer, CReceivedMessage& message);
    void AdvertiseTo(CNode& peer);
    void RelayAddress(const CPeerAddress& address, bool fReachable);

    // Who has which objects, and wants them.
    bool HandleInv(CNode& peer, CReceivedMessage& message);
    bool HandleGetData(CNode& peer, CReceivedMessage& message);
    bool HandleGetBlocks(CNode& peer, CReceivedMessage& message);
    bool HandleMemPool(CNode& peer, CReceivedMessage& message);
    void SendMemPool(CNode& peer);
    void ProcessInv(CNode& peer);
    bool IsInventoryKnown(const CInv& inv) REQUIRES(cs_main);
    // Note what is missing, and tell whether to ask the peer for it at once. Else it is asked for later.
    bool IsWantedAtOnce(CNode& peer, const CInv& inv) REQUIRES(cs_main);
    bool IsBlockWantedAtOnce(CPeerSyncState& state, const uint256& hash) REQUIRES(cs_main);

    // Which blocks we ask for, and whom.
    void NoteKindOfList(CNode& peer, const std::vector<CInv>& vInv);
    bool IsBehind() const REQUIRES(cs_main);
    void ContinueSync(CNode& peer, CPeerSyncState& state) REQUIRES(cs_main);
    void LoadInTurn(CNode& peer, CPeerSyncState& state, bool fBehind) REQUIRES(cs_main);
    void AskForNamed(CNode& peer, CPeerSyncState& state, size_t nMost, bool fWithNews) REQUIRES(cs_main);
    // What follows this block, or the last one before that which we share.
    void AskWhatFollows(CNode& peer, const uint256& hash) REQUIRES(cs_main);
    void AskForBlocks(CNode& peer, const uint256& hashStop); // that follow ours
    void WaitForParent(CNode& peer, const CBlock& block);
    // A block is here that the peer has sent.
    void NoteAccepted(CNode& peer, const uint256& hash, const CReceivedMessage& message);
    void MakeRoom() REQUIRES(cs_main);

    // Answers the peer's requests, until it has to read first. One block at a time, so that others have their turn.
    void ProcessGetData(CNode& peer);
    void ServeBlock(CNode& peer, const CInv& inv);
    void ServeFilteredBlock(CNode& peer, const CBlock& block);
    bool MayServe(const CBlockIndex& index) const REQUIRES(cs_main);
    bool ServeObject(CNode& peer, const CInv& inv);

    // The objects themselves.
    bool HandleTx(CNode& peer, CReceivedMessage& message);
    bool HandleBlock(CNode& peer, CReceivedMessage& message);
    bool HandleAlert(CNode& peer, CReceivedMessage& message);
    void AcceptOrphansOf(const uint256& txid) REQUIRES(cs_main);
    bool TakeIn(CNode& peer, const std::shared_ptr<const CBlock>& pblock, bool fLookAhead, uint64_t nMessage);
    void LookAhead(CNode& peer, const CBlock& block, uint64_t nMessage);
    void RelayAlertTo(CNode& peer, const CAlert& alert);

    // What light clients want to hear of.
    bool HandleFilterLoad(CNode& peer, CReceivedMessage& message);
    bool HandleFilterAdd(CNode& peer, CReceivedMessage& message);
    bool HandleFilterClear(CNode& peer, CReceivedMessage& message);
    bool RefuseFilter(const CNode& peer, const CReceivedMessage& message);

    // What is due to a peer.
    void SendPeerMessages(CNode& peer, bool fTrickle);
    void SendPing(CNode& peer);
    void AdvertiseDaily();
    void SendAddresses(CNode& peer);
    void CarryOutBan(CNode& peer, CPeerSyncState& state);
    void SendInventory(CNode& peer, bool fTrickle);
    void DisconnectIfStalling(CNode& peer, const CPeerSyncState& state);
    void RequestData(CNode& peer, CPeerSyncState& state) REQUIRES(cs_main);
    bool IsDownloadSource(const CNode& peer, const CPeerSyncState& state) const REQUIRES(cs_main);

    // What the chain tells.
    void AnnounceTip(const CBlockIndex* pindexTip);
    void BlockRefused(int nPeerId, const uint256& hash, const CValidationState& blockState);

    // Peers come and go on threads that may not wait for cs_main, so their states follow when somebody holds it.
    struct CPeerChange
    {
        int nPeerId;
        std::optional<CPeerSyncState> newcomer; // none: the peer has gone
    };
    void QueuePeerChange(CPeerChange change);
    CPeerSyncStates& States() REQUIRES(cs_main); // up to date

    CChainState& chain;
    CPeerNetwork& network;
    const CMessageSettings settings;
    const CLayerMessages layerMessages;

    CRecursiveMutex cs_peerChanges;
    std::vector<CPeerChange> vPeerChanges GUARDED_BY(cs_peerChanges);

    CPeerSyncStates states GUARDED_BY(cs_main);
    COrphanTransactions orphans GUARDED_BY(cs_main);
    CSyncTurns turns GUARDED_BY(cs_main);
    int64_t nNextRoomMicros GUARDED_BY(cs_main) = 0;

    // For the thread "msghand" alone.
    const uint256 hashAddressSalt;
    const uint256 hashTrickleSalt;
    CStakeUses stakeUses;
    int64_t nLastAdvertised = 0; // seconds since 1970
    bool fSporksRequested = false;

    std::shared_ptr<CValidationInterface> chainListener;
    std::vector<boost::signals2::scoped_connection> connections;
};
