/*
 * Hashes messages twice with SHA-256, singly or as many 64-byte blocks at a time. The wide forms
 * run the rounds on vectors in which each lane belongs to another block. DoubleSha256Pairs gives
 * them as many blocks as they can fill and hashes the rest one by one.
 */
#include "hashing/double_sha256.h"

#include "hashing/sha256_forms.h"
#include "hashing/sha2_rounds.h"

uint256 DoubleSha256(std::span<const unsigned char> data)
{
    CSha256Hasher hasher;
    hasher.Write(data);
    return FinishTwice(hasher);
}

uint256 DoubleSha256(const unsigned char* begin, const unsigned char* end)
{
    return DoubleSha256({begin, end});
}

uint256 FinishTwice(CSha256Hasher& hasher)
{
    uint256 hash;
    hasher.Finish(hash.data());
    // The first digest is the second message, which has to start from a fresh state.
    hasher.Reset().Write(hash.data(), hash.size()).Finish(hash.data());
    return hash;
}

#ifdef __x86_64__

namespace {

typedef uint32_t EightWords __attribute__((vector_size(32)));
typedef uint32_t SixteenWords __attribute__((vector_size(64)));

template<typename Lane>
[[gnu::always_inline]] inline void SetInitialState(Lane (&state)[8])
{
    for (size_t i = 0; i < 8; ++i)
        state[i] = Lane{} + Sha256::INITIAL_STATE[i];
}

// Ends a message of `nBytes` bytes in the block `w`, whose first `nWords` words hold the rest of it.
template<typename Lane>
[[gnu::always_inline]] inline void Pad(Lane (&w)[16], size_t nWords, uint32_t nBytes)
{
    for (size_t i = nWords; i < 16; ++i)
        w[i] = Lane{};
    // The byte 0x80 after the message is the top byte of a big-endian word, as messages here end
    // on a word boundary.
    w[nWords] += 0x80000000;
    // The length counts bits: 512 for 64 bytes, 256 for 32. Its upper half, word 14, stays zero.
    w[15] += 8 * nBytes;
}

// As many pairs as a `Lane`, which holds the same word of each, has words.
template<typename Lane>
[[gnu::always_inline]] inline void HashPairs(unsigned char* out, const unsigned char* in)
{
    constexpr size_t PAIRS = sizeof(Lane) / sizeof(uint32_t);
    Lane w[16];
    // Word i of every block is gathered into w[i]. All input is read here, before any output is
    // written, so `out` may be `in`.
    for (size_t i = 0; i < 16; ++i) {
        uint32_t words[PAIRS];
        for (size_t nPair = 0; nPair < PAIRS; ++nPair)
            words[nPair] = ReadBigEndian<uint32_t>(in + 64 * nPair + 4 * i);
        std::memcpy(&w[i], words, sizeof words);
    }

    Lane state[8];
    SetInitialState(state);
    sha2::MixBlock<sha2::Rounds256>(state, w);
    // The message fills its block exactly, so the padding needs a second one.
    Pad(w, 0, 64);
    sha2::MixBlock<sha2::Rounds256>(state, w);

    // The eight words of the first digest open the only block of the second message.
    std::copy_n(state, 8, w);
    Pad(w, 8, 32);
    SetInitialState(state);
    sha2::MixBlock<sha2::Rounds256>(state, w);

    for (size_t i = 0; i < 8; ++i)
        for (size_t nPair = 0; nPair < PAIRS; ++nPair)
            WriteBigEndian<uint32_t>(out + 32 * nPair + 4 * i, state[i][nPair]);
}

} // namespace

__attribute__((target("avx2"))) void sha256_forms::Hash8Pairs(unsigned char* out, const unsigned char* in)
{
    HashPairs<EightWords>(out, in);
}

__attribute__((target("avx512f"))) void sha256_forms::Hash16Pairs(unsigned char* out, const unsigned char* in)
{
    HashPairs<SixteenWords>(out, in);
}

#endif

void DoubleSha256Pairs(unsigned char* out, const unsigned char* in, size_t nPairs)
{
#ifdef __x86_64__
    static const bool fAvx512 = __builtin_cpu_supports("avx512f");
    // One by one with the SHA instructions is as fast as eight at once without them.
    static const bool fAvx2 = __builtin_cpu_supports("avx2") && !sha256_forms::HasShaInstructions();
    // In place, the output moves on half as fast as the input and never reaches blocks still to be
    // read. With AVX-512, 50 pairs are three times 16 and 2 left for the last loop.
    for (; fAvx512 && nPairs >= 16; nPairs -= 16, in += 16 * 64, out += 16 * 32)
        sha256_forms::Hash16Pairs(out, in);
    for (; fAvx2 && nPairs >= 8; nPairs -= 8, in += 8 * 64, out += 8 * 32)
        sha256_forms::Hash8Pairs(out, in);
#endif
    for (; nPairs > 0; --nPairs, in += 64, out += 32) {
        const uint256 hash = DoubleSha256({in, 64});
        std::memcpy(out, hash.data(), hash.size());
    }
}
