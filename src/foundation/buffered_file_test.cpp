#include "foundation/buffered_file.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>

using testing::HasSubstr;
using testing::ThrowsMessage;

namespace {

auto Fails(const char* text)
{
    return ThrowsMessage<std::ios_base::failure>(HasSubstr(text));
}

// A file of the bytes 0, 1, 2 ... 99.
FILE* CountingFile()
{
    std::vector<unsigned char> bytes(100);
    std::iota(bytes.begin(), bytes.end(), 0);
    FILE* file = std::tmpfile();
    std::fwrite(bytes.data(), 1, bytes.size(), file);
    std::rewind(file);
    return file;
}

} // namespace

TEST(BufferedFile, EveryByteSurvivesTheRingAndTheWayBack)
{
    constexpr size_t nKeepBack = 4;
    for (size_t nStep = 1; nStep <= 6; ++nStep) {
        CBufferedFile file(CountingFile(), 10, nKeepBack, STREAM_DISK, 0);
        for (size_t nPos = 0; nPos + nStep <= 100; nPos += nStep) {
            unsigned char bytes[6];
            ASSERT_EQ(file.Position(), nPos);
            file.read(bytes, nStep);
            for (size_t i = 0; i < nStep; ++i)
                ASSERT_EQ(bytes[i], nPos + i) << "steps of " << nStep;

            const size_t nBack = nPos + nStep - std::min(nPos + nStep, nKeepBack);
            ASSERT_TRUE(file.MoveTo(nBack)) << "steps of " << nStep;
            file.read(bytes, 1);
            ASSERT_EQ(bytes[0], nBack) << "steps of " << nStep;
            ASSERT_TRUE(file.MoveTo(nPos + nStep));
        }
    }
}

TEST(BufferedFile, MovesNoFurtherThanTheWindow)
{
    CBufferedFile file(CountingFile(), 10, 4, STREAM_DISK, 0);
    file.SkipToByte(50);
    EXPECT_EQ(file.Position(), 50U);
    unsigned char byte;
    EXPECT_FALSE(file.MoveTo(0));
    const uint64_t nOldest = file.Position();
    file >> byte;
    EXPECT_EQ(byte, nOldest);
    EXPECT_FALSE(file.MoveTo(UINT64_MAX));
    EXPECT_EQ(file.Position(), nOldest + 10);
    file >> byte;
    EXPECT_EQ(byte, nOldest + 10);
}

TEST(BufferedFile, StopsAtItsLimits)
{
    CBufferedFile file(CountingFile(), 10, 4, STREAM_DISK, 0);
    unsigned char bytes[16];
    EXPECT_THAT([&] { file.read(bytes, 7); }, Fails("Read larger than buffer size"));
    EXPECT_TRUE(file.LimitTo(5));
    EXPECT_THAT([&] { file.read(bytes, 6); }, Fails("Read attempted past buffer limit"));
    file.read(bytes, 5);
    EXPECT_THAT([&] { file.read(bytes, 1); }, Fails("Read attempted past buffer limit"));
    EXPECT_FALSE(file.LimitTo(4));
    EXPECT_TRUE(file.LimitTo());
    file.read(bytes, 1);
    EXPECT_EQ(bytes[0], 5);

    EXPECT_FALSE(file.AtEnd());
    EXPECT_THAT([&] { file.SkipToByte(200); }, Fails("CBufferedFile::Fill : end of file"));
    EXPECT_TRUE(file.AtEnd());

    CBufferedFile unreadable(std::fopen("/dev/null", "w"), 10, 4, STREAM_DISK, 0);
    EXPECT_THAT([&] { unreadable.read(bytes, 1); }, Fails("CBufferedFile::Fill : fread failed"));
}
