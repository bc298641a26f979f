/*
 * Runs a table of typed parameters through ConvertRpcParamValues and compares either the JSON
 * array or the message of the exception.
 */
#include "rpc/param_conversion.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace {

TEST(ParamConversion, MakesJsonOfWhatTheCommandTakesAsJson)
{
    const struct
    {
        // "GetBlockHash" keeps its "100" as a string because the table knows only the name in
        // lower case. The "2" after " 1 " does so because only position 0 is listed.
        const char* method;
        std::vector<std::string> texts;
        const char* params; // or the message of the failure
    } cases[] = {
        {"sendtoaddress", {"D5", "10"}, R"(["D5",10])"},
        {"getbalance", {"", "6"}, R"(["",6])"},
        {"listunspent", {"1", "999", R"(["a"])"}, R"([1,999,["a"]])"},
        {"getblockhash", {" 1 ", "2"}, R"([1,"2"])"},
        {"mnbudgetrawvote", {"5", "1", "x", "yes", "7"}, R"(["5",1,"x","yes",7])"},
        {"GetBlockHash", {"100"}, R"(["100"])"},
        {"getblockhash", {"abc"}, "Error parsing JSON:abc"},
        {"getblockhash", {""}, "Error parsing JSON:"},
        {"getblockhash", {"1,2"}, "Error parsing JSON:1,2"},
        {"getblockhash", {"1]"}, "Error parsing JSON:1]"},
    };
    for (const auto& [method, texts, params] : cases) {
        try {
            // A case that should throw but does not fails here too, as its JSON is then compared
            // with the message.
            EXPECT_EQ(ConvertRpcParamValues(method, texts).write(), params);
        } catch (const std::runtime_error& e) {
            EXPECT_STREQ(e.what(), params);
        }
    }
}

} // namespace
