/*
 * Holds the block tree's entries and finds them by hash or by height. BlockHashMap copies each
 * entry into a chunk of nodes and points it at the hash stored beside it. A table of slots leads
 * from a hash to its node. Entries are linked through pprev, and BuildSkipLink() adds a shortcut
 * that AncestorAt() uses to reach far ancestors in few steps.
 */
#include "chainstate/block_index.h"

#include "foundation/format.h"
#include "foundation/platform.h"

#include <algorithm>
#include <array>
#include <type_traits>

namespace {

// 12 (binary 1100) becomes 8 (1000), and a power of two becomes 0.
int ClearLowestBit(int n)
{
    return n & (n - 1);
}

// The height to which the skip link of a block leads: some links are long and some short, so that twice as many blocks
// cost a walk only a few more steps.
int SkipHeightOf(int nHeight)
{
    if (nHeight < 2)
        return 0;
    // 14 leads to 12, but 13 leads to 1: 12 becomes 8, then 0, and 1 is added.
    return nHeight % 2 == 0 ? ClearLowestBit(nHeight) : ClearLowestBit(ClearLowestBit(nHeight - 1)) + 1;
}

// Whether a block's skip link leads on towards the target. It does not pay when the one of its parent leads much
// further down and still not too far.
bool IsSkipBest(int nHeight, int nTarget)
{
    const int nSkip = SkipHeightOf(nHeight);
    const int nSkipOfParent = SkipHeightOf(nHeight - 1);
    // From 14 to target 1 the own link leads to 12, but the parent's leads from 13 straight to 1,
    // so stepping to the parent is better. A link that ends below the target is never taken, as
    // there is no way back up.
    return nSkip == nTarget || (nSkip > nTarget && !(nSkipOfParent < nSkip - 2 && nSkipOfParent >= nTarget));
}

} // namespace

CBlockIndex::CBlockIndex(const CBlock& block)
    : nTime(block.nTime),
      hashMerkleRoot(block.hashMerkleRoot),
      nVersion(block.nVersion),
      nBits(block.nBits),
      nNonce(block.nNonce)
{
    if (block.IsStakeBlock()) {
        nStakeFlags = STAKE_FLAG_PROOF_OF_STAKE;
        stakePrevout = block.vtx[1].vin[0].prevout;
        nStakeTxTime = block.nTime;
    }
}

CBlockHead CBlockIndex::GetBlockHead() const
{
    CBlockHead head;
    head.nVersion = nVersion;
    // The first block has no parent, and its hashPrevBlock stays as CBlockHead sets it.
    if (pprev != nullptr)
        head.hashPrevBlock = pprev->GetBlockHash();
    head.hashMerkleRoot = hashMerkleRoot;
    head.nTime = nTime;
    head.nBits = nBits;
    head.nNonce = nNonce;
    return head;
}

CBlockFilePos CBlockIndex::GetBlockPos() const
{
    return (nStatus & BLOCK_HAVE_DATA) != 0 ? CBlockFilePos{nBlockFile, nBlockDataPos} : CBlockFilePos{};
}

int64_t CBlockIndex::GetMedianTimePast() const
{
    std::array<uint32_t, 11> times;
    size_t nTimes = 0;
    for (const CBlockIndex* pindex = this; pindex != nullptr && nTimes < times.size(); pindex = pindex->pprev)
        times[nTimes++] = pindex->nTime;
    // Near the start there are fewer than 11 times. With an even number this picks the later of
    // the middle two: of two times, the second.
    const auto median = times.begin() + nTimes / 2;
    std::nth_element(times.begin(), median, times.begin() + nTimes);
    return *median;
}

const CBlockIndex* CBlockIndex::AncestorAt(int nAncestorHeight) const
{
    if (nAncestorHeight < 0 || nAncestorHeight > nHeight)
        return nullptr;
    const CBlockIndex* pindex = this;
    while (pindex->nHeight > nAncestorHeight)
        pindex =
            pindex->pskip != nullptr && IsSkipBest(pindex->nHeight, nAncestorHeight) ? pindex->pskip : pindex->pprev;
    return pindex;
}

