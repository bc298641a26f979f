#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

// BLAKE as it left the SHA-3 competition: 14 rounds on 32-bit words, 16 rounds on 64-bit words, no salt.
//
// A context belongs to the caller. Init it, Update it any number of times, then Close it: that writes the
// digest and leaves the context ready for the next message. CloseBits first adds the top `bitCount` (0 to 7)
// bits of `lastByte` to the message.

template<typename Word>
struct BlakeContext
{
    unsigned char buffer[16 * sizeof(Word)];
    size_t bufferFill;
    Word chainValue[8];
    uint64_t hashedBits; // of the message, in the blocks compressed so far
};
using BlakeSmallContext = BlakeContext<uint32_t>;
using BlakeBigContext = BlakeContext<uint64_t>;

template<unsigned BITS>
struct Blake
{
    using Context = std::conditional_t<(BITS > 256), BlakeBigContext, BlakeSmallContext>;

    static void Init(Context& ctx);
    static void Update(Context& ctx, const unsigned char* data, size_t length);
    static void Close(Context& ctx, unsigned char* destination) { CloseBits(ctx, 0, 0, destination); }
    static void CloseBits(Context& ctx, unsigned char lastByte, unsigned bitCount, unsigned char* destination);
};

inline constexpr auto& Blake224Init = Blake<224>::Init;
inline constexpr auto& Blake224Update = Blake<224>::Update;
inline constexpr auto& Blake224Close = Blake<224>::Close;
inline constexpr auto& Blake224CloseBits = Blake<224>::CloseBits;
inline constexpr auto& Blake256Init = Blake<256>::Init;
inline constexpr auto& Blake256Update = Blake<256>::Update;
inline constexpr auto& Blake256Close = Blake<256>::Close;
inline constexpr auto& Blake256CloseBits = Blake<256>::CloseBits;
inline constexpr auto& Blake384Init = Blake<384>::Init;
inline constexpr auto& Blake384Update = Blake<384>::Update;
inline constexpr auto& Blake384Close = Blake<384>::Close;
inline constexpr auto& Blake384CloseBits = Blake<384>::CloseBits;
inline constexpr auto& Blake512Init = Blake<512>::Init;
inline constexpr auto& Blake512Update = Blake<512>::Update;
inline constexpr auto& Blake512Close = Blake<512>::Close;
inline constexpr auto& Blake512CloseBits = Blake<512>::CloseBits;

// BLAKE-512 of exactly 64 or 80 bytes, in one step. `in` and `out` may be the same buffer.
void Blake512Hash64(const unsigned char* in, unsigned char* out);
void Blake512Hash80(const unsigned char* in, unsigned char* out);
