#pragma once

#include "foundation/secure_memory.h"
#include "script/keystore.h"
#include "wallet/hash_filter.h"

#include <boost/signals2/signal.hpp>

#include <cstddef>
#include <map>
#include <set>
#include <unordered_set>
#include <utility>
#include <vector>

// For our own keys: nobody can choose ids that collide.
struct CKeyIdHash
{
    size_t operator()(const CKeyID& id) const { return id.Low64(); }
};

// A key store that can be encrypted, once and for good. It then holds its keys encrypted only, and can use them, or
// take in new ones, only while it is unlocked: while it knows the master key. Public keys can always be asked for.
class CCryptoKeyStore : public CBasicKeyStore
{
public:
    using CBasicKeyStore::cs_KeyStore; // who asks for many things takes it once for all of them

    bool IsEncrypted() const;
    // Never before it is encrypted.
    bool IsLocked() const;
    // Forgets the master key. False for a store that is not encrypted.
    bool Lock();

    bool AddKeyWithPubKey(const CKey& key, const CPubKey& pubkey) override;
    bool ContainsKey(const CKeyID& id) const override;
    bool FindKey(const CKeyID& id, CKey& keyOut) const override;
    void ListKeyIds(std::set<CKeyID>& idsOut) const override;
    bool FindPubKey(const CKeyID& id, CPubKey& pubkeyOut) const override;

    // Takes in a key that was encrypted with the master key. False in a store with plain keys.
    virtual bool AddCryptedKey(const CPubKey& pubkey, const std::vector<unsigned char>& vchCryptedSecret);

    // Keys that the master key did not open when it opened others: their bytes are damaged, and nothing can be signed
    // with them. Known from the first unlocking on.
    std::set<CKeyID> GetDamagedKeys() const;
    bool IsDamagedKey(const CKeyID& id) const;

    // Locked, unlocked or encrypted. Called without locks of the store, but mostly with cs_wallet held: listeners may
    // only queue.
    boost::signals2::signal<void(CCryptoKeyStore*)> KeyStoreStatusChanged;

protected:
    // True when the master key opens one of the keys: then it is the right one. The first time all are tried, to find
    // the damaged ones.
    bool UnlockWithMasterKey(const SecureBytes& masterKey);
    // Whether UnlockWithMasterKey would take it. Changes nothing.
    bool OpensKeys(const SecureBytes& masterKey) const;

    using EncryptedKeys = std::map<CKeyID, std::pair<CPubKey, std::vector<unsigned char>>>;
    // All keys under a new master key. False, with nothing changed, when one cannot be encrypted or there are no plain
    // keys any more. SwitchToEncrypted then puts them in the place of the plain ones.
    bool EncryptKeys(const SecureBytes& masterKey, EncryptedKeys& keys) const;
    void SwitchToEncrypted(EncryptedKeys keys);
    // For a key that could not be written to the disk.
    void ForgetKey(const CKeyID& id);

private:
    void NoteKey(const CKeyID& id) REQUIRES(cs_KeyStore);

    // A sync asks for the key of every payment in the chain, and mostly in vain.
    std::unordered_set<CKeyID, CKeyIdHash> setKeyIds GUARDED_BY(cs_KeyStore); // of all keys, encrypted or not
    CHashFilter knownKeyIds GUARDED_BY(cs_KeyStore);                          // and some that were forgotten

    EncryptedKeys mapEncryptedKeys GUARDED_BY(cs_KeyStore);
    SecureBytes vMasterKeyMaterial GUARDED_BY(cs_KeyStore); // empty while locked
    bool fEncrypted GUARDED_BY(cs_KeyStore) = false;
    bool fAllKeysVerified GUARDED_BY(cs_KeyStore) = false;
    std::set<CKeyID> setDamagedKeys GUARDED_BY(cs_KeyStore);
};
