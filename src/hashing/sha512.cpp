#include "hashing/sha512.h"

#include "hashing/sha2_rounds.h"

void Sha512::Compress(State& state, const unsigned char* blocks, size_t nBlocks)
{
    for (; nBlocks > 0; --nBlocks, blocks += BLOCK_SIZE) {
        uint64_t w[16];
        uint64_t s[8];
        for (size_t i = 0; i < 16; ++i)
            w[i] = LoadWord<uint64_t, ORDER>(blocks + 8 * i);
        for (size_t i = 0; i < 8; ++i)
            s[i] = state[i];
        sha2::RunRounds<sha2::Rounds512>(s, w);
        for (size_t i = 0; i < 8; ++i)
            state[i] += s[i];
    }
}
