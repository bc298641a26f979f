#pragma once

#include "script/key.h"

// BIP32: a tree of keys that grows from one seed. An extended private key derives all that is below it, an
// extended public key the public keys below it, except the hardened ones (bit 31 of their index).

// Where a key stands in the tree, and what its children are derived with.
struct CBip32Node
{
    uint8_t nTreeDepth = 0;                              // 0 for the master key
    std::array<unsigned char, 4> vchParentFingerprint{}; // the first bytes of the parent's id
    uint32_t nChild = 0;
    uint256 chainCode;
};

struct CBip32PubKey : CBip32Node
{
    static constexpr size_t ENCODED_SIZE = 74;

    CPubKey pubkey; // compressed

    // The key must be valid.
    std::array<unsigned char, ENCODED_SIZE> EncodeBip32() const;
    // The key is invalid after this unless a compressed one was encoded.
    void DecodeBip32(std::span<const unsigned char, ENCODED_SIZE> bytes);
};

struct CBip32PrivKey : CBip32Node
{
    static constexpr size_t ENCODED_SIZE = 74;

    CKey key; // compressed

    // The master key. Invalid for one seed in 2^127.
    void SetFromSeed(std::span<const unsigned char> seed);
    // False, with an invalid child, for an invalid key, and for the one index in 2^127 that leads to no key.
    bool DeriveExtended(CBip32PrivKey& child, uint32_t nIndex) const;

    // The next two need a valid key.
    CBip32PubKey ToPublic() const;
    SecureBytes EncodeBip32() const;
    // The key is invalid after this unless the encoded secret was valid.
    void DecodeBip32(std::span<const unsigned char, ENCODED_SIZE> bytes);
};
