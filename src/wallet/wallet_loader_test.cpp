/*
 * Writes wallet files record by record or through a wallet, then damages, repairs, encrypts or
 * zaps them and checks what the next load makes of them. Load() builds a new wallet over the same
 * file and environment, so a test can alternate between writing and loading. The options in argMap
 * belong to the whole process, so the test that looks at one clears it first.
 */
#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/files.h"
#include "foundation/options.h"
#include "script/address.h"
#include "script/standard.h"
#include "support/data_directory.h"
#include "support/power_cut.h"
#include "validation/chain_state.h"
#include "wallet/address_book.h"
#include "wallet/database_environment.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_file.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_hooks.h"
#include "wallet/wallet_ledger.h"

#include <boost/filesystem.hpp>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

const std::string kFile = "wallet.dat";

struct CNetwork
{
    CNetwork() { SelectNetworkParams(NET_UNITTEST); }
};

// A file that the test writes, and wallets that are loaded from it.
class WalletLoading : public testing::Test
{
protected:
    // emplace() destroys the wallet of the previous call before it builds the next, so what the
    // new one knows has to come from the file.
    WalletLoadResult Load()
    {
        wallet.emplace(chain, hooks, &environment, kFile);
        return wallet->LoadWallet(fFirstRun);
    }

    // Writes a raw record past the typed methods of CWalletDB, so a test can store an unknown type
    // or a value that cannot be decoded. The handle is closed when the statement ends.
    template<typename Key, typename Value>
    void Put(const char* pszType, const Key& key, const Value& value)
    {
        EXPECT_TRUE(CDB(environment, kFile, DatabaseMode::Create).Write(std::pair(std::string(pszType), key), value));
    }

    // The time also serves as the hash of the spent output, so different times give different ids.
    // An order position of -1 stands for none.
    CWalletTx MakeTx(uint32_t nTime, int64_t nOrderPosition)
    {
        CMutableTransaction tx;
        tx.vin.emplace_back(uint256(nTime), 0);
        tx.vout.emplace_back(1, CScript{0x51});
        CWalletTx wtx(CTransaction{tx});
        wtx.nReceivedTime = nTime;
        wtx.nOrderPosition = nOrderPosition;
        return wtx;
    }

    // Of all keys, in order.
    std::vector<std::string> Secrets()
    {
        std::set<CKeyID> ids;
        wallet->ListKeyIds(ids);
        std::vector<std::string> vSecrets;
        for (const CKeyID& id : ids) {
            CKey key;
            EXPECT_TRUE(wallet->FindKey(id, key));
            vSecrets.emplace_back(key.begin(), key.end());
        }
        // The ids come in the order of the ids, not of the secrets. std::includes needs both of
        // its lists sorted.
        std::sort(vSecrets.begin(), vSecrets.end());
        return vSecrets;
    }

    // How many of the texts stand in files, once for each file.
    int64_t CountInFolder(const std::vector<std::string>& vTexts)
    {
        // A text that stands twice in one file counts once, and one that stands in two files
        // counts twice: 101 secrets in the wallet file and also in one log give 202.
        int64_t nFound = 0;
        for (const auto& entry : boost::filesystem::recursive_directory_iterator(folder.path())) {
            std::string bytes;
            if (boost::filesystem::is_regular_file(entry) && ReadWholeFile(entry, bytes))
                nFound += std::count_if(vTexts.begin(), vTexts.end(), [&bytes](const std::string& strText) {
                    return bytes.find(strText) != std::string::npos;
                });
        }
        return nFound;
    }

    // The order of these members matters. They are built from top to bottom, so the network is
    // selected before the chain state is made, and destroyed from bottom to top, so the wallet
    // goes before the environment and the chain it was given.
    CNetwork network;
    CTestDataDirectory folder;
    CValidationSignals signals;
    CChainHooks chainHooks;
    CWalletHooks hooks;
    CChainState chain{{.directory = folder.path()}, signals, chainHooks};
    CWalletDBEnvironment environment{folder.path()};
    std::optional<CWallet> wallet;
    bool fFirstRun = false;
};

TEST_F(WalletLoading, BeginsWithAnEmptyFile)
{
    EXPECT_EQ(Load(), WalletLoadResult::Ok);
    EXPECT_TRUE(fFirstRun);
}

