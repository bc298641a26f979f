/*
 * Does the curve arithmetic for public keys with libsecp256k1. The stored bytes are parsed into a
 * point anew for each operation that needs one, and a key of the wrong length or off the curve
 * makes that operation return false. Points turn back into keys through PubKeyOfPoint, and that
 * result is assigned only once the library calls before it have succeeded.
 */
#include "script/pubkey.h"

#include "hashing/bip32_hash.h"
#include "script/curve.h"
#include "script/der_signature.h"
#include "script/hash160.h"

#include <secp256k1_recovery.h>

namespace {

bool ParsePoint(const CPubKey& key, secp256k1_pubkey& point)
{
    return key.IsValid() && secp256k1_ec_pubkey_parse(VerificationContext(), &point, key.data(), key.size());
}

} // namespace

bool CPubKey::IsValidPoint() const
{
    secp256k1_pubkey point;
    return ParsePoint(*this, point);
}

CKeyID CPubKey::GetID() const
{
    return CKeyID(Hash160({data(), size()}));
}

bool CPubKey::VerifySig(const uint256& hash, std::span<const unsigned char> signature) const
{
    secp256k1_pubkey point;
    secp256k1_ecdsa_signature parsed;
    if (!ParsePoint(*this, point) || !ParseDerSignatureLax(signature, parsed))
        return false;
    // The library accepts only low S, the chain both.
    secp256k1_ecdsa_signature_normalize(VerificationContext(), &parsed, &parsed);
    return secp256k1_ecdsa_verify(VerificationContext(), &parsed, hash.data(), &point);
}

bool CPubKey::HasLowS(std::span<const unsigned char> signature)
{
    secp256k1_ecdsa_signature parsed;
    // Normalizing returns 1 when S was high, so 0 means that it was low already. Without an output
    // it only answers the question.
    return ParseDerSignatureLax(signature, parsed) &&
           !secp256k1_ecdsa_signature_normalize(VerificationContext(), nullptr, &parsed);
}

bool CPubKey::RecoverFromCompact(const uint256& hash, std::span<const unsigned char> signature)
{
    if (signature.size() != 65)
        return false;
    // The header is 27 plus the recovery id (0 to 3), plus 4 for a compressed key. So 0x1f is 31
    // and leaves 4: id 0, compressed. 0x1b leaves 0: id 0, 65 bytes.
    const int nHeader = signature[0] - 27;
    secp256k1_ecdsa_recoverable_signature parsed;
    secp256k1_pubkey point;
    if (!secp256k1_ecdsa_recoverable_signature_parse_compact(VerificationContext(), &parsed, &signature[1],
                                                             nHeader & 3) ||
        !secp256k1_ecdsa_recover(VerificationContext(), &point, &parsed, hash.data()))
        return false;
    *this = PubKeyOfPoint(point, nHeader & 4);
    return true;
}

bool CPubKey::ToUncompressed()
{
    secp256k1_pubkey point;
    if (!ParsePoint(*this, point))
        return false;
    *this = PubKeyOfPoint(point, false);
    return true;
}

bool CPubKey::DeriveChild(CPubKey& child, uint256& childChainCode, uint32_t nChild, const uint256& chainCode) const
{
    const CPubKey parent = *this; // `child` may be this key
    child = CPubKey();
    secp256k1_pubkey point;
    if (!parent.IsCompressed() || nChild >> 31 || !ParsePoint(parent, point))
        return false;
    std::array<unsigned char, 64> derived;
    Bip32ChildHash(chainCode, nChild, parent.vchKeyBytes[0], &parent.vchKeyBytes[1], derived.data());
    // Adds the first 32 derived bytes, times the generator, to the parent point. This fails if
    // they are no number below the order or if the sum is infinity; then the child stays invalid
    // and the chain code is not written.
    if (!secp256k1_ec_pubkey_tweak_add(VerificationContext(), &point, derived.data()))
        return false;
    child = PubKeyOfPoint(point, true);
    childChainCode = uint256(std::span(derived).last(32));
    return true;
}
