/*
 * Checks that the dust limit follows this node's own relay fee option, on both sides of the limit.
 */
#include "qt/models/dust.h"

#include "chaindata/chain_params.h"
#include "foundation/options.h"

#include <gtest/gtest.h>

TEST(Dust, DependsOnWhatThisNodePassesOn)
{
    SelectNetworkParams(NET_MAIN);
    const QString address = "EJEuMT4hEECdDyCSnhFWpQwV3tJcQmStTN";
    EXPECT_TRUE(GUIUtil::isDust(address, 5459));
    EXPECT_FALSE(GUIUtil::isDust(address, 5460));
    // Twice 5460 is 10920: the limit grows with the rate.
    SetArg("-minrelaytxfee", "0.0002");
    EXPECT_TRUE(GUIUtil::isDust(address, 10'919));
    EXPECT_FALSE(GUIUtil::isDust(address, 10'920));
    argMap.erase("-minrelaytxfee");
}
