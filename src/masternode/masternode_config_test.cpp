/*
 * Tests how the configured masternodes are read from a real file in a test data directory, and how
 * their collaterals are parsed. Read() turns both outcomes into one string, "read" or the error,
 * so that a test compares them in one step. The tests put a file in place, call Read() and then
 * look at the list it left.
 */
#include "chaindata/chain_params.h"
#include "foundation/files.h"
#include "masternode/masternode_config.h"
#include "support/data_directory.h"

#include <boost/filesystem/operations.hpp>
#include <gtest/gtest.h>

namespace {

class MasternodeConfig : public testing::Test, protected CTestDataDirectory
{
protected:
    MasternodeConfig() { SelectNetworkParams(NET_REGTEST); }

    boost::filesystem::path File() const { return GetMasternodeConfigFilePath(); }
    std::string Read()
    {
        // ReadFile appends to the entries it finds, so a second call needs a fresh list.
        list = {};
        std::string strError;
        return list.ReadFile(strError) ? "read" : strError;
    }

    CMasternodeConfigList list;
};

TEST_F(MasternodeConfig, IsMadeForItsOwnerAlone)
{
    // The first pass makes the file, the second reads what the first has made; both must find no
    // entries, as the sample is all comments.
    for (int nStart = 0; nStart < 2; ++nStart) {
        EXPECT_EQ(Read(), "read");
        EXPECT_EQ(list.CountNamedEntries(), 0U);
        // The length of the sample: its three lines have 25, 89 and 149 bytes.
        EXPECT_EQ(boost::filesystem::file_size(File()), 263U);
        EXPECT_EQ(boost::filesystem::status(File()).permissions(),
                  boost::filesystem::owner_read | boost::filesystem::owner_write);
    }
}

TEST_F(MasternodeConfig, TakesWhatPeopleWrite)
{
    const struct
    {
        std::string text;
        std::string aliases;
    } cases[] = {
        {"mn1 1.2.3.4:5003 key txid 0\n\nmn2 1.2.3.5:5003 key txid 1", "mn1 mn2 "},
        {"\xef\xbb\xbf# Written on another system\r\n\r\nmn1 1.2.3.4:5003 key txid 0\r\n", "mn1 "},
        {"  # not mn0\n\tmn#1 1.2.3.4:5003\tkey txid 0 and more\n", "mn#1 "},
        {"# f\xfcr M\xfcnchen\nm\xc3\xbcnchen 1.2.3.4:5003 key txid 0\n", "m\xc3\xbcnchen "},
    };
    for (const auto& [text, strAliases] : cases) {
        ASSERT_TRUE(WriteWholeFile(File(), text));
        EXPECT_EQ(Read(), "read") << text;
        std::string strRead;
        for (const CMasternodeConfEntry& entry : list.GetEntries()) {
            strRead += entry.alias + " ";
            EXPECT_EQ(entry.privKey, "key");
        }
        EXPECT_EQ(strRead, strAliases) << text;
    }
}

TEST_F(MasternodeConfig, NamesTheWrongLineWithoutItsKey)
{
    for (const char* pszWrong : {"mn2 1.2.3.4:5003 key txid", "   ", "m\xfcnchen 1.2.3.4:5003 key txid 0"}) {
        ASSERT_TRUE(WriteWholeFile(File(), "mn1 1.2.3.4:5003 key txid 0\n\n" + std::string(pszWrong) + "\n"));
        EXPECT_EQ(Read(), "Could not parse masternode.conf\nLine: 3") << pszWrong;
    }
    boost::filesystem::remove(File());
    // A directory exists but cannot be read as a file, so this must not pass for a missing file.
    boost::filesystem::create_directory(File());
    EXPECT_NE(Read(), "read") << "what is not read is not locked";
}

TEST_F(MasternodeConfig, KnowsCollateralsByNumber)
{
    const std::string strTxid = uint256(7).ToText();
    const struct
    {
        const char* pszIndex;
        std::optional<uint32_t> nIndex;
    } cases[] = {{"1", 1}, {"3x", 3}, {"x", {}}, {"-1", {}}, {"99999999999", {}}, {"", {}}};
    for (const auto& [pszIndex, nIndex] : cases) {
        const auto collateral = CMasternodeConfEntry{"mn1", "", "", strTxid, pszIndex}.GetCollateral();
        EXPECT_EQ(collateral, nIndex ? std::optional(COutPoint(uint256(7), *nIndex)) : std::nullopt) << pszIndex;
    }
}

} // namespace
