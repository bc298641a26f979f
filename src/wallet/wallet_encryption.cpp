#include "foundation/assertion.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/random.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"
#include "script/address.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_keys.h"

#include <algorithm>
#include <stdexcept>

namespace {

// So many iterations that a derivation takes about a tenth of a second here: nobody notices it once, but whoever
// guesses does.
uint32_t CalibrateIterations(const SecureString& strPassphrase, const std::vector<unsigned char>& vchSalt)
{
    constexpr double kWantedMicros = 100'000;
    double dIterations = MIN_DERIVE_ITERATIONS;
    for (int i = 0; i < 2; ++i) {
        CWalletCrypter crypter;
        const int64_t nStart = GetTimeUs();
        crypter.SetKeyFromPassphrase(strPassphrase, vchSalt, static_cast<uint32_t>(dIterations), 0);
        const double dWanted =
            dIterations * kWantedMicros / static_cast<double>(std::max<int64_t>(1, GetTimeUs() - nStart));
        dIterations = std::clamp(i == 0 ? dWanted : (dIterations + dWanted) / 2, double{MIN_DERIVE_ITERATIONS}, 1e9);
    }
    return static_cast<uint32_t>(dIterations);
}

bool SealMasterKey(const SecureString& strPassphrase, const SecureBytes& masterKey, CMasterKey& record)
{
    record.vchSalt.resize(WALLET_CRYPTO_SALT_SIZE);
    GetRandBytes(record.vchSalt);
    record.nDeriveIterations = CalibrateIterations(strPassphrase, record.vchSalt);
    CWalletCrypter crypter;
    return crypter.SetKeyFromPassphrase(strPassphrase, record.vchSalt, record.nDeriveIterations,
                                        record.nDerivationMethod) &&
           crypter.Encrypt(masterKey, record.vchCryptedKey);
}

void WarnOfDamagedKeys(const std::set<CKeyID>& ids)
{
    std::string strText =
        TranslateText("The keys of these addresses are damaged in the wallet's file. What was paid to them can only be "
                      "spent with a backup of the wallet. Use them no more:");
    for (const CKeyID& id : ids)
        strText += "\n" + CEncodedAddress(id).ToBase58();
    nodeUISignals.ShowMessageBox(strText, TranslateText("Warning"), MSG_ICON_WARNING);
}

} // namespace

// Finds the master key that the passphrase opens. Takes as long as the derivation, and no lock meanwhile.
bool CWalletKeys::OpenMasterKey(const SecureString& strPassphrase, uint32_t& nId, SecureBytes& masterKey) const
{
    std::map<uint32_t, CMasterKey> records;
    {
        LOCK(cs_wallet);
        records = mapMasterKeyRecords;
    }
    for (const auto& [nRecordId, record] : records) {
        CWalletCrypter crypter;
        if (crypter.SetKeyFromPassphrase(strPassphrase, record.vchSalt, record.nDeriveIterations,
                                         record.nDerivationMethod) &&
            crypter.Decrypt(record.vchCryptedKey, masterKey) && OpensKeys(masterKey)) {
            nId = nRecordId;
            return true;
        }
    }
    return false;
}

bool CWalletKeys::UnlockWithPassphrase(const SecureString& strPassphrase, bool fStakingOnly)
{
    uint32_t nId;
    SecureBytes masterKey;
    // Asked also of an open wallet: one that is open for staking must not open for spending by any text.
    if (IsEncrypted() && !OpenMasterKey(strPassphrase, nId, masterKey))
        return false;
    bool fFoundDamaged = false;
    {
        LOCK(cs_wallet); // nobody sees it open for more than was asked
        const size_t nDamagedBefore = GetDamagedKeys().size();
        if (IsEncrypted() && !UnlockWithMasterKey(masterKey))
            return false;
        fWalletUnlockStakingOnly = fStakingOnly;
        fFoundDamaged = GetDamagedKeys().size() > nDamagedBefore;
        if (fFoundDamaged)
            DropLostPoolKeys();
    }
    if (fFoundDamaged)
        WarnOfDamagedKeys(GetDamagedKeys());
    return true;
}

void CWalletKeys::LockWallet()
{
    LOCK(cs_wallet); // who unlocks it for staking meanwhile would find it open for all
    Lock();
    fWalletUnlockStakingOnly = false;
}

