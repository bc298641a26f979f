#include "foundation/data_stream.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::HasSubstr;
using testing::ThrowsMessage;

TEST(DataStream, ReadingPastTheEndTakesNothing)
{
    CDataStream stream(STREAM_NETWORK, 0);
    stream << uint32_t{0x01020304};
    char bytes[5];
    const auto PastTheEnd = ThrowsMessage<std::ios_base::failure>(HasSubstr("CDataStream::read() : end of data"));
    EXPECT_THAT([&] { stream.read(bytes, 5); }, PastTheEnd);
    EXPECT_THAT([&] { stream.ignore(5); }, PastTheEnd);
    EXPECT_THAT([&] { stream.read(bytes, SIZE_MAX); }, PastTheEnd);
    EXPECT_EQ(stream.size(), 4U);

    stream.ignore(1);
    uint16_t n;
    stream >> n;
    EXPECT_EQ(n, 0x0203);
    stream.ignore(1);
    EXPECT_TRUE(stream.empty());
    EXPECT_THAT([&] { stream.read(bytes, 1); }, PastTheEnd);
}

TEST(DataStream, BytesStayInOrderWhileItIsWrittenAndRead)
{
    CDataStream stream(STREAM_NETWORK, 0);
    uint32_t nNextRead = 0;
    for (uint32_t n = 0; n < 10'000; ++n) {
        stream << n;
        if (n % 3 != 0)
            continue;
        uint32_t nRead;
        stream >> nRead;
        ASSERT_EQ(nRead, nNextRead++);
    }
    EXPECT_EQ(stream.size(), 4 * (10'000 - nNextRead));
}

TEST(DataStream, CopiesAndMovesCarryTheUnreadBytes)
{
    CDataStream stream(STREAM_DISK, 7);
    stream << std::string("abc");
    stream.ignore(1);
    CDataStream copy(stream);
    EXPECT_EQ(copy.str(), "abc");
    EXPECT_EQ(copy.GetStreamType(), STREAM_DISK);
    EXPECT_EQ(copy.GetVersion(), 7);

    CDataStream taken(std::move(stream));
    EXPECT_EQ(taken.str(), "abc");
    stream << 'x';
    EXPECT_EQ(stream.str(), "x") << "a stream whose bytes were moved away starts anew";

    copy = taken;
    copy << taken;
    EXPECT_EQ(copy.str(), "abcabc") << "a stream within a stream has no length of its own";
    copy = std::move(taken);
    EXPECT_EQ(copy.str(), "abc");
}
