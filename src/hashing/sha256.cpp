#include "hashing/sha256.h"

#include "hashing/sha2_rounds.h"

void Sha256::Compress(State& state, const unsigned char* blocks, size_t nBlocks)
{
    for (; nBlocks > 0; --nBlocks, blocks += BLOCK_SIZE) {
        uint32_t w[16];
        uint32_t s[8];
        for (size_t i = 0; i < 16; ++i)
            w[i] = LoadWord<uint32_t, ORDER>(blocks + 4 * i);
        for (size_t i = 0; i < 8; ++i)
            s[i] = state[i];
        sha2::RunRounds<sha2::Rounds256>(s, w);
        for (size_t i = 0; i < 8; ++i)
            state[i] += s[i];
    }
}
