/*
 * Holds the options in two maps behind one mutex: the value that counts, and the list of values
 * given. ParseCommandLine normalises the names and fills both. The getters copy the text out under
 * the lock and convert the copy afterwards, so no reader keeps hold of a map entry. As only text
 * is stored, numbers and flags are parsed anew at each call.
 */
#include "foundation/options.h"

#include "foundation/format.h"
#include "foundation/locks.h"
#include "foundation/text.h"
#include "foundation/translate.h"

#include <optional>
#include <stdexcept>

namespace {

// Never destroyed: threads and destructors may ask for an option while the program exits.
struct Options
{
    CRecursiveMutex cs;
    std::map<std::string, std::string> values GUARDED_BY(cs);
    std::map<std::string, std::vector<std::string>> lists GUARDED_BY(cs);
};

Options& TheOptions()
{
    // Made on first use, so a static object of another file may ask before this file's own statics
    // are ready.
    static Options& options = *new Options;
    return options;
}

std::optional<std::string> FindArg(const std::string& name)
{
    Options& options = TheOptions();
    LOCK(options.cs);
    const auto it = options.values.find(name);
    return it == options.values.end() ? std::nullopt : std::optional(it->second);
}

std::string LowerCase(std::string text)
{
    // ASCII only: the locale has no say, and the bytes of UTF-8 text stay as they are.
    for (char& c : text)
        if (c >= 'A' && c <= 'Z')
            c += 'a' - 'A';
    return text;
}

} // namespace

std::map<std::string, std::string>& argMap = TheOptions().values;
std::map<std::string, std::vector<std::string>>& argMultiMap = TheOptions().lists;

void ParseCommandLine(int argc, const char* const argv[])
{
    Options& options = TheOptions();
    LOCK(options.cs);
    options.values.clear();
    options.lists.clear();

    for (int i = 1; i < argc; ++i) {
        const std::string argument = argv[i];
        // The first equals sign divides, so "-a=x=y" gives "-a" the value "x=y". Only the name
        // becomes lower case.
        const size_t nEquals = argument.find('=');
        std::string name = LowerCase(argument.substr(0, nEquals));
        std::string value = nEquals == std::string::npos ? "" : argument.substr(nEquals + 1);

        if (name.starts_with('/'))
            name[0] = '-';
        if (!name.starts_with('-'))
            break;
        if (name.starts_with("--"))
            name.erase(0, 1);
        // Comes before storing, so that both maps get the positive name: "-nofoo=0" is kept as
        // "-foo" with "1".
        ApplyNegatedOption(name, value);

        options.values[name] = value;
        options.lists[name].push_back(value);
    }
}

void ApplyNegatedOption(std::string& name, std::string& value)
{
    if (name.size() <= 3 || !name.starts_with("-no"))
        return;
    name.erase(1, 2);
    // Text that is no number counts as 0 here, so "-nobaz=text" turns "-baz" on.
    value = value.empty() || ToInt(value) != 0 ? "0" : "1";
}

bool HasArg(const std::string& name)
{
    return FindArg(name).has_value();
}

std::string GetArgString(const std::string& name, const std::string& strDefault)
{
    return FindArg(name).value_or(strDefault);
}

int64_t GetArgInt64(const std::string& name, int64_t nDefault)
{
    const auto value = FindArg(name);
    // A value without a number gives 0, not the default.
    return value ? ToInt64(*value) : nDefault;
}

uint16_t GetArgPort(const std::string& name, int nDefault)
{
    int32_t nPort = nDefault;
    const std::string text = GetArgString(name, "");
    // An empty value gives the default, like an absent option. The range is checked only for what
    // the user gave: nDefault must fit 16 bits by itself.
    if (!text.empty() && (!ParseInt32Strict(text, &nPort) || nPort < 1 || nPort > 65535))
        throw std::runtime_error(FormatString(RuntimeFormat(TranslateText("Invalid %s: %s")), name, text));
    return static_cast<uint16_t>(nPort);
}

bool GetArgFlag(const std::string& name, bool fDefault)
{
    const auto value = FindArg(name);
    return value ? value->empty() || ToInt(*value) != 0 : fDefault;
}

std::vector<std::string> GetArgList(const std::string& name)
{
    Options& options = TheOptions();
    LOCK(options.cs);
    const auto it = options.lists.find(name);
    return it == options.lists.end() ? std::vector<std::string>() : it->second;
}

void SetArg(const std::string& name, const std::string& value)
{
    Options& options = TheOptions();
    LOCK(options.cs);
    options.values[name] = value;
}

bool SetArgIfUnset(const std::string& name, const std::string& value)
{
    Options& options = TheOptions();
    LOCK(options.cs);
    // Looks and inserts in one step under the lock: of two threads that try the same absent name,
    // only one gets true.
    return options.values.emplace(name, value).second;
}

bool SetFlagIfUnset(const std::string& name, bool fValue)
{
    return SetArgIfUnset(name, fValue ? "1" : "0");
}

std::string FormatHelpGroup(const std::string& title)
{
    return title + "\n\n";
}

std::string FormatHelpOption(const std::string& option, const std::string& message)
{
    constexpr size_t nWidth = 72;
    constexpr size_t nIndent = 7;
    return "  " + option + "\n" + std::string(nIndent, ' ') + WrapParagraph(message, nWidth, nIndent) + "\n\n";
}
