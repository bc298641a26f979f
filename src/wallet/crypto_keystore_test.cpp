#include "foundation/random.h"
#include "wallet/crypter.h"
#include "wallet/crypto_keystore.h"

#include <gtest/gtest.h>

namespace {

// With the steps that a wallet takes open to the test.
struct CTestStore : CCryptoKeyStore
{
    using CCryptoKeyStore::OpensKeys;
    using CCryptoKeyStore::UnlockWithMasterKey;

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

    CKey second;
    second.GenerateRandom(false);
    ASSERT_TRUE(store.AddKey(second));
    store.Lock();
    EXPECT_FALSE(store.FindKey(second.DerivePubKey().GetID(), found));
    store.UnlockWithMasterKey(masterKey);
    ASSERT_TRUE(store.FindKey(second.DerivePubKey().GetID(), found));
    EXPECT_FALSE(found.IsCompressed());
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
    EXPECT_EQ(crypted.size(), 48U);

    SecureBytes found;
    EXPECT_TRUE(crypter.Decrypt(crypted, found));
    EXPECT_EQ(found, secret);
    ASSERT_TRUE(crypter.SetKeyFromPassphrase("correct horsf", salt, 100, 0));
    EXPECT_FALSE(crypter.Decrypt(crypted, found) && found == secret);

    EXPECT_FALSE(crypter.SetKeyFromPassphrase("correct horse", std::vector<unsigned char>(7), 100, 0));
    EXPECT_FALSE(crypter.SetKeyFromPassphrase("correct horse", salt, 0, 0));
    EXPECT_FALSE(crypter.SetKeyFromPassphrase("correct horse", salt, 100, 1));
}

} // namespace
