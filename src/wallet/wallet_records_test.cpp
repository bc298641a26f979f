#include "foundation/data_stream.h"
#include "foundation/encodings.h"
#include "foundation/version.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_tx.h"

#include <gtest/gtest.h>

namespace {

template<typename Record>
std::string HexOf(const Record& record)
{
    CRecordStream stream;
    stream << record;
    return HexEncode(stream.begin(), stream.end());
}

template<typename Record>
Record FromHex(const std::string& hex)
{
    CRecordStream stream(ParseHexBytes(hex));
    Record record;
    stream >> record;
    EXPECT_TRUE(stream.empty());
    return record;
}

CWalletTx MakeWalletTx()
{
    CMutableTransaction tx;
    tx.vin.emplace_back(uint256(), 1);
    tx.vout.emplace_back(5, CScript());
    return CWalletTx(CTransaction(tx));
}

TEST(WalletRecords, KeepTheLayoutOfTransactions)
{
    CWalletTx wtx = MakeWalletTx();
    wtx.mapAttributes["to"] = "Ann";
    wtx.nOrderPosition = 7;
    wtx.nReceivedTime = 0x01020304;
    wtx.fSentByWallet = true;
    wtx.nPosInBlock = 2;
    wtx.vecMerklePath = {uint256(3)};
    wtx.vecOrderNotes = {{"Message", "hi"}};

    const std::string strZero(64, '0');
    const std::string strTx = "01000000"
                              "01" +
                              strZero +
                              "01000000"
                              "00"
                              "ffffffff"
                              "01"
                              "0500000000000000"
                              "00"
                              "00000000";
    const std::string strPath = "01"
                                "03" +
                                strZero.substr(2);
    const std::string strFront = strTx + strZero + strPath + "02000000";
    const std::string strAttributes = "03"
                                      "0b66726f6d6163636f756e74"
                                      "00"
                                      "016e"
                                      "0137"
                                      "02746f"
                                      "03416e6e";
    const std::string strEnd = "01"
                               "074d657373616765"
                               "026869"
                               "00000000"
                               "04030201"
                               "01"
                               "00";
    EXPECT_EQ(HexOf(wtx), strFront + "00" + strAttributes + strEnd);

    // Old files list the transactions below it, and whether it was spent.
    const auto read =
        FromHex<CWalletTx>(strFront + "01" + strFront + strAttributes + strEnd.substr(0, strEnd.size() - 2) + "01");
    EXPECT_EQ(read.nOrderPosition, 7);
    EXPECT_EQ(read.nSmartTime, 0U);
    EXPECT_EQ(read.mapAttributes, (Attributes{{"to", "Ann"}}));
    EXPECT_EQ(HexOf(read), HexOf(wtx));
    EXPECT_EQ(read.GetHash(), wtx.GetHash());
}

} // namespace
