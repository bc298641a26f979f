/*
 * Pins down how a validation state adds up ban scores, which reason it keeps, and that an error
 * outranks a broken rule.
 */
#include "chainstate/validation_state.h"

#include <gtest/gtest.h>

TEST(ValidationState, AddsUpTheBanScoreAndKeepsTheLatestReason)
{
    CValidationState state;
    EXPECT_TRUE(state.IsValid());
    EXPECT_FALSE(state.Invalid(50, REJECT_INVALID, "high-hash", true));
    EXPECT_TRUE(state.IsCorruptionPossible());
    EXPECT_FALSE(state.Invalid(100, REJECT_INVALID, "bad-header"));
    // The overload without a score adds 0, so 50 + 100 + 0 = 150, but it still replaces the code,
    // the reason and the corruption flag.
    EXPECT_FALSE(state.Invalid(REJECT_OBSOLETE, "bad-version"));
    EXPECT_TRUE(state.IsInvalid());
    EXPECT_EQ(state.GetBanScore(), 150);
    EXPECT_EQ(state.GetRejectCode(), REJECT_OBSOLETE);
    EXPECT_EQ(state.GetRejectReason(), "bad-version");
    EXPECT_FALSE(state.IsCorruptionPossible());
}

TEST(ValidationState, PunishesNobodyForAnErrorOfOurOwn)
{
    CValidationState state;
    EXPECT_FALSE(state.Error("out of disk space"));
    EXPECT_FALSE(state.Error("another"));
    EXPECT_EQ(state.GetRejectReason(), "out of disk space");
    // Invalid still overwrites the reason here; mode and score stay.
    state.Invalid(100, REJECT_INVALID, "bad-blk");
    EXPECT_TRUE(state.IsError());
    EXPECT_EQ(state.GetBanScore(), 0);
    EXPECT_EQ(state.GetRejectReason(), "bad-blk");
}
