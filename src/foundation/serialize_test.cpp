#include "foundation/data_stream.h"
#include "foundation/encodings.h"
#include "foundation/serialize.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>

using testing::HasSubstr;
using testing::ThrowsMessage;

namespace {

template<typename T>
std::string Encode(const T& value)
{
    CDataStream stream(STREAM_NETWORK, 0);
    stream << value;
    EXPECT_EQ(SerialSizeOf(value, STREAM_NETWORK, 0), stream.size());
    return HexEncode({stream.data(), stream.size()});
}

template<typename T>
T Decode(std::vector<unsigned char> bytes)
{
    CDataStream stream(bytes, STREAM_NETWORK, 0);
    T value{};
    stream >> value;
    EXPECT_TRUE(stream.empty());
    return value;
}

template<typename Int>
void CheckVarInt(Int n, const std::string& hex)
{
    EXPECT_EQ(Encode(VarInt(n)), hex) << n;
    CDataStream stream(STREAM_DISK, 0);
    stream << VarInt(n);
    EXPECT_EQ(GetVarInt<Int>(stream), n);
    EXPECT_TRUE(stream.empty());
}

enum class Mood : uint16_t
{
    Calm = 0x0102,
};

struct Record
{
    bool fSet = true;
    Mood mood = Mood::Calm;
    int32_t n = -2;
    uint256 hash = 3;
    std::array<char, 4> magic{'a', 'b', 'c', 'd'};
    std::string str = "hi";
    std::vector<std::vector<unsigned char>> parts{{1, 2}, {}};
    std::map<std::string, uint16_t> counts{{"b", 2}, {"a", 1}};
    std::set<std::pair<uint8_t, uint8_t>> pairs{{9, 8}};

    bool operator==(const Record&) const = default;
    SERIALIZE_FIELDS(fSet, mood, n, hash, magic, str, parts, counts, pairs)
};

} // namespace

TEST(Serialize, KeepsEveryByteOfARecord)
{
    const std::string expected = "01"
                                 "0201"
                                 "feffffff"
                                 "03" +
                                 std::string(62, '0') +
                                 "61626364"
                                 "026869"
                                 "02020102"
                                 "00"
                                 "020161"
                                 "0100"
                                 "0162"
                                 "0200"
                                 "010908";
    EXPECT_EQ(Encode(Record()), expected);

    CDataStream stream(STREAM_DISK, 0);
    stream << Record();
    Record copy{.fSet = false, .n = 0, .str = "other", .parts = {{7}}, .counts = {{"z", 0}}, .pairs = {}};
    stream >> copy;
    EXPECT_EQ(copy, Record()) << "nothing of the old value stays";
}

TEST(Serialize, CompactSizesHaveOneForm)
{
    const struct
    {
        uint64_t n;
        const char* hex;
    } cases[] = {
        {0, "00"},
        {252, "fc"},
        {253, "fdfd00"},
        {0xffff, "fdffff"},
        {0x10000, "fe00000100"},
        {MAX_SIZE, "fe00000002"},
        {0xffffffff, "feffffffff"},
        {0x100000000, "ff0000000001000000"},
    };
    for (const auto& [n, hex] : cases) {
        CDataStream stream(STREAM_NETWORK, 0);
        PutCompactSize(stream, n);
        EXPECT_EQ(HexEncode({stream.data(), stream.size()}), hex);
        if (n <= MAX_SIZE)
            EXPECT_EQ(ReadCompactSize(stream), n);
        else
            EXPECT_THAT([&] { ReadCompactSize(stream); },
                        ThrowsMessage<std::ios_base::failure>(HasSubstr("ReadCompactSize() : size too large")));
    }

    const std::vector<unsigned char> tooLong[] = {
        {0xfd, 0xfc, 0x00},
        {0xfe, 0xff, 0xff, 0x00, 0x00},
        {0xff, 0xff, 0xff, 0xff, 0xff, 0x00, 0x00, 0x00, 0x00},
    };
    for (const auto& bytes : tooLong) {
        CDataStream stream(bytes, STREAM_NETWORK, 0);
        EXPECT_THAT([&] { ReadCompactSize(stream); },
                    ThrowsMessage<std::ios_base::failure>(HasSubstr("non-canonical ReadCompactSize()")));
    }
}

