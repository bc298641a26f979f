/*
 * Adds keys and scripts to the store in memory first and to the file second, and takes a new entry
 * out of memory again when the write fails. Removals and the default key go the other way round,
 * file first. GenerateNewKey passes through NoteKeyTime to AddKeyWithPubKey, which writes the time
 * noted there along with the key. Changes happen under cs_wallet, and those to scripts lead to
 * CountMoneyAnew, since they alter which outputs count as ours.
 */
#include "wallet/wallet_keys.h"

#include "foundation/assertion.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/random.h"
#include "script/standard.h"
#include "wallet/ownership.h"
#include "wallet/wallet_database.h"

#include <algorithm>
#include <stdexcept>

// Keys and scripts in memory and in the file. What cannot be written does not stay in memory: whoever got an address
// from us must be able to rely on it after a restart.

namespace {

constexpr int kCompressedKeysVersion = 60'000;

} // namespace

// The writer is built from the two members, not from the parameters: strWalletFileIn has been
// moved from by then. This relies on the class declaring both members before writer.
CWalletKeys::CWalletKeys(CWalletDBEnvironment* pEnvironmentIn, std::string strWalletFileIn)
    : pEnvironment(pEnvironmentIn), strWalletFile(std::move(strWalletFileIn)), writer(pEnvironment, strWalletFile)
{}

CPubKey CWalletKeys::GenerateNewKey()
{
    LOCK(cs_wallet);
    // With nWalletMaxVersion at its initial 10500 the key comes out uncompressed, from 60000 on
    // compressed.
    const bool fCompressed = nWalletMaxVersion >= kCompressedKeysVersion;
    RandAddSeedPerfmon();
    CKey key;
    key.GenerateRandom(fCompressed);
    if (fCompressed)
        SetMinVersion(kCompressedKeysVersion);
    const CPubKey pubkey = key.DerivePubKey();
    ASSERT(key.VerifyPubKey(pubkey));

    // Must come before AddKeyWithPubKey, which looks the time up with operator[]: for an id not
    // yet noted, a default entry would be written.
    NoteKeyTime(pubkey.GetID(), CKeyCreationInfo(GetTime()));
    if (!AddKeyWithPubKey(key, pubkey))
        throw std::runtime_error("CWallet::GenerateNewKey() : AddKey failed");
    return pubkey;
}

void CWalletKeys::NoteKeyTime(const CKeyID& id, const CKeyCreationInfo& info)
{
    LOCK(cs_wallet);
    mapKeyCreationInfo[id] = info;
    // A key without a time may be as old as the chain.
    const int64_t nTime = std::max<int64_t>(1, info.nCreateTime);
    // 0 means no key yet, so the first time is taken as it is. An nCreateTime of 0 gives 1, and
    // nothing goes below that.
    if (nEarliestKeyTime == 0 || nTime < nEarliestKeyTime)
        nEarliestKeyTime = nTime;
}

bool CWalletKeys::AddKeyWithPubKey(const CKey& key, const CPubKey& pubkey)
{
    LOCK(cs_wallet);
    const CKeyID id = pubkey.GetID();
    // Asked before the store gets the key, or each one would look known. A known key is not
    // written again, so no failed write can make us forget it.
    const bool fKnown = ContainsKey(id);
    if (!CCryptoKeyStore::AddKeyWithPubKey(key, pubkey))
        return false;
    // An encrypted one has been written by AddCryptedKey.
    if (!fKnown && !IsEncrypted() && !writer.WriteRecord([&](CWalletDB& db) {
            cs_wallet.AssertHeld();
            return db.WriteKey(pubkey, key.ExportDer(), mapKeyCreationInfo[id]);
        })) {
        ForgetKey(id);
        return false;
    }
    const CScript scriptWatched = BuildScriptForDestination(id);
    return !IsWatchOnlyScript(scriptWatched) || RemoveWatchScript(scriptWatched);
}

bool CWalletKeys::AddCryptedKey(const CPubKey& pubkey, const std::vector<unsigned char>& vchCryptedSecret)
{
    LOCK(cs_wallet);
    const CKeyID id = pubkey.GetID();
    const bool fKnown = ContainsKey(id);
    if (!CCryptoKeyStore::AddCryptedKey(pubkey, vchCryptedSecret))
        return false;
    if (fKnown || writer.WriteRecord([&](CWalletDB& db) {
            cs_wallet.AssertHeld();
            return db.WriteCryptedKey(pubkey, vchCryptedSecret, mapKeyCreationInfo[id]);
        }))
        return true;
    ForgetKey(id);
    return false;
}

