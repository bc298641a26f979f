#pragma once

#include <cstdint>
#include <span>

// scrypt: fills `out` with a key made of a password and a salt, at a price in time and memory that makes
// guessing the password dear. It takes 128 * N * r bytes of memory, p times one after the other, and wipes it.
//
// N is a power of two above 1, r and p are at least 1, and r * p is below 2^30.
// Throws std::bad_alloc when the memory is not to be had.
void ScryptDeriveKey(std::span<const unsigned char> password, std::span<const unsigned char> salt,
                     std::span<unsigned char> out, uint32_t N, uint32_t r, uint32_t p);
