/*
 * Wraps Linux calls so that callers deal in streams, descriptors and plain numbers instead of
 * system structures. Much of it depends on the order of steps: streams are flushed before the file
 * beneath them is synced or cut, and errno is saved where a close could change it. Functions that
 * merely give the system a hint drop its answer.
 */
#include "foundation/platform.h"

#include <fcntl.h>
#include <malloc.h>
#include <pthread.h>
#include <pwd.h>
#include <spawn.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <ctime>

namespace platform {

std::string HomeDirectory()
{
    if (const char* home = std::getenv("HOME"); home && *home)
        return home;
    passwd entry;
    passwd* found = nullptr;
    std::vector<char> buffer(16384);
    // The call also succeeds when the user has no entry, and then found is null. pw_dir points
    // into buffer, so the path is copied before that goes.
    if (getpwuid_r(getuid(), &entry, buffer.data(), buffer.size(), &found) == 0 && found && found->pw_dir)
        return found->pw_dir;
    return {};
}

std::string ProgramPath()
{
    std::vector<char> buffer(4096);
    const ssize_t nLength = readlink("/proc/self/exe", buffer.data(), buffer.size());
    return nLength > 0 ? std::string(buffer.data(), nLength) : std::string();
}

FILE* CreatePrivateFile(const std::string& path)
{
    const int descriptor = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
    return descriptor < 0 ? nullptr : fdopen(descriptor, "wb");
}

FILE* OpenWithoutWaiting(const std::string& path)
{
    // O_NONBLOCK lets a pipe without a writer open at once, and O_NOCTTY keeps a terminal from
    // becoming the one that controls this process.
    const int descriptor = open(path.c_str(), O_RDONLY | O_NONBLOCK | O_NOCTTY | O_CLOEXEC);
    return descriptor < 0 ? nullptr : fdopen(descriptor, "rb");
}

FILE* OpenLockFile(const std::string& path)
{
    // Append mode creates the file but keeps its content. The "e" closes it at exec: a child with
    // a copy of the handle would hold the lock even after this program has ended.
    FILE* file = fopen(path.c_str(), "ae");
    if (file == nullptr || flock(fileno(file), LOCK_EX | LOCK_NB) == 0)
        return file;
    const int nError = errno;
    fclose(file);
    errno = nError;
    return nullptr;
}

bool IsLockFree(const std::string& path)
{
    // Creates nothing, so a missing file gives false.
    const int descriptor = open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    if (descriptor < 0)
        return false;
    // Shared, so that two who ask do not take each other for the owner.
    const bool fFree = flock(descriptor, LOCK_SH | LOCK_NB) == 0;
    close(descriptor);
    return fFree;
}

bool RenameOver(const std::string& source, const std::string& destination)
{
    return std::rename(source.c_str(), destination.c_str()) == 0;
}

bool RenameWithoutReplacing(const std::string& source, const std::string& destination)
{
    if (renameat2(AT_FDCWD, source.c_str(), AT_FDCWD, destination.c_str(), RENAME_NOREPLACE) == 0)
        return true;
    // Network file systems do not know the flag, but they know links.
    return errno == EINVAL && link(source.c_str(), destination.c_str()) == 0 && unlink(source.c_str()) == 0;
}

bool SyncFile(FILE* file)
{
    // An earlier write that failed may have lost its bytes, and flushing could then succeed
    // without them.
    if (std::ferror(file)) {
        errno = EIO;
        return false;
    }
    return std::fflush(file) == 0 && SyncDescriptor(fileno(file));
}

bool SyncDescriptor(int descriptor)
{
    return fdatasync(descriptor) == 0;
}

bool SyncDirectory(const std::string& path)
{
    const int descriptor = open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0)
        return false;
    // Some network file systems have no such request: there is nothing to wait for.
    const bool fSynced = fsync(descriptor) == 0 || errno == EINVAL;
    // close could overwrite the errno that the sync has left.
    const int nError = errno;
    close(descriptor);
    errno = nError;
    return fSynced;
}

int OpenDescriptor(const std::string& path, int nFlags, int nMode)
{
    const int descriptor = open(path.c_str(), nFlags | O_CLOEXEC, nMode);
    // A new name lasts only once its directory is synced. "a/b" gives "a/.", and a bare "b" gives
    // ".", since rfind then returns npos and npos + 1 is 0.
    if (descriptor >= 0 && (nFlags & O_CREAT) != 0)
        SyncDirectory(path.substr(0, path.rfind('/') + 1) + ".");
    return descriptor;
}

bool TruncateFile(FILE* file, uint64_t nLength)
{
    // Flushed first, or bytes still in the buffer would be written after the cut and could
    // lengthen the file again.
    return std::fflush(file) == 0 && ftruncate(fileno(file), static_cast<off_t>(nLength)) == 0;
}

bool AllocateFileRange(FILE* file, uint64_t nOffset, uint64_t nLength)
{
    // The system would refuse a length of 0 with EINVAL.
    if (nLength == 0)
        return true;
    int nError;
    do
        nError = posix_fallocate(fileno(file), static_cast<off_t>(nOffset), static_cast<off_t>(nLength));
    while (nError == EINTR);
    // posix_fallocate returns its error instead of setting errno.
    errno = nError;
    return nError == 0;
}