bool CWalletKeys::AddCScript(const CScript& script)
{
    LOCK(cs_wallet);
    const CScriptID id(script);
    const bool fKnown = HaveRedeemScript(id);
    if (!CBasicKeyStore::AddCScript(script))
        return false;
    if (!fKnown && !writer.WriteRecord([&](CWalletDB& db) { return db.WriteCScript(id, script); })) {
        // This reaches into the map of the base class, so it needs that class's lock too, taken
        // after cs_wallet.
        LOCK(cs_KeyStore);
        mapRedeemScripts.erase(id);
        return false;
    }
    const CScript scriptPaid = BuildScriptForDestination(id);
    // A watched script that we can now spend stops being watched, and RemoveWatchScript counts all
    // money anew. Otherwise only what was paid to this script needs counting.
    if (IsWatchOnlyScript(scriptPaid) && IsMine(*this, script) == OWN_SPENDABLE)
        return RemoveWatchScript(scriptPaid);
    CountMoneyAnew(&scriptPaid);
    return true;
}

bool CWalletKeys::AddWatchScript(const CScript& script)
{
    {
        LOCK(cs_wallet);
        if (IsWatchOnlyScript(script))
            return true;
        if (!CBasicKeyStore::AddWatchScript(script))
            return false;
        if (!writer.WriteRecord([&](CWalletDB& db) { return db.WriteWatchOnly(script); })) {
            // The call names the base class because our own override would go to the file and send
            // a signal.
            CBasicKeyStore::RemoveWatchScript(script);
            return false;
        }
        // A script comes without a time, so payments to it may be as old as the chain.
        nEarliestKeyTime = 1;
        CountMoneyAnew(nullptr);
    }
    WatchOnlyChanged(true);
    return true;
}

bool CWalletKeys::RemoveWatchScript(const CScript& script)
{
    {
        LOCK(cs_wallet);
        // The file comes first: if erasing fails, memory still agrees with it, and the script does
        // not come back unexpectedly after a restart.
        if (!writer.WriteRecord([&](CWalletDB& db) { return db.EraseWatchOnly(script); }) ||
            !CBasicKeyStore::RemoveWatchScript(script))
            return false;
        CountMoneyAnew(nullptr);
    }
    if (!HasWatchOnly())
        WatchOnlyChanged(false);
    return true;
}

bool CWalletKeys::AddMultiSigScript(const CScript& script)
{
    {
        LOCK(cs_wallet);
        if (IsMultiSigScript(script))
            return true;
        if (!CBasicKeyStore::AddMultiSigScript(script))
            return false;
        if (!writer.WriteRecord([&](CWalletDB& db) { return db.WriteMultiSig(script); })) {
            CBasicKeyStore::RemoveMultiSigScript(script);
            return false;
        }
        nEarliestKeyTime = 1;
        CountMoneyAnew(nullptr);
    }
    MultiSigChanged(true);
    return true;
}

bool CWalletKeys::RemoveMultiSigScript(const CScript& script)
{
    {
        LOCK(cs_wallet);
        if (!writer.WriteRecord([&](CWalletDB& db) { return db.EraseMultiSig(script); }) ||
            !CBasicKeyStore::RemoveMultiSigScript(script))
            return false;
        CountMoneyAnew(nullptr);
    }
    // Listeners hear of it only when the last script has gone.
    if (!HasMultiSig())
        MultiSigChanged(false);
    return true;
}

bool CWalletKeys::SetDefaultKey(const CPubKey& pubkey)
{
    LOCK(cs_wallet);
    if (!writer.WriteRecord([&](CWalletDB& db) { return db.WriteDefaultKey(pubkey); }))
        return false;
    vchDefaultKey = pubkey;
    return true;
}

int CWalletKeys::GetVersion() const
{
    LOCK(cs_wallet);
    return nWalletVersion;
}

bool CWalletKeys::SetMinVersion(int nVersion, CWalletDB* pdb, bool fExplicit)
{
    constexpr int kLatestVersion = 61'000;
    constexpr int kFirstStoredVersion = 40'001;

    LOCK(cs_wallet);
    if (nWalletVersion >= nVersion)
        return true;
    // An explicit request above the maximum goes straight to the latest version: with a maximum of
    // 10500, asking for 60000 gives 61000. Without fExplicit it stays 60000.
    if (fExplicit && nVersion > nWalletMaxVersion)
        nVersion = kLatestVersion;
    nWalletVersion = nVersion;
    nWalletMaxVersion = std::max(nWalletMaxVersion, nVersion);
    // Lower versions are kept in memory alone, and that counts as success.
    if (nWalletVersion < kFirstStoredVersion)
        return true;
    return pdb ? pdb->WriteMinVersion(nVersion)
               : writer.WriteRecord([nVersion](CWalletDB& db) { return db.WriteMinVersion(nVersion); });
}

bool CWalletKeys::SetMaxVersion(int nVersion)
{
    LOCK(cs_wallet);
    // The maximum may not fall below the version in use: at version 60000, a maximum of 10500 is
    // refused.
    if (nWalletVersion > nVersion)
        return false;
    nWalletMaxVersion = nVersion;
    return true;
}
