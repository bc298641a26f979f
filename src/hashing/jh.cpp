#include "hashing/jh.h"

#include "hashing/message_blocks.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

// 128 bits of the state: one bit of the 128 even or odd items.
using Word = uint64_t __attribute__((vector_size(16)));
using State = std::array<Word, 8>;

constexpr size_t kRounds = 42;

// For each round, which items take the second S-box: a bit for each of the even and of the odd ones.
struct RoundConstant
{
    Word even, odd;
};

using Nibbles = std::array<unsigned char, 64>;

constexpr unsigned char Double(unsigned a)
{
    return static_cast<unsigned char>((a << 1 ^ a >> 3 ^ (a >> 2 & 2)) & 15);
}

// Where the items of a round go: neighbours are swapped in every second pair, then the items at even places
// make up the first half, those at odd places the second, with its neighbours swapped.
template<typename Items>
constexpr Items Permute(const Items& items)
{
    Items result{};
    const size_t nHalf = items.size() / 2;
    for (size_t i = 0; i < items.size(); ++i) {
        const size_t nPlace = i % 4 < 2 ? i : i ^ 1;
        result[nPlace % 2 == 0 ? nPlace / 2 : nHalf + (nPlace / 2 ^ 1)] = items[i];
    }
    return result;
}

// The same round on 64 items, with the first S-box alone, makes each constant from the one before.
constexpr Nibbles NextConstant(Nibbles items)
{
    constexpr unsigned char sBox[16] = {9, 0, 4, 11, 13, 12, 3, 15, 1, 10, 2, 6, 7, 5, 8, 14};
    for (size_t i = 0; i < items.size(); i += 2) {
        items[i] = sBox[items[i]];
        items[i + 1] = sBox[items[i + 1]];
        items[i + 1] ^= Double(items[i]);
        items[i] ^= Double(items[i + 1]);
    }
    return Permute(items);
}

constexpr auto kRoundConstants = [] {
    // The fraction bits of the square root of 2.
    constexpr char kFirst[] = "6a09e667f3bcc908b2fb1366ea957d3e3adec17512775099da2f590b0667322a";
    Nibbles constant{};
    for (size_t i = 0; i < constant.size(); ++i)
        constant[i] = static_cast<unsigned char>(kFirst[i] - (kFirst[i] < 'a' ? '0' : 'a' - 10));

    // places[i] is where the item i of the definition stands in the sliced state.
    std::array<unsigned char, 256> places{};
    for (size_t i = 0; i < 256; ++i)
        places[i] = static_cast<unsigned char>(i / 2 + i % 2 * 128);

    std::array<RoundConstant, kRounds> constants{};
    for (size_t nRound = 0; nRound < kRounds; ++nRound) {
        uint64_t words[4] = {};
        for (size_t i = 0; i < 256; ++i) {
            const uint64_t bit = constant[i / 4] >> (3 - i % 4) & 1;
            words[places[i] / 64] |= bit << (places[i] % 64 ^ 7);
        }
        constants[nRound] = {Word{words[0], words[1]}, Word{words[2], words[3]}};
        for (auto& nPlace : places)
            nPlace ^= nPlace >> 7 << nRound % 7;
        places = Permute(places);
        constant = NextConstant(constant);
    }
    return constants;
}();

// Swaps neighbouring groups of DISTANCE bits.
template<int DISTANCE>
Word SwapGroups(Word word)
{
    if constexpr (DISTANCE == 64) {
        return Word{word[1], word[0]};
    } else {
        constexpr uint64_t mask = ~uint64_t{0} / ((uint64_t{1} << DISTANCE) + 1);
        return (word & mask) << DISTANCE | (word >> DISTANCE & mask);
    }
}

// Both S-boxes in one: `second` has a 1 for each item that takes the second.
inline void Substitute(Word& a, Word& b, Word& c, Word& d, Word second)
{
    d = ~d;
    a ^= second & ~c;
    const Word t = second ^ (a & b);
    a ^= c & d;
    d ^= ~b & c;
    b ^= a & c;
    c ^= a & ~d;
    a ^= b | d;
    d ^= b & c;
    b ^= t & a;
    c ^= t;
}

