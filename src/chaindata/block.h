#pragma once

#include "chaindata/transaction.h"
#include "foundation/serialize.h"
#include "foundation/uint256.h"

#include <cstddef>
#include <cstdint>
#include <mutex>
#include <string>
#include <type_traits>
#include <vector>

// No block of the chain takes more bytes.
inline constexpr size_t MAX_BLOCK_SIZE = 2'000'000;

// The header that names a block and binds its contents. It is hashed and stored as it lies in memory.
struct CBlockHead
{
    int32_t nVersion = 4;
    uint256 hashPrevBlock;
    uint256 hashMerkleRoot;
    uint32_t nTime = 0; // seconds since 1970
    uint32_t nBits = 0; // the target, in compact form
    uint32_t nNonce = 0;

    // Computed at every call, which takes microseconds.
    uint256 GetHash() const;

    bool operator==(const CBlockHead&) const = default;

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        stream.write(this, sizeof(CBlockHead));
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        stream.read(this, sizeof(CBlockHead));
    }
};
static_assert(sizeof(CBlockHead) == 80 && std::is_trivially_copyable_v<CBlockHead>);

// A block: its header, its transactions, and the staker's signature when a coin was staked for it.
//
// What a block has computed of itself it remembers, together with what it was computed from: changed fields are
// noticed. Several threads may ask a constant block at the same time.
class CBlock : public CBlockHead
{
public:
    std::vector<CTransaction> vtx;                // the coinbase first, the coinstake second
    std::vector<unsigned char> vchBlockSignature; // of the header's hash; empty without a coinstake
    CScript scriptBlockPayee;                     // in memory only

    CBlock() = default;
    explicit CBlock(const CBlockHead& head) : CBlockHead(head) {}
    void Clear() { *this = CBlock(); }
    bool operator==(const CBlock&) const = delete; // that of the header would not see the transactions

    // The header's hash, computed once.
    uint256 GetHash() const;
    bool IsStakeBlock() const { return vtx.size() >= 2 && vtx[1].IsStakeTx(); }

    // Builds the merkle tree over the transactions' ids and returns its root, zero without transactions.
    // `pMutated` tells whether the list may end in repeated transactions, which would not change the root.
    uint256 FillMerkleCache(bool* pMutated = nullptr) const;
    // What ApplyMerkleBranch needs to lead from the transaction at `index` to the root.
    std::vector<uint256> MerkleBranchOf(size_t index) const;

    std::string ToText() const;

    // Blocks without a coinstake have no signature field, not even an empty one.
    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        CBlockHead::Serialize(stream);
        ::Serialize(stream, vtx);
        if (IsStakeBlock())
            ::Serialize(stream, vchBlockSignature);
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        CBlockHead::Unserialize(stream);
        ::Unserialize(stream, vtx);
        vchBlockSignature.clear();
        if (IsStakeBlock())
            ::Unserialize(stream, vchBlockSignature);
    }

private:
    bool HasMerkleCache() const;

    // A copied block works its results out for itself.
    struct CCache
    {
        std::mutex cs;
        CBlockHead head;
        uint256 hashOfHead; // zero until there is one
        std::vector<uint256> vMerkleTree;
        size_t nLeaves = 0;

        CCache() = default;
        CCache(const CCache&) noexcept {}
        CCache& operator=(const CCache&) noexcept { return *this; }
    };
    mutable CCache cache;
};
