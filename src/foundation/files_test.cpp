/*
 * Runs the file functions in real temporary directories and looks at the return value, errno and
 * what is left on the disk. CFullDisk and CFailingDisk provoke failures for as long as they are in
 * scope, and a forked child stands for a program killed while writing. Directory entries are
 * counted to notice temporaries left behind.
 */
#include "foundation/files.h"
#include "support/failing_disk.h"
#include "support/full_disk.h"
#include "support/temporary_directory.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>

namespace fs = boost::filesystem;

namespace {

// A failed read marks the test as failed but lets it go on with what was read.
std::string Read(const fs::path& path)
{
    std::string text;
    EXPECT_TRUE(ReadWholeFile(path, text));
    return text;
}

TEST(Files, ChildrenDoNotInheritThem)
{
    const CTemporaryDirectory directory;
    const FileHandle file(OpenFile(directory / "file", "wb"));
    EXPECT_TRUE(fcntl(fileno(file.get()), F_GETFD) & FD_CLOEXEC);
}

TEST(Files, WrittenWholeOrNotAtAll)
{
    const CTemporaryDirectory directory;
    const fs::path path = directory / "state.dat";
    EXPECT_TRUE(WriteWholeFile(path, std::string(100'000, 'a')));
    EXPECT_EQ(fs::status(path).permissions(), fs::owner_read | fs::owner_write);
    const std::vector<unsigned char> bytes = {'n', 0, 'w'};
    EXPECT_TRUE(WriteWholeFile(path, bytes));
    // The length is given because a plain C string would end at the zero byte.
    const std::string text("n\0w", 3);
    EXPECT_EQ(Read(path), text);
    {
        // Limited to this block, so that the later writes have room again.
        const CFullDisk full(10'000);
        EXPECT_FALSE(WriteWholeFile(path, std::string(100'000, 'a')));
        EXPECT_EQ(errno, EFBIG);
    }
    EXPECT_FALSE(CreateWholeFile(path, "second"));
    EXPECT_EQ(errno, EEXIST);
    EXPECT_EQ(Read(path), text);
    EXPECT_TRUE(CreateWholeFile(directory / "new", "first"));
    EXPECT_EQ(Read(directory / "new"), "first");
    fs::create_directory(directory / "folder");
    // A file cannot be renamed over a directory, so this fails after the temporary is complete,
    // and the temporary must still go.
    EXPECT_FALSE(WriteWholeFile(directory / "folder", "text"));
    // The three are state.dat, new and folder.
    EXPECT_EQ(std::distance(fs::directory_iterator(directory.path()), {}), 3) << "something was left behind";

    // The temporary would lie in the missing directory too, so already its creation fails.
    EXPECT_FALSE(WriteWholeFile(directory / "missing" / "file", ""));
    EXPECT_EQ(errno, ENOENT);
}

TEST(Files, WhatAKillLeavesIsRemovedAndNothingElse)
{
    const CTemporaryDirectory directory;
    const fs::path kept = directory / "wallet.dat.20261231"; // somebody's copy
    WriteWholeFile(kept, "");
    if (const pid_t pid = fork(); pid == 0) {
        // The end comes in the middle of the writing.
        const rlimit limit{10'000, 10'000};
        setrlimit(RLIMIT_FSIZE, &limit);
        // The default action kills the process at the limit. Were the signal ignored, the write
        // would just fail with EFBIG and WriteWholeFile would tidy up after itself.
        std::signal(SIGXFSZ, SIG_DFL);
        WriteWholeFile(directory / "peers.dat", std::string(100'000, 'a'));
        // Reached only if the signal did not come, which WIFSIGNALED then shows. Leaving by _exit
        // keeps the child from running on as a second copy of the test.
        _exit(0);
    } else {
        int nStatus;
        waitpid(pid, &nStatus, 0);
        EXPECT_TRUE(WIFSIGNALED(nStatus));
    }
    const auto count = [&] { return std::distance(fs::directory_iterator(directory.path()), {}); };
    // The copy and the unfinished file.
    EXPECT_EQ(count(), 2);
    RemoveUnfinishedFiles(directory.path());
    EXPECT_EQ(count(), 1);
    EXPECT_TRUE(fs::exists(kept));
    RemoveUnfinishedFiles(directory / "missing");
}

TEST(Files, ReplacingPutsTheNewFileInPlace)
{
    const CTemporaryDirectory directory;
    WriteWholeFile(directory / "old", "old");
    WriteWholeFile(directory / "new", "new");
    EXPECT_TRUE(ReplaceFileByRename(directory / "new", directory / "old"));
    EXPECT_EQ(Read(directory / "old"), "new");
    // The first renaming used up the source, so this one fails and must leave the destination
    // alone.
    EXPECT_FALSE(ReplaceFileByRename(directory / "new", directory / "old"));
    EXPECT_EQ(Read(directory / "old"), "new");
}

TEST(Files, RenamingIsNoSuccessUntilTheFolderIsOnTheDisk)
{
    const CTemporaryDirectory directory;
    WriteWholeFile(directory / "new", "new");
    const CFailingDisk disk;
    // The directory is synced after the renaming, so false does not prove that the old name is
    // still in use.
    EXPECT_FALSE(ReplaceFileByRename(directory / "new", directory / "old"));
    EXPECT_EQ(errno, EIO);
}

TEST(Files, DirectoryIsMadeOnce)
{
    const CTemporaryDirectory directory;
    EXPECT_TRUE(CreateDirectoryIfMissing(directory / "new"));
    EXPECT_FALSE(CreateDirectoryIfMissing(directory / "new"));
    WriteWholeFile(directory / "file", "");
    // Only a directory counts as being there already; a file in its place is an error.
    EXPECT_THROW(CreateDirectoryIfMissing(directory / "file"), fs::filesystem_error);
    EXPECT_THROW(CreateDirectoryIfMissing(directory / "missing" / "new"), fs::filesystem_error);
}

TEST(Files, CommitTellsOfLostWrites)
{
    const CTemporaryDirectory directory;
    const FileHandle written(OpenFile(directory / "file", "w"));
    std::fputs("text", written.get());
    EXPECT_TRUE(CommitFileToDisk(written.get()));
    // Read opens the file anew, so it finds the text only if the commit also flushed the buffer of
    // `written`.
    EXPECT_EQ(Read(directory / "file"), "text");

    const FileHandle readOnly(OpenFile(directory / "file", "r"));
    // The stream refuses this write and only keeps its error mark, which the commit has to notice.
    std::fputs("more", readOnly.get());
    EXPECT_FALSE(CommitFileToDisk(readOnly.get()));
}

TEST(Files, PreallocationReservesRoomAndNeverCuts)
{
    const CTemporaryDirectory directory;
    const FileHandle file(OpenFile(directory / "file", "w+b"));
    ASSERT_TRUE(PreallocateFileRange(file.get(), 0x10000, 0x10000));
    struct stat status;
    ASSERT_EQ(fstat(fileno(file.get()), &status), 0);
    EXPECT_EQ(status.st_size, 0x20000);
    // st_blocks counts allocated units of 512 bytes: the range needs at least 0x10000 / 512 = 128
    // of them, while a mere hole would have none.
    EXPECT_GE(status.st_blocks * 512, 0x10000) << "only the length was set";

    ASSERT_TRUE(PreallocateFileRange(file.get(), 0, 10));
    EXPECT_EQ(fs::file_size(directory / "file"), 0x20000u);
    ASSERT_TRUE(TruncateOpenFile(file.get(), 10));
    EXPECT_EQ(fs::file_size(directory / "file"), 10u);
}

TEST(Files, LockEndsOnlyWithItsOwnHandle)
{
    const CTemporaryDirectory directory;
    const fs::path path = directory / "lock";
    EXPECT_FALSE(IsLockFree(path)) << "there is none yet";
    FileHandle holder(OpenLockFile(path));
    ASSERT_TRUE(holder);
    EXPECT_FALSE(IsLockFree(path));
    // Closing any handle of the file would end a classic POSIX record lock of the process; this
    // lock must survive it.
    FileHandle(OpenFile(path, "r")).reset();
    EXPECT_FALSE(FileHandle(OpenLockFile(path)));
    EXPECT_EQ(errno, EWOULDBLOCK);
    holder.reset();
    EXPECT_TRUE(IsLockFree(path));
    EXPECT_TRUE(FileHandle(OpenLockFile(path)));
}

} // namespace
