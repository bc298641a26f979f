#include "qt/kit/text_ranks.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using GUIUtil::RankTexts;
using testing::ElementsAre;

TEST(TextRanks, AreTheOrderWithoutRegardToCase)
{
    EXPECT_THAT(RankTexts({"shop", "", "Shop", "shops", "SHOE", "shop and more", "z"}),
                ElementsAre(2, 0, 2, 4, 1, 3, 5));
    EXPECT_THAT(RankTexts({"abcd", "abc", "abcde", "abcd"}), ElementsAre(1, 0, 2, 1));
    EXPECT_THAT(RankTexts({}), ElementsAre());
}

TEST(TextRanks, TakeTextsOfAnyLength)
{
    const QString strLong(1'000'000, 'x');
    EXPECT_THAT(RankTexts({strLong, strLong + 'y', "x"}), ElementsAre(1, 1, 0));
}
