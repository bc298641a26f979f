#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

// Groestl as it left the SHA-3 competition: 10 rounds on 64-byte blocks, 14 rounds on 128-byte blocks.
//
// A context belongs to the caller. Init it, Update it any number of times, then Close it: that writes the
// digest and leaves the context ready for the next message. CloseBits first adds the top `bitCount` (0 to 7)
// bits of `lastByte` to the message.

template<size_t COLUMNS>
struct GroestlForm;

template<size_t COLUMNS>
struct GroestlContext
{
    unsigned char buffer[8 * COLUMNS];
    size_t bufferFill;
    uint64_t chainValue[COLUMNS]; // the columns of the state, row 0 in the lowest byte
    uint64_t blockCount;
    const GroestlForm<COLUMNS>* form; // the instructions that do the work; Init takes the fastest
};
using GroestlSmallContext = GroestlContext<8>;
using GroestlBigContext = GroestlContext<16>;

template<unsigned BITS>
struct Groestl
{
    using Context = std::conditional_t<(BITS > 256), GroestlBigContext, GroestlSmallContext>;

    static void Init(Context& ctx);
    static void Update(Context& ctx, const unsigned char* data, size_t length);
    static void Close(Context& ctx, unsigned char* destination) { CloseBits(ctx, 0, 0, destination); }
    static void CloseBits(Context& ctx, unsigned char lastByte, unsigned bitCount, unsigned char* destination);
};

inline constexpr auto& Groestl224Init = Groestl<224>::Init;
inline constexpr auto& Groestl224Update = Groestl<224>::Update;
inline constexpr auto& Groestl224Close = Groestl<224>::Close;
inline constexpr auto& Groestl224CloseBits = Groestl<224>::CloseBits;
inline constexpr auto& Groestl256Init = Groestl<256>::Init;
inline constexpr auto& Groestl256Update = Groestl<256>::Update;
inline constexpr auto& Groestl256Close = Groestl<256>::Close;
inline constexpr auto& Groestl256CloseBits = Groestl<256>::CloseBits;
inline constexpr auto& Groestl384Init = Groestl<384>::Init;
inline constexpr auto& Groestl384Update = Groestl<384>::Update;
inline constexpr auto& Groestl384Close = Groestl<384>::Close;
inline constexpr auto& Groestl384CloseBits = Groestl<384>::CloseBits;
inline constexpr auto& Groestl512Init = Groestl<512>::Init;
inline constexpr auto& Groestl512Update = Groestl<512>::Update;
inline constexpr auto& Groestl512Close = Groestl<512>::Close;
inline constexpr auto& Groestl512CloseBits = Groestl<512>::CloseBits;

// Groestl-512 of exactly 64 bytes, in one step. `in` and `out` may be the same buffer.
void Groestl512Hash64(const unsigned char* in, unsigned char* out);
