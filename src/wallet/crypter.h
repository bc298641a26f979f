#pragma once

#include "foundation/secure_memory.h"
#include "foundation/serialize.h"
#include "foundation/uint256.h"

#include <cstddef>
#include <cstdint>
#include <vector>

// The keys of an encrypted wallet are encrypted with one random master key, and that with a key made of the user's
// passphrase.

inline constexpr size_t WALLET_CRYPTO_KEY_SIZE = 32;
inline constexpr size_t WALLET_CRYPTO_SALT_SIZE = 8;
inline constexpr uint32_t MIN_DERIVE_ITERATIONS = 25'000;

// The master key as the file keeps it.
struct CMasterKey
{
    std::vector<unsigned char> vchCryptedKey;
    std::vector<unsigned char> vchSalt;
    uint32_t nDerivationMethod = 0; // OpenSSL's EVP_BytesToKey with SHA-512; there is no other
    uint32_t nDeriveIterations = MIN_DERIVE_ITERATIONS;
    std::vector<unsigned char> vchOtherDerivationParameters; // none

    SERIALIZE_FIELDS(vchCryptedKey, vchSalt, nDerivationMethod, nDeriveIterations, vchOtherDerivationParameters)
};

// AES-256-CBC with a key that lies in locked memory and is wiped. A local object of one operation. Functions return
// false on failure, also before a key is set.
class CWalletCrypter
{
public:
    // Takes as long as there are iterations. The salt has 8 bytes.
    bool SetKeyFromPassphrase(const SecureString& strPassphrase, const std::vector<unsigned char>& vchSalt,
                              uint32_t nIterations, uint32_t nMethod);
    // The first half of `iv` counts.
    bool SetKey(const SecureBytes& key, const uint256& iv);

    bool Encrypt(const SecureBytes& plaintext, std::vector<unsigned char>& ciphertext) const;
    // A wrong key is found nearly always, by the padding.
    bool Decrypt(const std::vector<unsigned char>& ciphertext, SecureBytes& plaintext) const;

private:
    SecureBytes key; // empty until there is one
    SecureBytes iv;
};

// A private key under the master key. `iv` is the double SHA-256 of its public key.
bool EncryptKeySecret(const SecureBytes& masterKey, const SecureBytes& secret, const uint256& iv,
                      std::vector<unsigned char>& crypted);
bool DecryptKeySecret(const SecureBytes& masterKey, const std::vector<unsigned char>& crypted, const uint256& iv,
                      SecureBytes& secret);