template<int DISTANCE>
inline void Round(State& x, const RoundConstant& constant)
{
    Substitute(x[0], x[2], x[4], x[6], constant.even);
    Substitute(x[1], x[3], x[5], x[7], constant.odd);

    x[1] ^= x[2];
    x[3] ^= x[4];
    x[5] ^= x[6] ^ x[0];
    x[7] ^= x[0];
    x[0] ^= x[3];
    x[2] ^= x[5];
    x[4] ^= x[7] ^ x[1];
    x[6] ^= x[1];

    x[1] = SwapGroups<DISTANCE>(x[1]);
    x[3] = SwapGroups<DISTANCE>(x[3]);
    x[5] = SwapGroups<DISTANCE>(x[5]);
    x[7] = SwapGroups<DISTANCE>(x[7]);
}

void Compress(unsigned char* chainValue, const unsigned char* block)
{
    State x;
    std::array<Word, 4> m;
    std::memcpy(x.data(), chainValue, sizeof(x));
    std::memcpy(m.data(), block, sizeof(m));
    for (size_t i = 0; i < 4; ++i)
        x[i] ^= m[i];
    for (size_t nRound = 0; nRound < kRounds; nRound += 7) {
        Round<1>(x, kRoundConstants[nRound]);
        Round<2>(x, kRoundConstants[nRound + 1]);
        Round<4>(x, kRoundConstants[nRound + 2]);
        Round<8>(x, kRoundConstants[nRound + 3]);
        Round<16>(x, kRoundConstants[nRound + 4]);
        Round<32>(x, kRoundConstants[nRound + 5]);
        Round<64>(x, kRoundConstants[nRound + 6]);
    }
    for (size_t i = 0; i < 4; ++i)
        x[i + 4] ^= m[i];
    std::memcpy(chainValue, x.data(), sizeof(x));
}

} // namespace

template<unsigned BITS>
void Jh<BITS>::Init(JhContext& ctx)
{
    static const auto initialValue = [] {
        std::array<unsigned char, sizeof(ctx.chainValue)> value{BITS >> 8, BITS & 0xff};
        constexpr unsigned char noMessage[64] = {};
        Compress(value.data(), noMessage);
        return value;
    }();
    std::copy(initialValue.begin(), initialValue.end(), ctx.chainValue);
    ctx.bufferFill = 0;
    ctx.blockCount = 0;
}

template<unsigned BITS>
void Jh<BITS>::Update(JhContext& ctx, const unsigned char* data, size_t length)
{
    FeedBlocks(ctx.buffer, ctx.bufferFill, sizeof(ctx.buffer), data, length, [&ctx](const unsigned char* block) {
        Compress(ctx.chainValue, block);
        ++ctx.blockCount;
    });
}

template<unsigned BITS>
void Jh<BITS>::CloseBits(JhContext& ctx, unsigned char lastByte, unsigned bitCount, unsigned char* destination)
{
    const uint64_t waitingBits = 8 * ctx.bufferFill + bitCount;
    unsigned char* const end = std::end(ctx.buffer);
    unsigned char* padding = ctx.buffer + ctx.bufferFill;
    *padding++ = FirstPaddingByte(lastByte, bitCount);
    // The length never shares a block with the message, even where it would fit.
    if (waitingBits > 0) {
        std::fill(padding, end, 0);
        Compress(ctx.chainValue, ctx.buffer);
        padding = ctx.buffer;
    }
    std::fill(padding, end - 16, 0);
    WriteBigEndian(end - 16, ctx.blockCount >> 55);
    WriteBigEndian(end - 8, (ctx.blockCount << 9) + waitingBits);
    Compress(ctx.chainValue, ctx.buffer);

    std::memcpy(destination, std::end(ctx.chainValue) - BITS / 8, BITS / 8);
    Init(ctx);
}

template struct Jh<224>;
template struct Jh<256>;
template struct Jh<384>;
template struct Jh<512>;

void Jh512Hash64(const unsigned char* in, unsigned char* out)
{
    JhContext ctx;
    Jh512Init(ctx);
    Jh512Update(ctx, in, 64);
    Jh512Close(ctx, out);
}
