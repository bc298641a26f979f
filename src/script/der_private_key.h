#pragma once

#include "foundation/secure_memory.h"
#include "script/pubkey.h"

// The DER form in which wallet files hold a private key: an ECPrivateKey of SEC 1 that spells out the curve.

// `secret` is the 32 bytes of a valid key, `pubkey` its compressed public key.
SecureBytes WriteDerPrivateKey(std::span<const unsigned char> secret, const CPubKey& pubkey);

// The 32 bytes of the secret, not yet tested for their range; empty when there is none. What follows the
// secret does not matter, so that keys with an uncompressed public key, of older files, load as well.
SecureBytes ReadDerPrivateKey(std::span<const unsigned char> der);
