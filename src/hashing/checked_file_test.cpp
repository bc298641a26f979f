/*
 * Writes a small state file and reads it back, then damages a byte at a time and finally cuts the
 * file short, to see each failure reported.
 */
#include "foundation/files.h"
#include "hashing/checked_file.h"
#include "support/temporary_directory.h"

#include <gtest/gtest.h>

TEST(CheckedFile, ReturnsWhatWasWrittenAndNothingElse)
{
    const CTemporaryDirectory directory;
    const auto path = directory / "state.dat";
    CDataStream data(STREAM_DISK, 1);
    EXPECT_EQ(ReadCheckedFile(path, data), CheckedFileResult::OpenFailed);

    data << std::string("state") << uint32_t{7};
    const std::string content = data.str();
    ASSERT_TRUE(WriteCheckedFile(path, data));
    CDataStream read(STREAM_DISK, 1);
    // Something is already in the stream, which a successful read must replace and not append to.
    read << uint32_t{1};
    EXPECT_EQ(ReadCheckedFile(path, read), CheckedFileResult::Ok);
    EXPECT_EQ(read.str(), content);

    std::string whole;
    ASSERT_TRUE(ReadWholeFile(path, whole));
    EXPECT_EQ(whole.size(), content.size() + 32);
    // The first and the last byte of the content and of the checksum.
    for (const size_t i : {size_t{0}, content.size() - 1, content.size(), whole.size() - 1}) {
        std::string damaged = whole;
        damaged[i] ^= 1;
        WriteWholeFile(path, damaged);
        EXPECT_EQ(ReadCheckedFile(path, read), CheckedFileResult::ChecksumMismatch);
    }
    // One byte less than a checksum takes.
    WriteWholeFile(path, whole.substr(0, 31));
    EXPECT_EQ(ReadCheckedFile(path, read), CheckedFileResult::ReadFailed);
    EXPECT_EQ(read.str(), content) << "a failure changes nothing";
}
