#include "chaindata/chain_params.h"
#include "foundation/files.h"
#include "foundation/options.h"
#include "foundation/shutdown.h"
#include "node/node_context.h"
#include "node/wallet_layer.h"
#include "support/data_directory.h"

#include <boost/filesystem/operations.hpp>
#include <gtest/gtest.h>
#include <sys/statvfs.h>

namespace {

// The node ended because its disk was full, and somebody starts it before there is room. The wallet's newest keys stand
// in its log alone, which cannot be used now.
TEST(WalletLayer, LeavesTheWalletAloneOnAFullDisk)
{
    SelectNetworkParams(NET_REGTEST);
    const CTestDataDirectory directory;
    const boost::filesystem::path log = GetDataDirectory() / "database" / "log.0000000001";
    boost::filesystem::create_directories(log.parent_path());
    ASSERT_TRUE(WriteWholeFile(log, std::string("what the library cannot read")));
    CNodeContext node;
    EXPECT_FALSE(CWalletLayer().BeforeChain(node));
    EXPECT_TRUE(boost::filesystem::exists(log));
    fShutdownRequested = fNodeFailed = false;
    SetWarningText("");
}

} // namespace

// In the place of the system's own: there is no room anywhere.
extern "C" int statvfs64(const char*, struct statvfs64* pStatus) noexcept
{
    *pStatus = {};
    return 0;
}
