/*
 * Checks how hex is turned into transactions, blocks, hashes and bytes, above all where the text
 * is cut short, goes on too long or is no hex. The records are put together from hex pieces field
 * by field, so a block is a header, a count, that many transactions and, where there is one, a
 * signature.
 */
#include "chaindata/block.h"
#include "foundation/encodings.h"
#include "script/hex_forms.h"

#include <gtest/gtest.h>

namespace {

// A coinstake: one input, an empty first output.
const std::string kCoinstake = "01000000"
                               "01" +
                               std::string(64, '1') + "00000000" + "0151" + "ffffffff" + "02" + std::string(16, '0') +
                               "00" + "0100000000000000" + "0152" + "00000000";
// 80 bytes, all zero.
const std::string kHeader(160, '0');

// Cut short anywhere, no text is taken for the record; with something behind it, it is the record.
template<typename Record>
void ExpectWholeRecords(bool (*FromHex)(Record&, std::string_view), const std::string& hex)
{
    Record record;
    // Odd lengths are tried as well: half a byte is no hex, so they fail before anything is
    // parsed.
    for (size_t nLength = 0; nLength < hex.size(); ++nLength)
        EXPECT_FALSE(FromHex(record, hex.substr(0, nLength))) << nLength << " digits";
    // A space is no hex digit and spoils the whole text, whereas a further byte, as in the next
    // line, is simply left over.
    EXPECT_FALSE(FromHex(record, hex + " "));
    EXPECT_TRUE(FromHex(record, hex + "ff"));
}

} // namespace

TEST(HexForms, ReadOnlyWholeRecords)
{
    ExpectWholeRecords<CTransaction>(TxFromHex, kCoinstake);
    // With this single transaction the block is complete without a signature.
    ExpectWholeRecords<CBlock>(BlockFromHex, kHeader + "01" + kCoinstake);
    // The second transaction is a coinstake, so a signature has to follow: its length 3 and the
    // bytes aabbcc. Without them the block counts as cut short.
    ExpectWholeRecords<CBlock>(BlockFromHex, kHeader + "02" + kCoinstake + kCoinstake + "03aabbcc");
}

TEST(HexForms, KeepWhatTheyRead)
{
    CTransaction tx;
    EXPECT_TRUE(TxFromHex(tx, kCoinstake));
    EXPECT_EQ(TxToHex(tx), kCoinstake);
    const uint256 hash = tx.GetHash();
    // Without its first byte every field shifts and the data runs out. The hash then shows that tx
    // still holds what it held.
    EXPECT_FALSE(TxFromHex(tx, kCoinstake.substr(2)));
    EXPECT_EQ(tx.GetHash(), hash);

    CBlock block;
    EXPECT_TRUE(BlockFromHex(block, kHeader + "02" + kCoinstake + kCoinstake + "03aabbcc"));
    EXPECT_EQ(block.vtx[1].GetHash(), hash);
    EXPECT_EQ(HexEncode(block.vchBlockSignature), "aabbcc");
}

TEST(HexForms, NameTheFieldThatIsNoHex)
{
    EXPECT_EQ(ParseHashText("0a", "txid"), uint256(10));
    // 66 digits, of which the last 64 count, so the ff in front falls away.
    EXPECT_EQ(ParseHashText("ff" + std::string(63, '0') + "1", "txid"), uint256(1));
    EXPECT_EQ(ParseHexText("0aFF", "script"), (std::vector<unsigned char>{0x0a, 0xff}));
    // Empty, half a byte, a prefix, letters beyond f and a space: each must be refused.
    for (const std::string text : {"", "0", "0x00", "zz", "00 00"}) {
        try {
            ParseHashText(text, "txid");
            // Reached only when nothing was thrown.
            ADD_FAILURE() << text;
        } catch (const std::runtime_error& e) {
            EXPECT_EQ(e.what(), "txid must be hexadecimal string (not '" + text + "')");
        }
    }
}
