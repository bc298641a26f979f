/*
 * Checks what the wallet promises about keys, passphrases and payments when the disk fails or
 * records in the file are damaged. A CFailingDisk does its work for as long as it is in scope.
 * Several tests then call Restart, which opens the same file through a new environment, and look
 * at what the wallet still knows.
 */
#include "foundation/shutdown.h"
#include "script/address.h"
#include "support/data_directory.h"
#include "support/failing_disk.h"
#include "support/wallet_chain.h"
#include "wallet/key_pool.h"
#include "wallet/wallet_database.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace {

// The directory stands before the chain among the bases because the chain is constructed from its
// path(). It is also destroyed after it.
class WalletKeys : public testing::Test, CTestDataDirectory, protected CTestWalletChain
{
protected:
    WalletKeys() : CTestWalletChain(path()) {}

    // As after a restart of the program.
    void Restart()
    {
        // The wallet leaves the signals before it is destroyed, and is destroyed before its
        // environment, which has to outlive it.
        signals.Unregister(wallet.get());
        wallet.reset();
        environment = std::make_unique<CWalletDBEnvironment>(path());
        wallet = Open();
    }
};

// After a power cut their keys could be gone.
TEST_F(WalletKeys, GivesOutNoAddressThatTheDiskMayLose)
{
    wallet->settings.nKeyPoolSize = 0;
    CKey key;
    key.GenerateRandom(true);
    CPubKey pubkey;
    {
        const CFailingDisk disk(1);
        EXPECT_FALSE(wallet->AddKey(key));
    }
    // AddKeyWithPubKey has taken the key out of memory again after the failed write.
    EXPECT_FALSE(wallet->ContainsKey(key.DerivePubKey().GetID()));
    EXPECT_ANY_THROW(wallet->keyPool.DrawKeyFromPool(pubkey)) << "the disk works again, but what did it lose?";
    Restart();
    // The new environment knows nothing of the earlier failure, so keys can be given out again.
    EXPECT_TRUE(wallet->keyPool.DrawKeyFromPool(pubkey));

    Restart();
    wallet->settings.nKeyPoolSize = 20;
    const CFailingDisk disk(1);
    EXPECT_THROW(wallet->keyPool.TopUpKeyPool(), std::runtime_error);
    // Topping up has to stop at the failure: of the 20 keys asked for, at most 5 may be in the
    // pool.
    EXPECT_LE(wallet->keyPool.GetKeyPoolSize(), 5U) << "the change of a payment could go there";
}

TEST_F(WalletKeys, KeepNoStopWaiting)
{
    RequestShutdown();
    // Making that many keys would hold up the shutdown for very long. The call has to return
    // early, and still with true.
    EXPECT_TRUE(wallet->keyPool.TopUpKeyPool(100'000'000));
    // The flag is global and would reach into the tests that follow.
    fShutdownRequested = false;
}

TEST_F(WalletKeys, SharedHandleTellsWhatTheDiskMayLose)
{
    LOCK(wallet->cs_wallet);
    CWalletWriter::CSharedHandle outer(wallet->writer);
    CWalletWriter::CSharedHandle inner(wallet->writer);
    // Written while the disk still works, so what fails later is only the way from the file to the
    // disk. The inner handle can close without noticing; the outer one, closed last, has to tell.
    EXPECT_TRUE(wallet->SetAddressBookEntry(CKeyID(), "name", ""));
    const CFailingDisk disk;
    EXPECT_TRUE(inner.Close());
    EXPECT_FALSE(outer.Close());
}

// Whoever heard that it failed would forget the new passphrase, which is in the file.
TEST_F(WalletKeys, PassphraseCountsOnceItIsWritten)
{
    ASSERT_TRUE(wallet->keyPool.TopUpKeyPool());
    ASSERT_TRUE(wallet->EncryptWallet("old"));
    {
        const CFailingDisk disk;
        // False would mean that the old passphrase still counts. Here nobody can know that, hence
        // the exception.
        EXPECT_THROW(wallet->ChangePassphrase("old", "new"), std::runtime_error);
    }
    Restart();
    EXPECT_TRUE(wallet->UnlockWithPassphrase("new"));
}

TEST_F(WalletKeys, EncryptionCountsOnceItIsWritten)
{
    ASSERT_TRUE(wallet->keyPool.TopUpKeyPool());
    {
        const CFailingDisk disk;
        // Here the answer is true in spite of the disk, and after the restart the passphrase has
        // to open the wallet.
        EXPECT_TRUE(wallet->EncryptWallet("secret"));
    }
    Restart();
    EXPECT_TRUE(wallet->UnlockWithPassphrase("secret"));
}

