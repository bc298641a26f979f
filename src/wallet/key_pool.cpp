/*
 * Keeps keys in stock that were made and stored before anybody needs them, each under a number
 * that only rises. A reserved key leaves mapKeyPool, but its record in the file and its entry in
 * mapPoolIndexByKey stay until it is kept, which erases both, or returned, which puts it back. So
 * a crash in between loses no key, and a payment to a key on loan is still recognized.
 * CPoolKeyReservation does these steps for one key, under the lock of the wallet.
 */
#include "wallet/key_pool.h"

#include "foundation/assertion.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/shutdown.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"
#include "script/standard.h"
#include "wallet/wallet.h"
#include "wallet/wallet_database.h"

#include <algorithm>
#include <stdexcept>

bool CKeyPool::TopUpKeyPool(uint32_t nSize)
{
    if (keys.IsLocked())
        return false;
    // One more than asked for, so that the full number is left after one is taken: a setting of
    // 100 gives 101. A negative setting counts as 0 and still gives 1.
    const size_t nTarget = (nSize > 0 ? nSize : static_cast<size_t>(std::max<int64_t>(0, settings.nKeyPoolSize))) + 1;
    if (mapKeyPool.size() >= nTarget)
        return true;
    const CWalletWriter::CSharedHandle handle(writer);
    // Kept apart until they are synced: if a write throws, none of them can be given out. Their
    // numbers are used up all the same.
    std::map<int64_t, CPoolKeyRecord> fresh;
    int64_t nLastReport = GetTimeMs();
    // A shutdown ends this early. What was made until then is still synced and added, and the
    // result is true.
    while (mapKeyPool.size() + fresh.size() < nTarget && !IsShutdownRequested()) {
        const int64_t nIndex = nLastPoolIndex + 1; // never that of a key on loan
        const CPoolKeyRecord record(keys.GenerateNewKey());
        if (!writer.WriteRecord([&](CWalletDB& db) { return db.WritePool(nIndex, record); }))
            throw std::runtime_error("TopUpKeyPool() : writing generated key failed");
        fresh[nIndex] = record;
        nLastPoolIndex = nIndex;
        LogFormat("keypool added key %d, size=%u\n", nIndex, mapKeyPool.size() + fresh.size());

        constexpr int64_t kMsBetweenReports = 1000;
        if (GetTimeMs() < nLastReport + kMsBetweenReports)
            continue;
        nLastReport = GetTimeMs();
        const double dProgress =
            100.0 * static_cast<double>(mapKeyPool.size() + fresh.size()) / static_cast<double>(nTarget);
        nodeUISignals.ShowInitMessage(
            FormatString(RuntimeFormat(TranslateText("Loading wallet... (%3.2f %%)").c_str()), dProgress));
    }
    // Nobody gets an address whose key a power cut could still take.
    if (!writer.WriteRecord([](CWalletDB& db) { return db.Sync(); }))
        throw std::runtime_error("TopUpKeyPool() : the disk cannot store the generated keys");
    // Before the merge, which empties `fresh`.
    for (const auto& [nIndex, record] : fresh)
        mapPoolIndexByKey[record.vchPubKey.GetID()] = nIndex;
    mapKeyPool.merge(fresh);
    return true;
}

// After encryption: what was made before may lie in old copies of the file, in the clear.
bool CKeyPool::NewKeyPool()
{
    const CWalletWriter::CSharedHandle handle(writer);
    // The record goes first, then the entry in memory. When an erasure fails, the pool still has
    // just the keys whose records are left.
    for (; !mapKeyPool.empty(); mapKeyPool.erase(mapKeyPool.begin()))
        if (!writer.WriteRecord([&](CWalletDB& db) { return db.ErasePool(mapKeyPool.begin()->first); }))
            return false;
    mapPoolIndexByKey.clear();
    // Keys on loan have lower numbers, so ReturnPoolKey will not take them back. With 100 as the
    // last number this becomes 101, and key 57 is erased when it returns.
    nFirstPoolIndex = nLastPoolIndex + 1;
    if (!TopUpKeyPool())
        return false;
    LogFormat("CWallet::NewKeyPool wrote %d new keys\n", mapKeyPool.size());
    return true;
}

// Nobody could spend what is paid to a key that the file has lost. The next start must not offer it either, when the
// wallet is locked and cannot tell.
void CKeyPool::DropLostPoolKeys()
{
    // Collected first, as DropPoolKeys erases from the map that is walked here.
    std::vector<int64_t> vLost;
    for (const auto& [nIndex, record] : mapKeyPool)
        if (const CKeyID id = record.vchPubKey.GetID(); !keys.ContainsKey(id) || keys.IsDamagedKey(id))
            vLost.push_back(nIndex);
    if (vLost.empty())
        return;
    LogFormat("%u keys of the key pool are lost or damaged\n", vLost.size());
    DropPoolKeys(vLost);
}