// A damaged record costs only itself, and a key is more than that.
TEST_F(WalletLoading, TellsWhatIsDamaged)
{
    CKey good;
    good.GenerateRandom(true);
    const CPubKey pubkey = good.DerivePubKey();
    const CTxDestination destination = pubkey.GetID();
    {
        CWalletDB db(environment, kFile, DatabaseMode::Create);
        ASSERT_TRUE(db.WriteKey(pubkey, good.ExportDer(), CKeyCreationInfo(77)));
        ASSERT_TRUE(db.WriteName(CEncodedAddress(destination).ToBase58(), "me"));
        ASSERT_TRUE(db.WriteDefaultKey(pubkey));
    }
    Put("of another version", 1, 1);
    ASSERT_EQ(Load(), WalletLoadResult::Ok);
    EXPECT_FALSE(fFirstRun);

    const CWalletTx wtx = MakeTx(1, 0);
    Put("tx", wtx.GetHash(), char(1));
    // The load sets -rescan just where it is unset, so an earlier value would make the check below
    // meaningless.
    argMap.erase("-rescan");
    EXPECT_EQ(Load(), WalletLoadResult::NoncriticalError);
    EXPECT_TRUE(GetArgFlag("-rescan", false)) << "the chain still has it";
    argMap.erase("-rescan");
    Put("tx", uint256(5), wtx); // not its own id
    EXPECT_EQ(Load(), WalletLoadResult::NoncriticalError);

    CKey other;
    other.GenerateRandom(true);
    // Two damaged transactions are still in the file, and the Corrupt of a key outranks their
    // NoncriticalError. Reading goes on past the damage, as the good key and the name show.
    Put("key", other.DerivePubKey(), std::pair(other.ExportDer(), uint256(1))); // a wrong checksum
    EXPECT_EQ(Load(), WalletLoadResult::Corrupt);
    EXPECT_TRUE(wallet->ContainsKey(pubkey.GetID()));
    EXPECT_FALSE(wallet->ContainsKey(other.DerivePubKey().GetID()));
    EXPECT_EQ(wallet->addressBook.GetName(destination), "me");

    // The version is checked before the first record is read, so even the good key is absent now.
    CWalletDB(environment, kFile).WriteMinVersion(ClientVersionNumber + 1);
    EXPECT_EQ(Load(), WalletLoadResult::TooNew);
    EXPECT_FALSE(wallet->ContainsKey(pubkey.GetID()));
}

// As a salvage may leave it.
TEST_F(WalletLoading, TellsHowManyKeysAreMissing)
{
    std::vector<CPubKey> pubkeys;
    for (int i = 0; i < 4; ++i) {
        CKey key;
        key.GenerateRandom(true);
        pubkeys.push_back(key.DerivePubKey());
        CWalletDB db(environment, kFile, DatabaseMode::Create);
        ASSERT_TRUE(db.WriteKey(pubkeys[i], key.ExportDer(), CKeyCreationInfo(1)));
        ASSERT_TRUE(db.WritePool(i, CPoolKeyRecord(pubkeys[i])));
    }
    ASSERT_EQ(Load(), WalletLoadResult::Ok);
    EXPECT_EQ(wallet->GetMissingKeyCount(), 0U);
    // This erases key records but leaves their creation info: 4 infos then face 1 key, so 3 keys
    // count as missing.
    for (int i = 0; i < 3; ++i)
        CDB(environment, kFile).Erase(std::pair(std::string("key"), pubkeys[i]));
    ASSERT_EQ(Load(), WalletLoadResult::Ok);
    EXPECT_EQ(wallet->GetMissingKeyCount(), 3U);
    // Pool entries 0 to 2 name keys that are gone. LoadWallet drops such entries, so the first key
    // drawn is that of entry 3.
    wallet->settings.nKeyPoolSize = 0;
    CPubKey pubkey;
    ASSERT_TRUE(wallet->keyPool.DrawKeyFromPool(pubkey));
    EXPECT_EQ(pubkey, pubkeys[3]);
}

// Addresses were watched before their keys came. A repair also finds the marks that were deleted then.
TEST_F(WalletLoading, KnowsItsCoinsAfterARepair)
{
    std::vector<CPubKey> pubkeys;
    CKey mine, others;
    for (CKey* pKey : {&mine, &others}) {
        pKey->GenerateRandom(true);
        pubkeys.push_back(pKey->DerivePubKey());
    }
    // It needs two signatures and the wallet gets one of the two keys, so an output to it is
    // OWN_MULTISIG and not spendable.
    const CScript shared = BuildMultisigScript(2, pubkeys);
    const CScript toMe = BuildScriptForDestination(pubkeys[0].GetID()),
                  toOther = BuildScriptForDestination(pubkeys[1].GetID()),
                  toBoth = BuildScriptForDestination(CScriptID(shared));
    ASSERT_EQ(Load(), WalletLoadResult::Ok);
    ASSERT_TRUE(wallet->AddKey(mine) && wallet->AddCScript(shared) && wallet->AddMultiSigScript(shared));
    for (const bool fOnlyKeys : {false, true}) {
        wallet.reset();
        for (const CScript& script : {toMe, toOther, toBoth})
            ASSERT_TRUE(CWalletDB(environment, kFile).WriteWatchOnly(script));
        boost::filesystem::path damaged;
        environment.Flush(true);
        ASSERT_TRUE(environment.Open(kFile) && RecoverWalletFile(environment, kFile, fOnlyKeys, damaged));
        ASSERT_EQ(Load(), WalletLoadResult::Ok);
        // A key, or a shared script that the wallet knows, outweighs a mark on the same script.
        // Where there is just the mark, the output is OWN_WATCH_ONLY.
        EXPECT_EQ(IsMine(*wallet, toMe), OWN_SPENDABLE);
        EXPECT_EQ(IsMine(*wallet, toBoth), OWN_MULTISIG);
        EXPECT_EQ(IsMine(*wallet, toOther), OWN_WATCH_ONLY);
    }
}

