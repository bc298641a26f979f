#pragma once

#include "chaindata/block.h"
#include "chainstate/block_file_info.h"
#include "foundation/amount.h"
#include "foundation/uint256.h"

#include <cstdint>
#include <memory>
#include <new>
#include <string>
#include <utility>
#include <vector>

// CBlockIndex::nStatus: in the lowest bits how far the block's checks have come, above them flags.
enum BlockStatus : uint32_t
{
    BLOCK_VALID_LINKED = 2,       // the header, and that it may follow its parent
    BLOCK_VALID_TRANSACTIONS = 3, // the transactions by themselves; nTx is known
    BLOCK_VALID_CONNECTABLE = 4,  // that what they spend was there to be spent
    BLOCK_VALID_SIGNATURES = 5,   // and that its owners agreed
    BLOCK_VALID_MASK = 7,

    BLOCK_HAVE_DATA = 8,       // the block is in a block file
    BLOCK_HAVE_UNDO_DATA = 16, // what disconnects it is in an undo file

    BLOCK_FAILED_SELF = 32,
    BLOCK_FAILED_ANCESTOR = 64,
    BLOCK_FAILED_MASK = BLOCK_FAILED_SELF | BLOCK_FAILED_ANCESTOR,
};

// CBlockIndex::nStakeFlags.
enum StakeFlag : uint32_t
{
    STAKE_FLAG_PROOF_OF_STAKE = 1,
    STAKE_FLAG_ENTROPY_BIT = 2,
    STAKE_FLAG_MODIFIER_GENERATED = 4,
};

// A block as the node remembers it: its header, its place in the tree of all blocks and in the files, and what was
// worked out about it. There is one for every header that was accepted; BlockHashMap holds them.
//
// Whoever reads or changes an entry holds the lock of the chain state.
class CBlockIndex
{
public:
    // The tree. What a walk through it reads stands together, for the processor's cache.
    CBlockIndex* pprev = nullptr;        // null for the first block
    CBlockIndex* pskip = nullptr;        // an ancestor further down
    const uint256* pBlockHash = nullptr; // the map's
    int32_t nHeight = 0;
    uint32_t nTime = 0;
    uint256 nChainWork; // of all blocks up to this one

    uint32_t nSequenceId = 0; // the order of arrival; 0 for the chain that was loaded from disk
    uint32_t nStatus = 0;     // BlockStatus
    uint32_t nTx = 0;         // 0 until the block has arrived
    uint32_t nChainTx = 0;    // up to this block; 0 while one of them is missing

    // The place of the data that nStatus says we have.
    int32_t nBlockFile = 0;
    uint32_t nBlockDataPos = 0;
    uint32_t nUndoDataPos = 0;

    // The stake. The outpoint and its time are null in a block that was mined.
    uint32_t nStakeFlags = 0; // StakeFlag
    uint64_t nStakeModifierValue = 0;
    uint32_t nStakeModifierChecksum = 0; // in memory only
    uint32_t nStakeTxTime = 0;
    COutPoint stakePrevout;
    uint256 hashProofOfStake; // in memory only

    // The rest of the header.
    uint256 hashMerkleRoot;
    int32_t nVersion = 0;
    uint32_t nBits = 0;
    uint32_t nNonce = 0;

    CAmount nMintedValue = 0; // by this block
    CAmount nMoneyTotal = 0;  // that exists after it

    CBlockIndex() = default;
    // The entry of a new block: not in the tree yet, and without a hash.
    explicit CBlockIndex(const CBlock& block);

    const uint256& GetBlockHash() const { return *pBlockHash; }
    CBlockHead GetBlockHead() const;
    bool IsStakeBlock() const { return (nStakeFlags & STAKE_FLAG_PROOF_OF_STAKE) != 0; }
    // Nowhere until the block has arrived.
    CBlockFilePos GetBlockPos() const;

    // The median of this block's time and those of the ten before it. A next block must be later.
    int64_t GetMedianTimePast() const;

    // The ancestor at a height, the block itself at its own. Null when there is none.
    CBlockIndex* AncestorAt(int nAncestorHeight);
    const CBlockIndex* AncestorAt(int nAncestorHeight) const;
    // Sets pskip, which lets AncestorAt take logarithmically many steps. Parent and height are set already.
    void BuildSkipLink();

    std::string ToText() const;
};

// The entries of all known blocks, by hash. It owns them, and they stay where they are until it is cleared.
//
// for (CBlockIndex* pindex : mapBlockIndex) visits every entry that is there when it begins, the oldest first.
class BlockHashMap
{
public:
    BlockHashMap() = default;
    BlockHashMap(const BlockHashMap&) = delete;
    BlockHashMap& operator=(const BlockHashMap&) = delete;

    // Null when the hash is unknown.
    CBlockIndex* Find(const uint256& hash) const;

    // The entry of this hash, and whether it is new. A new one is a copy of the entry given, and knows its hash.
    std::pair<CBlockIndex*, bool> Insert(const uint256& hash, const CBlockIndex& entry = {});

    size_t size() const { return nEntries; }
    bool empty() const { return nEntries == 0; }
    void clear();

    class iterator
    {
    public:
        iterator(const BlockHashMap& mapIn, size_t iIn) : map(mapIn), i(iIn) {}
        CBlockIndex* operator*() const { return &map.NodeAt(i).entry; }
        iterator& operator++()
        {
            ++i;
            return *this;
        }
        bool operator==(const iterator& other) const { return i == other.i; }

    private:
        const BlockHashMap& map;
        size_t i;
    };
    iterator begin() const { return {*this, 0}; }
    iterator end() const { return {*this, nEntries}; }

private:
    struct CNode
    {
        uint256 hash; // beside what a walk through the tree reads
        CBlockIndex entry;
    };
    // Chunks are the system's large pages, where it has them: far fewer pages to set up and to find.
    static constexpr size_t kChunkBytes = 2 << 20;
    static constexpr size_t kNodesInChunk = kChunkBytes / sizeof(CNode);
    struct ChunkDeleter
    {
        void operator()(CNode* pNodes) const { ::operator delete(pNodes, std::align_val_t(kChunkBytes)); }
    };
    using Chunk = std::unique_ptr<CNode[], ChunkDeleter>;

    // An open table leads to the nodes. The first bits of a block's hash are random enough to choose the slot, and
    // tell nearly all other hashes from the one wanted without a look at their nodes.
    struct CSlot
    {
        uint32_t nHashBits = 0;
        uint32_t nNode = 0; // counted from 1, as 0 is a free slot
    };
    static constexpr size_t kSlotsAtFirst = 64;

    CNode& NodeAt(size_t i) const { return vChunks[i / kNodesInChunk][i % kNodesInChunk]; }
    // The slot of this hash, or the free one where it belongs.
    size_t SlotOf(const uint256& hash) const;
    void DoubleSlots();
    static Chunk NewChunk(); // without nodes, which Insert makes one by one

    std::vector<Chunk> vChunks;
    size_t nEntries = 0;
    std::vector<CSlot> vSlots = std::vector<CSlot>(kSlotsAtFirst); // a power of two, at most half of them taken
};
