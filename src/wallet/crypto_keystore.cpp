/*
 * Keeps keys either plain in the base class's map or encrypted in a map of its own, and fEncrypted
 * decides which one each lookup uses. The store becomes encrypted through SwitchToEncrypted, or
 * through AddCryptedKey while it has no plain keys; both leave it locked until UnlockWithMasterKey
 * supplies the master key. A secret is decrypted anew for each FindKey and not kept. The lock is
 * taken again by methods that call one another, so it has to be recursive.
 */
#include "wallet/crypto_keystore.h"

#include "foundation/assertion.h"
#include "hashing/double_sha256.h"
#include "wallet/crypter.h"

#include <algorithm>
#include <utility>

namespace {

// Derived from the public key, so it need not be stored, but the very same public key bytes must
// be used for encrypting and decrypting.
uint256 IvOf(const CPubKey& pubkey)
{
    return DoubleSha256(pubkey.begin(), pubkey.end());
}

bool DecryptKey(const SecureBytes& masterKey, const std::vector<unsigned char>& vchCryptedSecret, const CPubKey& pubkey,
                CKey& key)
{
    SecureBytes secret;
    if (!DecryptKeySecret(masterKey, vchCryptedSecret, IvOf(pubkey), secret))
        return false;
    // The secret does not tell which form of public key belongs to it, so that comes from the
    // stored one.
    key.AssignSecret(secret, pubkey.IsCompressed());
    return key.IsValid();
}

// A wrong master key can by chance yield valid padding and a valid key. Only the match with the
// public key proves it right.
bool OpensKey(const SecureBytes& masterKey, const std::pair<CPubKey, std::vector<unsigned char>>& encrypted)
{
    const auto& [pubkey, vchCryptedSecret] = encrypted;
    CKey key;
    // To verify takes three times as long, and is only needed for a public key in an unusual form.
    return DecryptKey(masterKey, vchCryptedSecret, pubkey, key) &&
           (key.DerivePubKey() == pubkey || key.VerifyPubKey(pubkey));
}

} // namespace

bool CCryptoKeyStore::IsEncrypted() const
{
    LOCK(cs_KeyStore);
    return fEncrypted;
}

bool CCryptoKeyStore::IsLocked() const
{
    LOCK(cs_KeyStore);
    return fEncrypted && vMasterKeyMaterial.empty();
}

bool CCryptoKeyStore::Lock()
{
    {
        LOCK(cs_KeyStore);
        if (!fEncrypted)
            return false;
        // Swapping with an empty temporary gives up the buffer itself, where clear() would keep it
        // allocated with its contents.
        SecureBytes().swap(vMasterKeyMaterial);
    }
    KeyStoreStatusChanged(this);
    return true;
}

bool CCryptoKeyStore::AddKeyWithPubKey(const CKey& key, const CPubKey& pubkey)
{
    LOCK(cs_KeyStore);
    if (!fEncrypted) {
        NoteKey(pubkey.GetID());
        return CBasicKeyStore::AddKeyWithPubKey(key, pubkey);
    }
    std::vector<unsigned char> vchCryptedSecret;
    // A locked store refuses new keys here. AddCryptedKey is virtual, so an override in a derived
    // class also receives the keys added this way.
    return !vMasterKeyMaterial.empty() && key.IsValid() &&
           EncryptKeySecret(vMasterKeyMaterial, SecureBytes(key.begin(), key.end()), IvOf(pubkey), vchCryptedSecret) &&
           AddCryptedKey(pubkey, vchCryptedSecret);
}

bool CCryptoKeyStore::AddCryptedKey(const CPubKey& pubkey, const std::vector<unsigned char>& vchCryptedSecret)
{
    LOCK(cs_KeyStore);
    // Plain and encrypted keys must not mix: once fEncrypted is set, lookups no longer see the
    // plain map.
    if (!fEncrypted && !mapKeyById.empty())
        return false;
    fEncrypted = true;
    mapEncryptedKeys[pubkey.GetID()] = {pubkey, vchCryptedSecret};
    NoteKey(pubkey.GetID());
    return true;
}

void CCryptoKeyStore::NoteKey(const CKeyID& id)
{
    setKeyIds.insert(id);
    knownKeyIds.Add(id.Low64());
}

bool CCryptoKeyStore::ContainsKey(const CKeyID& id) const
{
    LOCK(cs_KeyStore);
    // The filter cheaply turns away most foreign ids. It may say yes to a forgotten or colliding
    // one, so the set has the last word.
    return knownKeyIds.MayHave(id.Low64()) && setKeyIds.contains(id);
}

