#pragma once

// The names by which the operations of a family of hash functions are called: Blake512Init is Blake<512>::Init,
// and so on for Init, Update, Close and CloseBits of 224, 256, 384 and 512 bits.
#define HASH_FAMILY_NAMES(Family)                                                                                      \
    HASH_MEMBER_NAMES(Family, 224)                                                                                     \
    HASH_MEMBER_NAMES(Family, 256)                                                                                     \
    HASH_MEMBER_NAMES(Family, 384)                                                                                     \
    HASH_MEMBER_NAMES(Family, 512)

#define HASH_MEMBER_NAMES(Family, BITS)                                                                                \
    inline constexpr auto& Family##BITS##Init = Family<BITS>::Init;                                                    \
    inline constexpr auto& Family##BITS##Update = Family<BITS>::Update;                                                \
    inline constexpr auto& Family##BITS##Close = Family<BITS>::Close;                                                  \
    inline constexpr auto& Family##BITS##CloseBits = Family<BITS>::CloseBits;
