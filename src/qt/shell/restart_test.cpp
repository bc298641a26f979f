/*
 * Runs a table of command lines through MakeRestartArguments and compares the whole lists, order
 * included.
 */
#include "qt/shell/restart.h"

#include <gtest/gtest.h>

TEST(RestartArguments, AreThoseOfTheStartWithAnotherSwitch)
{
    // In the last case Qt has taken "-style fusion" for itself, so the first "fusion" has to stay
    // and the second, a file, goes.
    const struct
    {
        QStringList given;
        QStringList left;
        QStringList again;
    } cases[] = {
        {{"-testnet", "-rescan"}, {"-testnet", "-rescan"}, {"-testnet", "-reindex"}},
        {{"-resync", "-reindex"}, {"-resync", "-reindex"}, {"-reindex"}},
        {{"-rescan=1"}, {"-rescan=1"}, {"-rescan=1", "-reindex"}},
        {{"-style", "fusion", "-min", "varnex:A?amount=1", "fusion"},
         {"-min", "varnex:A?amount=1", "fusion"},
         {"-style", "fusion", "-min", "-reindex"}},
    };
    for (const auto& [given, left, again] : cases)
        EXPECT_EQ(MakeRestartArguments(given, left, "-reindex"), again) << given.join(' ').toStdString();
}
