/*
 * Has two forms of the SHA-256 block function and picks one at run time. Sha256::Compress asks the
 * processor once and keeps to the answer. The portable form leaves the rounds to sha2::Compress;
 * the other holds the eight words in two registers, runs four rounds at a time and extends the
 * message schedule as it goes.
 */
#include "hashing/sha256.h"

#include "hashing/sha256_forms.h"
#include "hashing/sha2_rounds.h"

#ifdef __x86_64__
#include <cpuid.h>
#include <immintrin.h>
#endif

namespace sha256_forms {

void CompressPortably(Sha256::State& state, const unsigned char* blocks, size_t nBlocks)
{
    sha2::Compress<sha2::Rounds256>(state, blocks, nBlocks);
}

#ifdef __x86_64__

// Lets just the marked functions use these instructions in a build for any x86-64; run them only
// where HasShaInstructions is true.
#define WITH_SHA_INSTRUCTIONS __attribute__((target("sha,sse4.1")))

namespace {

struct RoundConstants
{
    // RunFourRounds reads these through an __m128i pointer, which needs 16-byte alignment.
    alignas(16) uint32_t words[64];
};

constexpr RoundConstants kRoundConstants = [] {
    RoundConstants constants{};
    for (size_t i = 0; i < 64; ++i)
        constants.words[i] = sha2::Rounds256::Constant(i);
    return constants;
}();

// The eight working words in the order that the instructions want.
struct Halves
{
    __m128i abef;
    __m128i cdgh;
};

WITH_SHA_INSTRUCTIONS inline __m128i LoadFourWords(const unsigned char* p)
{
    // Reverses the bytes in each word, as the message is big-endian: 01 02 03 04 loads as
    // 0x01020304.
    const __m128i order = _mm_set_epi8(12, 13, 14, 15, 8, 9, 10, 11, 4, 5, 6, 7, 0, 1, 2, 3);
    return _mm_shuffle_epi8(_mm_loadu_si128(reinterpret_cast<const __m128i*>(p)), order);
}

WITH_SHA_INSTRUCTIONS inline void RunFourRounds(Halves& s, __m128i words, size_t nRound)
{
    const auto* constants = reinterpret_cast<const __m128i*>(&kRoundConstants.words[nRound]);
    const __m128i sum = _mm_add_epi32(words, *constants);
    // Each instruction runs two rounds on the low two sums and returns the new abef, while the old
    // abef becomes cdgh. So the fields trade roles here and have them back after the second, which
    // takes the high sums.
    s.cdgh = _mm_sha256rnds2_epu32(s.cdgh, s.abef, sum);
    s.abef = _mm_sha256rnds2_epu32(s.abef, s.cdgh, _mm_shuffle_epi32(sum, 0x0e));
}

// The four words of the schedule that follow the sixteen in a, b, c and d.
WITH_SHA_INSTRUCTIONS inline __m128i NextFourWords(__m128i a, __m128i b, __m128i c, __m128i d)
{
    // For word 16, the words added start with word 9, seven back. The msg2 step goes last, since
    // words 18 and 19 depend on the new 16 and 17.
    return _mm_sha256msg2_epu32(_mm_add_epi32(_mm_sha256msg1_epu32(a, b), _mm_alignr_epi8(d, c, 4)), d);
}

} // namespace

bool HasShaInstructions()
{
    // Not every compiler's __builtin_cpu_supports knows these instructions.
    unsigned eax, ebx, ecx, edx;
    // A zero return means that leaf 7 is missing and ebx unset, so it is tested first.
    return __get_cpuid_count(7, 0, &eax, &ebx, &ecx, &edx) != 0 && (ebx & bit_SHA) != 0 &&
           __builtin_cpu_supports("sse4.1");
}

WITH_SHA_INSTRUCTIONS void CompressWithShaInstructions(Sha256::State& state, const unsigned char* blocks,
                                                       size_t nBlocks)
{
    auto* words = reinterpret_cast<__m128i*>(state.data());
    const __m128i abcd = _mm_loadu_si128(words);
    const __m128i efgh = _mm_loadu_si128(words + 1);
    // The instructions want a in the highest lane. The unpacking gives e f a b, lowest first, and
    // the shuffle swaps neighbours to f e b a.
    Halves s = {_mm_shuffle_epi32(_mm_unpacklo_epi64(efgh, abcd), 0xb1),
                _mm_shuffle_epi32(_mm_unpackhi_epi64(efgh, abcd), 0xb1)};

    for (; nBlocks > 0; --nBlocks, blocks += Sha256::BLOCK_SIZE) {
        const Halves before = s;
        __m128i a = LoadFourWords(blocks);
        __m128i b = LoadFourWords(blocks + 16);
        __m128i c = LoadFourWords(blocks + 32);
        __m128i d = LoadFourWords(blocks + 48);
        for (size_t nRound = 0;; nRound += 16) {
            RunFourRounds(s, a, nRound);
            RunFourRounds(s, b, nRound + 4);
            RunFourRounds(s, c, nRound + 8);
            RunFourRounds(s, d, nRound + 12);
            if (nRound == 48)
                break;
            // The order matters: the next b already needs the new a.
            a = NextFourWords(a, b, c, d);
            b = NextFourWords(b, c, d, a);
            c = NextFourWords(c, d, a, b);
            d = NextFourWords(d, a, b, c);
        }
        s = {_mm_add_epi32(s.abef, before.abef), _mm_add_epi32(s.cdgh, before.cdgh)};
    }

    s = {_mm_shuffle_epi32(s.abef, 0xb1), _mm_shuffle_epi32(s.cdgh, 0xb1)};
    _mm_storeu_si128(words, _mm_unpackhi_epi64(s.abef, s.cdgh));
    _mm_storeu_si128(words + 1, _mm_unpacklo_epi64(s.abef, s.cdgh));
}

#endif

} // namespace sha256_forms

void Sha256::Compress(State& state, const unsigned char* blocks, size_t nBlocks)
{
#ifdef __x86_64__
    static const bool fFast = sha256_forms::HasShaInstructions();
    if (fFast)
        return sha256_forms::CompressWithShaInstructions(state, blocks, nBlocks);
#endif
    sha256_forms::CompressPortably(state, blocks, nBlocks);
}