TEST(Serialize, VarIntsOfEveryWidthKeepTheirValue)
{
    const struct
    {
        uint64_t n;
        const char* hex;
    } cases[] = {
        {0, "00"},
        {127, "7f"},
        {128, "8000"},
        {255, "807f"},
        {256, "8100"},
        {16383, "fe7f"},
        {16384, "ff00"},
        {16511, "ff7f"},
        {16512, "808000"},
        {65535, "82fe7f"},
        {INT32_MAX, "86fefefe7f"},
        {UINT32_MAX, "8efefefe7f"},
        {UINT64_MAX, "80fefefefefefefefe7f"},
    };
    for (const auto& [n, hex] : cases) {
        CheckVarInt<uint64_t>(n, hex);
        if (n <= UINT32_MAX)
            CheckVarInt<uint32_t>(n, hex);
        if (n <= INT32_MAX)
            CheckVarInt<int32_t>(n, hex);
        if (n <= UINT16_MAX)
            CheckVarInt<uint16_t>(n, hex);
        if (n <= UINT8_MAX)
            CheckVarInt<uint8_t>(n, hex);
    }
}

TEST(Serialize, ReadsWhatNoWriterSends)
{
    EXPECT_TRUE(Decode<bool>({2})) << "a truth value is 0 or 1 in memory, whatever byte came";
    EXPECT_EQ(static_cast<int>(Decode<Mood>({0xff, 0xff})), 0xffff);
    EXPECT_EQ(Decode<std::set<std::string>>({3, 1, 'b', 1, 'a', 1, 'b'}), (std::set<std::string>{"a", "b"}));
    EXPECT_EQ((Decode<std::map<uint8_t, uint8_t>>({2, 1, 5, 1, 6})), (std::map<uint8_t, uint8_t>{{1, 5}}));
}

TEST(Serialize, ForgedLengthsClaimLittleMemory)
{
    // The largest count that is accepted, over and over, and nothing behind it.
    std::vector<unsigned char> bytes;
    for (int i = 0; i < 20; ++i)
        bytes.insert(bytes.end(), {0xfe, 0, 0, 0, 2});

    const auto ReadForged = [&](auto& value) {
        CDataStream stream(bytes, STREAM_NETWORK, 0);
        EXPECT_THAT([&] { stream >> value; },
                    ThrowsMessage<std::ios_base::failure>(HasSubstr("CDataStream::read() : end of data")));
        return value.capacity() * sizeof(value[0]);
    };

    std::vector<unsigned char> raw;
    EXPECT_LE(ReadForged(raw), MAX_BLIND_ALLOCATION);
    std::string str;
    EXPECT_LE(ReadForged(str), MAX_BLIND_ALLOCATION + 1);
    std::vector<uint64_t> numbers;
    EXPECT_LE(ReadForged(numbers), MAX_BLIND_ALLOCATION);
    std::vector<std::vector<uint256>> nested;
    size_t nClaimed = ReadForged(nested);
    for (const auto& part : nested)
        nClaimed += part.capacity() * sizeof(uint256);
    EXPECT_LE(nClaimed, MAX_BLIND_ALLOCATION);
}

TEST(Serialize, LongBytesArriveInSteps)
{
    std::vector<unsigned char> bytes(2 * MAX_BLIND_ALLOCATION + 3);
    for (size_t i = 0; i < bytes.size(); ++i)
        bytes[i] = static_cast<unsigned char>(i * 7 + i / 1000);
    CDataStream stream(STREAM_DISK, 0);
    stream << bytes;
    std::vector<unsigned char> copy{1, 2, 3};
    stream >> copy;
    EXPECT_EQ(copy, bytes);
}

TEST(Serialize, LimitedStringsStopAtTheirLimit)
{
    std::string str;
    CDataStream stream(STREAM_NETWORK, 0);
    stream << std::string("12345") << std::string("123456");
    stream >> LimitedString(str, 5);
    EXPECT_EQ(str, "12345");
    EXPECT_THAT([&] { stream >> LimitedString(str, 5); },
                ThrowsMessage<std::ios_base::failure>(HasSubstr("String length limit exceeded")));
}
