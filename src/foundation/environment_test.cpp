/*
 * Provokes what each arrangement is for, such as a missing locale, a closed pipe, a raised signal
 * or a low file limit, and looks at what the process or a shell command then does. The tests
 * change state of the whole process, so the signal and limit tests put defaults or old values back
 * at their end.
 */
#include "foundation/environment.h"
#include "foundation/files.h"
#include "foundation/platform.h"
#include "foundation/settings.h"
#include "foundation/shutdown.h"
#include "support/temporary_directory.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <csignal>
#include <locale>

namespace {

TEST(Environment, MissingLocaleDoesNotStopTheProgram)
{
    setenv("LC_ALL", "xx_XX.missing", 1);
    // Shows first that the name is unknown here; otherwise the test would pass without the
    // fallback.
    ASSERT_THROW(std::locale(""), std::runtime_error);
    PrepareEnvironment();
    EXPECT_NO_THROW(std::locale(""));
}

TEST(Environment, NewFilesArePrivate)
{
    PrepareEnvironment();
    const CTemporaryDirectory directory;
    const FileHandle file(OpenFile(directory / "file", "w"));
    EXPECT_EQ(boost::filesystem::status(directory / "file").permissions(), 0600);
}

TEST(Environment, ClosedConnectionKillsCommandsOnly)
{
    PrepareEnvironment();
    std::raise(SIGPIPE);
    // An ignored signal stays ignored across exec, so 128 + 13 = 141 shows that the command got
    // the default action back.
    EXPECT_EQ(platform::RunShellCommand("kill -PIPE $$"), 128 + SIGPIPE);
}

TEST(Environment, CommandsInheritNoDescriptors)
{
    // As a library would open it: a command left in the background must not keep a port taken.
    const std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen("/dev/null", "r"), std::fclose);
    const std::string descriptor = std::to_string(fileno(file.get()));
    EXPECT_EQ(platform::RunShellCommand("test -e /proc/" + std::to_string(getpid()) + "/fd/" + descriptor), 0);
    EXPECT_EQ(platform::RunShellCommand("test -e /proc/$$/fd/" + descriptor), 1);
    // Standard error is found, so the 1 above does not come from an unreadable /proc.
    EXPECT_EQ(platform::RunShellCommand("test -e /proc/$$/fd/2"), 0);
}

TEST(Environment, SignalsEndToolsAndStopNodesInOrder)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto interruptTool = [] {
        PrepareEnvironment();
        std::raise(SIGINT);
    };
    EXPECT_EXIT(interruptTool(), testing::KilledBySignal(SIGINT), "");

    HandleControlSignals();
    for (const int nSignal : {SIGINT, SIGTERM}) {
        fShutdownRequested = false;
        std::raise(nSignal);
        EXPECT_TRUE(IsShutdownRequested()) << nSignal;
    }
    fShutdownRequested = false;
    // The shell signals its parent while that waits; std::system would ignore SIGINT in the
    // meantime.
    platform::RunShellCommand("kill -INT $PPID");
    EXPECT_TRUE(IsShutdownRequested()) << "deaf while a command runs";

    fReopenLogRequested = false;
    std::raise(SIGHUP);
    EXPECT_TRUE(fReopenLogRequested);

    fShutdownRequested = false;
    for (const int nSignal : {SIGINT, SIGTERM, SIGHUP})
        std::signal(nSignal, SIG_DFL);
}

TEST(Environment, FileLimitGrowsForPeersAndLeavesTheProgramItsOwn)
{
    rlimit old;
    ASSERT_EQ(getrlimit(RLIMIT_NOFILE, &old), 0);
    const rlimit low{100, old.rlim_max};
    ASSERT_EQ(setrlimit(RLIMIT_NOFILE, &low), 0);
    // 10 + 150 = 160 are asked for, and 160 - 150 = 10 comes back.
    EXPECT_EQ(RaiseOpenFileLimit(10), 10);
    EXPECT_EQ(RaiseOpenFileLimit(5), 10) << "the limit was lowered";
    setrlimit(RLIMIT_NOFILE, &old);
}

} // namespace