bool CCryptoKeyStore::FindKey(const CKeyID& id, CKey& keyOut) const
{
    LOCK(cs_KeyStore);
    if (!fEncrypted)
        return CBasicKeyStore::FindKey(id, keyOut);
    const auto found = mapEncryptedKeys.find(id);
    CKey key;
    // While locked the master key is empty, which SetKey refuses for its size, so this fails
    // without a check of its own. keyOut is written only on success.
    if (found == mapEncryptedKeys.end() || setDamagedKeys.contains(id) ||
        !DecryptKey(vMasterKeyMaterial, found->second.second, found->second.first, key))
        return false;
    keyOut = key;
    return true;
}

void CCryptoKeyStore::ListKeyIds(std::set<CKeyID>& idsOut) const
{
    LOCK(cs_KeyStore);
    if (!fEncrypted)
        return CBasicKeyStore::ListKeyIds(idsOut);
    idsOut.clear();
    // The map is already in order, so the end is the right hint for each insertion.
    for (const auto& [id, key] : mapEncryptedKeys)
        idsOut.insert(idsOut.end(), id);
}

bool CCryptoKeyStore::FindPubKey(const CKeyID& id, CPubKey& pubkeyOut) const
{
    LOCK(cs_KeyStore);
    if (!fEncrypted)
        return CBasicKeyStore::FindPubKey(id, pubkeyOut);
    const auto found = mapEncryptedKeys.find(id);
    if (found == mapEncryptedKeys.end())
        return false;
    pubkeyOut = found->second.first;
    return true;
}

bool CCryptoKeyStore::OpensKeys(const SecureBytes& masterKey) const
{
    LOCK(cs_KeyStore);
    // Stops at the first key that opens, so one damaged key does not make a right master key look
    // wrong. Without any encrypted keys the answer is false.
    return std::ranges::any_of(mapEncryptedKeys, [&](const auto& item) { return OpensKey(masterKey, item.second); });
}

bool CCryptoKeyStore::UnlockWithMasterKey(const SecureBytes& masterKey)
{
    {
        LOCK(cs_KeyStore);
        if (!fEncrypted || !OpensKeys(masterKey))
            return false;
        vMasterKeyMaterial = masterKey;
        // The exchange gives the old value, so the full pass runs only at the first success: with
        // 100 keys of which 2 fail, those 2 are noted and the unlocking still succeeds.
        if (!std::exchange(fAllKeysVerified, true))
            for (const auto& [id, key] : mapEncryptedKeys)
                if (!OpensKey(masterKey, key))
                    setDamagedKeys.insert(id);
    }
    KeyStoreStatusChanged(this);
    return true;
}

std::set<CKeyID> CCryptoKeyStore::GetDamagedKeys() const
{
    LOCK(cs_KeyStore);
    return setDamagedKeys;
}

bool CCryptoKeyStore::IsDamagedKey(const CKeyID& id) const
{
    LOCK(cs_KeyStore);
    return setDamagedKeys.contains(id);
}

bool CCryptoKeyStore::EncryptKeys(const SecureBytes& masterKey, EncryptedKeys& keys) const
{
    LOCK(cs_KeyStore);
    if (fEncrypted)
        return false;
    for (const auto& [id, key] : mapKeyById) {
        // This public key goes into the result as well as into the IV, because DecryptKey later
        // computes the IV from the stored one.
        const CPubKey pubkey = key.DerivePubKey();
        auto& [pubkeyOut, vchCryptedSecret] = keys[id];
        pubkeyOut = pubkey;
        if (!EncryptKeySecret(masterKey, SecureBytes(key.begin(), key.end()), IvOf(pubkey), vchCryptedSecret))
            return false;
    }
    return true;
}

// Expects the complete result of EncryptKeys, with no key added in between, since the plain keys
// are dropped here. The ids stay the same, so setKeyIds needs no change.
void CCryptoKeyStore::SwitchToEncrypted(EncryptedKeys keys)
{
    LOCK(cs_KeyStore);
    ASSERT(!fEncrypted);
    fEncrypted = true;
    mapEncryptedKeys = std::move(keys);
    mapKeyById.clear();
}

void CCryptoKeyStore::ForgetKey(const CKeyID& id)
{
    LOCK(cs_KeyStore);
    setKeyIds.erase(id);
    mapKeyById.erase(id);
    mapEncryptedKeys.erase(id);
}
