#include "foundation/files.h"
#include "support/temporary_directory.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

namespace fs = boost::filesystem;

namespace {

void Write(const fs::path& path, const char* text)
{
    const FileHandle file(OpenFile(path, "w"));
    std::fputs(text, file.get());
}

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

TEST(Files, ReplacingPutsTheNewFileInPlace)
{
    const CTemporaryDirectory directory;
    Write(directory / "old", "old");
    Write(directory / "new", "new");
    EXPECT_TRUE(ReplaceFileByRename(directory / "new", directory / "old"));
    EXPECT_EQ(Read(directory / "old"), "new");
    EXPECT_FALSE(ReplaceFileByRename(directory / "new", directory / "old"));
    EXPECT_EQ(Read(directory / "old"), "new");
}

TEST(Files, AFailedWriteLeavesTheOldFileAndNothingElse)
{
    const CTemporaryDirectory directory;
    const std::vector<unsigned char> bytes{'n', 'e', 'w'};
    Write(directory / "file", "old");
    fs::create_directory(directory / "file.new"); // in the way
    EXPECT_FALSE(WriteWholeFile(directory / "file", bytes));
    EXPECT_EQ(Read(directory / "file"), "old");
    fs::remove(directory / "file.new");

    EXPECT_TRUE(WriteWholeFile(directory / "file", bytes));
    EXPECT_EQ(Read(directory / "file"), "new");
    EXPECT_FALSE(fs::exists(directory / "file.new"));

    fs::create_directory(directory / "folder");
    EXPECT_FALSE(WriteWholeFile(directory / "folder", bytes));
    EXPECT_FALSE(fs::exists(directory / "folder.new"));
}

TEST(Files, DirectoryIsMadeOnce)
{
    const CTemporaryDirectory directory;
    EXPECT_TRUE(CreateDirectoryIfMissing(directory / "new"));
    EXPECT_FALSE(CreateDirectoryIfMissing(directory / "new"));
    Write(directory / "file", "");
    EXPECT_THROW(CreateDirectoryIfMissing(directory / "file"), fs::filesystem_error);
    EXPECT_THROW(CreateDirectoryIfMissing(directory / "missing" / "new"), fs::filesystem_error);
}

TEST(Files, CommitTellsOfLostWrites)
{
    const CTemporaryDirectory directory;
    const FileHandle written(OpenFile(directory / "file", "w"));
    std::fputs("text", written.get());
    EXPECT_TRUE(CommitFileToDisk(written.get()));
    EXPECT_EQ(Read(directory / "file"), "text");

    const FileHandle readOnly(OpenFile(directory / "file", "r"));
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
    EXPECT_GE(status.st_blocks * 512, 0x10000) << "only the length was set";

    ASSERT_TRUE(PreallocateFileRange(file.get(), 0, 10));
    EXPECT_EQ(fs::file_size(directory / "file"), 0x20000u);
    ASSERT_TRUE(TruncateOpenFile(file.get(), 10));
    EXPECT_EQ(fs::file_size(directory / "file"), 10u);
}

} // namespace
