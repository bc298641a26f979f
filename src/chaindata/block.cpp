/*
 * Computes a block's hash and merkle tree and keeps them in a cache inside the block. The cached
 * head and leaves are compared with the block's present contents before they are used, because
 * these can change after a hash was taken. The tree is filled on demand when a branch is asked
 * for, and the cache is read and written under its lock.
 */
#include "chaindata/block.h"

#include "chaindata/merkle.h"
#include "foundation/assertion.h"
#include "foundation/format.h"
#include "hashing/quark.h"

#include <algorithm>
#include <utility>

uint256 CBlockHead::GetHash() const
{
    // The raw memory of the head is hashed, so the order and size of its members and any padding
    // are part of the result.
    const auto* bytes = reinterpret_cast<const unsigned char*>(this);
    return QuarkPowHash(bytes, bytes + sizeof(CBlockHead));
}

uint256 CBlock::GetHash() const
{
    const std::lock_guard lock(cache.cs);
    if (cache.hashOfHead.IsNull() || cache.head != *this) {
        cache.head = *this;
        cache.hashOfHead = CBlockHead::GetHash();
    }
    return cache.hashOfHead;
}

uint256 CBlock::FillMerkleCache(bool* pMutated) const
{
    std::vector<uint256> tree;
    tree.reserve(2 * vtx.size() + 16);
    for (const CTransaction& tx : vtx)
        tree.push_back(tx.GetHash());
    const bool fMutated = GrowMerkleTree(tree);
    if (pMutated != nullptr)
        *pMutated = fMutated;
    const uint256 root = tree.empty() ? uint256() : tree.back();

    const std::lock_guard lock(cache.cs);
    cache.vMerkleTree = std::move(tree);
    cache.nLeaves = vtx.size();
    return root;
}

bool CBlock::HasMerkleCache() const
{
    const std::lock_guard lock(cache.cs);
    // The count comes first: equal is given no end for the tree and would read past a shorter one.
    return cache.nLeaves == vtx.size() &&
           std::equal(vtx.begin(), vtx.end(), cache.vMerkleTree.begin(),
                      [](const CTransaction& tx, const uint256& leaf) { return tx.GetHash() == leaf; });
}

std::vector<uint256> CBlock::MerkleBranchOf(size_t index) const
{
    ASSERT(index < vtx.size());
    // Both calls take the lock themselves, so it is taken here only after them.
    if (!HasMerkleCache())
        FillMerkleCache();
    const std::lock_guard lock(cache.cs);
    return MerkleBranch(cache.vMerkleTree, cache.nLeaves, index);
}

std::string CBlock::ToText() const
{
    std::string text =
        FormatString("CBlock(hash=%s, ver=%d, hashPrevBlock=%s, hashMerkleRoot=%s, nTime=%u, nBits=%08x, "
                     "nNonce=%u, vtx=%u)\n",
                     GetHash().ToText(), nVersion, hashPrevBlock.ToText(), hashMerkleRoot.ToText(), nTime, nBits,
                     nNonce, vtx.size());
    for (const CTransaction& tx : vtx)
        text += "  " + tx.ToText() + "\n";
    text += "  vMerkleTree: ";
    if (!HasMerkleCache())
        return text + "\n";
    const std::lock_guard lock(cache.cs);
    for (const uint256& hash : cache.vMerkleTree)
        text += " " + hash.ToText();
    return text + "\n";
}
