/*
 * Runs the shared SHA-2 rounds in their 64-bit form, Rounds512.
 */
#include "hashing/sha512.h"

#include "hashing/sha2_rounds.h"

void Sha512::Compress(State& state, const unsigned char* blocks, size_t nBlocks)
{
    sha2::Compress<sha2::Rounds512>(state, blocks, nBlocks);
}
