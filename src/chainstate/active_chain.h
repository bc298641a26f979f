#pragma once

#include "chainstate/block_index.h"

#include <cstdint>
#include <vector>

// Some blocks of a chain, the latest first, ever further apart towards its beginning. Whoever reads it finds the last
// block that both have, without knowing the whole chain.
struct CBlockLocator
{
    std::vector<uint256> vHashes;

    bool operator==(const CBlockLocator&) const = default;

    // The writer's version stands in front. It means nothing to the reader.
    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        SerializeMany(stream, int32_t{stream.GetVersion()}, vHashes);
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        int32_t nVersion;
        UnserializeMany(stream, nVersion, vHashes);
    }
};

// The blocks from the first to a tip, by height. The entries are the block map's; where one is passed, it is never
// null except where said. The caller holds the lock of the chain state.
class CBlockIndexChain
{
public:
    // Null in an empty chain.
    CBlockIndex* Genesis() const { return (*this)[0]; }
    CBlockIndex* Tip() const { return (*this)[Height()]; }
    // -1 in an empty chain.
    int Height() const { return static_cast<int>(vChain.size()) - 1; }
    // Null when the chain does not reach there.
    CBlockIndex* operator[](int nHeight) const
    {
        return nHeight < 0 || nHeight > Height() ? nullptr : vChain[static_cast<size_t>(nHeight)];
    }

    bool Holds(const CBlockIndex* pindex) const { return (*this)[pindex->nHeight] == pindex; }
    // The block after this one; null after the tip, and for a block that is not in the chain.
    CBlockIndex* Next(const CBlockIndex* pindex) const
    {
        return Holds(pindex) ? (*this)[pindex->nHeight + 1] : nullptr;
    }

    // The last block that the chain has in common with the one that ends here. Null when there is none.
    const CBlockIndex* FindForkPoint(const CBlockIndex* pindex) const;

    // Of the chain that ends at this block, which may lie outside this one. Null stands for the tip.
    CBlockLocator BuildLocator(const CBlockIndex* pindex = nullptr) const;

    // Makes it the chain that ends at this block. Null empties it.
    void SetTip(CBlockIndex* pindex);

private:
    std::vector<CBlockIndex*> vChain;
};
