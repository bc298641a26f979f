/*
 * Checks the stored form of the block index byte by byte, and the database through whole cycles of
 * storing and loading. EntriesOfAllKinds makes the variants of a record, CTreeOfAllKinds chains
 * them into a tree, StoreAll writes that tree, and CLoadedIndex loads it into a map of its own
 * while noting whose proof of work was asked for. Tests that close and reopen a database use a
 * folder on disk; those that damage or interrupt the loading work in memory.
 */
#include "chaindata/chain_params.h"
#include "chainstate/block_tree_database.h"
#include "foundation/files.h"
#include "support/block_tree.h"
#include "support/data_directory.h"
#include "support/record_hex.h"

#include <boost/thread/thread.hpp>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

using testing::HasSubstr;

namespace {

constexpr size_t kCacheBytes = 1 << 20;

// Every combination of the flags that decide which fields a record has.
std::vector<CBlockIndex> EntriesOfAllKinds()
{
    // 16 entries: four choices of block and undo data times four of stake flags, where 6 sets both
    // other flags without proof of stake. A field that the flags leave out keeps its default,
    // since that is what reading gives back.
    std::vector<CBlockIndex> entries;
    for (const uint32_t nDataFlags : {0, 8, 16, 24}) {
        for (const uint32_t nStakeFlags : {0, 1, 6, 7}) {
            CBlockIndex entry;
            entry.nStatus = BLOCK_VALID_SIGNATURES | nDataFlags;
            entry.nTx = 500;
            if (nDataFlags != 0)
                entry.nBlockFile = 3;
            if (nDataFlags & 8)
                entry.nBlockDataPos = 70'000;
            if (nDataFlags & 16)
                entry.nUndoDataPos = 128;
            entry.nMintedValue = -2;
            entry.nMoneyTotal = 0x0123456789abcdef;
            entry.nStakeFlags = nStakeFlags;
            entry.nStakeModifierValue = 0xfedcba9876543210;
            if (nStakeFlags & 1) {
                entry.stakePrevout = COutPoint(9, 10);
                entry.nStakeTxTime = 11;
            }
            entry.nVersion = 4;
            entry.hashMerkleRoot = 12;
            entry.nTime = 13;
            entry.nBits = 0x1e0fffff;
            entries.push_back(entry);
        }
    }
    return entries;
}

std::string HexOfHash(unsigned char nFirstByte)
{
    return HexOf(nFirstByte) + std::string(62, '0');
}

// A chain of such entries that ends above the last block that was mined, with a branch.
class CTreeOfAllKinds : public CTestBlockTree
{
public:
    CBlockIndex* pTip = nullptr;

    CTreeOfAllKinds()
    {
        const std::vector<CBlockIndex> kinds = EntriesOfAllKinds();
        // 20 rounds of the 16 kinds, 320 blocks. Stake flags alternate between without and with
        // proof of stake, so the first block is mined and the tip is a stake block.
        for (uint32_t i = 0; i < 20 * kinds.size(); ++i) {
            CBlockIndex entry = kinds[i % kinds.size()];
            if (entry.IsStakeBlock())
                entry.stakePrevout.n = i;
            pTip = Add(pTip, entry);
        }
        // A second child for the block at height 100. pTip stays at the end of the long chain.
        Add(pTip->AncestorAt(100));
    }
};

// What a node keeps of the stored index.
struct CLoadedIndex
{
    BlockHashMap map;
    std::vector<uint256> workChecked;
    // Null, and so the hash of no block, until a test sets it: every check of work then passes.
    uint256 hashWithoutWork;

    bool LoadFrom(const CBlockIndexDB& database)
    {
        return database.LoadBlockIndexGuts({
            .entryFor = [this](const uint256& hash) { return map.Insert(hash); },
            .checkProofOfWork =
                [this](const uint256& hash, uint32_t) {
                    workChecked.push_back(hash);
                    return hash != hashWithoutWork;
                },
        });
    }
};

void StoreAll(CBlockIndexDB& database, const BlockHashMap& map)
{
    CBlockTreeBatch batch;
    for (const CBlockIndex* pindex : map)
        batch.StoreBlockRecord(*pindex);
    // Its key, under 'f', sorts behind all those under 'b', so the reading of the last share must
    // stop at it instead of taking it for a block.
    batch.StoreFileStats(0, {}); // a neighbour of the block records
    database.CommitBatch(batch, false);
}

} // namespace

