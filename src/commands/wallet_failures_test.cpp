#include "commands/wallet_for_tests.h"
#include "support/full_disk.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::HasSubstr;

TEST(WalletCommands, TellOfAFullDisk)
{
    CWalletTestNode test;
    test.node.commands.Add(AccountCommands());
    for (const char* command : {"getnewaddress", "getrawchangeaddress"}) {
        const CFullDisk disk(0);
        EXPECT_THAT(test.node.Run(command), HasSubstr("disk"));
    }
    EXPECT_THAT(test.node.Run("getnewaddress"), testing::Not(HasSubstr("error")));
}

} // namespace
