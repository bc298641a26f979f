/*
 * Checks partial merkle proofs against roots computed from the whole tree, and the filtered block
 * built on them. Proofs mostly pass through a stream before they are read, as between two peers,
 * so their bits come back padded to whole bytes. Refusals are tested with streams put together by
 * hand, since the constructor makes only proofs that fit their tree.
 */
#include "chaindata/merkle.h"
#include "foundation/data_stream.h"
#include "net/filtered_block.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

std::vector<uint256> Txids(size_t nCount)
{
    std::vector<uint256> vTxids;
    // Ids start at 1 and differ: a zero hash stands for a refused proof, and equal neighbours are
    // refused.
    while (vTxids.size() < nCount)
        vTxids.emplace_back(vTxids.size() + 1);
    return vTxids;
}

uint256 RootOf(std::vector<uint256> tree)
{
    GrowMerkleTree(tree);
    return tree.back();
}

CDataStream Written(const CPartialMerkleProof& proof)
{
    CDataStream stream(STREAM_NETWORK, 0);
    stream << proof;
    return stream;
}

TEST(FilteredBlock, ProvesWhatMatchesInTreesOfAnyShape)
{
    for (size_t nCount = 1; nCount <= 20; ++nCount) {
        const std::vector<uint256> vTxids = Txids(nCount);
        // Step 1 selects every transaction and step nCount + 1 none; with 5 transactions, step 2
        // selects the second and the fourth.
        for (size_t nStep = 1; nStep <= nCount + 1; ++nStep) {
            std::vector<bool> vMatches;
            std::vector<uint256> vExpected;
            for (size_t i = 0; i < nCount; ++i) {
                vMatches.push_back((i + 1) % nStep == 0);
                if (vMatches.back())
                    vExpected.push_back(vTxids[i]);
            }
            CPartialMerkleProof proof;
            Written(CPartialMerkleProof(vTxids, vMatches)) >> proof;
            std::vector<uint256> vFound;
            EXPECT_EQ(proof.ExtractMatches(vFound), RootOf(vTxids)) << nCount << " " << nStep;
            EXPECT_EQ(vFound, vExpected) << nCount << " " << nStep;
        }
    }
}

TEST(FilteredBlock, WritesHashesAndBitsFromTheRootDown)
{
    const std::vector<uint256> vTxids = Txids(3);
    CDataStream expected(STREAM_NETWORK, 0);
    // The walk gives the bits 1 for the root, 0 for the left pair, 1 for the right node and 1 for
    // the third transaction, lowest bit first. The pair is replaced by its hash, which is the root
    // of a tree of two.
    expected << uint32_t{3} << std::vector{RootOf(Txids(2)), vTxids[2]} << std::vector<unsigned char>{0b1101};
    EXPECT_EQ(Written(CPartialMerkleProof(vTxids, {false, false, true})).str(), expected.str());
}

TEST(FilteredBlock, RefusesProofsThatMakeNoSense)
{
    const auto IsRefused = [](uint32_t nTransactions, std::vector<uint256> vHash, std::vector<unsigned char> vBits) {
        CDataStream stream(STREAM_NETWORK, 0);
        stream << nTransactions << vHash << vBits;
        CPartialMerkleProof proof;
        stream >> proof;
        std::vector<uint256> vFound;
        return proof.ExtractMatches(vFound).IsNull();
    };
    // The proof that the later cases with two transactions spoil: root and both leaves flagged, a
    // hash for each leaf.
    EXPECT_FALSE(IsRefused(2, Txids(2), {0b111}));
    // A single 0 bit at the root with one hash proves no transaction, but makes sense at the
    // largest number allowed.
    EXPECT_FALSE(IsRefused(33333, Txids(1), {0}));
    EXPECT_TRUE(IsRefused(33334, Txids(1), {0}));
    EXPECT_TRUE(IsRefused(0, {}, {}));
    EXPECT_TRUE(IsRefused(2, Txids(2), {0b111, 0})) << "a byte too many";
    EXPECT_TRUE(IsRefused(2, Txids(1), {0b111})) << "a hash is missing";
    // The 0 bit ends the walk at the root, after one hash.
    EXPECT_TRUE(IsRefused(2, Txids(2), {0})) << "a hash is left over";
    EXPECT_TRUE(IsRefused(2, Txids(3), {0b111})) << "more hashes than transactions";
    EXPECT_TRUE(IsRefused(2, {uint256(1), uint256(1)}, {0b111})) << "a transaction that only repeats another";
}

TEST(FilteredBlock, FollowsCoinsWithinABlock)
{
    const std::vector<unsigned char> key(33, 2);
    CBlock block;
    CMutableTransaction tx;
    tx.vin.emplace_back(uint256(1), 0);
    tx.vout.emplace_back(1, CScript() << key << OP_CHECKSIG);
    block.vtx.emplace_back(tx);
    // A different input gives this transaction an id of its own, and with the empty script nothing
    // of it is in the filter.
    tx.vin = {CTxIn(uint256(2), 0)};
    tx.vout[0].scriptPubKey = CScript();
    block.vtx.emplace_back(tx); // has nothing to do with it
    // Found only because matching the first transaction inserted its output; the key does not
    // appear here.
    tx.vin = {CTxIn(block.vtx[0].GetHash(), 0)};
    block.vtx.emplace_back(tx); // spends the first
    block.hashMerkleRoot = block.FillMerkleCache();

    CPeerBloomFilter filter(10, 0.000001, 0, CPeerBloomFilter::UPDATE_ALL);
    filter.InsertKey(key);
    const CFilteredBlock filtered(block, filter);
    using Match = std::pair<uint32_t, uint256>;
    EXPECT_EQ(filtered.vMatchedTxn, (std::vector<Match>{{0, block.vtx[0].GetHash()}, {2, block.vtx[2].GetHash()}}));
    std::vector<uint256> vFound;
    EXPECT_EQ(filtered.proof.ExtractMatches(vFound), block.hashMerkleRoot);

    CDataStream stream(STREAM_NETWORK, 0);
    stream << filtered;
    // Header, number of transactions, then three hashes and one byte of bits, each list after its
    // length. The walk takes 6 bits: root, left pair, its two transactions, right node, third
    // transaction. vMatchedTxn adds nothing.
    EXPECT_EQ(stream.size(), 80U + 4 + 1 + 3 * 32 + 1 + 1);
}

} // namespace
