#include "foundation/base_params.h"
#include "foundation/files.h"
#include "foundation/platform.h"
#include "foundation/settings.h"
#include "foundation/threads.h"
#include "support/data_directory.h"

#include <boost/thread/thread.hpp>
#include <gtest/gtest.h>

namespace {

class Threads : public testing::Test
{
protected:
    void SetUp() override { SelectBaseParams(NET_MAIN); }
    std::string LogText() const
    {
        std::string text;
        EXPECT_TRUE(ReadWholeFile(directory / "debug.log", text));
        return text;
    }

    CTestDataDirectory directory;
};

TEST_F(Threads, NamedOnesLogTheirLife)
{
    std::string name;
    boost::thread([&] {
        RunNamedThread("a-long-name", [&] { ReadWholeFile("/proc/thread-self/comm", name); });
    }).join();
    EXPECT_EQ(name, "varnex-a-long-n\n");

    boost::thread interrupted(
        [] { RunNamedThread("net", [] { boost::this_thread::sleep_for(boost::chrono::hours(1)); }); });
    interrupted.interrupt();
    interrupted.join();
    EXPECT_EQ(LogText(), "a-long-name thread start\na-long-name thread exit\n"
                         "net thread start\nnet thread interrupt\n");
}

TEST_F(Threads, ExceptionsAreReportedAndPassOn)
{
    const std::string place = platform::ProgramPath() + " in net       \n";
    const struct
    {
        std::function<void()> body;
        std::string report;
    } cases[] = {
        {[] { throw std::runtime_error("fault"); }, "EXCEPTION: std::runtime_error       \nfault       \n" + place},
        {[] { throw 1; }, "UNKNOWN EXCEPTION       \n" + place},
    };
    for (const auto& [body, report] : cases) {
        testing::internal::CaptureStderr();
        boost::thread([&body = body] { EXPECT_ANY_THROW(RunNamedThread("net", body)); }).join();
        const std::string expected = "\n\n************************\n" + report + "\n";
        EXPECT_EQ(testing::internal::GetCapturedStderr(), expected);
        EXPECT_TRUE(LogText().ends_with("net thread start\n" + expected));
        EXPECT_EQ(GetWarningText(), report);
    }
    SetWarningText("");
}

} // namespace
