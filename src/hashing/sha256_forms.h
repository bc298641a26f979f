#pragma once

#include "hashing/sha256.h"

// The forms of the work that Sha256::Compress and DoubleSha256Pairs hand out, each to the fastest that the
// processor has. All give the same digests. Only tests call them by name.
namespace sha256_forms {

void CompressPortably(Sha256::State& state, const unsigned char* blocks, size_t nBlocks);

#ifdef __x86_64__

bool HasShaInstructions();
void CompressWithShaInstructions(Sha256::State& state, const unsigned char* blocks, size_t nBlocks);

// The double SHA-256 of 8 or 16 blocks of 64 bytes at once: for processors with AVX2 and with AVX-512.
void Hash8Pairs(unsigned char* out, const unsigned char* in);
void Hash16Pairs(unsigned char* out, const unsigned char* in);

#endif

} // namespace sha256_forms
