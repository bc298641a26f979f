#pragma once

#include <boost/filesystem/path.hpp>

#include <cstdint>
#include <cstdio>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

// An open file that closes itself.
struct FileCloser
{
    void operator()(FILE* file) const { std::fclose(file); }
};
using FileHandle = std::unique_ptr<FILE, FileCloser>;

// Opens a file that no child process inherits. Null on failure, with errno set.
FILE* OpenFile(const boost::filesystem::path& path, const char* mode);

// Opens a file that may be empty, created if need be, and takes its lock. The lock belongs to the open file: it ends
// with the handle, whatever becomes of other handles of the file. Null on failure, with EWOULDBLOCK in errno when
// somebody else has it.
FILE* OpenLockFile(const boost::filesystem::path& path);
// Whether nobody has that lock. False also when there is no such file, or when the system does not tell. Who wants to
// take the lock in this moment finds it taken.
bool IsLockFree(const boost::filesystem::path& path);

// Appends what is left of the file, or of a pipe until its writer closes it. False on failure, with errno set.
bool ReadToEnd(FILE* file, std::string& text);

// Reads a small file into `text`. False on failure, with errno set.
bool ReadWholeFile(const boost::filesystem::path& path, std::string& text);

// Writes a whole file, which only its owner may read. When it returns true, the file is safe from a power cut. On
// failure, with errno set, and at every moment before, the old file stays as it was; only when the disk fails at the
// very last step, the new one is there, and a power cut may bring the old one back.
bool WriteWholeFile(const boost::filesystem::path& path, std::span<const unsigned char> bytes);
bool WriteWholeFile(const boost::filesystem::path& path, std::string_view text);
// The same with what `write` puts into the open file. It may fail, with errno set.
bool WriteWholeFile(const boost::filesystem::path& path, const std::function<bool(FILE*)>& write);
// The same for a file that must be new: fails with EEXIST when there is one.
bool CreateWholeFile(const boost::filesystem::path& path, std::string_view text);

// Removes what these functions have left in the directory when the program was killed. Nobody else may write there now.
void RemoveUnfinishedFiles(const boost::filesystem::path& directory);

// Renames over an existing file, in one step. False on failure, with errno set: also when the file has its new name,
// but a power cut could take it back.
bool ReplaceFileByRename(const boost::filesystem::path& source, const boost::filesystem::path& destination);

// True when it created the directory, false when it was there. Throws boost::filesystem::filesystem_error otherwise.
bool CreateDirectoryIfMissing(const boost::filesystem::path& path);

// True once everything written to the file is on the disk. False also when an earlier write to it failed.
bool CommitFileToDisk(FILE* file);

bool TruncateOpenFile(FILE* file, uint64_t nLength);

// Reserves room on the disk, so that writes into the range cannot fail for want of it. Never shortens the file.
bool PreallocateFileRange(FILE* file, uint64_t nOffset, uint64_t nLength);
