/*
 * Runs a cache file through each CacheFileResult, and checks the state, the result and the bytes
 * on disk afterwards. BytesOf builds the files by hand, so that what is expected does not come
 * from CCacheFile itself. CTestState stands in for a real state, with one string that is stored as
 * its length and its characters.
 */
#include "chaindata/chain_params.h"
#include "foundation/files.h"
#include "hashing/double_sha256.h"
#include "masternode/cache_file.h"
#include "support/data_directory.h"

#include <gtest/gtest.h>

#include <optional>
#include <string>
#include <vector>

namespace {

// A state of one text.
struct CTestState : CCachedState
{
    std::string str;

    void WriteTo(CDataStream& stream) const override { stream << str; }
    void ReadFrom(CDataStream& stream) override
    {
        // Reads into a local string first: when the stream ends too early, the exception leaves
        // `str` as it was.
        std::string strRead;
        stream >> strRead;
        str = strRead;
    }
    std::string ToString() const override { return str; }
};

std::string BytesOf(const std::string& strMagic, NetworkId network, const std::string& strState)
{
    CDataStream stream(STREAM_DISK, 0);
    stream << strMagic << ParamsFor(network).GetMessageStart();
    // Written raw, so that a case can give a wrong length: "\3old" is a string of three
    // characters, while "\4old" promises four and has three.
    stream.write(strState.data(), strState.size());
    stream << DoubleSha256(stream.begin(), stream.end());
    return stream.str();
}

} // namespace

TEST(CacheFile, ReplacesOnlyWhatItHasRead)
{
    SelectNetworkParams(NET_TESTNET);
    const CTestDataDirectory folder;
    const boost::filesystem::path path = GetDataDirectory() / "state.dat";
    const std::string good = BytesOf("Magic", NET_TESTNET, "\3old");
    std::string changed = good;
    // Changes the checksum at the end, not the data that it covers.
    changed.back() ^= 1;

    struct Case
    {
        std::optional<std::string> bytes; // none: there is no file
        CacheFileResult result;
        bool fReplaced;
    };
    const std::vector<Case> cases{
        {good, CacheFileResult::Ok, true},
        {std::nullopt, CacheFileResult::Missing, true},
        {"short", CacheFileResult::ReadFailed, false},
        {changed, CacheFileResult::ChecksumMismatch, false},
        {BytesOf("Other", NET_TESTNET, "\3old"), CacheFileResult::MagicMismatch, false},
        {BytesOf("Magic", NET_MAIN, "\3old"), CacheFileResult::NetworkMismatch, false},
        {BytesOf("Magic", NET_TESTNET, "\4old"), CacheFileResult::FormatInvalid, true},
    };
    for (size_t i = 0; i < cases.size(); ++i) {
        const auto& [bytes, result, fReplaced] = cases[i];
        boost::filesystem::remove(path);
        if (bytes) {
            ASSERT_TRUE(WriteWholeFile(path, *bytes));
        }
        CTestState state;
        CCacheFile file("state.dat", "Magic", "masternode");
        // Before any Read, Write must leave the disk alone: the next check sees that no file has
        // come or gone.
        EXPECT_TRUE(file.Write(state)) << "a start that failed has loaded nothing";
        EXPECT_EQ(boost::filesystem::exists(path), bytes.has_value()) << i;
        EXPECT_EQ(file.Read(state), result) << i;
        EXPECT_EQ(state.str, i == 0 ? "old" : "") << i;

        state.str = "new";
        EXPECT_TRUE(file.Write(state)) << i;
        std::string stored;
        ASSERT_TRUE(ReadWholeFile(path, stored));
        EXPECT_EQ(stored, fReplaced ? BytesOf("Magic", NET_TESTNET, "\3new") : *bytes) << i;
    }

    boost::filesystem::remove(path);
    CTestState state;
    CCacheFile file("state.dat", "Magic", "masternode");
    file.Read(state);
    // A directory in the place of the file makes the write fail. Read has to find the file missing
    // before that, or Write would do nothing and return true.
    boost::filesystem::create_directory(path);
    EXPECT_FALSE(file.Write(state)) << "a failure is told";
}
