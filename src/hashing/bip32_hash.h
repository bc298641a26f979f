#pragma once

#include "foundation/uint256.h"

// The hash that derives child `nChild` of a BIP32 key: 64 bytes, first the tweak of the key, then the child's
// chain code. `header` and the 32 bytes of `keyData` are the compressed public key or, for a hardened child
// (bit 31 of `nChild`), 0 and the private key.
void Bip32ChildHash(const uint256& chainCode, uint32_t nChild, unsigned char header, const unsigned char* keyData,
                    unsigned char* out);
