#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

// A way to compute Groestl. All of them give the same digests.
template<size_t COLUMNS>
struct GroestlForm
{
    const char* name;
    bool fUsable; // on this processor

    // Takes one block of the message into the chaining value: h = P(h ^ m) ^ Q(m) ^ h.
    void (*Compress)(uint64_t (&h)[COLUMNS], const unsigned char* block);
    // The last step before the digest: h = P(h) ^ h.
    void (*Finish)(uint64_t (&h)[COLUMNS]);
};

// The fastest first. The last one is portable.
template<size_t COLUMNS>
std::span<const GroestlForm<COLUMNS>> GroestlForms();

#ifdef __x86_64__
GroestlForm<16> GroestlWithGfni();
GroestlForm<16> GroestlWithAes();
#endif

// How many columns each row moves in P and in Q.
template<size_t COLUMNS>
inline constexpr std::array<size_t, 8> kGroestlShiftsP = {0, 1, 2, 3, 4, 5, 6, COLUMNS == 8 ? 7 : 11};
template<size_t COLUMNS>
inline constexpr std::array<size_t, 8> kGroestlShiftsQ = {1, 3, 5, COLUMNS == 8 ? 7 : 11, 0, 2, 4, 6};

template<size_t COLUMNS>
inline constexpr size_t kGroestlRounds = COLUMNS == 8 ? 10 : 14;
