#include "foundation/compact_bytes.h"
#include "foundation/data_stream.h"
#include "foundation/random.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <type_traits>
#include <vector>

namespace {

using Compact = CCompactBytes<12>;
using Vector = std::vector<unsigned char>;

size_t Random(size_t nBelow)
{
    return FastRandom() % nBelow;
}

// Changes `bytes` in the way `nWay`, and tells the place that it returned.
template<typename Bytes>
size_t Change(Bytes& bytes, size_t nWay, size_t nFrom, size_t nTo, const Vector& more)
{
    const auto from = bytes.begin() + nFrom, to = bytes.begin() + nTo;
    auto place = from;
    switch (nWay) {
    case 0:
        place = bytes.insert(from, more.begin(), more.end());
        break;
    case 1:
        place = bytes.erase(from, to);
        break;
    case 2:
        bytes.push_back(from == to ? 7 : bytes[nFrom]);
        return 0;
    case 3:
        bytes.resize(3 * more.size(), 8);
        return 0;
    case 4:
        bytes.assign(3 * more.size(), 9);
        return 0;
    case 5:
        bytes.reserve(3 * more.size());
        return bytes.capacity() >= 3 * more.size();
    case 6: {
        const Bytes copy = bytes;
        bytes.push_back(1);
        bytes = copy;
        return 0;
    }
    default:
        Bytes moved = std::move(bytes);
        bytes = bytes.empty() ? std::move(moved) : Bytes();
        return 0;
    }
    return place - bytes.begin();
}

} // namespace

TEST(CompactBytes, AreAVectorWhereverTheyLie)
{
    Compact compact, otherCompact;
    Vector vector, otherVector;
    for (int i = 0; i < 100'000; ++i) {
        const size_t nWay = Random(8), nTo = Random(vector.size() + 1), nFrom = Random(nTo + 1);
        const Vector more(Random(10), static_cast<unsigned char>(Random(3)));
        ASSERT_EQ(Change(compact, nWay, nFrom, nTo, more), Change(vector, nWay, nFrom, nTo, more)) << nWay;
        ASSERT_EQ(Vector(compact.begin(), compact.end()), vector) << nWay;
        ASSERT_EQ(compact <=> otherCompact, vector <=> otherVector);
        ASSERT_EQ(compact == otherCompact, vector == otherVector);
        if (Random(10) == 0) {
            std::swap(compact, otherCompact);
            std::swap(vector, otherVector);
        }
    }
}

TEST(CompactBytes, AreStoredAsAVector)
{
    for (const size_t nSize : {0, 12, 13, 300}) {
        const Vector vector(nSize, 5);
        CDataStream stream(STREAM_DISK, 0), expected(STREAM_DISK, 0);
        stream << Compact(vector);
        expected << vector;
        EXPECT_EQ(stream.str(), expected.str());
        Compact read{1, 2, 3};
        stream >> read;
        EXPECT_EQ(read, Compact(vector));
    }
}

TEST(CompactBytes, StayWhenTheyCannotGrow)
{
    // Else a copy without memory would end the program, in every record that has such bytes.
    struct Record
    {
        Compact bytes;
    };
    static_assert(!std::is_nothrow_copy_assignable_v<Record> && std::is_nothrow_move_assignable_v<Record>);

    Compact bytes{1, 2, 3};
    EXPECT_THROW(bytes.resize(size_t{1} << 32), std::length_error);
    EXPECT_EQ(bytes, (Compact{1, 2, 3}));
}