TEST_F(WalletLoading, CallsEncryptedKeysWithoutTheirMasterKeyDamaged)
{
    ASSERT_EQ(Load(), WalletLoadResult::Ok);
    wallet->settings.nKeyPoolSize = 1;
    ASSERT_TRUE(wallet->keyPool.TopUpKeyPool());
    ASSERT_TRUE(wallet->EncryptWallet("secret"));
    // The encrypted keys themselves stay readable. Corrupt comes from the check after the last
    // record, which finds such keys and no master key.
    ASSERT_TRUE(CDB(environment, kFile).Erase(std::pair(std::string("mkey"), uint32_t{1})));
    EXPECT_EQ(Load(), WalletLoadResult::Corrupt);
}

TEST_F(WalletLoading, PutsOldTransactionsInOrder)
{
    // By time the items stand at 100, 200, 250 and 300. The first gets 0, which moves the stored 0
    // of the second to 1. The accounting record gets 2 and the last transaction 3, so the next
    // free position is 4.
    const std::vector<CWalletTx> vtx = {MakeTx(100, -1), MakeTx(200, 0), MakeTx(300, -1)};
    for (const CWalletTx& wtx : vtx)
        Put("tx", wtx.GetHash(), wtx);
    CAccountingRecord record;
    record.strAccount = "a";
    record.nTime = 250;
    CWalletDB(environment, kFile).AppendAccountingRecord(record);
    for (int i = 0; i < 2; ++i) { // the second time from the file
        ASSERT_EQ(Load(), WalletLoadResult::Ok);
        std::vector<int64_t> vPositions;
        for (const CWalletTx& wtx : vtx)
            vPositions.push_back(wallet->ledger.GetTransactions().at(wtx.GetHash()).nOrderPosition);
        EXPECT_EQ(vPositions, (std::vector<int64_t>{0, 1, 3}));
        EXPECT_EQ(wallet->history.GetItems().size(), 4U);
        EXPECT_NE(wallet->history.GetItems().find(2)->second.second, nullptr);
    }
    EXPECT_EQ(wallet->history.NextOrderPosition(), 4);
}

TEST_F(WalletLoading, RepairsTransactionsOfOldVersions)
{
    CWalletTx wtx = MakeTx(1, 0);
    // The load resets this value and writes the transaction back, so the check below reads the
    // file and not the wallet.
    wtx.fReceivedTimeIsTxTime = 31'500;
    Put("tx", wtx.GetHash(), wtx);
    ASSERT_EQ(Load(), WalletLoadResult::Ok);
    CWalletTx written;
    EXPECT_TRUE(CDB(environment, kFile).Read(std::pair(std::string("tx"), wtx.GetHash()), written));
    EXPECT_EQ(written.fReceivedTimeIsTxTime, 0U);
}

