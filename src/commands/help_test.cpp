/*
 * Checks the help of a made-up command in both its uses: counting the parameters of a call, and
 * laying out the text. HelpOf runs the check and turns what it throws into a string, so an empty
 * string means that the parameters were accepted. Both tests share the one constant command.
 */
#include "commands/help.h"
#include "foundation/base_params.h"

#include <gtest/gtest.h>
#include <univalue.h>

#include <stdexcept>

namespace {

// Two arguments are required and one is optional, so 2 or 3 parameters pass. The text for "height"
// is long on purpose, to show that it wraps under its own column.
const CCommandHelp kPlantHelp{
    .usage = "plant \"tree\" height ( places )",
    .purpose = "Plants a tree that everybody knows by this one line, which is longer than all others and stays whole.",
    .fBreaksPurpose = false,
    .arguments = {{"tree", "string, required", "its name"},
                  {"height", "numeric, required",
                   "in metres, and for all who have never planted one: a tree that is higher than its owner "
                   "falls over in the first storm"},
                  {"places", "array, optional", "where", {{.kind = "object", .members = {{"row", "numeric", ""}}}}}},
    .result = {{"n", "numeric", "trees so far"},
               {.kind = "object",
                .text = "with places:",
                .members = {{"leaves", "array", "", {{.kind = "string"}}},
                            {"size", "array", "", {{"height", "numeric"}, {"width", "numeric"}}}}}},
    .examples = {{R"("oak", 2.50)"}, {R"("old \"elm\"", 3, [{"row":1}])", "In a row"}},
};

std::string HelpOf(const UniValue& params, bool fHelp = false)
{
    SelectBaseParams(NET_MAIN); // the request names the node's port
    try {
        kPlantHelp.Check(params, fHelp);
    } catch (const std::runtime_error& e) {
        return e.what();
    }
    return "";
}

// Just the number of parameters counts here: a plain "x" passes even where the help says numeric.
UniValue Parameters(size_t nCount)
{
    UniValue params(UniValue::VARR);
    for (size_t i = 0; i < nCount; ++i)
        params.push_back("x");
    return params;
}

TEST(CommandHelp, TakesAsManyParametersAsThereAreArguments)
{
    EXPECT_NE(HelpOf(Parameters(1)), "");
    EXPECT_EQ(HelpOf(Parameters(2)), "");
    EXPECT_EQ(HelpOf(Parameters(3)), "");
    EXPECT_NE(HelpOf(Parameters(4)), "");
}

TEST(CommandHelp, ShowsTheShapeOfEachValue)
{
    const std::string text = HelpOf(UniValue(), true);
    // Splits off the request behind the last "> curl", so that the rest can be compared in full.
    // Without a request, substr throws and the test fails.
    const std::string strRequest = text.substr(text.rfind("> curl"));
    EXPECT_EQ(text.substr(0, text.size() - strRequest.size()), R"(plant "tree" height ( places )

Plants a tree that everybody knows by this one line, which is longer than all others and stays whole.

Arguments:
1. "tree"  (string, required) its name
2. height  (numeric, required) in metres, and for all who have never planted one: a tree that is
           higher than its owner falls over in the first storm
3. places  (array, optional) where
[
  {
    "row"  (numeric)
  }
  ...
]

Result:
n  (numeric) trees so far

(object) with places:
{
  "leaves"  (array)
  [
    (string)
    ...
  ]
  "size"    (array)
  [
    height  (numeric)
    width   (numeric)
  ]
}

Examples:
> varnex-cli plant "oak" 2.50

In a row
> varnex-cli plant 'old "elm"' 3 '[{"row":1}]'
)");
    // The request carries the last example's arguments as JSON, without the shell quotes of the
    // command line above it.
    EXPECT_NE(strRequest.find(R"("method": "plant", "params": ["old \"elm\"", 3, [{"row":1}]] })"), std::string::npos);
}

} // namespace