size_t PageSize()
{
    return static_cast<size_t>(sysconf(_SC_PAGESIZE));
}

bool LockPages(const void* address, size_t length)
{
    return mlock(address, length) == 0;
}

bool UnlockPages(const void* address, size_t length)
{
    // Locks do not add up: one unlock frees a page however often it was locked, also for
    // neighbours that share the page.
    return munlock(address, length) == 0;
}

void PreferLargePages(void* address, size_t length)
{
    madvise(address, length, MADV_HUGEPAGE);
}

void ReturnFreeMemory()
{
    // Once one of these is set, the library no longer raises them when large pieces are freed.
    mallopt(M_MMAP_THRESHOLD, 1 << 18);
    mallopt(M_TRIM_THRESHOLD, 1 << 20);
}

void SetThreadName(const std::string& name)
{
    // The system would refuse a longer name whole, not cut it.
    pthread_setname_np(pthread_self(), name.substr(0, 15).c_str());
}

void SetThreadNiceness(int nNiceness)
{
    // On Linux the niceness belongs to the single thread, hence the thread's own id.
    setpriority(PRIO_PROCESS, static_cast<id_t>(syscall(SYS_gettid)), nNiceness);
}

uint64_t PerformanceCounter()
{
    return static_cast<uint64_t>(std::chrono::high_resolution_clock::now().time_since_epoch().count());
}

int64_t MillisSinceBoot()
{
    timespec time;
    clock_gettime(CLOCK_BOOTTIME, &time);
    // 2 s and 345,678,901 ns give 2345.
    return int64_t{time.tv_sec} * 1'000 + time.tv_nsec / 1'000'000;
}

std::vector<unsigned char> SystemStateSample(size_t nLimit)
{
    std::vector<unsigned char> sample;
    for (const char* path : {"/proc/stat", "/proc/interrupts", "/proc/vmstat", "/proc/diskstats", "/proc/net/dev",
                             "/proc/self/stat", "/proc/loadavg", "/proc/schedstat"}) {
        const int descriptor = open(path, O_RDONLY | O_CLOEXEC);
        if (descriptor < 0)
            continue;
        while (sample.size() < nLimit) {
            const size_t nOld = sample.size();
            // Grows by up to 64 KiB, then shrinks to what was read; a failed read adds nothing.
            // The limit covers the files together, so early ones may leave no room for later ones.
            sample.resize(std::min(nLimit, nOld + 65536));
            const ssize_t nRead = read(descriptor, sample.data() + nOld, sample.size() - nOld);
            sample.resize(nOld + std::max<ssize_t>(nRead, 0));
            if (nRead <= 0)
                break;
        }
        close(descriptor);
    }
    return sample;
}

int RaiseOpenFileLimit(int nWanted)
{
    rlimit limit;
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0)
        return nWanted;
    if (limit.rlim_cur < static_cast<rlim_t>(nWanted)) {
        limit.rlim_cur = std::min<rlim_t>(nWanted, limit.rlim_max);
        setrlimit(RLIMIT_NOFILE, &limit);
        // Read again, since the system may have refused. With a soft limit of 1024, a hard one of
        // 4096 and 8000 wanted, the result is 4096.
        getrlimit(RLIMIT_NOFILE, &limit);
    }
    return static_cast<int>(std::min<rlim_t>(limit.rlim_cur, INT32_MAX));
}

// Input is opened for writing and the outputs for reading, which is why using them fails. Call it
// before other files are opened, as those would take the free numbers.
void OccupyClosedStreams()
{
    // Each gets the lowest free number, which is its own.
    for (const int nStream : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
        if (fcntl(nStream, F_GETFD) == -1)
            open("/dev/null", nStream == STDIN_FILENO ? O_WRONLY : O_RDONLY);
}

void RestrictNewFilesToOwner()
{
    umask(077);
}

void SetEnvironmentVariable(const char* name, const char* value)
{
    setenv(name, value, 1);
}

int RunShellCommand(const std::string& command)
{
    // Not std::system: for as long as the command runs, it would have the whole program ignore SIGINT.
    const char* const arguments[] = {"sh", "-c", command.c_str(), nullptr};
    // Libraries open descriptors that a child would inherit. A command left in the background would keep our ports
    // taken.
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
    pid_t child;
    const int nError = posix_spawn(&child, "/bin/sh", &actions, nullptr, const_cast<char* const*>(arguments), environ);
    posix_spawn_file_actions_destroy(&actions);
    errno = nError;
    if (nError != 0)
        return -1;
    int nStatus;
    while (waitpid(child, &nStatus, 0) == -1)
        if (errno != EINTR)
            return -1;
    // A command killed by signal 9 gives 137; "exit 3" gives 3.
    return WIFSIGNALED(nStatus) ? 128 + WTERMSIG(nStatus) : WEXITSTATUS(nStatus);
}

void IgnoreSignal(int nSignal)
{
    HandleSignal(nSignal, [](int) {}); // SIG_IGN would outlive an exec
}

void HandleSignal(int nSignal, void (*handler)(int))
{
    struct sigaction action = {};
    action.sa_handler = handler;
    sigemptyset(&action.sa_mask);
    // A system call that the signal interrupts is resumed where the system can do so, instead of
    // failing with EINTR.
    action.sa_flags = SA_RESTART;
    sigaction(nSignal, &action, nullptr);
}

} // namespace platform