TEST(StoredBlockIndex, HasJustTheFieldsThatItsFlagsCallFor)
{
    for (const CBlockIndex& entry : EntriesOfAllKinds()) {
        CStoredBlockIndex record(entry);
        record.entry.nHeight = 129;
        record.hashPrevBlock = 8;
        const uint32_t nStatus = entry.nStatus;
        // In the order of VisitFields: VarInts first, then numbers with their lowest byte first. A
        // VarInt has seven bits to a byte and takes one off for each further byte: 129 is 80 01,
        // 500 is 82 74 and 70,000 is 83 a1 70. The first three bytes are the client version, so
        // they change with it. The status stays below 128 and fits into one byte.
        const std::string expected = "faa505"
                                     "8001" +
                                     HexOf(static_cast<unsigned char>(nStatus)) + "8274" + (nStatus & 24 ? "03" : "") +
                                     (nStatus & 8 ? "83a170" : "") + (nStatus & 16 ? "8000" : "") +
                                     "feffffffffffffff"
                                     "efcdab8967452301" +
                                     HexOf(entry.nStakeFlags) + "1032547698badcfe" +
                                     (entry.nStakeFlags & 1 ? HexOfHash(9) + "0a000000" + "0b000000" : "") +
                                     "04000000" + HexOfHash(8) + HexOfHash(0) + HexOfHash(12) +
                                     "0d000000"
                                     "ffff0f1e"
                                     "00000000";
        EXPECT_EQ(HexOf(record), expected);

        // Over the remains of another record, and with a next block, which older records have.
        CDataStream bytes(ParseHexBytes(expected), STREAM_DISK, ClientVersionNumber);
        // The next block's hash begins 76 bytes before the end: two hashes of 32 bytes and three
        // numbers of 4. This byte is the 17th of it. It must be read over, and written as zero
        // again.
        bytes.data()[bytes.size() - 60] = 1;
        // The last kind has every optional field set, so whatever Unserialize did not reset would
        // show.
        CStoredBlockIndex reread(EntriesOfAllKinds().back());
        bytes >> reread;
        EXPECT_TRUE(bytes.empty());
        EXPECT_EQ(HexOf(reread), expected);
        // The bytes cannot show leftovers in fields that the flags leave out, so these are
        // compared directly.
        EXPECT_EQ(reread.entry.stakePrevout, entry.stakePrevout);
        EXPECT_EQ(reread.entry.nBlockFile, entry.nBlockFile);
    }
}

TEST(BlockIndexDB, LoadsTheTreeThatWasStored)
{
    const CTestDataDirectory directory;
    SelectNetworkParams(NET_UNITTEST);
    const CTreeOfAllKinds tree;
    // The temporary database is closed at the end of this statement. LevelDB locks its folder, so
    // the next one could not open it otherwise.
    StoreAll(*std::make_unique<CBlockIndexDB>(directory.path(), kCacheBytes), tree.map);

    CLoadedIndex loaded;
    ASSERT_TRUE(loaded.LoadFrom(CBlockIndexDB(directory.path(), kCacheBytes)));
    EXPECT_EQ(loaded.map.size(), tree.map.size());
    std::set<uint256> toCheck;
    for (const CBlockIndex* pStored : tree.map) {
        const CBlockIndex* pindex = loaded.map.Find(pStored->GetBlockHash());
        ASSERT_NE(pindex, nullptr);
        // The stored form has the parent's hash in place of the pointer, so this also compares the
        // links between the two trees.
        EXPECT_EQ(HexOf(CStoredBlockIndex(*pindex)), HexOf(CStoredBlockIndex(*pStored)));
        if (!pStored->IsStakeBlock() && pStored->nHeight <= Params().GetLastPowHeight())
            toCheck.insert(pStored->GetBlockHash());
    }
    // As sets, because loading goes by the bytes of the hashes and not by height.
    EXPECT_EQ(std::set(loaded.workChecked.begin(), loaded.workChecked.end()), toCheck);
}

TEST(BlockIndexDB, RefusesADamagedTree)
{
    const CTestDataDirectory directory;
    SelectNetworkParams(NET_UNITTEST);
    const CTreeOfAllKinds tree;
    const CBlockIndex& mined = **tree.map.begin();
    const CBlockIndex& later = *tree.pTip;
    const auto Replace = [&later](CBlockIndexDB& database, const auto& record) {
        database.Write(std::pair('b', later.GetBlockHash()), record);
    };

    // Each case breaks one check of the loading. Two zero bytes pass for client version and
    // height, and the data ends at the status. Without the first block, its child makes an entry
    // for it that no record ever fills.
    const struct
    {
        std::string strReason;
        std::function<void(CBlockIndexDB&, CLoadedIndex&)> damage;
    } cases[] = {
        {"LoadBlockIndexGuts : Deserialize or I/O error - CDataStream::read() : end of data",
         [&](CBlockIndexDB& database, CLoadedIndex&) { Replace(database, uint16_t{0}); }},
        {"header does not have the hash",
         [&](CBlockIndexDB& database, CLoadedIndex&) {
             CStoredBlockIndex record(later);
             // The nonce is part of the header, so the hash no longer matches the key.
             record.entry.nNonce ^= 1;
             Replace(database, record);
         }},
        {"wrong height: CBlockIndex(",
         [&](CBlockIndexDB& database, CLoadedIndex&) {
             CStoredBlockIndex record(later);
             // The height is not part of the header, so the hash still matches and only
             // CTreeBuilder can notice, whichever of block and parent comes first.
             record.entry.nHeight += 1;
             Replace(database, record);
         }},
        {"1 previous blocks not found",
         [&](CBlockIndexDB& database, CLoadedIndex&) { database.Erase(std::pair('b', mined.GetBlockHash())); }},
        {"LoadBlockIndex() : CheckProofOfWork failed: " + mined.ToText(),
         [&](CBlockIndexDB&, CLoadedIndex& loaded) { loaded.hashWithoutWork = mined.GetBlockHash(); }},
    };
    for (const auto& [strReason, damage] : cases) {
        // A new database in memory for each case, so that no damage carries over to the next.
        CBlockIndexDB database(directory.path(), kCacheBytes, true);
        StoreAll(database, tree.map);
        CLoadedIndex loaded;
        damage(database, loaded);
        EXPECT_FALSE(loaded.LoadFrom(database)) << strReason;
        std::string strLog;
        ASSERT_TRUE(ReadWholeFile(GetDataDirectory() / "debug.log", strLog));
        EXPECT_THAT(strLog, HasSubstr(strReason));
    }
}

