/*
 * Checks how a block file's summary grows with each block, and the exact bytes in which summaries
 * and positions are stored.
 */
#include "chainstate/block_file_info.h"
#include "support/record_hex.h"

#include <gtest/gtest.h>

TEST(BlockFileInfo, CoversBlocksThatArriveOutOfOrder)
{
    CBlockFileInfo info;
    EXPECT_EQ(info.ToString(), "CBlockFileInfo(blocks=0, size=0, heights=0...0, time=1970-01-01...1970-01-01)");
    info.AddBlock(20, 86400 * 3);
    info.AddBlock(10, 86400 * 4);
    // Height 15 lies within 10...20 and changes neither end, but its time is the earliest and
    // moves the first date.
    info.AddBlock(15, 86400 * 2);
    info.nSize = 700;
    EXPECT_EQ(info.ToString(), "CBlockFileInfo(blocks=3, size=700, heights=10...20, time=1970-01-03...1970-01-05)");
}

TEST(BlockFileInfo, HasTheBytesOfStoredRecords)
{
    // 128 is the first VarInt of two bytes, 80 00, and the last time needs more than 32 bits.
    const CBlockFileInfo info{1, 2, 3, 4, 128, 5, 0x100000000};
    EXPECT_EQ(HexOf(info), "01020304800005"
                           "8efefeff00");
    EXPECT_EQ(FromHex<CBlockFileInfo>(HexOf(info)), info);

    CTxFilePos pos;
    EXPECT_TRUE(pos.IsNull());
    pos.nFile = 1;
    pos.nPos = 127;
    pos.nTxOffset = 129;
    EXPECT_EQ(HexOf(pos), "017f8001");
    EXPECT_EQ(FromHex<CTxFilePos>(HexOf(pos)), pos);
}
