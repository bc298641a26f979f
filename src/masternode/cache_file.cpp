/*
 * Keeps a state in a file of the data directory and decides whether that file may be replaced.
 * Reading goes from the outside in: the checksum first, then the magic text, then the network, and
 * only then the state, so that a file of another kind or network never reaches it. What Read finds
 * out stays in fMayWrite, which Write obeys: hence Read has to come first in each run.
 */
#include "masternode/cache_file.h"

#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/data_directory.h"
#include "foundation/log.h"
#include "foundation/version.h"
#include "hashing/checked_file.h"

#include <cerrno>
#include <cstring>
#include <ios>
#include <utility>

namespace {

// Has to be called straight after the read: errno must still be that of the failed opening.
CacheFileResult ResultOf(CheckedFileResult result)
{
    switch (result) {
    case CheckedFileResult::Ok:
        return CacheFileResult::Ok;
    case CheckedFileResult::OpenFailed:
        // Only a file that does not exist may be created later. One that is there but does not
        // open counts as unreadable, and stays as it is.
        return errno == ENOENT ? CacheFileResult::Missing : CacheFileResult::ReadFailed;
    case CheckedFileResult::ReadFailed:
        return CacheFileResult::ReadFailed;
    case CheckedFileResult::ChecksumMismatch:
        return CacheFileResult::ChecksumMismatch;
    }
    return CacheFileResult::ReadFailed;
}

const char* ReasonOf(CacheFileResult result)
{
    switch (result) {
    case CacheFileResult::Ok:
        return "";
    case CacheFileResult::Missing:
        return "it is missing, and will be created";
    case CacheFileResult::ReadFailed:
        return "it cannot be read, please fix it manually";
    case CacheFileResult::ChecksumMismatch:
        return "checksum mismatch, data corrupted, please fix it manually";
    case CacheFileResult::MagicMismatch:
        return "it holds something else, please fix it manually";
    case CacheFileResult::NetworkMismatch:
        return "it belongs to another network, please fix it manually";
    case CacheFileResult::FormatInvalid:
        return "magic is ok but data has invalid format, will try to recreate";
    }
    return "";
}

CacheFileResult ReadState(const boost::filesystem::path& path, const std::string& strMagic, CCachedState& state)
{
    CDataStream stream(STREAM_DISK, ClientVersionNumber);
    if (const CacheFileResult result = ResultOf(ReadCheckedFile(path, stream)); result != CacheFileResult::Ok)
        return result;
    try {
        std::string strMagicRead;
        stream >> strMagicRead;
        if (strMagicRead != strMagic)
            return CacheFileResult::MagicMismatch;
        CChainParams::MessageStart messageStart;
        stream >> messageStart;
        if (messageStart != Params().GetMessageStart())
            return CacheFileResult::NetworkMismatch;
        // Comes last, as it alone changes the state: each return above leaves that untouched.
        state.ReadFrom(stream);
        return CacheFileResult::Ok;
    } catch (const std::ios_base::failure&) {
        return CacheFileResult::FormatInvalid;
    }
}

} // namespace

CCacheFile::CCacheFile(std::string strNameIn, std::string strMagicIn, std::string strLogCategoryIn)
    : strName(std::move(strNameIn)), strMagic(std::move(strMagicIn)), strLogCategory(std::move(strLogCategoryIn))
{}

CacheFileResult CCacheFile::Read(CCachedState& state)
{
    const int64_t nStart = GetTimeMs();
    const CacheFileResult result = ReadState(GetDataDirectory() / strName, strMagic, state);
    // After the other four results the file stays, as it may hold what a user can still rescue, or
    // the data of something else. Each Read decides anew.
    fMayWrite =
        result == CacheFileResult::Ok || result == CacheFileResult::Missing || result == CacheFileResult::FormatInvalid;
    if (result == CacheFileResult::Ok)
        LogFormatCategory(strLogCategory.c_str(), "Loaded info from %s  %dms\n  %s\n", strName, GetTimeMs() - nStart,
                          state.ToString());
    else
        LogFormat("Error reading %s: %s\n", strName, ReasonOf(result));
    return result;
}

bool CCacheFile::Write(const CCachedState& state) const
{
    // True means here that nothing went wrong, not that a file was written.
    if (!fMayWrite)
        return true;
    const int64_t nStart = GetTimeMs();
    CDataStream stream(STREAM_DISK, ClientVersionNumber);
    stream << strMagic << Params().GetMessageStart();
    state.WriteTo(stream);
    // The stream has no checksum yet: the file gets that here, behind the state.
    if (!WriteCheckedFile(GetDataDirectory() / strName, std::move(stream)))
        return ReportError("Write : Failed to write %s: %s", strName, std::strerror(errno));
    LogFormatCategory(strLogCategory.c_str(), "Written info to %s  %dms\n  %s\n", strName, GetTimeMs() - nStart,
                      state.ToString());
    return true;
}
