#include "hashing/keccak.h"

#include "hashing/keccak_forms.h"
#include "hashing/message_blocks.h"
#include "hashing/unrolled.h"

#include <array>
#include <iterator>

namespace {

constexpr size_t kRounds = 24;

// Bits 0, 1, 3, 7, 15, 31 and 63 of each constant come from one shift register of eight bits.
constexpr std::array<uint64_t, kRounds> MakeRoundConstants()
{
    std::array<uint64_t, kRounds> constants{};
    unsigned shiftRegister = 1;
    for (uint64_t& constant : constants) {
        for (unsigned i = 0; i < 7; ++i) {
            if (shiftRegister & 1)
                constant |= uint64_t{1} << ((1 << i) - 1);
            shiftRegister = (shiftRegister << 1) ^ (shiftRegister & 0x80 ? 0x171 : 0);
        }
    }
    return constants;
}
constexpr auto kRoundConstants = MakeRoundConstants();

// How far each lane is rotated on its way from x + 5y to y + 5(2x + 3y).
constexpr int kRotations[25] = {0,  1,  62, 28, 27, 36, 44, 6,  55, 20, 3,  10, 43,
                                25, 39, 41, 45, 15, 21, 8,  18, 2,  61, 56, 14};

// One round from `a` to `b`, row by row: five lanes at a time fit into the registers.
[[gnu::always_inline]] inline void Round(const uint64_t (&a)[25], uint64_t (&b)[25], uint64_t roundConstant)
{
    uint64_t column[5], parity[5];
    Unrolled<5>([&](auto x) __attribute__((always_inline)) {
        column[x] = a[x] ^ a[x + 5] ^ a[x + 10] ^ a[x + 15] ^ a[x + 20];
    });
    Unrolled<5>([&](auto x) __attribute__((always_inline)) {
        parity[x] = column[(x + 4) % 5] ^ std::rotl(column[(x + 1) % 5], 1);
    });
    Unrolled<5>([&](auto y) __attribute__((always_inline)) {
        uint64_t row[5];
        Unrolled<5>([&](auto x) __attribute__((always_inline)) {
            constexpr size_t nFromColumn = (x + 3 * y) % 5, nFrom = nFromColumn + 5 * x;
            row[x] = std::rotl(a[nFrom] ^ parity[nFromColumn], kRotations[nFrom]);
        });
        Unrolled<5>([&](auto x) __attribute__((always_inline)) {
            b[x + 5 * y] = row[x] ^ (~row[(x + 1) % 5] & row[(x + 2) % 5]);
        });
    });
    b[0] ^= roundConstant;
}

[[gnu::always_inline]] inline void RunRounds(uint64_t (&state)[25])
{
    uint64_t next[25];
    for (size_t nRound = 0; nRound < kRounds; nRound += 2) {
        Round(state, next, kRoundConstants[nRound]);
        Round(next, state, kRoundConstants[nRound + 1]);
    }
}

void Permute(uint64_t (&state)[25])
{
#ifdef __x86_64__
    static const bool fBmi = keccak_forms::HasBmi();
    if (fBmi)
        return keccak_forms::PermuteWithBmi(state);
#endif
    keccak_forms::PermutePortably(state);
}

template<size_t BLOCK_SIZE>
void Absorb(uint64_t (&state)[25], const unsigned char* block)
{
    for (size_t i = 0; i < BLOCK_SIZE / 8; ++i)
        state[i] ^= ReadLittleEndian<uint64_t>(block + 8 * i);
    Permute(state);
}

} // namespace

void keccak_forms::PermutePortably(uint64_t (&state)[25])
{
    RunRounds(state);
}

#ifdef __x86_64__

bool keccak_forms::HasBmi()
{
    return __builtin_cpu_supports("bmi") && __builtin_cpu_supports("bmi2");
}

// The same source, but the compiler may use the instructions for ~a & b and for rotating into another register.
__attribute__((target("bmi,bmi2"))) void keccak_forms::PermuteWithBmi(uint64_t (&state)[25])
{
    RunRounds(state);
}

#endif

template<unsigned BITS>
void Keccak<BITS>::Init(KeccakSpongeContext& ctx)
{
    std::fill(std::begin(ctx.state), std::end(ctx.state), 0);
    ctx.bufferFill = 0;
}

template<unsigned BITS>
void Keccak<BITS>::Update(KeccakSpongeContext& ctx, const unsigned char* data, size_t length)
{
    FeedBlocks(ctx.buffer, ctx.bufferFill, BLOCK_SIZE, data, length,
               [&ctx](const unsigned char* block) { Absorb<BLOCK_SIZE>(ctx.state, block); });
}

template<unsigned BITS>
void Keccak<BITS>::CloseBits(KeccakSpongeContext& ctx, unsigned char lastByte, unsigned bitCount,
                             unsigned char* destination)
{
    // The extra bits and the first 1 of the padding fill the byte from its low end.
    const auto firstPaddingByte = static_cast<unsigned char>((0x100U | lastByte) >> (8 - bitCount));
    ctx.buffer[ctx.bufferFill++] = firstPaddingByte;
    if (ctx.bufferFill == BLOCK_SIZE && bitCount == 7) { // no bit is left for the last 1
        Absorb<BLOCK_SIZE>(ctx.state, ctx.buffer);
        ctx.bufferFill = 0;
    }
    std::fill(ctx.buffer + ctx.bufferFill, ctx.buffer + BLOCK_SIZE, 0);
    ctx.buffer[BLOCK_SIZE - 1] |= 0x80;
    Absorb<BLOCK_SIZE>(ctx.state, ctx.buffer);
    std::memcpy(destination, ctx.state, BITS / 8);
    Init(ctx);
}

template struct Keccak<224>;
template struct Keccak<256>;
template struct Keccak<384>;
template struct Keccak<512>;

void Keccak512Hash64(const unsigned char* in, unsigned char* out)
{
    uint64_t state[25] = {};
    std::memcpy(state, in, 64);
    state[8] = 0x8000000000000001;
    Permute(state);
    std::memcpy(out, state, 64);
}