// It may come back from the file. Who hears that it failed pays again.
TEST_F(WalletKeys, SendsAPaymentThatIsWrittenThoughTheDiskMayLoseIt)
{
    Grow(40);
    Receive(5 * UNITS_PER_COIN);
    CWalletTx wtx;
    CPoolKeyReservation changeKey(*wallet);
    CAmount nFee;
    std::string strReason, strWarning;
    ASSERT_TRUE(wallet->CreateTransaction({{maker.Script(), UNITS_PER_COIN}}, wtx, changeKey, nFee, strReason));
    // Declared after strWarning, so it disconnects before the string that the lambda refers to is
    // gone.
    const boost::signals2::scoped_connection connection =
        nodeUISignals.ShowMessageBox.connect([&strWarning](const std::string& strText, const std::string&, unsigned) {
            return strWarning = strText, false;
        });
    const CFailingDisk disk;
    EXPECT_TRUE(wallet->CommitTransaction(wtx, changeKey, strReason));
    EXPECT_NE(strWarning, "");
    EXPECT_EQ(Pooled().size(), 1U);
    // The second payment has to be refused before it reaches the pool, which stays at one
    // transaction.
    EXPECT_FALSE(Pay(UNITS_PER_COIN, nFee, strReason)) << "nothing more can be written";
    EXPECT_EQ(Pooled().size(), 1U);
}

// One flipped bit in one key must not take the others away.
TEST_F(WalletKeys, UsesAllKeysButTheDamagedOnes)
{
    constexpr int kKeys = 3;
    Grow(40);
    std::vector<CTxDestination> addresses;
    for (int i = 0; i < kKeys; ++i)
        addresses.push_back(NewAddress());
    Give(addresses, 5 * UNITS_PER_COIN);
    ASSERT_TRUE(wallet->EncryptWallet("secret"));
    const std::set<CKeyID> poolKeys = wallet->keyPool.GetAllReserveKeyHashes();
    // One key that has received money, and one that still waits in the pool.
    std::set<CKeyID> damaged = {std::get<CKeyID>(addresses[0]), *poolKeys.begin()};
    for (const CKeyID& id : damaged) {
        CPubKey pubkey;
        ASSERT_TRUE(wallet->FindPubKey(id, pubkey));
        const auto record = std::pair(std::string("ckey"), pubkey);
        CDB db(*environment, kFile);
        std::vector<unsigned char> vchCryptedSecret;
        ASSERT_TRUE(db.Read(record, vchCryptedSecret));
        // The record keeps its length and can still be read. Only decrypting it shows that the
        // secret no longer fits its public key.
        vchCryptedSecret[5] ^= 1;
        ASSERT_TRUE(db.Write(record, vchCryptedSecret));
    }
    Restart();
    std::string strWarning;
    const boost::signals2::scoped_connection connection =
        nodeUISignals.ShowMessageBox.connect([&strWarning](const std::string& strText, const std::string&, unsigned) {
            return strWarning = strText, false;
        });
    EXPECT_FALSE(wallet->UnlockWithPassphrase("wrong"));
    ASSERT_TRUE(wallet->UnlockWithPassphrase("secret"));
    for (const CKeyID& id : damaged)
        EXPECT_NE(strWarning.find(CEncodedAddress(id).ToBase58()), std::string::npos);

    CKey key;
    EXPECT_FALSE(wallet->FindKey(*damaged.begin(), key));
    // The balance still counts all 15 coins, but the 5 on the damaged key cannot be spent. That
    // leaves 10: paying 12 fails, paying 9 works.
    EXPECT_EQ(wallet->GetBalance(), kKeys * 5 * UNITS_PER_COIN);
    CAmount nFee;
    std::string strReason;
    EXPECT_FALSE(Pay(12 * UNITS_PER_COIN, nFee, strReason));
    EXPECT_EQ(strReason, "Insufficient funds.");
    EXPECT_TRUE(Pay(9 * UNITS_PER_COIN, nFee, strReason)) << strReason;

    Restart(); // locked, it could not tell
    ASSERT_GT(wallet->keyPool.GetKeyPoolSize(), 0U);
    // Draws the pool empty, so that a damaged key left in it would be sure to turn up.
    while (wallet->keyPool.GetKeyPoolSize() > 0)
        EXPECT_FALSE(damaged.contains(std::get<CKeyID>(NewAddress())));
}

} // namespace
