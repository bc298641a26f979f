/*
 * Tests that private keys stay hidden without the right master key, from the store down to the
 * cipher under it. The first test walks one store through its plain, encrypted, locked and
 * unlocked states, so its steps depend on their order. The second encrypts one key under several
 * public keys and opens each in a fresh store. The last uses the passphrase crypter alone.
 */
#include "foundation/random.h"
#include "hashing/double_sha256.h"
#include "wallet/crypter.h"
#include "wallet/crypto_keystore.h"

#include <gtest/gtest.h>

#include <tuple>
#include <vector>

namespace {

// With the steps that a wallet takes open to the test.
struct CTestStore : CCryptoKeyStore
{
    using CCryptoKeyStore::OpensKeys;
    using CCryptoKeyStore::UnlockWithMasterKey;

    // EncryptKeys fills a separate set, and the store switches after that has succeeded: a
    // refusal, as for a second call, returns before the switch.
    bool Encrypt(const SecureBytes& masterKey)
    {
        EncryptedKeys keys;
        if (!EncryptKeys(masterKey, keys))
            return false;
        SwitchToEncrypted(std::move(keys));
        return true;
    }
};

SecureBytes RandomMasterKey()
{
    SecureBytes key(WALLET_CRYPTO_KEY_SIZE);
    GetRandBytes(key);
    return key;
}

TEST(CryptoKeyStore, HidesItsKeysWhileLocked)
{
    CTestStore store;
    CKey key, found;
    key.GenerateRandom(true);
    const CPubKey pubkey = key.DerivePubKey();
    ASSERT_TRUE(store.AddKey(key));
    EXPECT_FALSE(store.Lock()) << "there is nothing that could unlock it";

    const SecureBytes masterKey = RandomMasterKey();
    ASSERT_TRUE(store.Encrypt(masterKey));
    EXPECT_FALSE(store.Encrypt(masterKey));
    EXPECT_TRUE(store.IsLocked());
    EXPECT_FALSE(store.FindKey(pubkey.GetID(), found));
    EXPECT_FALSE(store.AddKey(key));
    EXPECT_TRUE(store.ContainsKey(pubkey.GetID()));
    CPubKey foundPubKey;
    EXPECT_TRUE(store.FindPubKey(pubkey.GetID(), foundPubKey));
    EXPECT_EQ(foundPubKey, pubkey);

    EXPECT_FALSE(store.UnlockWithMasterKey(RandomMasterKey()));
    EXPECT_TRUE(store.IsLocked());
    ASSERT_TRUE(store.UnlockWithMasterKey(masterKey));
    ASSERT_TRUE(store.FindKey(pubkey.GetID(), found));
    EXPECT_TRUE(std::equal(key.begin(), key.end(), found.begin()));

    // A key that joins while the store is unlocked must be encrypted as well: it vanishes with the
    // lock, and returns still marked as uncompressed.
    CKey second;
    second.GenerateRandom(false);
    ASSERT_TRUE(store.AddKey(second));
    store.Lock();
    EXPECT_FALSE(store.FindKey(second.DerivePubKey().GetID(), found));
    store.UnlockWithMasterKey(masterKey);
    ASSERT_TRUE(store.FindKey(second.DerivePubKey().GetID(), found));
    EXPECT_FALSE(found.IsCompressed());
}

// Other wallets may have written a public key in another form than ours does.
TEST(CryptoKeyStore, OpensWithEachFormOfItsPublicKey)
{
    CKey key, other;
    key.GenerateRandom(false);
    other.GenerateRandom(false);
    const CPubKey whole = key.DerivePubKey();
    std::vector<unsigned char> parity(whole.begin(), whole.end());
    // This form begins with 6 for an even Y and 7 for an odd one: a last byte of 0x35 gives 6 + 1
    // = 7.
    parity[0] = 6 + (parity.back() & 1);
    std::vector<unsigned char> half(whole.begin(), whole.begin() + 33);
    half[0] = 2 + (whole.end()[-1] & 1);

    const SecureBytes masterKey = RandomMasterKey();
    for (const auto& [pszForm, pubkey, fOpens] :
         {std::tuple("whole", whole, true), std::tuple("compressed", CPubKey(half), true),
          std::tuple("with parity", CPubKey(parity), true), std::tuple("another's", other.DerivePubKey(), false)}) {
        std::vector<unsigned char> crypted;
        // The hash covers the very bytes that AddCryptedKey gets below, so it differs for each
        // form of the same key.
        ASSERT_TRUE(EncryptKeySecret(masterKey, SecureBytes(key.begin(), key.end()),
                                     DoubleSha256(pubkey.begin(), pubkey.end()), crypted));
        CTestStore store;
        ASSERT_TRUE(store.AddCryptedKey(pubkey, crypted));
        EXPECT_EQ(store.UnlockWithMasterKey(masterKey), fOpens) << pszForm;
        // A key that does not fit fails the unlock here, but is not listed as damaged.
        EXPECT_TRUE(store.GetDamagedKeys().empty()) << pszForm;
    }
}

TEST(WalletCrypter, OpensWithTheRightPassphraseOnly)
{
    const std::vector<unsigned char> salt(WALLET_CRYPTO_SALT_SIZE, 3);
    const SecureBytes secret = RandomMasterKey();
    CWalletCrypter crypter;
    std::vector<unsigned char> crypted;
    EXPECT_FALSE(crypter.Encrypt(secret, crypted)) << "no key yet";
    ASSERT_TRUE(crypter.SetKeyFromPassphrase("correct horse", salt, 100, 0));
    ASSERT_TRUE(crypter.Encrypt(secret, crypted));
    // Padding adds a whole block even to a secret that fills its blocks: 32 + 16 = 48.
    EXPECT_EQ(crypted.size(), 48U);

    SecureBytes found;
    EXPECT_TRUE(crypter.Decrypt(crypted, found));
    EXPECT_EQ(found, secret);
    ASSERT_TRUE(crypter.SetKeyFromPassphrase("correct horsf", salt, 100, 0));
    // A wrong key can, by chance, leave valid padding behind, and Decrypt then succeeds with
    // garbage. So the contents count, too.
    EXPECT_FALSE(crypter.Decrypt(crypted, found) && found == secret);

    EXPECT_FALSE(crypter.SetKeyFromPassphrase("correct horse", std::vector<unsigned char>(7), 100, 0));
    EXPECT_FALSE(crypter.SetKeyFromPassphrase("correct horse", salt, 0, 0));
    EXPECT_FALSE(crypter.SetKeyFromPassphrase("correct horse", salt, 100, 1));
}

} // namespace
