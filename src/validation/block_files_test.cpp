/*
 * Writes blocks and undo data into files of a temporary directory and reads them back, to pin down
 * the layout on disk and the cases in which reading or writing must fail. A position goes through
 * two steps: FindBlockPos or FindUndoPos picks where a record begins, then writing moves the
 * position on to the content, 8 bytes further. Reading takes this second position. Two tests open
 * another CBlockFiles on the same directory, as after a restart, with or without statistics in the
 * database.
 */
#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "chainstate/block_tree_database.h"
#include "chainstate/validation_state.h"
#include "support/full_disk.h"
#include "support/record_hex.h"
#include "support/temporary_directory.h"
#include "validation/block_files.h"
#include "validation/undo_data.h"

#include <gtest/gtest.h>

namespace {

class BlockFiles : public testing::Test
{
protected:
    // Comes before the first fixture is made, because the member `genesis` asks Params() while it
    // is initialised.
    static void SetUpTestSuite() { SelectNetworkParams(NET_REGTEST); }

    boost::filesystem::path Blocks(const std::string& name) const { return directory / "blocks" / name; }

    // Where the block ends up.
    CBlockFilePos Store(const CBlock& block)
    {
        CBlockFilePos pos;
        // The head of the record needs room too: for a block of n bytes, n + 8 are asked for.
        const auto nSize = static_cast<uint32_t>(SerialSizeOf(block, STREAM_DISK, 0)) + BLOCK_RECORD_OVERHEAD;
        EXPECT_TRUE(files.FindBlockPos(state, pos, nSize, 1, block.nTime));
        EXPECT_TRUE(files.WriteBlockToDisk(block, pos));
        return pos;
    }

    // Changes one byte.
    void Damage(const boost::filesystem::path& path, long nOffset) const
    {
        // "rb+" keeps the content and allows writing into it; "wb" would empty the file.
        const FileHandle file(OpenFile(path, "rb+"));
        std::fseek(file.get(), nOffset, SEEK_SET);
        const int byte = std::fgetc(file.get());
        // Reading has moved on by one byte, and C demands a seek between reading from a stream and
        // writing to it.
        std::fseek(file.get(), nOffset, SEEK_SET);
        std::fputc(byte ^ 1, file.get());
    }

