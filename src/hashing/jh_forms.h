#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// The state consists of 256 items of 4 bits. Its 128 bytes hold the highest bits of all items, then the next ones;
// of each, the 128 items at even places come first. The round constants say which S-box each item takes, in the
// same order.
namespace jh_forms {

// The forms of JH's compression, which takes blocks of 64 bytes into the chaining value; the fastest that the processor
// has is used. Only tests call them by name.
void CompressPortably(unsigned char (&h)[128], const unsigned char* blocks, size_t nBlocks);

#ifdef __x86_64__
bool HasAvx512();
void CompressWithAvx512(unsigned char (&h)[128], const unsigned char* blocks, size_t nBlocks);
#endif

inline constexpr size_t kRounds = 42;
inline constexpr unsigned char kSBoxes[2][16] = {
    {9, 0, 4, 11, 13, 12, 3, 15, 1, 10, 2, 6, 7, 5, 8, 14},
    {3, 12, 6, 13, 5, 7, 1, 9, 15, 2, 0, 4, 11, 10, 14, 8},
};

// Multiplication by x in the field of 16 elements.
constexpr unsigned char Double(unsigned a)
{
    return static_cast<unsigned char>((a << 1 ^ a >> 3 ^ (a >> 2 & 2)) & 15);
}

// Each round ends with a permutation: in every second pair the neighbours are swapped, then the items at even places
// become the first half, those at odd places the second, with its neighbours swapped.
template<typename Items>
constexpr Items Permute(const Items& items)
{
    Items result{};
    for (size_t i = 0; i < items.size(); ++i) {
        const size_t nPlace = i % 4 < 2 ? i : i ^ 1;
        result[nPlace % 2 == 0 ? nPlace / 2 : items.size() / 2 + (nPlace / 2 ^ 1)] = items[i];
    }
    return result;
}

// Here the even items stay where they are instead, and the odd ones swap places in groups of this size.
constexpr size_t SwapDistance(size_t nRound)
{
    return size_t{1} << nRound % 7;
}

inline constexpr auto kRoundConstants = [] {
    // The fraction bits of the square root of 2.
    constexpr char first[] = "6a09e667f3bcc908b2fb1366ea957d3e3adec17512775099da2f590b0667322a";
    std::array<unsigned char, 64> constant{};
    for (size_t i = 0; i < constant.size(); ++i)
        constant[i] = static_cast<unsigned char>(first[i] - (first[i] < 'a' ? '0' : 'a' - 10));

    // Where the items of the definition are in the state: an even or odd half, and the place there.
    std::array<unsigned char, 256> places{};
    for (size_t i = 0; i < places.size(); ++i)
        places[i] = static_cast<unsigned char>(i % 2 * 128 + i / 2);

    std::array<std::array<uint64_t, 4>, kRounds> constants{};
    for (size_t nRound = 0; nRound < kRounds; ++nRound) {
        for (size_t i = 0; i < places.size(); ++i) {
            const uint64_t bit = constant[i / 4] >> (3 - i % 4) & 1;
            constants[nRound][places[i] / 64] |= bit << (places[i] % 64 ^ 7);
        }
        for (auto& nPlace : places)
            nPlace ^= nPlace < 128 ? 0 : SwapDistance(nRound);
        places = Permute(places);

        // The next constant comes from the same round on 64 items, with the first S-box alone.
        for (size_t i = 0; i < constant.size(); i += 2) {
            unsigned char &a = constant[i], &b = constant[i + 1];
            a = kSBoxes[0][a];
            b = kSBoxes[0][b];
            b ^= Double(a);
            a ^= Double(b);
        }
        constant = Permute(constant);
    }
    return constants;
}();

} // namespace jh_forms
