/*
 * Turns the described parts of a command's help into text and throws it as a runtime_error, which
 * is how both a request for help and a wrong number of parameters end. Check decides whether that
 * is needed, and Throw puts the sections together in a fixed order. ListValues lays out arguments
 * and results alike and calls itself for nested values.
 */
#include "commands/help.h"

#include "commands/context.h"
#include "foundation/assertion.h"
#include "foundation/format.h"
#include "foundation/text.h"
#include "rpc/parameters.h"

#include <univalue.h>

#include <algorithm>
#include <stdexcept>

namespace {

// Wrap subtracts the indent from this without a check, so indents have to stay below 100.
constexpr size_t kLineWidth = 100;

bool IsKind(const CHelpValue& value, const std::string& type)
{
    // Looks at the beginning only, so "string, required" is a string too.
    return value.kind.starts_with(type);
}

std::string Quote(const std::string& name)
{
    return '"' + name + '"';
}

// The names of texts stand in quotes.
std::string Label(const CHelpValue& value)
{
    return IsKind(value, "string") && !value.name.empty() ? Quote(value.name) : value.name;
}

// Breaks each line of `text`. What comes behind a break stands below `nIndent`.
std::string Wrap(const std::string& text, size_t nIndent = 0)
{
    std::string strWrapped;
    // With `<=`, an empty text still gets one pass, and a break at the end still begins a last,
    // empty line.
    for (size_t nStart = 0; nStart <= text.size();) {
        const size_t nEnd = std::min(text.find('\n', nStart), text.size());
        strWrapped += nStart > 0 ? '\n' + std::string(nIndent, ' ') : "";
        strWrapped += WrapParagraph(text.substr(nStart, nEnd - nStart), kLineWidth - nIndent, nIndent);
        nStart = nEnd + 1;
    }
    return strWrapped;
}

// Refers to the value without owning it, so the described values have to outlive the list.
struct LabelledValue
{
    std::string label;
    const CHelpValue& value;
};

// A line for each value, their kinds below one another, and between brackets what lies within it.
std::string ListValues(const std::vector<LabelledValue>& values, size_t nIndent)
{
    size_t nColumn = 0;
    // The longest label sets the column, with two blanks behind it: labels of 4 and 8 characters
    // at indent 0 put the kinds at column 10.
    for (const auto& [label, value] : values)
        nColumn = std::max(nColumn, label.empty() ? 0 : nIndent + label.size() + 2);
    // If no value has a label, the column falls back to the indent. Otherwise the unsigned
    // subtraction below would wrap.
    nColumn = std::max(nColumn, nIndent);

    const std::string strIndent(nIndent, ' ');
    std::string strLines;
    for (const auto& [label, value] : values) {
        if (value.members.empty() || !label.empty() || !value.text.empty()) { // else the brackets tell the kind
            strLines += strIndent + label + std::string(nColumn - nIndent - label.size(), ' ');
            strLines += Wrap('(' + value.kind + ')' + (value.text.empty() ? "" : ' ' + value.text), nColumn) + '\n';
        }
        if (value.members.empty())
            continue;
        const bool fArray = IsKind(value, "array");
        std::vector<LabelledValue> members;
        for (const CHelpValue& member : value.members)
            members.push_back({fArray ? Label(member) : Quote(member.name), member});
        // An array of several members that does not begin with an object is a row of fixed places.
        // Other arrays repeat their member, which the "..." below shows.
        const bool fRow = members.size() > 1 && !IsKind(value.members[0], "object");
        strLines += strIndent + (fArray ? "[\n" : "{\n") + ListValues(members, nIndent + 2);
        strLines += fArray && !fRow ? strIndent + "  ...\n" : "";
        strLines += strIndent + (fArray ? "]\n" : "}\n");
    }
    return strLines;
}

std::string ListArguments(const std::vector<CHelpValue>& arguments)
{
    std::vector<LabelledValue> values;
    for (const CHelpValue& argument : arguments)
        values.push_back({FormatString("%u. ", values.size() + 1) + Label(argument), argument});
    return ListValues(values, 0);
}

std::string ListResults(const std::vector<CHelpValue>& results)
{
    std::string strLines;
    for (const CHelpValue& result : results) {
        strLines += strLines.empty() ? "" : "\n";
        // Each result is laid out by itself, so results do not share a column.
        strLines += ListValues({{Label(result), result}}, 0);
    }
    return strLines;
}

// The arguments of a request as a shell takes them.
std::string CommandLine(const std::string& args)
{
    UniValue values;
    // `args` has no outer brackets; they are added here. ASSERT has to evaluate its expression in
    // every build, since reading fills `values`.
    ASSERT(values.read('[' + args + ']'));
    std::string strLine;
    for (const UniValue& value : values.getValues()) {
        const std::string text = value.isStr() ? value.get_str() : value.write();
        const bool fPlain = !value.isStr() && !value.isObject() && !value.isArray();
        // Inside double quotes a shell would act on these characters, so such a text gets single
        // quotes: the array ["a"] becomes '["a"]'. Numbers and booleans stay bare.
        const char quote = text.find_first_of("\"\\$`!") == std::string::npos ? '"' : '\'';
        strLine += strLine.empty() ? "" : " ";
        strLine += fPlain ? text : quote + text + quote;
    }
    return strLine;
}

} // namespace

void CCommandHelp::Check(const UniValue& params, bool fHelp) const
{
    const auto fRequired = [](const CHelpValue& argument) {
        // Whether an argument is required is written only in the text of its kind, so dropping
        // that word there loosens the check.
        return argument.kind.find("required") != std::string::npos;
    };
    const auto nRequired = static_cast<size_t>(std::ranges::count_if(arguments, fRequired));
    if (fHelp || params.size() < nRequired || params.size() > arguments.size())
        Throw();
}

void CCommandHelp::Throw() const
{
    // Without a blank in the usage, `find` gives npos and the whole usage is the name.
    const std::string strName = usage.substr(0, usage.find(' '));
    std::string text = usage + "\n\n" + (fBreaksPurpose ? Wrap(purpose) : purpose) + '\n';
    if (fTakesSecrets)
        text += Wrap("\nWhoever else uses this computer can see what you type on its command line, but not what you "
                     "type into the console of varnex-qt.\n");
    if (fNeedsUnlocked)
        text += Node().wallet.GetPassphraseHelpNote();
    if (!arguments.empty())
        text += "\nArguments:\n" + ListArguments(arguments);
    if (!result.empty())
        text += '\n' + resultHeading + '\n' + ListResults(result);

    if (!examples.empty())
        text += '\n' + examplesHeading + '\n';
    for (const CHelpExample& example : examples) {
        // Comparing addresses tells the first example, which needs no empty line above its caption
        // because the heading has just ended.
        if (!example.caption.empty())
            text += (&example == &examples.front() ? "" : "\n") + example.caption + '\n';
        text += FormatCliHelpExample(example.command.empty() ? strName : example.command, CommandLine(example.args));
    }
    // The request falls back on the arguments of the last example, so `examples` must not be empty
    // when `back()` is called.
    if (fRequest && !examples.empty()) {
        text += requestCaption.empty() ? "" : '\n' + requestCaption + '\n';
        text += FormatRpcHelpExample(strName, requestArgs.empty() ? examples.back().args : requestArgs);
    }
    throw std::runtime_error(text);
}

std::vector<CHelpValue> JoinHelp(std::initializer_list<std::vector<CHelpValue>> lists)
{
    std::vector<CHelpValue> joined;
    for (const std::vector<CHelpValue>& values : lists)
        joined.insert(joined.end(), values.begin(), values.end());
    return joined;
}
