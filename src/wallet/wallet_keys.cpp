#include "foundation/assertion.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/random.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/wallet.h"
#include "wallet/wallet_database.h"

#include <algorithm>
#include <stdexcept>

// Keys and scripts in memory and in the file. What cannot be written does not stay in memory: whoever got an address
// from us must be able to rely on it after a restart.

namespace {

constexpr int kCompressedKeysVersion = 60'000;

} // namespace

CPubKey CWallet::GenerateNewKey()
{
    LOCK(cs_wallet);
    const bool fCompressed = nWalletMaxVersion >= kCompressedKeysVersion;
    RandAddSeedPerfmon();
    CKey key;
    key.GenerateRandom(fCompressed);
    if (fCompressed)
        SetMinVersion(kCompressedKeysVersion);
    const CPubKey pubkey = key.DerivePubKey();
    ASSERT(key.VerifyPubKey(pubkey));

    NoteKeyTime(pubkey.GetID(), CKeyCreationInfo(GetTime()));
    if (!AddKeyWithPubKey(key, pubkey))
        throw std::runtime_error("CWallet::GenerateNewKey() : AddKey failed");
    return pubkey;
}

void CWallet::NoteKeyTime(const CKeyID& id, const CKeyCreationInfo& info)
{
    mapKeyCreationInfo[id] = info;
    // A key without a time may be as old as the chain.
    const int64_t nTime = std::max<int64_t>(1, info.nCreateTime);
    if (nEarliestKeyTime == 0 || nTime < nEarliestKeyTime)
        nEarliestKeyTime = nTime;
}

bool CWallet::AddKeyWithPubKey(const CKey& key, const CPubKey& pubkey)
{
    LOCK(cs_wallet);
    const CKeyID id = pubkey.GetID();
    const bool fKnown = ContainsKey(id);
    if (!CCryptoKeyStore::AddKeyWithPubKey(key, pubkey))
        return false;
    // An encrypted one has been written by AddCryptedKey.
    if (!fKnown && !IsEncrypted() &&
        !WriteRecord([&](CWalletDB& db) { return db.WriteKey(pubkey, key.ExportDer(), mapKeyCreationInfo[id]); })) {
        ForgetKey(id);
        return false;
    }
    const CScript scriptWatched = BuildScriptForDestination(id);
    return !IsWatchOnlyScript(scriptWatched) || RemoveWatchScript(scriptWatched);
}

bool CWallet::AddCryptedKey(const CPubKey& pubkey, const std::vector<unsigned char>& vchCryptedSecret)
{
    LOCK(cs_wallet);
    const CKeyID id = pubkey.GetID();
    const bool fKnown = ContainsKey(id);
    if (!CCryptoKeyStore::AddCryptedKey(pubkey, vchCryptedSecret))
        return false;
    if (fKnown || WriteRecord([&](CWalletDB& db) {
            return db.WriteCryptedKey(pubkey, vchCryptedSecret, mapKeyCreationInfo[id]);
        }))
        return true;
    ForgetKey(id);
    return false;
}

bool CWallet::AddCScript(const CScript& script)
{
    LOCK(cs_wallet);
    const CScriptID id(script);
    const bool fKnown = HaveRedeemScript(id);
    if (!CBasicKeyStore::AddCScript(script))
        return false;
    if (!fKnown && !WriteRecord([&](CWalletDB& db) { return db.WriteCScript(id, script); })) {
        LOCK(cs_KeyStore);
        mapRedeemScripts.erase(id);
        return false;
    }
    const CScript scriptPaid = BuildScriptForDestination(id);
    if (IsWatchOnlyScript(scriptPaid) && IsMine(*this, script) == OWN_SPENDABLE)
        return RemoveWatchScript(scriptPaid);
    // Mostly the address is new. To count everything again takes a wallet with a long history a good while.
    if (std::ranges::any_of(mapWallet, [&](const auto& entry) {
            return std::ranges::find(entry.second.vout, scriptPaid, &CTxOut::scriptPubKey) != entry.second.vout.end();
        }))
        InvalidateAllTxCaches();
    return true;
}

bool CWallet::AddWatchScript(const CScript& script)
{
    {
        LOCK(cs_wallet);
        if (IsWatchOnlyScript(script))
            return true;
        if (!CBasicKeyStore::AddWatchScript(script))
            return false;
        if (!WriteRecord([&](CWalletDB& db) { return db.WriteWatchOnly(script); })) {
            CBasicKeyStore::RemoveWatchScript(script);
            return false;
        }
        nEarliestKeyTime = 1;
        InvalidateAllTxCaches();
    }
    WatchOnlyChanged(true);
    return true;
}

bool CWallet::RemoveWatchScript(const CScript& script)
{
    {
        LOCK(cs_wallet);
        if (!WriteRecord([&](CWalletDB& db) { return db.EraseWatchOnly(script); }) ||
            !CBasicKeyStore::RemoveWatchScript(script))
            return false;
        InvalidateAllTxCaches();
    }
    if (!HasWatchOnly())
        WatchOnlyChanged(false);
    return true;
}

