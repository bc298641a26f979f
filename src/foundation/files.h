#pragma once

#include <boost/filesystem/path.hpp>

#include <cstdint>
#include <cstdio>

// Called first by every program's main: the locale of paths, the rights of new files, signals that must not kill.
void PrepareEnvironment();

// Opens a file that no child process inherits. Null on failure, with errno set.
FILE* OpenFile(const boost::filesystem::path& path, const char* mode);

// Renames over an existing file, in one step.
bool ReplaceFileByRename(const boost::filesystem::path& source, const boost::filesystem::path& destination);

// True when it created the directory, false when it was there. Throws boost::filesystem::filesystem_error otherwise.
bool CreateDirectoryIfMissing(const boost::filesystem::path& path);

// True once everything written to the file is on the disk.
bool CommitFileToDisk(FILE* file);

bool TruncateOpenFile(FILE* file, uint64_t nLength);

// Reserves room on the disk, so that writes into the range cannot fail for want of it. Never shortens the file.
bool PreallocateFileRange(FILE* file, uint64_t nOffset, uint64_t nLength);

// Asks for room for `nWanted` peers' sockets beside the program's own 150 files; how many there is room for.
int RaiseOpenFileLimit(int nWanted);
