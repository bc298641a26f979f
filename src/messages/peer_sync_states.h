#pragma once

#include "chainstate/block_index.h"
#include "chainstate/validation_state.h"
#include "foundation/uint256.h"
#include "messages/named_blocks.h"
#include "sockets/network_endpoint.h"
#include "validation/main_lock.h"

#include <cstddef>
#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <string>
#include <vector>

class CChainState;

// More of a reason peers do not read.
inline constexpr size_t MAX_REJECT_REASON = 111;

// Why a block of the peer's was refused, until the peer is told.
struct CBlockRejectNote
{
    RejectCode code;
    std::string strReason;
    uint256 hash;
};

struct CInFlightBlock
{
    const CBlockIndex* pindex;
    int64_t nTimeMicros;
    size_t nQueuedBefore; // blocks that were in flight from anybody
};

// What a connected peer means to us: which blocks it has, and how badly it has behaved.
struct CPeerSyncState
{
    CNetworkEndpoint address;
    std::string strName;
    int nAnnouncedHeight = -1;        // of its chain, when it connected
    bool fCurrentlyConnected = false; // its address is worth remembering as good

    int nMisbehavior = 0;
    bool fBanPending = false;
    std::vector<CBlockRejectNote> vBlockRejects;

    bool fPreferred = false;     // we download from it rather than from others
    bool fSyncRequested = false; // it was asked for the blocks that follow ours
    CNamedBlocks namedBlocks;
    bool fNamesNews = false;            // its last "inv" names one block alone
    std::optional<uint256> hashListEnd; // more blocks follow after this one, which ends a full list
    const CBlockIndex* pindexBestAnnounced = nullptr;
    uint256 hashLastUnknown;                       // a block that it announced last and that we did not have then
    const CBlockIndex* pindexLastCommon = nullptr; // up to there, we have all that it has
    std::deque<CInFlightBlock> vBlocksInFlight;    // the oldest first
    int64_t nStallingSinceMicros = 0;              // all others wait for a block that it owes us
    bool fBlockRefused = false;                    // that it has sent
};

// What commands and displays show of it.
struct CPeerSyncStats
{
    int nMisbehavior = 0;
    int nSyncHeight = -1; // of the best block that it has announced, -1 without one
    int nCommonHeight = -1;
    std::vector<int> vHeightsInFlight;
};

// The states of all connected peers, by the peer's id. cs_main guards everything here.
class CPeerSyncStates
{
public:
    explicit CPeerSyncStates(const CChainState& chainIn) : chain(chainIn) {}

    void Add(int nPeerId, CPeerSyncState state) { states.emplace(nPeerId, std::move(state)); }
    void Erase(int nPeerId);
    // Null when there is no such peer any more.
    CPeerSyncState* Find(int nPeerId);
    // Of a peer that must be there.
    CPeerSyncState& Get(int nPeerId);

    bool HasPreferredPeer() const;
    // The block is here: nobody needs to be asked for it any more.
    void ForgetName(const uint256& hash);

    // The peer has announced a block.
    void UpdatePeerBestKnownBlock(CPeerSyncState& state, const uint256& hash) const REQUIRES(cs_main);

    // Blocks in flight: asked for by FindBlocksToDownload and not here yet. Each comes from one peer. There are few of
    // them: only what was refused and gets another chance is known without being here. All others are asked for by the
    // names that peers tell (sync_turns.h, named_blocks.h).
    void MarkBlockInFlight(int nPeerId, const CBlockIndex* pindex) REQUIRES(cs_main);
    void MarkBlockReceived(const uint256& hash) REQUIRES(cs_main);

    // Blocks of this peer's best chain that we know of but do not have, the lowest first, as many as it may be asked
    // for now. `staller` becomes the peer that keeps us from asking for more, if one does.
    std::vector<const CBlockIndex*> FindBlocksToDownload(CPeerSyncState& state, std::optional<int>& staller)
        REQUIRES(cs_main);

private:
    void UpdateBestAnnouncedBlock(CPeerSyncState& state) const REQUIRES(cs_main);

    const CChainState& chain;
    std::map<int, CPeerSyncState> states;
    std::map<const CBlockIndex*, int> mapInFlightBlocks; // and the peers that they come from
};
