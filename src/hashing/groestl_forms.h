#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// The forms of Groestl on 16 columns; the fastest that the processor has is used. Only tests call them by name.
// Compress takes one block of the message into the chaining value: h = P(h ^ m) ^ Q(m) ^ h. Finish is the last step
// before the digest: h = P(h) ^ h.
namespace groestl_forms {

void CompressPortably(uint64_t (&h)[16], const unsigned char* block);
void FinishPortably(uint64_t (&h)[16]);

#ifdef __x86_64__
bool HasGfni(); // and AVX-512
void CompressWithGfni(uint64_t (&h)[16], const unsigned char* block);
void FinishWithGfni(uint64_t (&h)[16]);

bool HasAes(); // and AVX2
void CompressWithAes(uint64_t (&h)[16], const unsigned char* block);
void FinishWithAes(uint64_t (&h)[16]);
#endif

} // namespace groestl_forms

// How many columns each row moves in P and in Q.
template<size_t COLUMNS>
inline constexpr std::array<size_t, 8> kGroestlShiftsP = {0, 1, 2, 3, 4, 5, 6, COLUMNS == 8 ? 7 : 11};
template<size_t COLUMNS>
inline constexpr std::array<size_t, 8> kGroestlShiftsQ = {1, 3, 5, COLUMNS == 8 ? 7 : 11, 0, 2, 4, 6};

template<size_t COLUMNS>
inline constexpr size_t kGroestlRounds = COLUMNS == 8 ? 10 : 14;
