/*
 * Pins down the bytes of a block, the results it remembers, and how reading copes with damaged
 * input. Two helpers build the cases: one makes transactions, the other puts them under a fixed
 * header. The tests compare bytes written by hand with what is serialized, then change blocks in
 * place to see that no stale hash or merkle branch comes back. The last two feed cut and altered
 * bytes to the readers, where a failure of the stream is the accepted way to refuse.
 */
#include "chaindata/block.h"
#include "chaindata/merkle.h"
#include "support/record_hex.h"

#include <gtest/gtest.h>

#include <random>
#include <thread>

namespace {

// Eighty bytes: version, two hashes, time, bits and nonce. Integers are little-endian, so
// "01020304" is the time 0x04030201. The hashes repeat one digit and therefore read the same in
// either byte order.
const std::string kHeadHex = "03000000" + std::string(64, 'a') + std::string(64, 'b') +
                             "01020304"
                             "f0ff0f1e"
                             "0d0c0b0a";

// The first output has an empty script, so a first value of zero makes this a coinstake and any
// other value a plain transaction. `nPrevious` goes into the input and gives otherwise equal
// transactions different ids.
CTransaction Transaction(uint32_t nPrevious, CAmount nFirstValue)
{
    CMutableTransaction tx;
    tx.vin.emplace_back(uint256(7), nPrevious);
    tx.vout = {{nFirstValue, {}}, {1, {OP_1}}};
    return CTransaction(std::move(tx));
}

// The signature is set even when the transactions include no coinstake, so that a test can see it
// left out of the bytes.
CBlock BlockWith(std::vector<CTransaction> vtx)
{
    // The "00" is the count of transactions, which the reader of a block expects after the header.
    auto block = FromHex<CBlock>(kHeadHex + "00");
    block.vtx = std::move(vtx);
    block.vchBlockSignature = {0x30, 0x01};
    return block;
}

} // namespace

TEST(Block, HashesTheEightyBytesThatPeersExchange)
{
    const auto head = FromHex<CBlockHead>(kHeadHex);
    EXPECT_EQ(head.nVersion, 3);
    EXPECT_EQ(head.hashPrevBlock.ToText(), std::string(64, 'a'));
    EXPECT_EQ(head.hashMerkleRoot.ToText(), std::string(64, 'b'));
    EXPECT_EQ(head.nTime, 0x04030201U);
    EXPECT_EQ(head.nBits, 0x1e0ffff0U);
    EXPECT_EQ(head.nNonce, 0x0a0b0c0dU);
    EXPECT_EQ(HexOf(head), kHeadHex);
    // Version 4 is the one default that is not zero: "04" and 79 zero bytes.
    EXPECT_EQ(HexOf(CBlockHead()), "04" + std::string(158, '0'));
}

TEST(Block, HasASignatureOnlyWithACoinstake)
{
    const CTransaction plain = Transaction(0, 5), coinstake = Transaction(0, 0);
    // A coinstake in first place does not make a stake block: IsStakeBlock looks at the second
    // transaction.
    const CBlock mined = BlockWith({coinstake, plain});
    EXPECT_EQ(HexOf(mined), kHeadHex + "02" + HexOf(coinstake) + HexOf(plain));
    const CBlock staked = BlockWith({plain, coinstake});
    // The signature ends the block: its length, 02, then the bytes 30 and 01.
    EXPECT_EQ(HexOf(staked), kHeadHex + "02" + HexOf(plain) + HexOf(coinstake) + "023001");
    EXPECT_EQ(FromHex<CBlock>(HexOf(staked)).vchBlockSignature, staked.vchBlockSignature);

    // A block that is read into a used object keeps nothing of it.
    CBlock used = staked;
    CDataStream stream(STREAM_DISK, 0);
    stream << mined;
    stream >> used;
    EXPECT_TRUE(used.vchBlockSignature.empty());
}

TEST(Block, NeverTellsTheHashOfAnEarlierHeader)
{
    CBlock block = BlockWith({});
    const uint256 first = block.GetHash();
    EXPECT_EQ(first, FromHex<CBlockHead>(kHeadHex).GetHash());
    const CBlock copy = block;
    // Fields are public and change without notice to the cache, so GetHash has to compare the
    // header with the one it hashed.
    ++block.nNonce;
    EXPECT_NE(block.GetHash(), first);
    EXPECT_EQ(block.GetHash(), block.CBlockHead::GetHash());
    EXPECT_EQ(copy.GetHash(), first);
    // Assignment leaves the target's cache as it was, still holding the hash of the raised nonce.
    // The comparison of headers must catch this too.
    block = copy;
    EXPECT_EQ(block.GetHash(), first);
    block.Clear();
    EXPECT_EQ(block.GetHash(), CBlockHead().GetHash());
}

