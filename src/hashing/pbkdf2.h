#pragma once

#include <cstdint>
#include <span>

// PBKDF2 with HMAC-SHA-256: fills `out` with a key made of a password and a salt. More iterations make
// guessing dearer.
void Pbkdf2HmacSha256(std::span<const unsigned char> password, std::span<const unsigned char> salt,
                      uint64_t nIterations, std::span<unsigned char> out);
