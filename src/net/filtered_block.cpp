/*
 * Builds and checks proofs that transactions belong to a block. Builder walks the merkle tree from
 * the root, left before right, and writes a bit for each node it visits and a hash where it stops;
 * Reader repeats the walk from those bits and hashes alone and computes the root. Both must visit
 * nodes in the same order and agree on the tree's shape, which follows from the number of
 * transactions. CFilteredBlock chooses the transactions with a Bloom filter and feeds them to the
 * builder.
 */
#include "net/filtered_block.h"

#include "chaindata/merkle.h"
#include "foundation/assertion.h"
#include "hashing/double_sha256.h"

#include <algorithm>

namespace {

// A block of 2,000,000 bytes holds no more, since a transaction has at least 60.
constexpr uint32_t kMaxTransactions = 33333;

// The number of nodes so many levels above the transactions.
size_t WidthAt(size_t nTransactions, int nHeight)
{
    // Rounds up, as an odd node at the end gets a parent too: 5 transactions have 3 nodes above
    // them, then 2, then 1, so TreeHeight gives 3.
    return (nTransactions + (size_t{1} << nHeight) - 1) >> nHeight;
}

int TreeHeight(size_t nTransactions)
{
    int nHeight = 0;
    while (WidthAt(nTransactions, nHeight) > 1)
        ++nHeight;
    return nHeight;
}

} // namespace

struct CPartialMerkleProof::Builder
{
    CPartialMerkleProof& proof;
    const std::vector<uint256>& vTree; // level by level, from the transactions up
    const std::vector<bool>& vMatches;

    // `nLevel` is the index in vTree where this level begins. For 3 transactions the levels begin
    // at 0, 3 and 5: from the root at 5 the walk goes down to 5 - 2 = 3, then to 3 - 3 = 0.
    void Visit(int nHeight, size_t nPosition, size_t nLevel)
    {
        // The last node of a level may cover fewer than 2^nHeight transactions.
        const size_t nEnd = std::min((nPosition + 1) << nHeight, vMatches.size());
        const bool fMatch = std::find(vMatches.begin() + (nPosition << nHeight), vMatches.begin() + nEnd, true) !=
                            vMatches.begin() + nEnd;
        proof.vBits.push_back(fMatch);
        if (nHeight == 0 || !fMatch) {
            proof.vHash.push_back(vTree[nLevel + nPosition]);
            return;
        }
        const size_t nWidthBelow = WidthAt(vMatches.size(), nHeight - 1);
        Visit(nHeight - 1, 2 * nPosition, nLevel - nWidthBelow);
        // An odd node at the end has no right child; Reader knows this from the width and takes
        // the left one twice.
        if (2 * nPosition + 1 < nWidthBelow)
            Visit(nHeight - 1, 2 * nPosition + 1, nLevel - nWidthBelow);
    }
};

CPartialMerkleProof::CPartialMerkleProof(const std::vector<uint256>& vTxids, const std::vector<bool>& vMatches)
    : nTransactions(static_cast<uint32_t>(vTxids.size()))
{
    // Without transactions there is no root, and the index of the last node would wrap around.
    ASSERT(!vTxids.empty() && vTxids.size() == vMatches.size());
    std::vector<uint256> vTree = vTxids;
    GrowMerkleTree(vTree);
    Builder{*this, vTree, vMatches}.Visit(TreeHeight(vTxids.size()), 0, vTree.size() - 1);
}

struct CPartialMerkleProof::Reader
{
    const CPartialMerkleProof& proof;
    std::vector<uint256>& vMatchedTxids;
    size_t nBitsUsed = 0;
    size_t nHashesUsed = 0;
    bool fBad = false;

    uint256 Visit(int nHeight, size_t nPosition)
    {
        if (nBitsUsed == proof.vBits.size())
            return Fail();
        const bool fMatch = proof.vBits[nBitsUsed++];
        if (nHeight == 0 || !fMatch) {
            if (nHashesUsed == proof.vHash.size())
                return Fail();
            const uint256& hash = proof.vHash[nHashesUsed++];
            if (fMatch)
                vMatchedTxids.push_back(hash);
            return hash;
        }
        uint256 children[2];
        children[0] = children[1] = Visit(nHeight - 1, 2 * nPosition);
        if (2 * nPosition + 1 < WidthAt(proof.nTransactions, nHeight - 1)) {
            children[1] = Visit(nHeight - 1, 2 * nPosition + 1);
            // Repeating the end of a block's transactions gives the same root: equal branches prove nothing.
            if (children[0] == children[1])
                return Fail();
        }
        uint256 hash;
        // Hashes 64 bytes from here, both children, which lie next to each other in the array.
        DoubleSha256Pairs(hash.data(), children[0].data(), 1);
        return hash;
    }

    uint256 Fail()
    {
        // The walk goes on with a zero hash, but the flag stays set and ExtractMatches drops the
        // result.
        fBad = true;
        return {};
    }
};

uint256 CPartialMerkleProof::ExtractMatches(std::vector<uint256>& vMatchedTxids) const
{
    vMatchedTxids.clear();
    // Each hash is read after a bit of its own, so there cannot be fewer bits than hashes. On
    // failure the list may already hold ids: callers have to look at the returned root first.
    if (nTransactions == 0 || nTransactions > kMaxTransactions || vHash.size() > nTransactions ||
        vBits.size() < vHash.size())
        return {};
    Reader reader{*this, vMatchedTxids};
    const uint256 hashRoot = reader.Visit(TreeHeight(nTransactions), 0);
    // Bits travel in whole bytes, so up to 7 may be left over: 3 used of 8 are fine, 3 of 16 are
    // not.
    const bool fAllUsed = (reader.nBitsUsed + 7) / 8 == (vBits.size() + 7) / 8 && reader.nHashesUsed == vHash.size();
    return reader.fBad || !fAllUsed ? uint256() : hashRoot;
}

CFilteredBlock::CFilteredBlock(const CBlock& block, CPeerBloomFilter& filter) : header(block)
{
    std::vector<uint256> vTxids;
    std::vector<bool> vMatches;
    for (const CTransaction& tx : block.vtx) {
        // In block order, once for each transaction: an output learned here lets a later
        // transaction that spends it match.
        vMatches.push_back(filter.MatchesTransaction(tx));
        if (vMatches.back())
            vMatchedTxn.emplace_back(vTxids.size(), tx.GetHash());
        vTxids.push_back(tx.GetHash());
    }
    proof = CPartialMerkleProof(vTxids, vMatches);
}