bool CWalletKeys::EncryptWallet(const SecureString& strPassphrase)
{
    if (IsEncrypted())
        return false;
    RandAddSeedPerfmon();
    SecureBytes masterKey(WALLET_CRYPTO_KEY_SIZE);
    GetRandBytes(masterKey);
    CMasterKey record;
    if (!SealMasterKey(strPassphrase, masterKey, record))
        return false;
    LogFormat("Encrypting Wallet with an nDeriveIterations of %i\n", record.nDeriveIterations);
    bool fClean;
    {
        LOCK(cs_wallet);
        EncryptedKeys keys;
        const uint32_t nId = nLastMasterKeyId + 1;
        // Without a key nothing could ever tell whether a passphrase is the right one.
        if (!EncryptKeys(masterKey, keys) || keys.empty() || !WriteEncrypted(nId, record, keys))
            return false;
        // It is on the disk: now memory follows.
        mapMasterKeyRecords[nId] = record;
        nLastMasterKeyId = nId;
        SwitchToEncrypted(std::move(keys));

        UnlockWithMasterKey(masterKey);
        try {
            if (!RenewKeyPool())
                throw std::runtime_error("its old keys cannot be erased");
        } catch (const std::runtime_error& error) {
            LogFormat("The new key pool could not be made: %s. Call keypoolrefill\n", error.what());
        }
        LockWallet();
        fClean = writer.RewriteFile();
    }
    KeyStoreStatusChanged(this);
    if (!fClean)
        nodeUISignals.ShowMessageBox(
            TranslateText("The wallet is encrypted, but its old file could not be replaced: it may still hold keys in "
                          "the clear."),
            TranslateText("Warning"), MSG_ICON_WARNING);
    if (IsFileBacked())
        nodeUISignals.ShowMessageBox(
            TranslateText(
                "Older copies of the wallet, also those in the folder \"backups\", still hold its keys in the "
                "clear. Delete them once you have a new backup."),
            TranslateText("Warning"), MSG_ICON_WARNING);
    return true;
}

// All keys and their master key in one transaction: either everything is encrypted on the disk, or nothing. True also
// when a power cut may bring the plain keys back. Called failed, the encryption could turn up at the next start, under
// a passphrase that nobody kept.
bool CWalletKeys::WriteEncrypted(uint32_t nId, const CMasterKey& record, const EncryptedKeys& keys)
{
    constexpr int kEncryptionVersion = 40'000;
    const CWalletWriter::CSharedHandle handle(writer);
    if (!writer.WriteTogether([&](CWalletDB& db) {
            return db.MarkForRewrite() && db.WriteMasterKey(nId, record) &&
                   std::ranges::all_of(keys, [&](const auto& item) {
                       cs_wallet.AssertHeld();
                       const auto& [pubkey, vchCryptedSecret] = item.second;
                       return db.WriteCryptedKey(pubkey, vchCryptedSecret, mapKeyCreationInfo[item.first]);
                   });
        }))
        return ReportError("EncryptWallet: the encrypted keys cannot be written");
    SetMinVersion(kEncryptionVersion, nullptr, true);
    return true;
}

bool CWalletKeys::IsOpenForStakingOnly() const
{
    LOCK(cs_wallet);
    return !IsLocked() && fWalletUnlockStakingOnly;
}

bool CWalletKeys::ChangePassphrase(const SecureString& strOld, const SecureString& strNew)
{
    const bool fWasLocked = IsLocked();
    const bool fWasStakingOnly = IsOpenForStakingOnly();
    LockWallet(); // whoever does not know the old one leaves the wallet locked
    uint32_t nId;
    SecureBytes masterKey;
    if (!OpenMasterKey(strOld, nId, masterKey))
        return false;
    CMasterKey record;
    const bool fSealed = SealMasterKey(strNew, masterKey, record);
    LOCK(cs_wallet);
    CWalletWriter::CSharedHandle handle(writer);
    if (!fSealed || !writer.WriteRecord([&](CWalletDB& db) { return db.WriteMasterKey(nId, record); }))
        return false;
    LogFormat("Wallet passphrase changed to an nDeriveIterations of %i\n", record.nDeriveIterations);
    mapMasterKeyRecords[nId] = record;
    fWalletUnlockStakingOnly = fWasStakingOnly;
    const bool fAsBefore = fWasLocked || UnlockWithMasterKey(masterKey);
    if (!handle.Close())
        throw std::runtime_error("The passphrase is changed, but the disk may have failed to store that. Keep the old "
                                 "one too: after the next start one of them opens the wallet.");
    return fAsBefore;
}
