/*
 * Feeds argument lists to the parser, then looks at the maps and at what the getters return. The
 * options belong to the whole process, so each test that reads them begins with a parse, which
 * also throws away what the test before it has left.
 */
#include "foundation/options.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

void Parse(std::vector<const char*> arguments)
{
    // The parser skips the first argument, the program's name, so something must stand there.
    arguments.insert(arguments.begin(), "program");
    ParseCommandLine(static_cast<int>(arguments.size()), arguments.data());
}

TEST(Options, CommandLineGivesNamesAndValues)
{
    using Expected = std::map<std::string, std::string>;
    const struct
    {
        std::vector<const char*> arguments;
        Expected expected;
    } cases[] = {
        {{"-Foo=Bar"}, {{"-foo", "Bar"}}},
        {{"/rescan", "--server", "-"}, {{"-rescan", ""}, {"-server", ""}, {"-", ""}}},
        {{"-a=x=y", "-b="}, {{"-a", "x=y"}, {"-b", ""}}},
        {{"-a=1", "command", "-c=2"}, {{"-a", "1"}}},
        {{"-a=1", "", "-c=2"}, {{"-a", "1"}}},
        {{"-nofoo", "-nobar=0", "-NoBaz=text", "-nox=1", "-no"},
         {{"-foo", "0"}, {"-bar", "1"}, {"-baz", "1"}, {"-x", "0"}, {"-no", ""}}},
    };
    for (const auto& [arguments, expected] : cases) {
        Parse(arguments);
        // Names the case by its first argument, so no case may be without one.
        EXPECT_EQ(argMap, expected) << arguments.front();
    }
}

TEST(Options, LastValueCountsAndAllAreKept)
{
    Parse({"-debug=net", "-debug=mempool"});
    EXPECT_EQ(GetArgString("-debug", ""), "mempool");
    EXPECT_THAT(GetArgList("-debug"), ElementsAre("net", "mempool"));
}

TEST(Options, ValuesReadAsTextNumberAndFlag)
{
    // Every case asks for "-x"; the one with "-y" leaves it absent, so that the defaults show.
    // 4294967296 is 2^32, whose lower 32 bits are zero: a flag cut to those would come out false.
    const struct
    {
        const char* argument;
        const char* text;
        int64_t number;
        bool flag;
    } cases[] = {
        {"-x", "", 0, true},         {"-x=0", "0", 0, false},     {"-x=12abc", "12abc", 12, true},
        {"-x=abc", "abc", 0, false}, {"-x= -5", " -5", -5, true}, {"-x=4294967296", "4294967296", 4294967296, true},
        {"-y", "default", 7, false},
    };
    for (const auto& [argument, text, number, flag] : cases) {
        Parse({argument});
        EXPECT_EQ(GetArgString("-x", "default"), text) << argument;
        EXPECT_EQ(GetArgInt64("-x", 7), number) << argument;
        EXPECT_EQ(GetArgFlag("-x", false), flag) << argument;
    }
}

TEST(Options, AskingDoesNotSet)
{
    Parse({});
    EXPECT_FALSE(HasArg("-x"));
    EXPECT_THAT(GetArgList("-x"), IsEmpty());
    EXPECT_EQ(GetArgString("-x", "default"), "default");
    // A getter that searched with the map's brackets would have inserted entries by now.
    EXPECT_THAT(argMap, IsEmpty());
    EXPECT_THAT(argMultiMap, IsEmpty());
}

TEST(Options, DefaultsYieldToWhatTheUserGave)
{
    // An option given with an empty value is still given, so the default must not replace it.
    Parse({"-given="});
    EXPECT_FALSE(SetArgIfUnset("-given", "1"));
    EXPECT_TRUE(SetArgIfUnset("-text", "new"));
    EXPECT_TRUE(SetFlagIfUnset("-flag", false));
    EXPECT_FALSE(SetFlagIfUnset("-flag", true));
    EXPECT_THAT(argMap, ElementsAre(Pair("-flag", "0"), Pair("-given", ""), Pair("-text", "new")));
}

TEST(Options, ThreadsReadWhileAnotherSets)
{
    Parse({"-gen=0"});
    // Inserts into the very map that the loop below searches, which without the lock would be a
    // data race.
    std::thread writer([] {
        for (int i = 0; i < 1000; ++i)
            SetArg("-option" + std::to_string(i), "1");
    });
    // The default is the opposite of the value set, so a search that missed would be noticed.
    for (int i = 0; i < 1000; ++i)
        EXPECT_FALSE(GetArgFlag("-gen", true));
    writer.join();
    EXPECT_TRUE(GetArgFlag("-option999", false));
}

TEST(Options, HelpIsLaidOut)
{
    EXPECT_EQ(FormatHelpGroup("Options:"), "Options:\n\n");
    EXPECT_EQ(FormatHelpOption("-x", "y"), "  -x\n       y\n\n");
}

} // namespace
