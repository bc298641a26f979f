#pragma once

#include <cstddef>
#include <cstdint>

// JH as it left the SHA-3 competition, with 42 rounds.
//
// A context belongs to the caller. Init it, Update it any number of times, then Close it: that writes the
// digest and leaves the context ready for the next message. CloseBits first adds the top `bitCount` (0 to 7)
// bits of `lastByte` to the message.

struct JhForm;

struct JhContext
{
    unsigned char buffer[64];
    size_t bufferFill;
    unsigned char chainValue[128];
    uint64_t blockCount;
    const JhForm* form; // the instructions that do the work; Init takes the fastest
};

template<unsigned BITS>
struct Jh
{
    using Context = JhContext;

    static void Init(Context& ctx);
    static void Update(Context& ctx, const unsigned char* data, size_t length);
    static void Close(Context& ctx, unsigned char* destination) { CloseBits(ctx, 0, 0, destination); }
    static void CloseBits(Context& ctx, unsigned char lastByte, unsigned bitCount, unsigned char* destination);
};

inline constexpr auto& Jh224Init = Jh<224>::Init;
inline constexpr auto& Jh224Update = Jh<224>::Update;
inline constexpr auto& Jh224Close = Jh<224>::Close;
inline constexpr auto& Jh224CloseBits = Jh<224>::CloseBits;
inline constexpr auto& Jh256Init = Jh<256>::Init;
inline constexpr auto& Jh256Update = Jh<256>::Update;
inline constexpr auto& Jh256Close = Jh<256>::Close;
inline constexpr auto& Jh256CloseBits = Jh<256>::CloseBits;
inline constexpr auto& Jh384Init = Jh<384>::Init;
inline constexpr auto& Jh384Update = Jh<384>::Update;
inline constexpr auto& Jh384Close = Jh<384>::Close;
inline constexpr auto& Jh384CloseBits = Jh<384>::CloseBits;
inline constexpr auto& Jh512Init = Jh<512>::Init;
inline constexpr auto& Jh512Update = Jh<512>::Update;
inline constexpr auto& Jh512Close = Jh<512>::Close;
inline constexpr auto& Jh512CloseBits = Jh<512>::CloseBits;

// JH-512 of exactly 64 bytes, in one step. `in` and `out` may be the same buffer.
void Jh512Hash64(const unsigned char* in, unsigned char* out);
