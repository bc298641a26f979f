/*
 * Reads the user's masternode lines from a text file and turns the text of a collateral into an
 * outpoint. ReadFile loads the whole text, drops a byte order mark and goes line by line: comments
 * are skipped, five words make an entry, and the first wrong line ends the reading with a message.
 * The words are stored unchecked, so a bad output index shows up later, when GetCollateral is
 * called.
 */
#include "masternode/masternode_config.h"

#include "foundation/config_file.h"
#include "foundation/data_directory.h"
#include "foundation/files.h"
#include "foundation/log.h"
#include "foundation/translate.h"

#include <boost/locale/utf.hpp>

#include <cerrno>
#include <limits>
#include <sstream>
#include <system_error>

namespace {

constexpr const char* kSample =
    "# Masternode config file\n"
    "# Format: alias IP:port masternodeprivkey collateral_output_txid collateral_output_index\n"
    "# Example: mn1 127.0.0.2:5003 9pXw7RnVd2KcTj5LsQa8MfZe3HbYg6NuJr4WqEk9TvCm2PxDs7a "
    "2bcd3c84c84f87eaa86e4e56834c92927a07f9e18718810b92e0d0324456a67c 0\n";

bool IsComment(const std::string& line)
{
    const size_t nFirst = line.find_first_not_of(" \t\v\f");
    // An empty line passes as a comment, but a line of blanks does not: nFirst is npos, so
    // ReadFile tries to parse it and reports it as wrong.
    return line.empty() || (nFirst != std::string::npos && line[nFirst] == '#');
}

// Else no program could read the JSON that shows an alias.
bool IsUtf8(const std::string& line)
{
    namespace utf = boost::locale::utf;
    for (auto it = line.begin(); it != line.end();) {
        // decode moves the iterator past the character, which is why the loop has no step of its
        // own.
        const utf::code_point c = utf::utf_traits<char>::decode(it, line.end());
        if (c == utf::illegal || c == utf::incomplete)
            return false;
    }
    return true;
}

} // namespace

std::optional<COutPoint> CMasternodeConfEntry::GetCollateral() const
{
    std::string strProblem = "out of range";
    try {
        const long long n = std::stoll(outputIndex); // what follows the number does not matter
        if (n >= 0 && n <= std::numeric_limits<int32_t>::max())
            return COutPoint(uint256(txHash), static_cast<uint32_t>(n));
    } catch (const std::logic_error& error) {
        strProblem = error.what();
    }
    LogFormat("%s: %s on getOutputIndex\n", "castOutputIndex", strProblem);
    return std::nullopt;
}

bool CMasternodeConfigList::ReadFile(std::string& strError)
{
    const boost::filesystem::path path = GetMasternodeConfigFilePath();
    std::string text;
    if (!ReadWholeFile(path, text)) {
        // errno must still be that of ReadWholeFile, so no other call may come between.
        if (errno == ENOENT) {
            CreateWholeFile(path, kSample); // nobody misses it
            return true;
        }
        strError = path.string() + ": " + std::generic_category().message(errno);
        return false;
    }

    std::istringstream lines(WithoutByteOrderMark(text));
    int nLine = 0;
    for (std::string line; std::getline(lines, line);) {
        ++nLine;
        // Done before IsComment, so that an empty line ending in "\r\n" counts as empty.
        if (line.ends_with('\r'))
            line.pop_back();
        if (IsComment(line))
            continue;
        CMasternodeConfEntry entry;
        std::istringstream words(line);
        if (!IsUtf8(line) ||
            !(words >> entry.alias >> entry.ip >> entry.privKey >> entry.txHash >> entry.outputIndex)) {
            // The line itself may hold a key.
            strError = TranslateText("Could not parse masternode.conf") + "\n" +
                       FormatString(RuntimeFormat(TranslateText("Line: %d")), nLine);
            return false;
        }
        entries.push_back(std::move(entry));
    }
    return true;
}
