/*
 * Checks that CAutoFile gives back what was written and names the cause of each failure. Special
 * devices stand in for broken files, so no real disk has to fill up.
 */
#include "foundation/auto_file.h"
#include "foundation/data_stream.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::HasSubstr;
using testing::ThrowsMessage;

static auto Fails(const char* text)
{
    return ThrowsMessage<std::ios_base::failure>(HasSubstr(text));
}

TEST(AutoFile, RecordsComeBackFromTheFile)
{
    CAutoFile file(std::tmpfile(), STREAM_DISK, 0);
    ASSERT_FALSE(file.IsNull());
    CDataStream inner(STREAM_DISK, 0);
    inner << uint8_t{1} << uint8_t{2};
    file << std::string("text") << inner << std::vector<unsigned char>{};
    // Goes back to the start, and C also demands such a repositioning between writing to a stream
    // and reading from it.
    std::rewind(file.Get());

    std::string str;
    uint16_t n;
    std::vector<unsigned char> empty{1};
    file >> str >> n >> empty;
    EXPECT_EQ(str, "text");
    // The inner stream was written as its bare bytes, without a length before them, so 1 and 2
    // read back as one little-endian number.
    EXPECT_EQ(n, 0x0201);
    EXPECT_TRUE(empty.empty());
    EXPECT_THAT([&] { file >> n; }, Fails("CAutoFile::read : end of file"));
}

TEST(AutoFile, TellsWhatWentWrong)
{
    char c = 0;
    CAutoFile none(nullptr, STREAM_DISK, 0);
    EXPECT_THAT([&] { none << c; }, Fails("CAutoFile::operator<< : file handle is NULL"));
    EXPECT_THAT([&] { none >> c; }, Fails("CAutoFile::operator>> : file handle is NULL"));
    EXPECT_THAT([&] { none.read(&c, 1); }, Fails("CAutoFile::read : file handle is NULL"));
    EXPECT_THAT([&] { none.write(&c, 1); }, Fails("CAutoFile::write : file handle is NULL"));
    EXPECT_TRUE(none.Close());

    CAutoFile readOnly(std::fopen("/dev/null", "r"), STREAM_DISK, 0);
    EXPECT_THAT([&] { readOnly << c; }, Fails("CAutoFile::write : write failed"));
    CAutoFile writeOnly(std::fopen("/dev/null", "w"), STREAM_DISK, 0);
    // Reading from a file opened for writing sets the error mark, not the end mark, so the other
    // of the two messages for reading is expected.
    EXPECT_THAT([&] { writeOnly >> c; }, Fails("CAutoFile::read : fread failed"));
}

TEST(AutoFile, ClosingTellsOfAFullDisk)
{
    // Linux refuses each write to /dev/full for lack of space. The one byte waits in the buffer
    // until Close() flushes it, so only there can the failure show.
    CAutoFile file(std::fopen("/dev/full", "w"), STREAM_DISK, 0);
    ASSERT_FALSE(file.IsNull());
    file << 'x'; // stays in the file's buffer
    EXPECT_FALSE(file.Close());
    EXPECT_TRUE(file.IsNull());
}