TEST_F(WalletLoading, RewritesOldEncryptedFilesWithoutTheirKeyPool)
{
    CKey key;
    key.GenerateRandom(true);
    {
        CWalletDB db(environment, kFile, DatabaseMode::Create);
        db.WriteMasterKey(1, CMasterKey());
        db.WriteCryptedKey(key.DerivePubKey(), std::vector<unsigned char>(48), CKeyCreationInfo(1));
        db.WritePool(1, CPoolKeyRecord(key.DerivePubKey()));
        db.WriteVersion(50'000);
    }
    // LoadWallet rewrites the file and still answers NeedRewrite, so a second load has to follow.
    // The rewrite leaves out the pool records, hence the empty pool although an entry was written
    // above.
    EXPECT_EQ(Load(), WalletLoadResult::NeedRewrite);
    EXPECT_EQ(Load(), WalletLoadResult::Ok);
    EXPECT_EQ(wallet->keyPool.GetKeyPoolSize(), 0U);
    EXPECT_TRUE(wallet->IsLocked());
}

// Whoever gets the folder of an encrypted wallet gets none of its keys, from the log neither.
TEST_F(WalletLoading, LeavesNoPlainKeyBehindWhenItIsEncrypted)
{
    ASSERT_EQ(Load(), WalletLoadResult::Ok);
    wallet->settings.nKeyPoolSize = 100;
    ASSERT_TRUE(wallet->keyPool.TopUpKeyPool());
    const std::vector<std::string> vSecrets = Secrets();
    // A target of 100 makes 101 keys here. They have to be found before the encryption, else
    // finding none after it would prove nothing.
    ASSERT_EQ(vSecrets.size(), 101U);
    EXPECT_GE(CountInFolder(vSecrets), 101);
    ASSERT_TRUE(wallet->EncryptWallet("correct horse"));
    EXPECT_EQ(CountInFolder(vSecrets), 0);

    ASSERT_EQ(Load(), WalletLoadResult::Ok);
    ASSERT_TRUE(wallet->UnlockWithPassphrase("correct horse"));
    EXPECT_EQ(Secrets().size(), 202U) << "the old ones, and those of a new key pool";
    EXPECT_EQ(CountInFolder(vSecrets), 0);
}

// The process ends at a random moment of the encryption, or the power. The wallet is then as before, or encrypted.
TEST_F(WalletLoading, LosesNoKeyWhenItsEncryptionIsKilled)
{
    ASSERT_EQ(Load(), WalletLoadResult::Ok);
    wallet->settings.nKeyPoolSize = 20;
    ASSERT_TRUE(wallet->keyPool.TopUpKeyPool());
    const std::vector<std::string> vSecrets = Secrets();
    wallet.reset();
    environment.Flush(true);
    std::string strPlain;
    ASSERT_TRUE(ReadWholeFile(environment.PathOf(kFile), strPlain));

    for (int nRun = 0; nRun < 6; ++nRun) {
        ASSERT_TRUE(WriteWholeFile(environment.PathOf(kFile), strPlain));
        const CPowerCut powerCut(folder.path().string());
        const pid_t pid = fork();
        // The child opens its own environment and wallet rather than share the parent's open
        // handles. On failure it leaves by _exit(), which runs no destructors of the copied
        // objects. After success it waits, so that the signal is what ends it.
        if (pid == 0) {
            CWalletDBEnvironment mine(folder.path());
            CWallet victim(chain, hooks, &mine, kFile);
            victim.settings.nKeyPoolSize = 20;
            if (victim.LoadWallet(fFirstRun) != WalletLoadResult::Ok || !victim.EncryptWallet("correct horse"))
                _exit(1);
            pause();
        }
        // The delays run from 150 to 600 ms in steps of 90, so the signal may come before, during
        // or after the encryption.
        SleepMillis(150 + 90 * nRun);
        kill(pid, SIGKILL);
        int nStatus;
        waitpid(pid, &nStatus, 0);
        ASSERT_TRUE(WIFSIGNALED(nStatus) && WTERMSIG(nStatus) == SIGKILL) << "it ended by itself: " << nStatus;
        if (nRun % 2 == 0)
            powerCut.Strike();

        ASSERT_EQ(Load(), WalletLoadResult::Ok) << nRun;
        ASSERT_TRUE(!wallet->IsEncrypted() || wallet->UnlockWithPassphrase("correct horse")) << nRun;
        // The encryption may have added keys of a new pool, so the old secrets must be among those
        // found, not equal to them.
        const std::vector<std::string> vFound = Secrets();
        ASSERT_TRUE(std::includes(vFound.begin(), vFound.end(), vSecrets.begin(), vSecrets.end())) << nRun;
        ASSERT_TRUE(!wallet->IsEncrypted() || CountInFolder(vSecrets) == 0) << nRun;
        wallet.reset();
        environment.Flush(true);
    }
}

TEST_F(WalletLoading, GivesBackAllTransactionsOrNone)
{
    Put("tx", MakeTx(1, 0).GetHash(), MakeTx(1, 0));
    Put("tx", uint256(1), char(1));
    CBlockLocator locator;
    ASSERT_TRUE(CWalletDB(environment, kFile).WriteBestBlock(locator));
    std::vector<CWalletTx> vRemoved;
    // This wallet is not loaded, and need not be: ZapTransactions works on the file.
    CWallet zapper(chain, hooks, &environment, kFile);
    EXPECT_EQ(zapper.ZapTransactions(vRemoved), WalletLoadResult::Corrupt);
    CWalletDB(environment, kFile).EraseTx(uint256(1));
    EXPECT_EQ(zapper.ZapTransactions(vRemoved), WalletLoadResult::Ok);
    // The count of 1 shows that the failed call had left the readable transaction in the file.
    EXPECT_EQ(vRemoved.size(), 1U);
    EXPECT_FALSE(CWalletDB(environment, kFile).ReadBestBlock(locator)) << "nothing of the chain is known any more";
    EXPECT_EQ(Load(), WalletLoadResult::Ok);
    EXPECT_TRUE(wallet->ledger.GetTransactions().empty());
}

} // namespace
