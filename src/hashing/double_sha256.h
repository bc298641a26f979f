#pragma once

#include "foundation/uint256.h"
#include "hashing/sha256.h"

#include <span>

// SHA-256 of the SHA-256, which names transactions and checks messages and files. The digest stands in the
// number as it lies in memory.
uint256 DoubleSha256(std::span<const unsigned char> data);
uint256 DoubleSha256(const unsigned char* begin, const unsigned char* end);

// The same for everything that `hasher` was given. Ends its message.
uint256 FinishTwice(CSha256Hasher& hasher);

// One level of a merkle tree: the double SHA-256 of each of the `nPairs` blocks of 64 bytes at `in`, 32 bytes
// each, one after the other to `out`. `out` may be `in`, but they may not overlap otherwise.
void DoubleSha256Pairs(unsigned char* out, const unsigned char* in, size_t nPairs);
