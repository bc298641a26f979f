#pragma once

#include "foundation/locks.h"
#include "foundation/secure_memory.h"
#include "wallet/crypto_keystore.h"
#include "wallet/wallet_records.h"
#include "wallet/wallet_writer.h"

#include <boost/signals2/signal.hpp>

#include <cstddef>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

// How much older than their stated time keys may be, in seconds. Where the time zone is set wrong, clocks are hours
// ahead.
inline constexpr int64_t KEY_TIME_MARGIN = 86'400;

// The keys and scripts of a wallet, in memory and in its file, and the passphrases that open them. What functions
// promise with true is on the disk.
class CWalletKeys : public CCryptoKeyStore
{
public:
    // The environment outlives the wallet. Without one it lives in memory only.
    CWalletKeys(CWalletDBEnvironment* pEnvironmentIn, std::string strWalletFileIn);

    // Guards all of the wallet, and comes after cs_main.
    mutable CRecursiveMutex cs_wallet;

    // ---- The file

    CWalletDBEnvironment* const pEnvironment;
    const std::string strWalletFile;
    bool IsFileBacked() const { return pEnvironment != nullptr; }
    CWalletWriter writer GUARDED_BY(cs_wallet);

    int GetVersion() const;
    bool SetMinVersion(int nVersion, CWalletDB* pdb = nullptr, bool fExplicit = false);
    bool SetMaxVersion(int nVersion);

    // ---- Keys and scripts

    CPubKey GenerateNewKey(); // throws std::runtime_error when it cannot be stored
    // Before a key is added: when it was made.
    void NoteKeyTime(const CKeyID& id, const CKeyCreationInfo& info);
    bool AddKeyWithPubKey(const CKey& key, const CPubKey& pubkey) override;
    bool AddCryptedKey(const CPubKey& pubkey, const std::vector<unsigned char>& vchCryptedSecret) override;
    bool AddCScript(const CScript& script) override;
    bool AddWatchScript(const CScript& script) override;
    bool RemoveWatchScript(const CScript& script) override;
    bool AddMultiSigScript(const CScript& script) override;
    bool RemoveMultiSigScript(const CScript& script) override;
    bool SetDefaultKey(const CPubKey& pubkey);
    // Keys that the file once had, as other records tell.
    size_t GetMissingKeyCount() const { return nMissingKeys; }

    template<typename Signature>
    using Signal = boost::signals2::signal<Signature>;
    Signal<void(bool fHas)> WatchOnlyChanged; // without cs_wallet
    Signal<void(bool fHas)> MultiSigChanged;

    // ---- Passphrases

    bool EncryptWallet(const SecureString& strPassphrase);
    bool UnlockWithPassphrase(const SecureString& strPassphrase, bool fStakingOnly = false);
    // Throws std::runtime_error when nobody can tell which of them will open the wallet after the next start.
    bool ChangePassphrase(const SecureString& strOld, const SecureString& strNew);
    void LockWallet();
    bool fWalletUnlockStakingOnly GUARDED_BY(cs_wallet) = false; // neither sending nor showing keys
    bool IsOpenForStakingOnly() const;

protected:
    // What this means for the parts of the wallet, which know more than keys.
    virtual void CountMoneyAnew(const CScript* pOnlyPaidTo) REQUIRES(cs_wallet) = 0; // null for all of it
    virtual bool RenewKeyPool() REQUIRES(cs_wallet) = 0;
    virtual void DropLostPoolKeys() REQUIRES(cs_wallet) = 0;

    std::map<CKeyID, CKeyCreationInfo> mapKeyCreationInfo GUARDED_BY(cs_wallet);
    int64_t nEarliestKeyTime GUARDED_BY(cs_wallet) = 0; // 0 without keys, 1 when one may be older than the chain
    CPubKey vchDefaultKey GUARDED_BY(cs_wallet);

private:
    friend class CWalletLoader; // from the file

    bool OpenMasterKey(const SecureString& strPassphrase, uint32_t& nId, SecureBytes& masterKey) const;
    bool WriteEncrypted(uint32_t nId, const CMasterKey& record, const EncryptedKeys& keys) REQUIRES(cs_wallet);

    std::map<uint32_t, CMasterKey> mapMasterKeyRecords GUARDED_BY(cs_wallet);
    uint32_t nLastMasterKeyId GUARDED_BY(cs_wallet) = 0;
    int nWalletVersion GUARDED_BY(cs_wallet) = 10500;
    int nWalletMaxVersion GUARDED_BY(cs_wallet) = 10500;
    size_t nMissingKeys = 0; // never changes after loading
};
