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

static bool fDiskFull = false;

// In the place of the system's own, for all tests of this program.
extern "C" int statvfs64(const char*, struct statvfs64* pStatus) noexcept
{
    *pStatus = {};
    pStatus->f_frsize = 4'096;
    pStatus->f_blocks = pStatus->f_bfree = pStatus->f_bavail = fDiskFull ? 0 : 1'000'000'000;
    return 0;
}

// The node ended because its disk was full, and somebody starts it before there is room. The wallet's newest keys stand
// in its log alone, which cannot be used now.
TEST(WalletLayer, LeavesTheWalletAloneOnAFullDisk)
{
    SelectNetworkParams(NET_REGTEST);
    const CTestDataDirectory directory;
    const boost::filesystem::path log = GetDataDirectory() / "database" / "log.0000000001";
    boost::filesystem::create_directories(log.parent_path());
    ASSERT_TRUE(WriteWholeFile(log, std::string("what the library cannot read")));
    fDiskFull = true;
    const auto nRoom = boost::filesystem::space(GetDataDirectory()).available;
    CNodeContext node;
    const bool fStarts = nRoom == 0 && CWalletLayer().BeforeChain(node);
    fDiskFull = false;
    if (nRoom > 0)
        GTEST_SKIP() << "the library asks the system for the room in another way";
    EXPECT_FALSE(fStarts);
    EXPECT_TRUE(boost::filesystem::exists(log));
    fShutdownRequested = fNodeFailed = false;
    SetWarningText("");
}
