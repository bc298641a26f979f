/*
 * Creates, loads, checks and uses secp256k1 secrets. A secret enters through AssignSecret,
 * GenerateRandom or DeriveChild, and the DER loaders go through AssignSecret; each of them sets
 * fValid. Signing and child derivation answer false when fValid is unset, while DerivePubKey and
 * ExportDer assert it.
 */
#include "script/key.h"

#include "foundation/assertion.h"
#include "foundation/random.h"
#include "hashing/bip32_hash.h"
#include "hashing/double_sha256.h"
#include "script/curve.h"
#include "script/der_private_key.h"

#include <secp256k1_recovery.h>

// The size is tested first because the library reads 32 bytes from the pointer, however short the
// span is.
bool SecretKeyIsValid(std::span<const unsigned char> secret)
{
    return secret.size() == CKey::SECRET_SIZE && secp256k1_ec_seckey_verify(SigningContext(), secret.data());
}

// A refused secret changes only fValid; the earlier bytes and the form stay in place.
void CKey::AssignSecret(std::span<const unsigned char> secret, bool fCompressed)
{
    fValid = SecretKeyIsValid(secret);
    if (!fValid)
        return;
    std::copy(secret.begin(), secret.end(), vchSecretBytes.begin());
    fPubKeyCompressed = fCompressed;
}

// Draws again while the number is zero or not below the order, which happens about once in 2^128
// draws.
void CKey::GenerateRandom(bool fCompressed)
{
    do {
        GetRandBytes(vchSecretBytes);
    } while (!SecretKeyIsValid(vchSecretBytes));
    fValid = true;
    fPubKeyCompressed = fCompressed;
}

static CPubKey PubKeyOfSecret(const unsigned char* secret, bool fCompressed)
{
    secp256k1_pubkey point;
    const bool fCreated = secp256k1_ec_pubkey_create(SigningContext(), &point, secret);
    ASSERT(fCreated);
    return PubKeyOfPoint(point, fCompressed);
}

CPubKey CKey::DerivePubKey() const
{
    ASSERT(fValid);
    return PubKeyOfSecret(data(), fPubKeyCompressed);
}

CPrivKey CKey::ExportDer() const
{
    ASSERT(fValid);
    return WriteDerPrivateKey(*this, PubKeyOfSecret(data(), true));
}

bool CKey::SetFromDer(const CPrivKey& der, bool fCompressed)
{
    // The range check of AssignSecret applies here too, so well-formed DER with a secret of zero
    // is refused.
    AssignSecret(ReadDerPrivateKey(der), fCompressed);
    // data() and SecretAsNumber() do not look at fValid, so without this they would still show the
    // previous secret.
    if (!fValid)
        vchSecretBytes.assign(SECRET_SIZE, 0);
    return fValid;
}

bool CKey::LoadFromDer(const CPrivKey& der, const CPubKey& pubkey, bool fSkipCheck)
{
    if (!SetFromDer(der, pubkey.IsCompressed()))
        return false;
    fValid = fSkipCheck || VerifyPubKey(pubkey);
    return fValid;
}

bool CKey::VerifyPubKey(const CPubKey& pubkey) const
{
    // Both forms name the same point and would verify the same signature, so the form has to be
    // compared separately.
    if (pubkey.IsCompressed() != fPubKeyCompressed)
        return false;
    std::string strMessage = "Mertune key verification\n";
    std::array<unsigned char, 8> nonce;
    GetRandBytes(nonce);
    strMessage.append(nonce.begin(), nonce.end());
    const uint256 hash = DoubleSha256({reinterpret_cast<const unsigned char*>(strMessage.data()), strMessage.size()});
    std::vector<unsigned char> signature;
    return SignDer(hash, signature) && pubkey.VerifySig(hash, signature);
}

bool CKey::SignDer(const uint256& hash, std::vector<unsigned char>& signature, uint32_t nTestCase) const
{
    if (!fValid)
        return false;
    // Zero passes no extra data, which gives the plain RFC 6979 nonce. Any other value enters the
    // nonce derivation and so changes the whole signature.
    std::array<unsigned char, 32> extra{};
    std::memcpy(extra.data(), &nTestCase, sizeof nTestCase);
    secp256k1_ecdsa_signature parsed;
    const bool fSigned = secp256k1_ecdsa_sign(SigningContext(), &parsed, hash.data(), data(),
                                              secp256k1_nonce_function_rfc6979, nTestCase ? extra.data() : nullptr);
    ASSERT(fSigned);
    // 72 bytes are the most that DER needs: 2 for the frame and twice 2 + 33. The library replaces
    // nLength with the length it really wrote.
    signature.resize(72);
    size_t nLength = signature.size();
    const bool fWritten =
        secp256k1_ecdsa_signature_serialize_der(SigningContext(), signature.data(), &nLength, &parsed);
    ASSERT(fWritten);
    signature.resize(nLength);
    return true;
}

bool CKey::SignRecoverable(const uint256& hash, std::vector<unsigned char>& signature) const
{
    if (!fValid)
        return false;
    secp256k1_ecdsa_recoverable_signature parsed;
    const bool fSigned = secp256k1_ecdsa_sign_recoverable(SigningContext(), &parsed, hash.data(), data(),
                                                          secp256k1_nonce_function_rfc6979, nullptr);
    ASSERT(fSigned);
    signature.resize(65);
    int nRecovery = 0;
    secp256k1_ecdsa_recoverable_signature_serialize_compact(SigningContext(), &signature[1], &nRecovery, &parsed);
    // The first byte holds the recovery number 0 to 3 and the form: 27 + 0 + 4 = 31 for a
    // compressed key, 27 for the other.
    signature[0] = 27 + nRecovery + (fPubKeyCompressed ? 4 : 0);
    return true;
}

bool CKey::DeriveChild(CKey& child, uint256& childChainCode, uint32_t nChild, const uint256& chainCode) const
{
    if (!fValid || !fPubKeyCompressed) {
        child.fValid = false;
        return false;
    }
    SecureBytes derived(64);
    // A hardened child hashes a zero byte and the secret, so it cannot be derived from the public
    // key. Otherwise the 33 bytes of the public key are hashed, its first byte passed separately.
    if (nChild >> 31) {
        Bip32ChildHash(chainCode, nChild, 0, data(), derived.data());
    } else {
        const CPubKey pubkey = DerivePubKey();
        Bip32ChildHash(chainCode, nChild, *pubkey.data(), pubkey.data() + 1, derived.data());
    }
    // The copy brings the compressed flag and the parent's secret, to which the first 32 derived
    // bytes are then added modulo the order. The last 32 become the chain code, which stays
    // unchanged on failure.
    child = *this;
    child.fValid = secp256k1_ec_seckey_tweak_add(SigningContext(), child.vchSecretBytes.data(), derived.data());
    if (child.fValid)
        childChainCode = uint256(std::span(derived).last(32));
    return child.fValid;
}

bool EccSelfTest()
{
    CKey key;
    key.GenerateRandom(true);
    return key.VerifyPubKey(key.DerivePubKey());
}
