/*
 * Drives the log through its public calls and mostly judges it by reading debug.log back from a
 * temporary data directory. The switches, the options and the mock clock belong to the whole
 * process, so the fixture puts them back after each test. Where a test needs a fixed time, it sets
 * the mock clock, which makes time prefixes and minute limits exact.
 */
#include "foundation/base_params.h"
#include "foundation/clock.h"
#include "foundation/files.h"
#include "foundation/log.h"
#include "foundation/shell_command.h"
#include "support/data_directory.h"

#include <gtest/gtest.h>

#include <thread>

namespace fs = boost::filesystem;

namespace {

class Log : public testing::Test
{
protected:
    // One test switches to regtest, so each begins by choosing the main network again, whose log
    // lies directly in the data directory.
    void SetUp() override { SelectBaseParams(NET_MAIN); }
    void TearDown() override
    {
        fLogTimePrefix = false;
        fLogToConsole = false;
        fDebugEnabled = false;
        argMultiMap.clear();
        SetMockTime(0);
    }
    std::string Text() const
    {
        std::string text;
        EXPECT_TRUE(ReadWholeFile(path, text));
        return text;
    }

    CTestDataDirectory directory;
    fs::path path = directory / "debug.log";
};

TEST_F(Log, EveryLineHasTheTimeOnce)
{
    fLogTimePrefix = true;
    SetMockTime(86400);
    // The results count the text without its time. As "abc" leaves the line open, "def" continues
    // it and gets no time of its own. 86400 seconds are one day, hence January 2.
    EXPECT_EQ(LogWriteString("abc"), 3u);
    EXPECT_EQ(LogWriteString("def\n"), 4u);
    LogFormat("%s\n", "next");
    EXPECT_EQ(Text(), "1970-01-02 00:00:00 abcdef\n1970-01-02 00:00:00 next\n");
}

TEST_F(Log, TextWithoutArgumentsStaysAsItIs)
{
    LogFormat("100%%\n");
    EXPECT_FALSE(ReportError("100%% sure"));
    EXPECT_FALSE(ReportError("bad %d", 7));
    EXPECT_EQ(Text(), "100%%\nERROR: 100%% sure\nERROR: bad 7\n");
}

TEST_F(Log, ReopensWhatWasMovedAway)
{
    LogFormat("first\n");
    // An open file follows its new name, so it takes the request below to bring the next line into
    // a new debug.log.
    fs::rename(path, directory / "old.log");
    fReopenLogRequested = true;
    LogFormat("second\n");
    EXPECT_EQ(Text(), "second\n");

    // Nowhere to write now: lines are lost, until the log is opened anew.
    fs::remove(path);
    fs::create_directory(path);
    fReopenLogRequested = true;
    EXPECT_EQ(LogFormat("lost\n"), 0u);
    EXPECT_EQ(LogFormat("lost\n"), 0u);
    fs::remove(path);
    fReopenLogRequested = true;
    LogFormat("third\n");
    EXPECT_EQ(Text(), "third\n");
}

TEST_F(Log, SurvivesADataDirectoryThatCannotBeMade)
{
    const FileHandle inTheWay(OpenFile(directory / "regtest", "w"));
    SelectBaseParams(NET_REGTEST);
    EXPECT_EQ(LogFormat("text\n"), 0u);
}

TEST_F(Log, TrimmingKeepsTheTailAndTheOpenFile)
{
    LogFormat("the log is open\n");
    // Exactly 10,000,000 bytes are left alone. The newline below makes one more, and then the last
    // 200,000 are kept.
    fs::resize_file(path, 10'000'000);
    TrimDebugLogFile();
    EXPECT_EQ(fs::file_size(path), 10'000'000u);

    LogFormat("\n");
    TrimDebugLogFile();
    EXPECT_EQ(fs::file_size(path), 200'000u);
    // The handle opened before the cut must write at the new end: 200,000 + 4 = 200,004 bytes.
    LogFormat("end\n");
    EXPECT_TRUE(Text().ends_with(std::string("\0\nend\n", 6)));
    EXPECT_EQ(fs::file_size(path), 200'004u);
}

TEST_F(Log, ConsoleTakesTheLinesOfTheFile)
{
    fLogToConsole = true;
    testing::internal::CaptureStdout();
    LogFormat("text\n");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "text\n");
    EXPECT_FALSE(fs::exists(path));
}

TEST_F(Log, DebugOptionsNameCategories)
{
    const struct
    {
        std::vector<std::string> options;
        bool fNet, fBudget, fOne;
    } cases[] = {
        {{}, false, false, false},
        {{"net", "1"}, true, false, true},
        {{"varnex"}, false, true, false},
        {{"net", ""}, true, true, true},
    };
    fDebugEnabled = true;
    for (const auto& test : cases) {
        // Needs no lock: the thread of the case before has been joined, and the next has not
        // started.
        argMultiMap["-debug"] = test.options;
        // Each thread looks at the options once.
        std::thread([&] {
            EXPECT_EQ(LogCategoryEnabled("net"), test.fNet);
            EXPECT_EQ(LogCategoryEnabled("mnbudget"), test.fBudget);
            EXPECT_EQ(LogCategoryEnabled("1"), test.fOne);
            EXPECT_TRUE(LogCategoryEnabled(nullptr));
        }).join();
    }
}

TEST_F(Log, StrangersWriteOnlySoMuchEachMinute)
{
    const auto countOf = [this](const std::string& word) {
        const std::string text = Text();
        size_t nFound = 0;
        for (size_t n = 0; (n = text.find(word, n)) != text.npos; ++n)
            ++nFound;
        return nFound;
    };
    SetMockTime(86'400);
    // Each of 12 peers tries 120 limited lines, 1440 together. At 100 for a peer, the first ten
    // use up the 1000 for everyone, and 440 are dropped. LogFormat is not limited: 12 * 60 = 720.
    for (int nPeer = 0; nPeer < 12; ++nPeer) {
        const CLogCause cause(nPeer);
        for (int i = 0; i < 60; ++i) {
            EXPECT_FALSE(ReportError("bad"));
            LogLimited("odd\n");
            LogFormat("tip\n");
        }
    }
    EXPECT_EQ(countOf("bad") + countOf("odd"), 1000U);
    EXPECT_EQ(countOf("tip"), 720U);
    ReportError("bad disk"); // nobody else caused it
    EXPECT_EQ(countOf("bad disk"), 1U);

    // A new minute brings new room, and one line that tells what was dropped. Each CLogCause for
    // peer 1 draws on the same 100, so one of the 101 lines is lost.
    SetMockTime(86'460);
    for (int i = 0; i < 101; ++i) {
        const CLogCause cause(1);
        LogLimited("again\n");
    }
    EXPECT_EQ(countOf("\n440 lines about what peers have done are missing"), 1U);
    EXPECT_EQ(countOf("again"), 100U);
    // Going back counts as a new minute too: the one line dropped above is now told.
    SetMockTime(86'400); // a clock that was set back
    LogFormat("tip\n");
    EXPECT_EQ(countOf("\n1 lines about"), 1U);
}

TEST_F(Log, LinesOfACategoryThatIsOffCostNothing)
{
    // Throws when called, and an ordinary function call would compute it before looking at the
    // category.
    const auto costly = []() -> int { throw std::logic_error("the argument was computed"); };
    EXPECT_EQ(LogFormatCategory("net", "%d\n", costly()), 0u);
}

TEST_F(Log, ThreadsNeitherMixNorLoseLinesWhileItReopens)
{
    LogFormat("line\n");
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([] {
            for (int n = 0; n < 100; ++n) {
                // Reopening is asked for before each line, so that it overlaps with writes of
                // other threads. 1 + 4 * 100 = 401 whole lines must remain.
                fReopenLogRequested = true;
                LogFormat("%s\n", "line");
            }
        });
    for (std::thread& thread : threads)
        thread.join();
    std::string expected;
    for (int i = 0; i < 401; ++i)
        expected += "line\n";
    EXPECT_TRUE(Text() == expected);
}

TEST_F(Log, FailedCommandsAreToldWithTheirStatus)
{
    LogFormat("log\n");
    runCommand("true");
    runCommand("exit 3");
    EXPECT_EQ(Text(), "log\nrunCommand error: system(exit 3) returned 3\n");
}

} // namespace
