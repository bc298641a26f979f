/*
 * Checks that the main and regtest networks differ in name and title, that their pictures load,
 * and that other names give null.
 */
#include "qt/kit/look.h"
#include "qt/kit/network_style.h"

#include <gtest/gtest.h>

TEST(NetworkStyle, TellsTestCoinsFromMoney)
{
    LoadLook();
    const auto main = NetworkStyle::forNetwork("main");
    const auto regtest = NetworkStyle::forNetwork("regtest");
    ASSERT_TRUE(main && regtest);
    EXPECT_EQ(main->applicationName, "Varnex-Qt");
    EXPECT_EQ(main->titleSuffix, "");
    EXPECT_EQ(regtest->applicationName, "Varnex-Qt-testnet");
    EXPECT_EQ(regtest->titleSuffix, "[regtest]");
    for (const auto* style : {main.get(), regtest.get()})
        EXPECT_FALSE(style->splashImage.isNull() || style->windowIcon.pixmap(16).isNull());
    // Names are compared with case, so "Main" is as unknown as "unittest".
    EXPECT_FALSE(NetworkStyle::forNetwork("Main") || NetworkStyle::forNetwork("unittest"));
}
