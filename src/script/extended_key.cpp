/*
 * Grows the key tree and converts its nodes to and from 74 bytes: 41 for the node, 33 for the key.
 * Private and public keys share the node part, so WriteNode and ReadNode serve both and must agree
 * on the layout. A seed gives the master key, DeriveExtended goes down one level at a time, and
 * ToPublic keeps the node and swaps the key. Encoding asserts a usable key, while decoding accepts
 * any bytes and leaves validity for the caller to ask.
 */
#include "script/extended_key.h"

#include "foundation/assertion.h"
#include "foundation/byte_order.h"
#include "hashing/hmac.h"

#include <algorithm>

namespace {

// Both encoded forms begin with the node and end with the 33 bytes of the key.
constexpr size_t kNodeSize = 41;

// Depth at byte 0, fingerprint at 1 to 4, index at 5 to 8 in big-endian order, chain code at 9 to
// 40. The caller provides at least 41 bytes.
void WriteNode(const CBip32Node& node, unsigned char* out)
{
    out[0] = node.nTreeDepth;
    std::copy(node.vchParentFingerprint.begin(), node.vchParentFingerprint.end(), out + 1);
    WriteBigEndian(out + 5, node.nChild);
    std::copy(node.chainCode.begin(), node.chainCode.end(), out + 9);
}

CBip32Node ReadNode(const unsigned char* bytes)
{
    CBip32Node node;
    node.nTreeDepth = bytes[0];
    std::copy_n(bytes + 1, node.vchParentFingerprint.size(), node.vchParentFingerprint.begin());
    node.nChild = ReadBigEndian<uint32_t>(bytes + 5);
    std::copy_n(bytes + 9, node.chainCode.size(), node.chainCode.begin());
    return node;
}

} // namespace

std::array<unsigned char, CBip32PubKey::ENCODED_SIZE> CBip32PubKey::EncodeBip32() const
{
    // An uncompressed key has 65 bytes and would run past the 33 that are left.
    ASSERT(pubkey.IsCompressed());
    std::array<unsigned char, ENCODED_SIZE> bytes;
    WriteNode(*this, bytes.data());
    std::copy(pubkey.begin(), pubkey.end(), bytes.begin() + kNodeSize);
    return bytes;
}

void CBip32PubKey::DecodeBip32(std::span<const unsigned char, ENCODED_SIZE> bytes)
{
    static_cast<CBip32Node&>(*this) = ReadNode(bytes.data());
    pubkey = CPubKey(bytes.subspan(kNodeSize));
}

void CBip32PrivKey::SetFromSeed(std::span<const unsigned char> seed)
{
    static constexpr unsigned char kHmacKey[] = {'M', 'e', 'r', 't', 'u', 'n', 'e', ' ', 's', 'e', 'e', 'd'};
    // The hash is split in halves: the first 32 bytes are the secret, the last 32 the chain code.
    // Another HMAC key would grow another tree from the same seed.
    SecureBytes derived(64);
    CHmacSha512Hasher(kHmacKey, sizeof kHmacKey).Write(seed).Finish(derived.data());
    *this = CBip32PrivKey();
    key.AssignSecret(std::span(derived).first(32), true);
    chainCode = uint256(std::span(derived).last(32));
}

bool CBip32PrivKey::DeriveExtended(CBip32PrivKey& child, uint32_t nIndex) const
{
    // Built apart from the result, so that child may be this very object: the parent's key and
    // depth are still read after the child's key exists.
    CBip32PrivKey derived;
    if (key.DeriveChild(derived.key, derived.chainCode, nIndex, chainCode)) {
        // The fingerprint comes from the parent's key, not from the new one.
        const CKeyID id = key.DerivePubKey().GetID();
        derived.nTreeDepth = nTreeDepth + 1;
        std::copy_n(id.begin(), derived.vchParentFingerprint.size(), derived.vchParentFingerprint.begin());
        derived.nChild = nIndex;
    }
    // Assigned on failure as well, so that no key from before stays in child.
    child = derived;
    return child.key.IsValid();
}

CBip32PubKey CBip32PrivKey::ToPublic() const
{
    // The chain code goes along, which lets the public key derive the same children, except
    // hardened ones.
    return {*this, key.DerivePubKey()};
}

SecureBytes CBip32PrivKey::EncodeBip32() const
{
    ASSERT(key.IsValid());
    // Starts out as zeros. Byte 41 stays zero and the secret takes bytes 42 to 73, which pads its
    // 32 bytes to the 33 of a public key.
    SecureBytes bytes(ENCODED_SIZE);
    WriteNode(*this, bytes.data());
    std::copy(key.begin(), key.end(), bytes.end() - CKey::SECRET_SIZE); // after a zero
    return bytes;
}

void CBip32PrivKey::DecodeBip32(std::span<const unsigned char, ENCODED_SIZE> bytes)
{
    static_cast<CBip32Node&>(*this) = ReadNode(bytes.data());
    key.AssignSecret(bytes.last<CKey::SECRET_SIZE>(), true);
}