bool CWallet::AddMultiSigScript(const CScript& script)
{
    {
        LOCK(cs_wallet);
        if (IsMultiSigScript(script))
            return true;
        if (!CBasicKeyStore::AddMultiSigScript(script))
            return false;
        if (!WriteRecord([&](CWalletDB& db) { return db.WriteMultiSig(script); })) {
            CBasicKeyStore::RemoveMultiSigScript(script);
            return false;
        }
        nEarliestKeyTime = 1;
        InvalidateAllTxCaches();
    }
    MultiSigChanged(true);
    return true;
}

bool CWallet::RemoveMultiSigScript(const CScript& script)
{
    {
        LOCK(cs_wallet);
        if (!WriteRecord([&](CWalletDB& db) { return db.EraseMultiSig(script); }) ||
            !CBasicKeyStore::RemoveMultiSigScript(script))
            return false;
        InvalidateAllTxCaches();
    }
    if (!HasMultiSig())
        MultiSigChanged(false);
    return true;
}

bool CWallet::SetDefaultKey(const CPubKey& pubkey)
{
    LOCK(cs_wallet);
    if (!WriteRecord([&](CWalletDB& db) { return db.WriteDefaultKey(pubkey); }))
        return false;
    vchDefaultKey = pubkey;
    return true;
}

int CWallet::GetVersion() const
{
    LOCK(cs_wallet);
    return nWalletVersion;
}

bool CWallet::SetMinVersion(int nVersion, CWalletDB* pdb, bool fExplicit)
{
    constexpr int kLatestVersion = 61'000;
    constexpr int kFirstStoredVersion = 40'001;

    LOCK(cs_wallet);
    if (nWalletVersion >= nVersion)
        return true;
    if (fExplicit && nVersion > nWalletMaxVersion)
        nVersion = kLatestVersion;
    nWalletVersion = nVersion;
    nWalletMaxVersion = std::max(nWalletMaxVersion, nVersion);
    if (nWalletVersion < kFirstStoredVersion)
        return true;
    return pdb ? pdb->WriteMinVersion(nWalletVersion)
               : WriteRecord([this](CWalletDB& db) { return db.WriteMinVersion(nWalletVersion); });
}

bool CWallet::SetMaxVersion(int nVersion)
{
    LOCK(cs_wallet);
    if (nWalletVersion > nVersion)
        return false;
    nWalletMaxVersion = nVersion;
    return true;
}

namespace {

// The keys of the store that a script names, also through redeem scripts.
void CollectKeys(const CKeyStore& keystore, const CScript& script, std::vector<CKeyID>& ids)
{
    OutputScriptKind kind;
    std::vector<CTxDestination> destinations;
    int nRequired;
    if (!ExtractScriptDestinations(script, kind, destinations, nRequired))
        return;
    for (const CTxDestination& destination : destinations) {
        CScript redeemScript;
        if (const auto* pKeyId = std::get_if<CKeyID>(&destination); pKeyId && keystore.ContainsKey(*pKeyId))
            ids.push_back(*pKeyId);
        else if (const auto* pScriptId = std::get_if<CScriptID>(&destination);
                 pScriptId && keystore.GetRedeemScript(*pScriptId, redeemScript))
            CollectKeys(keystore, redeemScript, ids);
    }
}

} // namespace

bool CWallet::NeedsDamagedKey(const CScript& script) const
{
    if (GetDamagedKeys().empty())
        return false;
    std::vector<CKeyID> ids;
    CollectKeys(*this, script, ids);
    return std::ranges::any_of(ids, [this](const CKeyID& id) { return IsDamagedKey(id); });
}

std::map<CKeyID, int64_t> CWallet::GetKeyCreationTimes() const
{
    constexpr int kSafeBlocks = 144;
    constexpr int64_t kMargin = 7'200;

    LOCK(cs_main);
    LOCK(cs_wallet);
    std::map<CKeyID, int64_t> times;
    std::map<CKeyID, const CBlockIndex*> firstUse; // of keys whose time nobody wrote down
    std::set<CKeyID> ids;
    ListKeyIds(ids);
    const CBlockIndex* pindexSafe = chain.chainActive[std::max(0, chain.chainActive.Height() - kSafeBlocks)];
    for (const CKeyID& id : ids) {
        const auto info = mapKeyCreationInfo.find(id);
        if (info != mapKeyCreationInfo.end() && info->second.nCreateTime > 0)
            times[id] = info->second.nCreateTime;
        else if (pindexSafe)
            firstUse[id] = pindexSafe;
    }
    if (firstUse.empty())
        return times;

    for (const auto& [txid, wtx] : mapWallet) {
        const CBlockIndex* pindex = nullptr;
        if (wtx.GetBlockDepth(&pindex) == 0)
            continue;
        std::vector<CKeyID> found;
        for (const CTxOut& txout : wtx.vout)
            CollectKeys(*this, txout.scriptPubKey, found);
        for (const CKeyID& id : found)
            if (const auto use = firstUse.find(id); use != firstUse.end() && pindex->nHeight < use->second->nHeight)
                use->second = pindex;
    }
    for (const auto& [id, pindex] : firstUse)
        times[id] = pindex->nTime - kMargin;
    return times;
}
