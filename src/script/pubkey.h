#pragma once

#include "foundation/serialize.h"

#include <array>
#include <span>

// The name of a public key in scripts and addresses: the Hash160 of its bytes.
class CKeyID : public num160
{
public:
    CKeyID() = default;
    explicit CKeyID(const num160& id) : num160(id) {}
};

// A public key as scripts, peers and files write it: 33 bytes when compressed, else 65. A plain value; what
// it is built or read from may be anything, and anything else than a key of the right length makes it invalid.
// Valid says nothing of the curve: IsValidPoint and the operations below find out.
class CPubKey
{
public:
    static constexpr size_t PUBLIC_KEY_SIZE = 65;
    static constexpr size_t COMPRESSED_PUBLIC_KEY_SIZE = 33;

    CPubKey() = default;
    explicit CPubKey(std::span<const unsigned char> bytes)
    {
        if (!bytes.empty() && bytes.size() == LengthFor(bytes[0]))
            std::copy(bytes.begin(), bytes.end(), vchKeyBytes.begin());
    }

    // 0 when invalid.
    size_t size() const { return LengthFor(vchKeyBytes[0]); }
    const unsigned char* data() const { return vchKeyBytes.data(); }
    const unsigned char* begin() const { return data(); }
    const unsigned char* end() const { return data() + size(); }

    bool IsValid() const { return size() > 0; }
    bool IsCompressed() const { return size() == COMPRESSED_PUBLIC_KEY_SIZE; }
    bool IsValidPoint() const;

    // All invalid keys share the id of no bytes.
    CKeyID GetID() const;

    // Whether a DER signature of the hash was made with this key. Takes every form that the chain has ever
    // accepted: sloppy DER and either value of S.
    bool VerifySig(const uint256& hash, std::span<const unsigned char> signature) const;

    // Whether S lies in the lower half of its range, so that nobody can turn the signature into a second one.
    static bool HasLowS(std::span<const unsigned char> signature);

    // Becomes the key that made the 65-byte signature of CKey::SignRecoverable. Unchanged when false.
    bool RecoverFromCompact(const uint256& hash, std::span<const unsigned char> signature);

    // Unchanged when false: no point of the curve.
    bool ToUncompressed();

    // The BIP32 child of a compressed key. False, with an invalid child, for the hardened ones (bit 31 of
    // `nChild`), which only the private key can derive.
    bool DeriveChild(CPubKey& child, uint256& childChainCode, uint32_t nChild, const uint256& chainCode) const;

    friend bool operator==(const CPubKey& a, const CPubKey& b)
    {
        return std::equal(a.begin(), a.end(), b.begin(), b.end());
    }
    friend std::strong_ordering operator<=>(const CPubKey& a, const CPubKey& b)
    {
        return std::lexicographical_compare_three_way(a.begin(), a.end(), b.begin(), b.end());
    }

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        PutCompactSize(stream, size());
        stream.write(data(), size());
    }

    // Takes as many bytes as the record announces, whatever they are.
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        *this = CPubKey();
        std::array<unsigned char, PUBLIC_KEY_SIZE> bytes;
        const uint64_t nLength = ReadCompactSize(stream);
        for (uint64_t nLeft = nLength; nLeft > 0;) {
            const size_t nStep = std::min<uint64_t>(nLeft, bytes.size());
            stream.read(bytes.data(), nStep);
            nLeft -= nStep;
        }
        if (nLength <= bytes.size())
            *this = CPubKey(std::span(bytes.data(), nLength));
    }

private:
    static constexpr unsigned char kInvalid = 0xff;

    // The length that the first byte calls for; 0 when no key begins so.
    static constexpr size_t LengthFor(unsigned char first)
    {
        switch (first) {
        case 2:
        case 3:
            return COMPRESSED_PUBLIC_KEY_SIZE;
        case 4:
        case 6: // 6 and 7 also tell whether y is odd
        case 7:
            return PUBLIC_KEY_SIZE;
        default:
            return 0;
        }
    }

    std::array<unsigned char, PUBLIC_KEY_SIZE> vchKeyBytes{kInvalid};
};
