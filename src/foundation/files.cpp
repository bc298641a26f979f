/*
 * Gives the program its file operations on top of the platform layer, reporting most failures as
 * false or null with errno set. All whole-file writers run through WriteThenRename: a temporary
 * file beside the target is written, synced and renamed, and then the directory is synced.
 * RemoveUnfinishedFiles finds by their ending the temporaries that a killed program could not
 * remove.
 */
#include "foundation/files.h"

#include "foundation/platform.h"

#include <boost/filesystem/operations.hpp>

#include <cerrno>

namespace fs = boost::filesystem;

namespace {

// The result holds only a view: the bytes must outlive its last call.
std::function<bool(FILE*)> WriterOf(std::string_view bytes)
{
    return [bytes](FILE* file) { return std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size(); };
}

// Else a power failure might bring back the state before a renaming, or take a new directory with all that is in it.
bool SyncDirectoryOf(const fs::path& path)
{
    const fs::path directory = path.parent_path();
    // A bare name such as "peers.dat" has an empty parent path and lies in the current directory.
    return platform::SyncDirectory(directory.empty() ? "." : directory.string());
}

// Ends the names of files that are being written. No file of the user has such a name.
constexpr const char* kUnfinished = ".varnex-unfinished";

// Under a name of its own until it is on the disk. `rename` gives it the right one.
bool WriteThenRename(const fs::path& path, const std::function<bool(FILE*)>& write,
                     bool (*rename)(const std::string&, const std::string&))
{
    // Built from the target's own path, because a rename cannot cross file systems.
    fs::path temporary = path;
    temporary += fs::unique_path(".%%%%%%%%");
    temporary += kUnfinished;
    FileHandle file(platform::CreatePrivateFile(temporary.string()));
    if (!file)
        return false;
    // The order counts: were the name changed before the contents are on the disk, a power cut
    // could leave the right name on an incomplete file.
    if (write(file.get()) && CommitFileToDisk(file.get()) && rename(temporary.string(), path.string()))
        return SyncDirectoryOf(path);
    // Closing and removing may overwrite errno, and the caller needs the first failure.
    const int nError = errno;
    file.reset();
    std::remove(temporary.c_str());
    errno = nError;
    return false;
}

} // namespace

FILE* OpenFile(const fs::path& path, const char* mode)
{
    // The "e" sets close-on-exec while opening, so no other thread can fork in between: "wb"
    // becomes "wbe".
    return std::fopen(path.c_str(), (std::string(mode) + "e").c_str());
}

FILE* OpenLockFile(const fs::path& path)
{
    return platform::OpenLockFile(path.string());
}

bool IsLockFree(const fs::path& path)
{
    return platform::IsLockFree(path.string());
}

bool ReadToEnd(FILE* file, std::string& text)
{
    char buffer[4096];
    while (const size_t nRead = std::fread(buffer, 1, sizeof buffer, file))
        text.append(buffer, nRead);
    // fread returns 0 at the end and on an error alike; only ferror tells them apart.
    return !std::ferror(file);
}

bool ReadWholeFile(const fs::path& path, std::string& text)
{
    const FileHandle file(OpenFile(path, "rb"));
    if (!file)
        return false;
    // Cleared only now, so a file that cannot be opened leaves the caller's text alone.
    text.clear();
    return ReadToEnd(file.get(), text);
}

bool WriteWholeFile(const fs::path& path, std::span<const unsigned char> bytes)
{
    return WriteWholeFile(path, std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
}

bool WriteWholeFile(const fs::path& path, std::string_view text)
{
    return WriteWholeFile(path, WriterOf(text));
}

bool WriteWholeFile(const fs::path& path, const std::function<bool(FILE*)>& write)
{
    return WriteThenRename(path, write, platform::RenameOver);
}

bool CreateWholeFile(const fs::path& path, std::string_view text)
{
    return WriteThenRename(path, WriterOf(text), platform::RenameWithoutReplacing);
}

void RemoveUnfinishedFiles(const fs::path& directory)
{
    // Taking the error here makes a missing directory an empty loop instead of an exception.
    boost::system::error_code error;
    for (const fs::path& path : fs::directory_iterator(directory, error))
        if (path.string().ends_with(kUnfinished))
            fs::remove(path, error);
}

bool ReplaceFileByRename(const fs::path& source, const fs::path& destination)
{
    return platform::RenameOver(source.string(), destination.string()) && SyncDirectoryOf(destination);
}

bool CreateDirectoryIfMissing(const fs::path& path)
{
    if (!fs::create_directory(path))
        return false;
    SyncDirectoryOf(path);
    return true;
}

bool CommitFileToDisk(FILE* file)
{
    return platform::SyncFile(file);
}

bool TruncateOpenFile(FILE* file, uint64_t nLength)
{
    return platform::TruncateFile(file, nLength);
}

bool PreallocateFileRange(FILE* file, uint64_t nOffset, uint64_t nLength)
{
    return platform::AllocateFileRange(file, nOffset, nLength);
}