CBlockIndex* CBlockIndex::AncestorAt(int nAncestorHeight)
{
    return const_cast<CBlockIndex*>(std::as_const(*this).AncestorAt(nAncestorHeight));
}

void CBlockIndex::BuildSkipLink()
{
    // Needs pprev and nHeight to be set. An ancestor without a link only makes the walk slower,
    // since AncestorAt() then falls back to pprev.
    if (pprev != nullptr)
        pskip = pprev->AncestorAt(SkipHeightOf(nHeight));
}

std::string CBlockIndex::ToText() const
{
    return FormatString("CBlockIndex(pprev=%p, nHeight=%d, merkle=%s, hashBlock=%s)", pprev, nHeight,
                        hashMerkleRoot.ToText(), GetBlockHash().ToText());
}

static uint32_t FirstBits(const uint256& hash)
{
    return static_cast<uint32_t>(hash.Low64());
}

size_t BlockHashMap::SlotOf(const uint256& hash) const
{
    const uint32_t nHashBits = FirstBits(hash);
    const size_t nMask = vSlots.size() - 1;
    size_t i = nHashBits & nMask;
    // Ends at the hash's own slot or at the free one where it belongs. It relies on a free slot
    // being there, which Insert() ensures by doubling at half full. nNode is the node's index plus
    // one, so 0 means free.
    while (vSlots[i].nNode != 0 && (vSlots[i].nHashBits != nHashBits || NodeAt(vSlots[i].nNode - 1).hash != hash))
        i = (i + 1) & nMask;
    return i;
}

CBlockIndex* BlockHashMap::Find(const uint256& hash) const
{
    const uint32_t nNode = vSlots[SlotOf(hash)].nNode;
    return nNode == 0 ? nullptr : &NodeAt(nNode - 1).entry;
}

std::pair<CBlockIndex*, bool> BlockHashMap::Insert(const uint256& hash, const CBlockIndex& entry)
{
    // Has to come before SlotOf(), because doubling replaces the slots and would leave the
    // reference below dangling.
    if (vSlots.size() <= 2 * nEntries)
        DoubleSlots();
    CSlot& slot = vSlots[SlotOf(hash)];
    if (slot.nNode != 0)
        return {&NodeAt(slot.nNode - 1).entry, false};

    // A full map gets another chunk and the old nodes stay where they are, so pointers to entries
    // remain valid as it grows.
    if (nEntries == vChunks.size() * kNodesInChunk)
        vChunks.push_back(NewChunk());
    CNode& node = *new (&NodeAt(nEntries)) CNode{hash, entry};
    // The copied entry must point to the hash in its own node, not to the one the caller passed.
    node.entry.pBlockHash = &node.hash;
    slot = {FirstBits(hash), static_cast<uint32_t>(++nEntries)};
    return {&node.entry, true};
}

BlockHashMap::Chunk BlockHashMap::NewChunk()
{
    static_assert(std::is_trivially_destructible_v<CNode>);
    Chunk chunk(static_cast<CNode*>(::operator new(kChunkBytes, std::align_val_t(kChunkBytes))));
    platform::PreferLargePages(chunk.get(), kChunkBytes);
    return chunk;
}

void BlockHashMap::DoubleSlots()
{
    std::vector<CSlot> vDoubled(2 * vSlots.size());
    const size_t nMask = vDoubled.size() - 1;
    for (const CSlot& slot : vSlots) {
        if (slot.nNode == 0)
            continue;
        // The stored hash bits are enough to place a slot again, so no node is read. No hashes are
        // compared either, since each is in the table once.
        size_t i = slot.nHashBits & nMask;
        while (vDoubled[i].nNode != 0)
            i = (i + 1) & nMask;
        vDoubled[i] = slot;
    }
    vSlots.swap(vDoubled);
}

void BlockHashMap::clear()
{
    vChunks.clear();
    // The table must not become empty: the mask is its size minus one, and doubling zero slots
    // gives zero.
    vSlots.assign(kSlotsAtFirst, {});
    nEntries = 0;
}
