#include "foundation/config_file.h"
#include "foundation/files.h"
#include "support/data_directory.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <barrier>
#include <iterator>
#include <sstream>
#include <thread>

namespace fs = boost::filesystem;

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::MatchesRegex;

class ConfigFile : public testing::Test
{
protected:
    std::string Text() const
    {
        std::string text;
        EXPECT_TRUE(ReadWholeFile(path, text));
        return text;
    }
    void Write(const std::string& text) const
    {
        const FileHandle file(OpenFile(path, "w"));
        std::fputs(text.c_str(), file.get());
    }
    void Read() { ReadConfigFileArgs(settings, lists); }

    CTestDataDirectory directory;
    fs::path path = directory / "varnex.conf";
    std::map<std::string, std::string> settings;
    std::map<std::string, std::vector<std::string>> lists;
};

TEST_F(ConfigFile, NewOneHasNoPasswordAndIsPrivate)
{
    Read();
    EXPECT_THAT(Text(), MatchesRegex("rpcport=5332\n"
                                     "rpcallowip=127\\.0\\.0\\.1\n"
                                     "daemon=1\n"
                                     "server=1\n"
                                     "(connect=.+\n)*"
                                     "staking=0\n"));
    EXPECT_EQ(fs::status(path).permissions(), fs::owner_read | fs::owner_write);
    EXPECT_EQ(settings["-staking"], "0");
    std::istringstream peers(VARNEX_DEFAULT_PEERS);
    const std::vector<std::string> expected(std::istream_iterator<std::string>(peers), {});
    EXPECT_EQ(lists["-connect"], expected);
}

TEST_F(ConfigFile, ProgramsThatStartTogetherShareOne)
{
    std::barrier start(8);
    std::vector<std::string> lastLines(8);
    std::vector<std::thread> programs;
    for (std::string& lastLine : lastLines)
        programs.emplace_back([&] {
            std::map<std::string, std::string> own;
            std::map<std::string, std::vector<std::string>> ownLists;
            start.arrive_and_wait();
            ReadConfigFileArgs(own, ownLists);
            lastLine = own["-staking"];
        });
    for (std::thread& program : programs)
        program.join();
    EXPECT_THAT(lastLines, testing::Each("0"));
    EXPECT_EQ(std::distance(fs::directory_iterator(directory.path()), {}), 1) << "something was left behind";
}

TEST_F(ConfigFile, CommandLineWinsThenTheFirstLine)
{
    settings["-rpcport"] = "1";
    lists["-rpcport"] = {"1"};
    Write("\xef\xbb\xbfrpcport=2\n"
          "  addnode = a  # a comment\n"
          "addnode=b\n"
          "\n"
          "nolisten=1\n"
          "Keep=Case\n"
          "[test]\n"
          "port=3");
    Read();
    const std::map<std::string, std::string> expected = {
        {"-rpcport", "1"}, {"-addnode", "a"}, {"-listen", "0"}, {"-Keep", "Case"}, {"-test.port", "3"}};
    EXPECT_EQ(settings, expected);
    EXPECT_THAT(lists["-rpcport"], ElementsAre("1", "2"));
    EXPECT_THAT(lists["-addnode"], ElementsAre("a", "b"));
}

TEST_F(ConfigFile, MayNameTheDataDirectory)
{
    const CTemporaryDirectory other;
    SetArg("-conf", path.string());
    argMap.erase("-datadir");
    Write("datadir=" + other.path().string());
    ReadConfigFileArgs(argMap, argMultiMap);
    EXPECT_EQ(GetDataDirectory(false), other.path());

    argMap.erase("-datadir");
    Write("datadir=/no/such/directory");
    EXPECT_THROW(ReadConfigFileArgs(argMap, argMultiMap), std::exception);
    argMap.clear();
    argMultiMap.clear();
}

TEST_F(ConfigFile, WrongDatadirLeavesNoneWhereTheProgramWasStarted)
{
    const fs::path start = fs::current_path();
    fs::current_path(directory.path());
    SetArg("-datadir", (directory / "missing").string());
    ClearDataDirectoryCache();
    EXPECT_THROW(Read(), std::exception);
    EXPECT_TRUE(fs::is_empty(directory.path()));
    fs::current_path(start);
}

TEST_F(ConfigFile, FailuresAreToldAndChangeNothing)
{
    const auto failure = [this] {
        try {
            Read();
        } catch (const std::exception& e) {
            return std::string(e.what());
        }
        return std::string("none");
    };

    Write("server=1\nrpcuser\n");
    EXPECT_EQ(failure(), "the options configuration file contains an invalid line 'rpcuser'");
    EXPECT_EQ(Text(), "server=1\nrpcuser\n");
    EXPECT_THAT(settings, testing::IsEmpty());

    fs::remove(path);
    fs::create_directory(path); // is there, but nobody can read it
    EXPECT_THAT(failure(), HasSubstr(path.string()));
    EXPECT_TRUE(fs::is_empty(path));

    SetArg("-conf", "missing/varnex.conf");
    EXPECT_THAT(failure(), HasSubstr("missing/varnex.conf"));
    argMap.erase("-conf");
}

} // namespace
