#pragma once

#include "foundation/secure_memory.h"
#include "script/pubkey.h"

// A private key in the DER form that wallet files hold.
using CPrivKey = SecureBytes;

// A private key. The secret lives in locked memory and is wiped with the object; copies have their own.
class CKey
{
public:
    static constexpr size_t SECRET_SIZE = 32;
    static constexpr size_t COMPRESSED_PRIVATE_KEY_SIZE = 214;

    CKey() = default;
    // No moves: a key always has its 32 bytes, and nobody signs with one that was moved from.
    CKey(const CKey&) = default;
    CKey& operator=(const CKey&) = default;

    bool IsValid() const { return fValid; }
    // Whether the public key is written in 33 bytes. It has another id, and so another address, than in 65.
    bool IsCompressed() const { return fPubKeyCompressed; }

    // The secret, most significant byte first. size() is 0 when the key is invalid.
    size_t size() const { return fValid ? SECRET_SIZE : 0; }
    const unsigned char* data() const { return vchSecretBytes.data(); }
    const unsigned char* begin() const { return data(); }
    const unsigned char* end() const { return data() + size(); }
    // The same bytes in the same order, in memory that the caller has to guard.
    uint256 SecretAsNumber() const { return uint256(std::span(vchSecretBytes)); }

    // Invalid after this unless there are 32 bytes that SecretKeyIsValid.
    void AssignSecret(std::span<const unsigned char> secret, bool fCompressed);
    void GenerateRandom(bool fCompressed);

    // The next two need a valid key.
    CPubKey DerivePubKey() const;
    // Always holds the compressed public key: which form is in use travels with the public key beside it.
    CPrivKey ExportDer() const;

    // False, with an invalid key, when the bytes hold no private key.
    bool SetFromDer(const CPrivKey& der, bool fCompressed);
    // As SetFromDer, and also when `pubkey` is not the key's own, unless `fSkipCheck` vouches for it.
    bool LoadFromDer(const CPrivKey& der, const CPubKey& pubkey, bool fSkipCheck);

    // Proves with a signature that the public key is this key's, in the form that this key uses.
    bool VerifyPubKey(const CPubKey& pubkey) const;

    // A DER signature with low S, the same each time for the same key and hash; another `nTestCase` gives
    // another one. False for an invalid key.
    bool SignDer(const uint256& hash, std::vector<unsigned char>& signature, uint32_t nTestCase = 0) const;
    // A 65-byte signature that also tells the public key (CPubKey::RecoverFromCompact). False for an invalid key.
    bool SignRecoverable(const uint256& hash, std::vector<unsigned char>& signature) const;

    // The BIP32 child of a valid, compressed key; bit 31 of `nChild` asks for a hardened one. False, with an
    // invalid child, for any other key, and for the one index in 2^127 that leads to no key.
    bool DeriveChild(CKey& child, uint256& childChainCode, uint32_t nChild, const uint256& chainCode) const;

private:
    bool fValid = false;
    bool fPubKeyCompressed = false;
    SecureBytes vchSecretBytes = SecureBytes(SECRET_SIZE);
};

// Whether the bytes are 32 that can be a private key: above zero and below the order of the curve.
bool SecretKeyIsValid(std::span<const unsigned char> secret);

// Whether keys can be made, sign and verify. Start-up asks before anything relies on it.
bool EccSelfTest();
