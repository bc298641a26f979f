#include "foundation/config_file.h"

#include "foundation/data_directory.h"
#include "foundation/files.h"
#include "foundation/options.h"

#include <boost/program_options/options_description.hpp>
#include <boost/program_options/parsers.hpp>

#include <cerrno>
#include <sstream>
#include <system_error>

namespace fs = boost::filesystem;

namespace {

std::system_error FileError(const fs::path& path, int nError)
{
    return {nError, std::generic_category(), path.string()};
}

std::string DefaultConfigText()
{
    std::string text = "rpcport=5332\n"
                       "rpcallowip=127.0.0.1\n"
                       "daemon=1\n"
                       "server=1\n";
    std::istringstream peers(VARNEX_DEFAULT_PEERS);
    for (std::string peer; peers >> peer;)
        text += "connect=" + peer + "\n";
    return text + "staking=0\n";
}

std::string ReadOrCreateConfigFile(const fs::path& path)
{
    std::string text;
    if (ReadWholeFile(path, text))
        return text;
    if (errno != ENOENT)
        throw FileError(path, errno);
    // Several programs may start at this moment: the file is the first one's for all of them.
    if (!CreateWholeFile(path, DefaultConfigText()) && errno != EEXIST)
        throw FileError(path, errno);
    if (!ReadWholeFile(path, text))
        throw FileError(path, errno);
    return text;
}

// With a wrong "-datadir", everything would land wherever the program was started.
void RequireDataDirectory()
{
    if (HasArg("-datadir") && GetDataDirectory(false).empty())
        throw std::runtime_error("Specified data directory \"" + GetArgString("-datadir", "") + "\" does not exist.");
}

} // namespace

std::string WithoutByteOrderMark(std::string text)
{
    constexpr std::string_view mark = "\xef\xbb\xbf";
    if (text.starts_with(mark))
        text.erase(0, mark.size());
    return text;
}

void ReadConfigFileArgs(std::map<std::string, std::string>& settings,
                        std::map<std::string, std::vector<std::string>>& multiSettings)
{
    RequireDataDirectory();
    std::istringstream text(WithoutByteOrderMark(ReadOrCreateConfigFile(GetConfigFilePath())));
    const boost::program_options::options_description anyOption;
    for (const auto& option : boost::program_options::parse_config_file(text, anyOption, true).options) {
        std::string name = "-" + option.string_key;
        std::string value = option.value.front();
        ApplyNegatedOption(name, value);
        settings.emplace(name, value);
        multiSettings[name].push_back(value);
    }

    // The file may have named another one.
    ClearDataDirectoryCache();
    RequireDataDirectory();
}

std::string ReadOwnConfigFile()
{
    if (GetDataDirectory(false).empty())
        return "Error: Specified data directory \"" + GetArgString("-datadir", "") + "\" does not exist.";
    try {
        ReadConfigFileArgs(argMap, argMultiMap);
    } catch (const std::exception& e) {
        return std::string("Error reading configuration file: ") + e.what();
    }
    return "";
}