TEST(BlockIndexDB, StopsLoadingWhenItsThreadIsAskedTo)
{
    const CTestDataDirectory directory;
    SelectNetworkParams(NET_UNITTEST);
    CBlockIndexDB database(directory.path(), kCacheBytes, true);
    StoreAll(database, CTreeOfAllKinds().map);

    BlockHashMap map;
    bool fStopped = false;
    boost::thread thread([&] {
        const auto entryFor = [&](const uint256& hash) {
            thread.interrupt();
            return map.Insert(hash);
        };
        try {
            // Every proof of work passes here, so that no failed check can end the loading before
            // the interruption does.
            database.LoadBlockIndexGuts({entryFor, [](const auto&, auto) { return true; }});
        } catch (const boost::thread_interrupted&) {
            // This type does not derive from std::exception, so it gets past the handler in
            // LoadBlockIndexGuts.
            fStopped = true;
        }
    });
    thread.join();
    EXPECT_TRUE(fStopped);
    EXPECT_LE(map.size(), 2U) << "an entry and its parent";
}

TEST(BlockIndexDB, KeepsWhatElseIsKnownOfTheBlockFiles)
{
    const CTestDataDirectory directory;
    SelectNetworkParams(NET_UNITTEST);
    const CBlockFileInfo info{1, 2, 3, 4, 5, 6, 7};
    CTxFilePos pos;
    pos.nFile = 1;
    pos.nTxOffset = 2;
    {
        CBlockIndexDB database(directory.path(), kCacheBytes);
        CBlockTreeBatch batch;
        batch.StoreFileStats(258, info);
        batch.StoreLastFileNumber(258);
        database.CommitBatch(batch, true);
        database.StoreReindexState(true);
        database.StoreTxPositions({{uint256(1), {}}, {uint256(2), {}}});
        // Both places of this id wait in memory together. The later one must win twice: in the
        // look-up before WriteTxPositions, and after the sorted batch has been written and the
        // database opened again.
        database.StoreTxPositions({{uint256(2), pos}}); // it has come again, in a later block
        CTxFilePos posNew;
        EXPECT_TRUE(database.LoadTxPosition(uint256(2), posNew));
        EXPECT_EQ(posNew, pos);
        database.WriteTxPositions();
        database.StoreFlag("txindex", true);
        database.StoreFlag("shutdown", false);
        database.StoreNamedInt("version", -3);
    }

    CBlockIndexDB database(directory.path(), kCacheBytes);
    CBlockFileInfo infoRead;
    EXPECT_FALSE(database.LoadFileStats(257, infoRead));
    EXPECT_TRUE(database.LoadFileStats(258, infoRead));
    EXPECT_EQ(infoRead, info);
    int nLastFile = 0;
    EXPECT_TRUE(database.LoadLastFileNumber(nLastFile));
    EXPECT_EQ(nLastFile, 258);

    EXPECT_TRUE(database.LoadReindexState());
    database.StoreReindexState(false);
    EXPECT_FALSE(database.LoadReindexState());

    CTxFilePos posRead;
    EXPECT_FALSE(database.LoadTxPosition(uint256(3), posRead));
    EXPECT_TRUE(database.LoadTxPosition(uint256(2), posRead));
    EXPECT_EQ(posRead, pos);

    // Starts as true and is then loaded as false and as true, so each successful load has to
    // change it.
    bool fValue = true;
    EXPECT_FALSE(database.LoadFlag("unknown", fValue));
    EXPECT_TRUE(fValue) << "the default stays";
    EXPECT_TRUE(database.LoadFlag("shutdown", fValue));
    EXPECT_FALSE(fValue);
    EXPECT_TRUE(database.LoadFlag("txindex", fValue));
    EXPECT_TRUE(fValue);
    int nValue = 0;
    EXPECT_TRUE(database.LoadNamedInt("version", nValue));
    EXPECT_EQ(nValue, -3);
}
