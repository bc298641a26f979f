/*
 * Turns a private key into a Base58 text under a passphrase, and back. Scrypt stretches the
 * passphrase into a mask and an AES key; encryption applies the mask and then the cipher,
 * decryption the other way round. Bip38DecryptRecord reads both forms of the record, and
 * DecryptMultiplied rebuilds the key of the second from two factors. Only Bip38DecryptKey then
 * compares the address hash in the record with that of the key it found, which is how a wrong
 * passphrase shows.
 */
#include "wallet/bip38.h"

#include "foundation/assertion.h"
#include "hashing/double_sha256.h"
#include "hashing/scrypt.h"
#include "script/address.h"
#include "script/curve.h"

#include <openssl/evp.h>

#include <algorithm>
#include <array>
#include <functional>
#include <memory>
#include <span>

namespace {

using Bytes = std::span<const unsigned char>;

// The parts of a record. A second form begins with what its owner gave to whoever made the key.
constexpr size_t kRecordSize = 43, kMaxDigits = 64;
constexpr unsigned char kPrefix = 0x01, kTypePlain = 0x42, kTypeMultiplied = 0x43;
constexpr unsigned char kFlagsPlain = 0xc0, kFlagCompressed = 0x20, kFlagLot = 0x04;
// Places count from 0 in the 43 bytes. A plain record has the secret in 7 to 38. The other form
// has the owner's part in 7 to 14 and two cipher parts in 15 to 22 and 23 to 38. Both end with the
// checksum in 39 to 42.
constexpr size_t kHashPos = 3, kHashSize = 4, kOwnerPos = 7, kOwnerSize = 8, kSecretPos = 7, kPart1Pos = 15,
                 kPart2Pos = 23, kChecksumPos = 39;

Bytes BytesOf(const SecureString& text)
{
    return {reinterpret_cast<const unsigned char*>(text.data()), text.size()};
}

SecureBytes Derive(Bytes password, Bytes salt, size_t nSize, uint32_t N, uint32_t r, uint32_t p)
{
    SecureBytes derived(nSize);
    ScryptDeriveKey(password, salt, derived, N, r, p);
    return derived;
}

SecureBytes DeriveFromPassphrase(const SecureString& strPassphrase, Bytes salt, size_t nSize)
{
    // These costs are not written in the record, so with other numbers the texts made before could
    // not be read.
    return Derive(BytesOf(strPassphrase), salt, nSize, 16384, 8, 8);
}

// Whole blocks of AES-256, each by itself.
void RunCipher(bool fEncrypt, Bytes key, std::span<unsigned char> blocks)
{
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                  EVP_CIPHER_CTX_free);
    int nDone = 0;
    ASSERT(context && EVP_CipherInit_ex(context.get(), EVP_aes_256_ecb(), nullptr, key.data(), nullptr, fEncrypt));
    // Without padding the output is as long as the input, so the blocks can be replaced in place.
    // The size must be a multiple of 16.
    ASSERT(EVP_CIPHER_CTX_set_padding(context.get(), 0));
    ASSERT(EVP_CipherUpdate(context.get(), blocks.data(), &nDone, blocks.data(), static_cast<int>(blocks.size())));
}

void Xor(std::span<unsigned char> target, Bytes mask)
{
    // Runs over the length of the target. The mask must be at least as long, and the rest of it is
    // ignored.
    std::transform(target.begin(), target.end(), mask.begin(), target.begin(), std::bit_xor<>());
}

SecureBytes HashSecret(const SecureBytes& secret)
{
    uint256 hash = DoubleSha256(secret);
    SecureBytes hashed(hash.begin(), hash.end());
    CleanseMemory(hash.begin(), hash.size());
    return hashed;
}

// Binds the record to the address of the key.
std::array<unsigned char, kHashSize> AddressHash(const CKey& key)
{
    const std::string strAddress = CEncodedAddress(key.DerivePubKey().GetID()).ToBase58();
    const uint256 hash =
        DoubleSha256(std::span(reinterpret_cast<const unsigned char*>(strAddress.data()), strAddress.size()));
    std::array<unsigned char, kHashSize> begin;
    std::copy_n(hash.begin(), kHashSize, begin.begin());
    return begin;
}

