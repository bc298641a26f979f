#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <string>
#include <vector>

// The only code that calls the operating system directly. Everything here reports failure by its result, with
// errno set; what the system does to help is a hint that may fail.
namespace platform {

std::string HomeDirectory(); // from HOME, else from the user database
std::string ProgramPath();

// A new file that only its owner may read or write. Null, with EEXIST, when the name is taken.
FILE* CreatePrivateFile(const std::string& path);
// Opens for reading what a stranger has named, and never waits for a pipe or a terminal: reading fails while it has
// nothing.
FILE* OpenWithoutWaiting(const std::string& path);
// A file that only one open handle may have at a time. Null, with EWOULDBLOCK, while another has it.
FILE* OpenLockFile(const std::string& path);
// True when no handle has that lock. False also when this cannot be told.
bool IsLockFree(const std::string& path);
bool RenameOver(const std::string& source, const std::string& destination);
// Fails with EEXIST when the new name is taken.
bool RenameWithoutReplacing(const std::string& source, const std::string& destination);
// Flushes the stream, then asks the disk. Fails also when an earlier write to the stream did.
bool SyncFile(FILE* file);
bool SyncDescriptor(int descriptor);
bool SyncDirectory(const std::string& path);
// Opens a file as the system's call does. Once the content of a new one is synced, a power cut does not cost its name
// either. The result is -1 on failure.
int OpenDescriptor(const std::string& path, int nFlags, int nMode);
bool TruncateFile(FILE* file, uint64_t nLength);
// Real blocks on the disk for the range; a file never becomes shorter.
bool AllocateFileRange(FILE* file, uint64_t nOffset, uint64_t nLength);

size_t PageSize();
bool LockPages(const void* address, size_t length);
bool UnlockPages(const void* address, size_t length);
// A hint that the pages behind this memory, which is new and aligned to 2 MB, may be as large as that.
void PreferLargePages(void* address, size_t length);
// What is freed goes back to the system but for a few megabytes. Else each thread keeps up to 64 of them.
void ReturnFreeMemory();

void SetThreadName(const std::string& name); // cut to the 15 characters that the system takes
// Sinking is always allowed, rising mostly not.
void SetThreadNiceness(int nNiceness);

uint64_t PerformanceCounter();
// Since the computer has started. It goes on evenly while that sleeps, and when somebody sets the time.
int64_t MillisSinceBoot();
// Whatever the system tells of its present state, at most `nLimit` bytes; not secret, but hard to guess whole.
std::vector<unsigned char> SystemStateSample(size_t nLimit);

// Raises the soft limit of open files towards `nWanted`; the limit that then holds.
int RaiseOpenFileLimit(int nWanted);

// Standard streams that are closed lead nowhere from now on: else the next files that are opened would get their
// numbers, and our messages. Using them still fails.
void OccupyClosedStreams();
void RestrictNewFilesToOwner();
void SetEnvironmentVariable(const char* name, const char* value); // before threads start

// Waits for the command. Its exit status as a shell tells it: 128 and the signal's number when a signal ended it; -1
// when nothing could be started.
int RunShellCommand(const std::string& command);

// Programs that we start do not inherit this.
void IgnoreSignal(int nSignal);
// The handler runs on any thread, at any time: it may only touch lock-free atomics.
void HandleSignal(int nSignal, void (*handler)(int));

} // namespace platform
