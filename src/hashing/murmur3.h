#pragma once

#include <cstdint>
#include <span>

// MurmurHash3 in its 32-bit form: quick and well spread, but no protection against anybody.
uint32_t Murmur3Hash(uint32_t seed, std::span<const unsigned char> data);
