/*
 * Tracks what each peer has announced and what it owes us, and picks the blocks to ask it for
 * next. A request is kept twice, in the peer's vBlocksInFlight and in mapInFlightBlocks, so
 * whatever changes one must change the other. FindBlocksToDownload only proposes blocks: they
 * count as in flight once the caller passes them to MarkBlockInFlight, and until MarkBlockReceived
 * or Erase.
 */
#include "messages/peer_sync_states.h"

#include "foundation/assertion.h"
#include "foundation/clock.h"
#include "validation/chain_state.h"

#include <algorithm>

namespace {

// From heights 120 and 100, both start at 100 and then step back together, so they meet at the
// fork. Neither may be null.
const CBlockIndex* LastCommonAncestor(const CBlockIndex* a, const CBlockIndex* b)
{
    const int nHeight = std::min(a->nHeight, b->nHeight);
    a = a->AncestorAt(nHeight);
    b = b->AncestorAt(nHeight);
    while (a != b) {
        a = a->pprev;
        b = b->pprev;
    }
    return a;
}

} // namespace

void CPeerSyncStates::Erase(int nPeerId)
{
    // Entries left behind would keep these blocks from being asked of others, and
    // MarkBlockReceived would fail in Get for a peer that is gone.
    std::erase_if(mapInFlightBlocks, [nPeerId](const auto& item) { return item.second == nPeerId; });
    states.erase(nPeerId);
}

CPeerSyncState* CPeerSyncStates::Find(int nPeerId)
{
    const auto found = states.find(nPeerId);
    return found == states.end() ? nullptr : &found->second;
}

CPeerSyncState& CPeerSyncStates::Get(int nPeerId)
{
    CPeerSyncState* state = Find(nPeerId);
    ASSERT(state != nullptr);
    return *state;
}

bool CPeerSyncStates::HasPreferredPeer() const
{
    return std::ranges::any_of(states, [](const auto& item) { return item.second.fPreferred; });
}

void CPeerSyncStates::ForgetName(const uint256& hash)
{
    for (auto& [nPeerId, state] : states)
        state.namedBlocks.Erase(hash);
}

void CPeerSyncStates::UpdateBestAnnouncedBlock(CPeerSyncState& state) const
{
    const CBlockIndex* pindex =
        state.hashLastUnknown.IsNull() ? nullptr : chain.mapBlockIndex.Find(state.hashLastUnknown);
    // The hash stays, so that a later call can try again.
    if (pindex == nullptr)
        return;
    if (state.pindexBestAnnounced == nullptr || pindex->nChainWork >= state.pindexBestAnnounced->nChainWork)
        state.pindexBestAnnounced = pindex;
    state.hashLastUnknown.SetNull();
}

void CPeerSyncStates::UpdatePeerBestKnownBlock(CPeerSyncState& state, const uint256& hash) const
{
    // The older hash gets its last chance here, as the next line overwrites it.
    UpdateBestAnnouncedBlock(state);
    state.hashLastUnknown = hash;
    UpdateBestAnnouncedBlock(state);
}

void CPeerSyncStates::MarkBlockInFlight(int nPeerId, const CBlockIndex* pindex)
{
    // An earlier request, to whichever peer, has to go first: emplace would leave the old peer in
    // the map.
    MarkBlockReceived(pindex->GetBlockHash());
    Get(nPeerId).vBlocksInFlight.push_back({pindex, GetTimeUs(), mapInFlightBlocks.size()});
    mapInFlightBlocks.emplace(pindex, nPeerId);
}

void CPeerSyncStates::MarkBlockReceived(const uint256& hash)
{
    const auto found = mapInFlightBlocks.find(chain.mapBlockIndex.Find(hash));
    if (found == mapInFlightBlocks.end())
        return;
    CPeerSyncState& state = Get(found->second);
    // This reads found->first, so the map entry goes last.
    std::erase_if(state.vBlocksInFlight, [&](const CInFlightBlock& block) { return block.pindex == found->first; });
    state.nStallingSinceMicros = 0;
    mapInFlightBlocks.erase(found);
}

std::vector<const CBlockIndex*> CPeerSyncStates::FindBlocksToDownload(CPeerSyncState& state,
                                                                      std::optional<int>& staller)
{
    constexpr size_t kMaxInFlight = 16;
    constexpr int kWindow = 1024; // so far may the blocks that we have run ahead of the first that is missing

    std::vector<const CBlockIndex*> vMissing;
    UpdateBestAnnouncedBlock(state);
    const CBlockIndex* pindexBest = state.pindexBestAnnounced;
    if (state.vBlocksInFlight.size() >= kMaxInFlight || pindexBest == nullptr ||
        pindexBest->nChainWork < chain.chainActive.Tip()->nChainWork)
        return vMissing;

    const CBlockIndex*& pindexCommon = state.pindexLastCommon;
    if (pindexCommon == nullptr)
        pindexCommon = chain.chainActive.Tip();
    pindexCommon = LastCommonAncestor(pindexCommon, pindexBest);

    // From a common block at 1000 the window ends at 2024, and the loop may look at 2025 too, just
    // to learn whether the window holds us back. The end stays fixed while pindexCommon moves up.
    const int nWindowEnd = pindexCommon->nHeight + kWindow;
    std::optional<int> firstSource;
    for (int nHeight = pindexCommon->nHeight + 1; nHeight <= std::min(pindexBest->nHeight, nWindowEnd + 1); ++nHeight) {
        const CBlockIndex* pindex = pindexBest->AncestorAt(nHeight);
        if (pindex->nStatus & BLOCK_FAILED_MASK)
            break; // its chain is not valid
        if (pindex->nStatus & BLOCK_HAVE_DATA) {
            if (pindex->nChainTx != 0)
                pindexCommon = pindex;
        } else if (const auto inFlight = mapInFlightBlocks.find(pindex); inFlight != mapInFlightBlocks.end()) {
            if (!firstSource)
                firstSource = inFlight->second;
        } else if (nHeight > nWindowEnd) {
            // Nothing is left to ask for within the window, so the peer that owes the lowest block
            // in flight holds it up, unless it is this one.
            if (vMissing.empty() && firstSource && &Get(*firstSource) != &state)
                staller = firstSource;
            break;
        } else {
            vMissing.push_back(pindex);
            if (vMissing.size() + state.vBlocksInFlight.size() >= kMaxInFlight)
                break;
        }
    }
    return vMissing;
}
