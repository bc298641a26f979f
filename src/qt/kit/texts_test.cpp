#include "qt/kit/texts.h"

#include <gtest/gtest.h>

TEST(Texts, OfStrangersAreNoHtml)
{
    EXPECT_EQ(GUIUtil::HtmlEscape(QString("a<b c\n&\"")), "a&lt;b&nbsp;c\n&amp;&quot;");
    EXPECT_EQ(GUIUtil::HtmlEscape(std::string("ä\nb"), true), QString::fromUtf8("ä<br>\nb"));
    EXPECT_EQ(GUIUtil::HtmlEscape(std::string("a\u202eb\u2066c")), "abc") << "or an address behind it would be turned";
}

TEST(Texts, OfStrangersFitABox)
{
    EXPECT_EQ(GUIUtil::ShortText("Thank\nyou"), "Thank\nyou");
    EXPECT_EQ(GUIUtil::ShortText(QString(50'000, 'x')), QString(1'500, 'x') + "...");
    EXPECT_EQ(GUIUtil::ShortText(QString(50'000, '\n')), QString(24, '\n') + "...");
    EXPECT_EQ(GUIUtil::ShortText(QString::fromUtf8("ab😀c"), 3), "ab...") << "an emoji counts as two";
    EXPECT_EQ(GUIUtil::ShortText(QString::fromUtf8("ab😀c"), 4), QString::fromUtf8("ab😀..."));
}

TEST(Texts, TellDurationsWithoutWhatIsZero)
{
    EXPECT_EQ(GUIUtil::formatDurationStr(0), "0 s");
    EXPECT_EQ(GUIUtil::formatDurationStr(90061), "1 d 1 h 1 m 1 s");
    EXPECT_EQ(GUIUtil::formatDurationStr(3600), "1 h");
    EXPECT_EQ(GUIUtil::formatDurationStr(86405), "1 d 5 s");
}

TEST(Texts, NameWhatPeersOffer)
{
    EXPECT_EQ(GUIUtil::formatServicesStr(0), "None");
    EXPECT_EQ(GUIUtil::formatServicesStr(1), "NETWORK");
    EXPECT_EQ(GUIUtil::formatServicesStr(5), "NETWORK & BLOOM");
    EXPECT_EQ(GUIUtil::formatServicesStr(0x102), "UNKNOWN[2]");
    EXPECT_EQ(GUIUtil::formatServicesStr(0x100), "None");
}

TEST(Texts, ShowPingTimes)
{
    EXPECT_EQ(GUIUtil::formatPingTime(0), "N/A");
    EXPECT_EQ(GUIUtil::formatPingTime(0.0456), "45 ms");
}

TEST(Texts, ShowTheTimeOfTheUsersClock)
{
    const QDateTime time(QDate(2019, 2, 7), QTime(19, 51, 9));
    EXPECT_TRUE(GUIUtil::dateTimeStr(time).endsWith(" 19:51"));
    EXPECT_EQ(GUIUtil::dateTimeStr(time.toSecsSinceEpoch()), GUIUtil::dateTimeStr(time));
}
