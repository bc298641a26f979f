#include "foundation/log.h"

#include "foundation/base_params.h"
#include "foundation/clock.h"
#include "foundation/data_directory.h"
#include "foundation/files.h"
#include "foundation/locks.h"
#include "foundation/options.h"
#include "foundation/settings.h"

#include <boost/filesystem/operations.hpp>

#include <algorithm>
#include <atomic>
#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

namespace fs = boost::filesystem;

namespace {

// Empty without a data directory.
fs::path DebugLogPath()
{
    try {
        const fs::path directory = GetDataDirectory();
        return directory.empty() ? directory : directory / "debug.log";
    } catch (const fs::filesystem_error&) {
        return {};
    }
}

// In place: the log may be open already, and would go on writing into a file that was replaced.
void KeepTail(FILE* file)
{
    constexpr long nMaxSize = 10'000'000;
    constexpr long nKeptSize = 200'000;
    if (std::fseek(file, 0, SEEK_END) != 0 || std::ftell(file) <= nMaxSize)
        return;
    std::vector<char> tail(nKeptSize);
    if (std::fseek(file, -nKeptSize, SEEK_END) == 0 && std::fread(tail.data(), 1, tail.size(), file) == tail.size() &&
        std::fseek(file, 0, SEEK_SET) == 0 && std::fwrite(tail.data(), 1, tail.size(), file) == tail.size())
        TruncateOpenFile(file, tail.size());
}

// debug.log, opened by its first line.
class CDebugLog
{
public:
    size_t Write(const std::string& text)
    {
        // Looked at before it is changed: every line of every thread passes here.
        if (!fOpened || (fReopenLogRequested && fReopenLogRequested.exchange(false)))
            Open(DebugLogPath()); // worked out without our lock, since that takes another

        LOCK(cs);
        if (!file)
            return 0;

        std::string line;
        if (fLogTimePrefix && fAtLineStart)
            line = FormatDateTime("%Y-%m-%d %H:%M:%S ", GetTime());
        const size_t nPrefix = line.size();
        line += text;
        fAtLineStart = text.ends_with('\n');
        // At once, so that lines of several programs do not mix.
        const size_t nWritten = std::fwrite(line.data(), 1, line.size(), file.get());
        return std::max(nWritten, nPrefix) - nPrefix;
    }

    void Trim()
    {
        const FileHandle old(OpenFile(DebugLogPath(), "r+b"));
        LOCK(cs);
        if (old)
            KeepTail(old.get());
    }

private:
    void Open(const fs::path& path)
    {
        LOCK(cs);
        file.reset(OpenFile(path, "ab"));
        if (file)
            std::setvbuf(file.get(), nullptr, _IONBF, 0);
        fOpened = true;
    }

    CRecursiveMutex cs;
    std::atomic<bool> fOpened{false}; // or tried to
    FileHandle file GUARDED_BY(cs);
    bool fAtLineStart GUARDED_BY(cs) = true;
};

CDebugLog& DebugLog()
{
    static CDebugLog& log = *new CDebugLog; // never destroyed, because destructors log
    return log;
}

// What strangers may still write within this minute.
class CLimitedLines
{
public:
    // When a new minute has begun: how many lines of the last one are missing.
    size_t BeginMinute()
    {
        LOCK(cs);
        const int64_t nNow = GetTime() / 60;
        if (nNow == nMinute) // any other is a new one, also after somebody has set the clock back
            return 0;
        nMinute = nNow;
        nWritten = 0;
        writtenByPeer.clear();
        return std::exchange(nMissing, 0);
    }

    // Nobody in particular causes a line without a peer.
    bool Take(std::optional<int> peer)
    {
        LOCK(cs);
        if (nWritten == kLinesForAll || (peer && writtenByPeer[*peer] == kLinesForEachPeer)) {
            ++nMissing;
            return false;
        }
        ++nWritten;
        if (peer)
            ++writtenByPeer[*peer];
        return true;
    }

    static constexpr size_t kLinesForAll = 1000, kLinesForEachPeer = 100;

private:
    CRecursiveMutex cs;
    int64_t nMinute GUARDED_BY(cs) = 0;
    size_t nWritten GUARDED_BY(cs) = 0;
    std::map<int, size_t> writtenByPeer GUARDED_BY(cs);
    size_t nMissing GUARDED_BY(cs) = 0;
};

CLimitedLines& LimitedLines()
{
    static CLimitedLines& lines = *new CLimitedLines; // never destroyed, because destructors log
    return lines;
}

thread_local std::optional<int> peerAtWork; // whose message this thread handles

using CategorySet = std::set<std::string, std::less<>>;

CategorySet CategoriesFromOptions()
{
    const auto values = GetArgList("-debug");
    CategorySet categories(values.begin(), values.end());
    if (categories.contains("varnex"))
        categories.insert({"quicktx", "masternode", "mnpayments", "mnbudget", "mncommunityvote"});
    return categories;
}

// The categories as the thread found them at its first question; after that no lock is needed.
const CategorySet& DebugCategories()
{
    thread_local const CategorySet* pCategories = nullptr;
    if (!pCategories) {
        // Kept for ever, since threads share them and destructors ask too.
        static CRecursiveMutex cs_known;
        static auto& known GUARDED_BY(cs_known) = *new std::set<CategorySet>;
        LOCK(cs_known);
        pCategories = &*known.insert(CategoriesFromOptions()).first;
    }
    return *pCategories;
}

size_t WriteText(const std::string& text)
{
    if (fLogToConsole) {
        const size_t nWritten = std::fwrite(text.data(), 1, text.size(), stdout);
        std::fflush(stdout);
        return nWritten;
    }
    return fLogToDebugFile && BaseParamsSelected() ? DebugLog().Write(text) : 0;
}

void TellMissingLines()
{
    if (const size_t nMissing = LimitedLines().BeginMinute())
        WriteText(FormatString("%u lines about what peers have done are missing: no more than %u a minute are written, "
                               "and %u for each peer\n",
                               nMissing, CLimitedLines::kLinesForAll, CLimitedLines::kLinesForEachPeer));
}

} // namespace

size_t LogWriteString(const std::string& text)
{
    TellMissingLines();
    return WriteText(text);
}

bool MayLogLimited()
{
    TellMissingLines();
    return LimitedLines().Take(peerAtWork);
}

bool MayReportError()
{
    return !peerAtWork || MayLogLimited();
}

CLogCause::CLogCause(int nPeerId)
{
    peerAtWork = nPeerId;
}

CLogCause::~CLogCause()
{
    peerAtWork.reset();
}

bool LogCategoryEnabled(const char* category)
{
    if (!category)
        return true;
    if (!fDebugEnabled)
        return false;
    const CategorySet& categories = DebugCategories();
    return categories.contains("") || categories.contains(category);
}

void TrimDebugLogFile()
{
    DebugLog().Trim();
}