// Whoever pays a key was given it, before this file came back from a backup, or by another copy of it. The next start
// looks again, so that nothing depends on what can be written here.
void CKeyPool::DropPaidPoolKeys(const CTransaction& tx)
{
    for (const CTxOut& txout : tx.vout) {
        CTxDestination destination;
        const CKeyID* pId =
            ExtractScriptDestination(txout.scriptPubKey, destination) ? std::get_if<CKeyID>(&destination) : nullptr;
        const auto paid = pId ? mapPoolIndexByKey.find(*pId) : mapPoolIndexByKey.end();
        if (paid == mapPoolIndexByKey.end())
            continue;
        // A copy, since DropPoolKeys erases the entry that `paid` points to.
        const int64_t nIndex = paid->second;
        // Keys are handed out by rising number, so those before the paid one count as given out,
        // too. If 7 is paid, all up to 7 leave the pool, and one of them that is on loan is erased
        // on its return.
        nFirstPoolIndex = std::max(nFirstPoolIndex, nIndex + 1);
        std::vector<int64_t> vGivenOut;
        for (auto item = mapKeyPool.begin(); item != mapKeyPool.end() && item->first <= nIndex; ++item)
            vGivenOut.push_back(item->first);
        // The paid key was on loan, and no lower one is in stock. Its record is left to
        // KeepPoolKey or ReturnPoolKey.
        if (vGivenOut.empty())
            continue;
        LogFormat("keypool drop up to %d, which was paid\n", nIndex);
        DropPoolKeys(vGivenOut);
    }
}

// Each number must be in mapKeyPool, as the end of the map is not checked for. Memory comes first,
// so the keys are not offered again in this run whatever becomes of the write.
void CKeyPool::DropPoolKeys(const std::vector<int64_t>& indices)
{
    for (const int64_t nIndex : indices) {
        const auto item = mapKeyPool.find(nIndex);
        mapPoolIndexByKey.erase(item->second.vchPubKey.GetID());
        mapKeyPool.erase(item);
    }
    writer.WriteTogether([&indices](CWalletDB& db) {
        return std::ranges::all_of(indices, [&db](int64_t nIndex) { return db.ErasePool(nIndex); });
    });
}

int64_t CKeyPool::ReserveKeyFromKeyPool(CPoolKeyRecord& record)
{
    try {
        // False for a locked wallet does not matter here: the keys in stock can be given out
        // without their secrets.
        TopUpKeyPool();
    } catch (const std::runtime_error& error) {
        LogFormat("The key pool cannot be filled: %s\n", error.what()); // there may be keys left
    }
    if (mapKeyPool.empty())
        return -1;
    // The lowest number, and so the oldest key.
    const int64_t nIndex = mapKeyPool.begin()->first;
    record = mapKeyPool.begin()->second;
    mapKeyPool.erase(mapKeyPool.begin());
    LogFormat("keypool reserve %d\n", nIndex);
    return nIndex;
}

// A key whose record stayed would come back at the next start, and one address would serve two payers.
bool CKeyPool::KeepPoolKey(int64_t nIndex, const CPoolKeyRecord& record)
{
    // On failure the key stays on loan, and the caller may try again or return it.
    if (!writer.WriteRecord([&](CWalletDB& db) { return db.ErasePool(nIndex); }))
        return false;
    mapPoolIndexByKey.erase(record.vchPubKey.GetID());
    LogFormat("keypool keep %d\n", nIndex);
    return true;
}

void CKeyPool::ReturnPoolKey(int64_t nIndex, const CPoolKeyRecord& record)
{
    // The pool was renewed or a payment came while the key was on loan.
    if (nIndex < nFirstPoolIndex) {
        KeepPoolKey(nIndex, record);
        return;
    }
    mapKeyPool[nIndex] = record;
    LogFormat("keypool return %d\n", nIndex);
}

bool CKeyPool::DrawKeyFromPool(CPubKey& pubkey)
{
    CPoolKeyRecord record;
    const int64_t nIndex = ReserveKeyFromKeyPool(record);
    if (nIndex == -1) {
        if (keys.IsLocked())
            return false;
        // The pool is empty but the wallet can make keys, so this one never gets a number.
        pubkey = keys.GenerateNewKey();
        return true;
    }
    if (!KeepPoolKey(nIndex, record)) {
        // Not handed out, because its record could offer it again after a restart.
        ReturnPoolKey(nIndex, record);
        return false;
    }
    pubkey = record.vchPubKey;
    return true;
}

int64_t CKeyPool::GetOldestPoolKeyTime() const
{
    // Without keys in stock the answer is now. Keys on loan are not counted.
    return mapKeyPool.empty() ? GetTime() : mapKeyPool.begin()->second.nTime;
}

std::set<CKeyID> CKeyPool::GetAllReserveKeyHashes() const
{
    std::set<CKeyID> ids;
    for (const auto& [nIndex, record] : mapKeyPool)
        ids.insert(record.vchPubKey.GetID());
    return ids;
}

void CKeyPool::ForgetPoolKeys()
{
    // Only in memory. The records in the file and the two counters stay.
    mapKeyPool.clear();
    mapPoolIndexByKey.clear();
}

bool CPoolKeyReservation::Reserve(CPubKey& pubkey)
{
    // A second call gives the same key again, until Keep or Return ends the reservation.
    if (nIndex == -1) {
        LOCK(wallet.cs_wallet);
        nIndex = wallet.keyPool.ReserveKeyFromKeyPool(record);
    }
    pubkey = record.vchPubKey;
    return nIndex != -1;
}

bool CPoolKeyReservation::Keep()
{
    LOCK(wallet.cs_wallet);
    // On failure the number is kept, so that the key can still be returned. With nothing reserved,
    // Keep succeeds.
    if (nIndex != -1 && !wallet.keyPool.KeepPoolKey(nIndex, record))
        return false;
    nIndex = -1;
    return true;
}

void CPoolKeyReservation::Return()
{
    // Nothing to do after Keep has succeeded, so a caller may always end with Return.
    if (nIndex == -1)
        return;
    LOCK(wallet.cs_wallet);
    wallet.keyPool.ReturnPoolKey(nIndex, record);
    nIndex = -1;
}
