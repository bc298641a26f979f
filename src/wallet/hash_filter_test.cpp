/*
 * Adds many hashes to a filter, and checks that it still knows each after its table has grown, and
 * takes few others for known.
 */
#include "wallet/hash_filter.h"

#include <gtest/gtest.h>

namespace {

// A payment that it does not know would be missing in the wallet.
TEST(HashFilter, KnowsAllThatWasAddedAndLittleElse)
{
    constexpr uint64_t kHashes = 100'000;
    // Hashes that differ only in their low bits, only in their high half, or in both must spread
    // equally well.
    for (const uint64_t nStep : {uint64_t{1}, uint64_t{1} << 32, uint64_t{0x9e3779b97f4a7c15}}) {
        CHashFilter filter;
        for (uint64_t n = 0; n < kHashes; ++n) {
            filter.Add(n * nStep);
            ASSERT_TRUE(filter.MayHave(n * nStep)) << n;
        }
        size_t nMissing = 0, nTaken = 0;
        for (uint64_t n = 0; n < kHashes; ++n) {
            nMissing += !filter.MayHave(n * nStep);
            nTaken += filter.MayHave((kHashes + n) * nStep);
        }
        EXPECT_EQ(nMissing, 0U) << nStep;
        // At most 999 of 100'000 strangers may pass.
        EXPECT_LT(nTaken, kHashes / 100) << nStep;
    }
}

} // namespace