    CTemporaryDirectory directory;
    CValidationState state;
    // Has to stand below `directory`, since members are initialised in the order of their
    // declaration.
    CBlockFiles files{directory.path()};
    const CBlock genesis = Params().GenesisBlock();
    const uint32_t nGenesisSize = static_cast<uint32_t>(SerialSizeOf(genesis, STREAM_DISK, 0));
};

// Two transactions: the first has spent `last` and `other`, the second only `other`. Just `last`
// carries flags, a height and a version.
CBlockUndo SomeUndo()
{
    CSpentOutputUndo last{CTxOut(5, CScript{OP_1}), false, true, 300, 1};
    CSpentOutputUndo other{CTxOut(100'000'000, CScript{OP_2})};
    return {{{{last, other}}, {{other}}}};
}

// Height, flags and version only where a transaction's last output was spent.
TEST(UndoData, KeepsItsBytes)
{
    EXPECT_EQ(HexOf(CBlockUndo()), "00");
    // The amounts are packed: 5 becomes 1 + 10 * (5 - 1) = 41, which is hex 29, and 100'000'000
    // becomes 1 + 8 for its eight zeros, which is 09. The 07 behind each is the script's size of 1
    // plus 6.
    EXPECT_EQ(HexOf(SomeUndo()), "02"
                                 "02"
                                 "883101" // 1201 = 4 * 300 + 1
                                 "2907"
                                 "51"
                                 "00"
                                 "0907"
                                 "52"
                                 "01"
                                 "00"
                                 "0907"
                                 "52");
    EXPECT_EQ(FromHex<CBlockUndo>(HexOf(SomeUndo())).vTxUndo[0].vSpent, SomeUndo().vTxUndo[0].vSpent);
}

TEST_F(BlockFiles, StoreBlocksOneAfterTheOther)
{
    EXPECT_EQ(Store(genesis), (CBlockFilePos{0, 8}));
    const CBlockFilePos pos = Store(genesis);
    // The first record takes 8 + nGenesisSize bytes, and the second one's head another 8.
    EXPECT_EQ(pos, (CBlockFilePos{0, nGenesisSize + 16}));
    // Space is taken a whole chunk at a time, so the file is larger than its two records.
    EXPECT_EQ(boost::filesystem::file_size(Blocks("blk00000.dat")), BLOCK_FILE_CHUNK_SIZE);
    EXPECT_TRUE(files.Sync());

    CBlock block;
    ASSERT_TRUE(files.ReadBlockFromDisk(block, pos));
    EXPECT_EQ(HexOf(block), HexOf(genesis));

    std::string text;
    ASSERT_TRUE(ReadWholeFile(Blocks("blk00000.dat"), text));
    // The head is the network's message start, then the size of the content, 4 bytes each. The
    // import finds records by it.
    EXPECT_EQ(HexEncode(std::span(reinterpret_cast<const unsigned char*>(text.data()), 8)),
              HexOf(Params().GetMessageStart()) + HexOf(nGenesisSize));
}

TEST_F(BlockFiles, RefuseBlocksThatAreNotWhatTheyShouldBe)
{
    CBlock other = genesis;
    // Tries nonces until the hash lies above the limit, so that the block surely lacks its work.
    while (CBlock(other).GetHash() <= Params().GetPowLimit())
        ++other.nNonce;
    CBlock block;
    EXPECT_FALSE(files.ReadBlockFromDisk(block, Store(other))) << "without its work";

    // Only a transaction is added. The header keeps its hash above the limit, so it is the stake
    // in second place, with its empty first output, that makes the difference.
    other.vtx.push_back(CTransaction([] {
        CMutableTransaction stake;
        stake.vin.emplace_back(uint256(1), 0);
        stake.vout = {CTxOut(0, {}), CTxOut(1, {})};
        return stake;
    }()));
    EXPECT_TRUE(files.ReadBlockFromDisk(block, Store(other))) << "a staked block needs no work";

    CBlockIndex entry(genesis);
    const uint256 hash = genesis.GetHash(), otherHash(7);
    const CBlockFilePos pos = Store(genesis);
    // The entry only points to the hash, so `hash` and `otherHash` must outlive its use.
    entry.pBlockHash = &hash;
    EXPECT_FALSE(files.ReadBlockFromDisk(block, entry)) << "nothing stored";
    entry.nStatus |= BLOCK_HAVE_DATA;
    entry.nBlockDataPos = pos.nPos;
    EXPECT_TRUE(files.ReadBlockFromDisk(block, entry));
    entry.pBlockHash = &otherHash;
    EXPECT_FALSE(files.ReadBlockFromDisk(block, entry)) << "another block";

    // The block stored last ends at pos.nPos + nGenesisSize; this takes away its last byte.
    boost::filesystem::resize_file(Blocks("blk00000.dat"), pos.nPos + nGenesisSize - 1);
    EXPECT_FALSE(files.ReadBlockFromDisk(block, pos)) << "cut off";
    EXPECT_FALSE(files.ReadBlockFromDisk(block, {1, 8})) << "no such file";
    EXPECT_FALSE(boost::filesystem::exists(Blocks("blk00001.dat")));
}

TEST_F(BlockFiles, KeepUndoDataWithItsBlock)
{
    const uint256 hashPrev(7);
    CBlockFilePos pos;
    const auto nSize = static_cast<uint32_t>(SerialSizeOf(SomeUndo(), STREAM_DISK, 0)) + UNDO_RECORD_OVERHEAD;
    ASSERT_TRUE(files.FindUndoPos(state, 0, pos, nSize));
    ASSERT_TRUE(files.WriteUndoToDisk(SomeUndo(), pos, hashPrev));
    EXPECT_EQ(pos, (CBlockFilePos{0, 8}));
    CBlockFilePos next;
    // A whole chunk on top of the first nSize bytes does not fit into one chunk, so the file grows
    // to two.
    ASSERT_TRUE(files.FindUndoPos(state, 0, next, UNDO_FILE_CHUNK_SIZE));
    EXPECT_EQ(next.nPos, nSize);
    EXPECT_EQ(boost::filesystem::file_size(Blocks("rev00000.dat")), 2 * UNDO_FILE_CHUNK_SIZE);

    CBlockUndo undo;
    ASSERT_TRUE(files.ReadUndoFromDisk(undo, pos, hashPrev));
    EXPECT_EQ(HexOf(undo), HexOf(SomeUndo()));
    EXPECT_FALSE(files.ReadUndoFromDisk(undo, pos, uint256(8))) << "another parent";
    // Offset 6 is the 07 in front of the script 51; it becomes 06. This comes last because the
    // record stays damaged.
    Damage(Blocks("rev00000.dat"), pos.nPos + 6);
    EXPECT_FALSE(files.ReadUndoFromDisk(undo, pos, hashPrev)) << "a changed byte";
}

TEST_F(BlockFiles, AreLeftBeforeTheyReachTheirLimit)
{
    CBlockFilePos pos;
    // The file is now used up to 8 + (limit - 17) = limit - 9.
    files.NoteBlockAt({0, 8}, BLOCK_FILE_SIZE_LIMIT - 17, 1, 1);
    ASSERT_TRUE(files.FindBlockPos(state, pos, 8, 1, 1));
    EXPECT_EQ(pos, (CBlockFilePos{0, BLOCK_FILE_SIZE_LIMIT - 9}));
    // The 8 bytes before brought the file to limit - 1. Another 8 would pass the limit, so the
    // next file begins at 0.
    ASSERT_TRUE(files.FindBlockPos(state, pos, 8, 1, 1));
    EXPECT_EQ(pos, (CBlockFilePos{1, 0}));
}

// A re-index, or damaged statistics, while peers send new blocks.
TEST_F(BlockFiles, AreNotWrittenOverWhenNothingIsKnownOfThem)
{
    const CBlockFilePos old = Store(genesis);
    CBlockIndexDB db(directory.path(), 1 << 20, true);
    CBlockFiles again(directory.path());
    // The database was never told of the stored block, so only the file itself can show that it is
    // in use.
    again.Load(db);
    CBlockFilePos pos;
    ASSERT_TRUE(again.FindBlockPos(state, pos, 1000, 1, 1));
    ASSERT_TRUE(again.WriteBlockToDisk(genesis, pos));
    CBlock block;
    // The right side is the first byte behind the old block; the new content has to begin later
    // still, after its own head.
    EXPECT_GT(pos.nPos, old.nPos + nGenesisSize);
    EXPECT_TRUE(again.ReadBlockFromDisk(block, old));
}

TEST_F(BlockFiles, GoOnWhereTheDatabaseSays)
{
    CBlockIndexDB db(directory.path(), 1 << 20, true);
    Store(genesis);
    // Notes a block without writing one: file 2 is then used up to 8 + 100 = 108, where the next
    // block must go.
    files.NoteBlockAt({2, 8}, 100, 5, 5);
    CBlockTreeBatch batch;
    // The changes are collected in the batch, the database commits it, and only then is CommitDone
    // called.
    files.StoreChanges(batch);
    db.CommitBatch(batch, true);
    files.CommitDone();

    CBlockFiles again(directory.path());
    again.Load(db);
    CBlockFilePos pos;
    ASSERT_TRUE(again.FindBlockPos(state, pos, 10, 1, 1));
    EXPECT_EQ(pos, (CBlockFilePos{2, 108}));
    CBlockFileInfo info;
    ASSERT_TRUE(db.LoadFileStats(0, info));
    EXPECT_EQ(info.nSize, nGenesisSize + 8);
    EXPECT_FALSE(db.LoadFileStats(1, info)) << "it has not changed";
}

TEST_F(BlockFiles, TellWhenTheDiskIsFull)
{
    CBlockFilePos pos;
    ASSERT_TRUE(files.FindBlockPos(state, pos, 1000, 1, 1));
    // Gives back the space that FindBlockPos has reserved. Within it, writing would not make the
    // file grow and so would not need the disk.
    boost::filesystem::resize_file(Blocks("blk00000.dat"), 0);
    const CFullDisk full(100);
    EXPECT_FALSE(files.WriteBlockToDisk(genesis, pos));
}

} // namespace
