/*
 * Checks the stored form of records, byte for byte and in both directions, then how spending fills
 * the undo data and shrinks the record, and which outputs a new record leaves out.
 */
#include "chainstate/unspent_outputs.h"
#include "support/record_hex.h"

#include <gtest/gtest.h>

#include <set>

// The set must not be empty, as its largest index gives the size.
static CUnspentOutputs RecordWith(const std::set<uint32_t>& available, bool fFromCoinBase = false,
                                  bool fFromCoinStake = false)
{
    CUnspentOutputs coins;
    coins.fFromCoinBase = fFromCoinBase;
    coins.fFromCoinStake = fFromCoinStake;
    coins.nHeight = 1000;
    coins.nVersion = 1;
    coins.vout.resize(*available.rbegin() + 1);
    for (uint32_t n : available)
        coins.vout[n] = CTxOut(100'000'000, CScript{OP_1});
    return coins;
}

TEST(UnspentOutputs, RecordsKeepTheirStoredForm)
{
    const std::string strOut = "090751"; // one coin for OP_1
    // For {9, 10, 30} the mask is 80 01 00 10: bit 7 of byte 0, bit 0 of byte 1, bit 4 of byte 3.
    // Three bytes are not zero; with neither of the first two outputs there, one goes uncounted,
    // and 2 << 4 gives the code 20.
    const struct
    {
        CUnspentOutputs coins;
        std::string strMiddle; // between version and height
    } cases[] = {
        {RecordWith({0}), "04" + strOut},
        {RecordWith({0, 1}), "0c" + strOut + strOut},
        {RecordWith({0, 1}, true), "0d" + strOut + strOut},
        {RecordWith({1}, false, true), "0a" + strOut},
        {RecordWith({2}), "0001" + strOut},
        {RecordWith({2}, true), "0101" + strOut},
        {RecordWith({5}), "0008" + strOut},
        {RecordWith({0, 20}), "14000004" + strOut + strOut},
        {RecordWith({9, 10, 30}), "20800100"
                                  "10" +
                                      strOut + strOut + strOut},
    };
    for (const auto& test : cases) {
        // 01 is the version and 8668 the height 1000 as a VarInt: (6 + 1) * 128 + 104.
        EXPECT_EQ(HexOf(test.coins), "01" + test.strMiddle + "8668");
        EXPECT_EQ(FromHex<CUnspentOutputs>("01" + test.strMiddle + "8668"), test.coins) << test.strMiddle;
    }
}

TEST(UnspentOutputs, TheLastOneSpentTakesAlongWhatTheOthersNeeded)
{
    CUnspentOutputs coins = RecordWith({0, 3}, true);
    CSpentOutputUndo undo;
    EXPECT_FALSE(coins.SpendOutput(COutPoint(uint256(), 1), undo)) << "spent before";
    EXPECT_FALSE(coins.SpendOutput(COutPoint(uint256(), 4), undo)) << "never was";

    ASSERT_TRUE(coins.SpendOutput(COutPoint(uint256(), 3), undo));
    EXPECT_EQ(undo.txout, CTxOut(100'000'000, CScript{OP_1}));
    // Output 0 is still unspent, so the height stays with the record.
    EXPECT_EQ(undo.nHeight, 0);
    // Outputs 1 and 2 were null already and go together with 3.
    EXPECT_EQ(coins.vout.size(), 1U);

    ASSERT_TRUE(coins.SpendOutput(COutPoint(uint256(), 0), undo));
    EXPECT_TRUE(undo.fFromCoinBase);
    EXPECT_FALSE(undo.fFromCoinStake);
    EXPECT_EQ(undo.nHeight, 1000);
    EXPECT_EQ(undo.nVersion, 1);
    EXPECT_TRUE(coins.IsPruned());
    // The emptied vector has given its memory back too.
    EXPECT_EQ(coins.vout.capacity(), 0U);
    EXPECT_FALSE(coins.SpendIndex(0));
}

TEST(UnspentOutputs, LeavesOutWhatNobodyCanSpend)
{
    CMutableTransaction tx;
    tx.nVersion = 2;
    tx.vout = {CTxOut(1, CScript{OP_RETURN, 1, 7}), CTxOut(2, CScript{OP_1}), CTxOut(3, CScript{OP_RETURN})};
    const CUnspentOutputs coins(CTransaction(tx), 5);
    // The first output stays as a null to keep the second at index 1; the third is dropped from
    // the end.
    EXPECT_EQ(coins.vout, (std::vector<CTxOut>{CTxOut(), tx.vout[1]}));
    EXPECT_EQ(coins.nVersion, 2);
    EXPECT_EQ(coins.nHeight, 5);
}