TEST(Block, NeverTellsTheBranchOfEarlierTransactions)
{
    CBlock block = BlockWith({});
    EXPECT_TRUE(block.FillMerkleCache().IsNull());
    // Growing from one to five leaves goes through even and odd levels, and each new transaction
    // outdates the tree built before it.
    for (uint32_t n = 0; n < 5; ++n) {
        block.vtx.push_back(Transaction(n, 1));
        const auto branch = block.MerkleBranchOf(n);
        EXPECT_EQ(ApplyMerkleBranch(block.vtx[n].GetHash(), branch, n), block.FillMerkleCache()) << n;
    }
    // The count stays at five, so a check of the count alone would miss this change. Transaction 3
    // is the sibling of 2, hence its id stands in the branch asked for next.
    block.vtx[3] = Transaction(9, 1);
    const auto branch = block.MerkleBranchOf(2);
    EXPECT_EQ(ApplyMerkleBranch(block.vtx[2].GetHash(), branch, 2), block.FillMerkleCache());

    // With five leaves the last is paired with itself, so a sixth equal to it gives the same root.
    block.vtx.push_back(block.vtx.back());
    bool fMutated = false;
    block.FillMerkleCache(&fMutated);
    EXPECT_TRUE(fMutated);
}

// For the data-race sanitizer.
TEST(Block, MayBeAskedByManyThreads)
{
    const CBlock block = BlockWith({Transaction(0, 1), Transaction(1, 1), Transaction(2, 1)});
    // Taken from the header's own method, which leaves the block's cache empty for the threads to
    // fill at the same time.
    const uint256 hash = block.CBlockHead::GetHash();
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            EXPECT_EQ(block.GetHash(), hash);
            // Copies while other threads may be filling the cache. CCache's copy constructor reads
            // nothing from its source, so this needs no lock.
            const CBlock copy = block;
            EXPECT_EQ(copy.MerkleBranchOf(1), block.MerkleBranchOf(1));
            EXPECT_EQ(block.FillMerkleCache(), copy.FillMerkleCache());
        });
}

TEST(Block, ReadsAsText)
{
    const CBlock block = BlockWith({Transaction(0, 1)});
    const std::string start =
        "CBlock(hash=" + block.GetHash().ToText() + ", ver=3, hashPrevBlock=" + std::string(64, 'a') +
        ", hashMerkleRoot=" + std::string(64, 'b') + ", nTime=67305985, nBits=1e0ffff0, nNonce=168496141, vtx=1)\n  " +
        block.vtx[0].ToText() + "\n";
    // ToText shows the tree as far as it is built and does not build it. With one transaction the
    // tree is the root alone.
    EXPECT_EQ(block.ToText(), start + "  vMerkleTree: \n");
    const uint256 root = block.FillMerkleCache();
    EXPECT_EQ(block.ToText(), start + "  vMerkleTree:  " + root.ToText() + "\n");
}

TEST(Records, DamagedOnesAreRefusedWhole)
{
    const std::string whole = HexOf(BlockWith({Transaction(0, 5), Transaction(1, 0)}));
    // Two digits are a byte. The second transaction is a coinstake, so a signature ends the block
    // and even the longest cut lacks part of it.
    for (size_t n = 0; n < whole.size(); n += 2)
        EXPECT_THROW(FromHex<CBlock>(whole.substr(0, n)), std::ios_base::failure) << n;
    // Counts and lengths that nothing stands behind: inputs, a script, transactions.
    const std::string nMost = "fe00000002";
    // The mark fe announces four little-endian bytes, here 0x02000000 or 33,554,432 elements.
    EXPECT_THROW(FromHex<CTransaction>("01000000" + nMost), std::ios_base::failure);
    // The 72 zeros are the 36 bytes of the input's previous output, which puts the huge number
    // where the script's length belongs.
    EXPECT_THROW(FromHex<CTransaction>("0100000001" + std::string(72, '0') + nMost), std::ios_base::failure);
    EXPECT_THROW(FromHex<CBlock>(kHeadHex + nMost), std::ios_base::failure);
}

// With the sanitizers this finds what reads or writes where it must not.
TEST(Records, RandomBytesDoNoHarm)
{
    // A fixed seed repeats the same changes at each run, so a failure can be reproduced.
    std::mt19937 random(1);
    const std::string whole = HexOf(BlockWith({Transaction(0, 5), Transaction(1, 0)}));
    for (int i = 0; i < 5000; ++i) {
        std::vector<unsigned char> bytes = ParseHexBytes(whole);
        // One to four bytes change, all behind the 80 of the header, where counts, lengths and
        // scripts lie.
        for (int nChanges = 1 + random() % 4; nChanges > 0; --nChanges)
            bytes[80 + random() % (bytes.size() - 80)] = static_cast<unsigned char>(random());
        CDataStream stream(bytes, STREAM_NETWORK, PROTOCOL_VERSION);
        CBlock block;
        try {
            stream >> block;
        } catch (const std::ios_base::failure&) {
        }
        // Also runs after a failed read, on whatever the block had taken in by then.
        block.ToText();
        for (const CTransaction& tx : block.vtx)
            for (const CTxOut& txout : tx.vout)
                txout.scriptPubKey.CountRedeemSigOps(tx.vin.empty() ? CScript() : tx.vin[0].scriptSig);
    }
}