// The secret of a key that somebody made for the owner of the passphrase, without knowing it: the product of a factor
// of each.
bool DecryptMultiplied(const std::vector<unsigned char>& record, const SecureString& strPassphrase, SecureBytes& secret)
{
    const Bytes all(record), owner = all.subspan(kOwnerPos, kOwnerSize);
    const bool fLot = record[2] & kFlagLot;
    // With a lot, only the first 4 owner bytes are the salt, and all 8 are then hashed together
    // with the result. Without one, all 8 are the salt and the result itself is the factor.
    SecureBytes passFactor = DeriveFromPassphrase(strPassphrase, owner.first(fLot ? 4 : kOwnerSize), 32);
    if (fLot) {
        SecureBytes both(passFactor);
        both.insert(both.end(), owner.begin(), owner.end());
        passFactor = HashSecret(both);
    }
    CKey passKey;
    // Compressed whatever the record's flag says, since the bytes of this point are the password
    // of the next derivation.
    passKey.AssignSecret(passFactor, true);
    if (!passKey.IsValid())
        return false;
    const CPubKey passPoint = passKey.DerivePubKey();
    const SecureBytes derived =
        Derive({passPoint.begin(), passPoint.end()}, all.subspan(kHashPos, kHashSize + kOwnerSize), 64, 1024, 1, 1);
    const Bytes half1 = Bytes(derived).first(32), half2 = Bytes(derived).last(32);

    // The second block holds the end of the first one.
    SecureBytes second(record.begin() + kPart2Pos, record.begin() + kChecksumPos);
    // Must come before the first block: the opening 8 bytes found here complete the 8 of part 1 to
    // the 16 that the cipher needs. The seed is then that block and the 8 bytes left over, 24 in
    // all.
    RunCipher(false, half2, second);
    Xor(second, half1.subspan(16));
    SecureBytes seed(record.begin() + kPart1Pos, record.begin() + kPart2Pos);
    seed.insert(seed.end(), second.begin(), second.begin() + 8);
    RunCipher(false, half2, seed);
    Xor(seed, half1);
    seed.insert(seed.end(), second.begin() + 8, second.end());

    secret = HashSecret(seed);
    return secp256k1_ec_seckey_verify(SigningContext(), secret.data()) &&
           secp256k1_ec_seckey_tweak_mul(SigningContext(), secret.data(), passFactor.data());
}

} // namespace

std::string Bip38EncryptKey(const CKey& key, const SecureString& strPassphrase)
{
    // The hash is the salt as well as the check, so a reader can take it from the record before
    // the key is known.
    const auto hash = AddressHash(key);
    const SecureBytes derived = DeriveFromPassphrase(strPassphrase, hash, 64);
    SecureBytes secret(key.begin(), key.end());
    Xor(secret, Bytes(derived).first(32));
    RunCipher(true, Bytes(derived).last(32), secret);

    std::vector<unsigned char> record{
        kPrefix, kTypePlain, static_cast<unsigned char>(kFlagsPlain | (key.IsCompressed() ? kFlagCompressed : 0))};
    record.insert(record.end(), hash.begin(), hash.end());
    record.insert(record.end(), secret.begin(), secret.end());
    return EncodeBase58WithChecksum(record);
}

bool Bip38DecryptRecord(const std::string& strEncrypted, const SecureString& strPassphrase, CKey& key,
                        std::vector<unsigned char>& addressHash)
{
    std::vector<unsigned char> record;
    if (!DecodeBase58Text(strEncrypted, record, kMaxDigits) || record.size() != kRecordSize || record[0] != kPrefix)
        return false;
    addressHash.assign(record.begin() + kHashPos, record.begin() + kOwnerPos);
    SecureBytes secret;
    if (record[1] == kTypePlain) {
        const SecureBytes derived = DeriveFromPassphrase(strPassphrase, addressHash, 64);
        secret.assign(record.begin() + kSecretPos, record.begin() + kChecksumPos);
        RunCipher(false, Bytes(derived).last(32), secret);
        Xor(secret, Bytes(derived).first(32));
    } else if (record[1] != kTypeMultiplied || !DecryptMultiplied(record, strPassphrase, secret)) {
        return false;
    }
    key.AssignSecret(secret, (record[2] & kFlagCompressed) != 0);
    // For a plain record nearly any passphrase gets this far, as almost any 32 bytes make a valid
    // key. True does not mean that the passphrase was right.
    return key.IsValid();
}

bool Bip38DecryptKey(const std::string& strEncrypted, const SecureString& strPassphrase, CKey& key)
{
    CKey found;
    std::vector<unsigned char> addressHash;
    if (!Bip38DecryptRecord(strEncrypted, strPassphrase, found, addressHash) ||
        !std::ranges::equal(AddressHash(found), addressHash))
        return false;
    key = found;
    return true;
}
