/*
 * Stirs whole little-endian words into one 32-bit state, then the one to three bytes left over and
 * the length.
 */
#include "hashing/murmur3.h"

#include "foundation/byte_order.h"

#include <bit>

namespace {

uint32_t Scramble(uint32_t k)
{
    return std::rotl(k * 0xcc9e2d51, 15) * 0x1b873593;
}

} // namespace

uint32_t Murmur3Hash(uint32_t seed, std::span<const unsigned char> data)
{
    uint32_t h = seed;
    const size_t nWhole = data.size() / 4 * 4;
    for (size_t i = 0; i < nWhole; i += 4)
        h = std::rotl(h ^ Scramble(ReadLittleEndian<uint32_t>(&data[i])), 13) * 5 + 0xe6546b64;

    // Built from the last byte back: 21 43 65 gives 0x654321. An empty tail scrambles to 0 and
    // leaves h as it is.
    uint32_t tail = 0;
    for (size_t i = data.size(); i > nWhole; --i)
        tail = tail << 8 | data[i - 1];
    h ^= Scramble(tail);

    h ^= static_cast<uint32_t>(data.size());
    h = (h ^ h >> 16) * 0x85ebca6b;
    h = (h ^ h >> 13) * 0xc2b2ae35;
    return h ^ h >> 16;
}
