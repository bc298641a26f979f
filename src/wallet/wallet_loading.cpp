/*
 * Brings a wallet file into memory, mends what old files lack and reports how far the file can be
 * used. LoadWallet takes the lock, opens the database and runs the loader, then acts on its result
 * by rewriting the file, dropping pool entries or announcing the wallet. The loader checks the
 * version, reads the records, and writes to the file just when the result is Ok. Order positions
 * are settled before the history is built from them.
 */
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/version.h"
#include "wallet/database_environment.h"
#include "wallet/key_records.h"
#include "wallet/wallet.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_loader.h"

#include <boost/thread/thread.hpp>

#include <algorithm>

WalletLoadResult CWalletLoader::Load()
{
    // Cleared first, so that a file without a default key leaves it invalid. LoadWallet takes that
    // for a first run.
    wallet.vchDefaultKey = CPubKey();
    int nMinVersion;
    if (db.ReadMinVersion(nMinVersion)) {
        if (nMinVersion > ClientVersionNumber)
            return WalletLoadResult::TooNew;
        wallet.nWalletVersion = nMinVersion;
        wallet.nWalletMaxVersion = std::max(wallet.nWalletMaxVersion, nMinVersion);
    }

    WalletLoadResult result = ReadAllRecords();
    if (nCryptedKeys > 0 && wallet.mapMasterKeyRecords.empty()) {
        LogFormat("The master key is missing: no passphrase can open the encrypted keys\n");
        result = WalletLoadResult::Corrupt;
    }
    wallet.nMissingKeys = static_cast<size_t>(std::ranges::count_if(
        wallet.mapKeyCreationInfo, [this](const auto& item) { return !wallet.ContainsKey(item.first); }));
    LogFormat("nFileVersion = %d\n", nFileVersion);
    LogFormat("Keys: %u plaintext, %u encrypted, %u w/ metadata, %u total\n", nPlainKeys, nCryptedKeys, nKeyInfoRecords,
              nPlainKeys + nCryptedKeys);
    // With 3 keys and 2 info records, for example, the age of one key is unknown, so the earliest
    // time falls back to 1.
    if (nPlainKeys + nCryptedKeys != nKeyInfoRecords)
        wallet.nEarliestKeyTime = 1; // some key may be as old as the chain

    // Nothing is written into a damaged file.
    if (result != WalletLoadResult::Ok) {
        FillHistory();
        return result;
    }
    for (const uint256& txid : vTxToRewrite)
        db.WriteTx(txid, wallet.mapWallet.at(txid)); // else the next time
    // Returns before the version is written and before the history is filled, since LoadWallet
    // rewrites the file and its caller has to load again.
    if (nCryptedKeys > 0 && (nFileVersion == 40'000 || nFileVersion == 50'000))
        return WalletLoadResult::NeedRewrite;
    if (nFileVersion < ClientVersionNumber)
        db.WriteVersion(ClientVersionNumber);
    if (fMissingOrder && !AssignOrderPositions())
        return WalletLoadResult::Fail;
    FillHistory();
    return WalletLoadResult::Ok;
}

WalletLoadResult CWalletLoader::ReadAllRecords()
{
    auto worst = WalletLoadResult::Ok;
    CDBCursor cursor = db.OpenCursor();
    CRecordStream key, value;
    for (;;) {
        boost::this_thread::interruption_point();
        const CursorResult result = cursor.Next(key, value);
        if (result == CursorResult::End)
            return worst;
        if (result == CursorResult::Error) {
            LogFormat("Error reading next record from wallet database\n");
            return WalletLoadResult::Corrupt;
        }
        std::string strType;
        if (ReadRecord(key, value, strType))
            continue;
        // The result only gets worse: a damaged transaction makes it NoncriticalError, a damaged
        // key after that Corrupt, and a damaged name after that leaves it Corrupt.
        if (IsKeyRecordType(strType))
            worst = WalletLoadResult::Corrupt;
        else if (worst == WalletLoadResult::Ok)
            worst = WalletLoadResult::NoncriticalError;
        if (strType == "tx")
            SetFlagIfUnset("-rescan", true); // the chain still has it
    }
}

// Old files know only times. What has no position gets one by its time, and moves on what follows.
bool CWalletLoader::AssignOrderPositions()
{
    // Items of equal time are all kept, transactions before accounting records, as they are
    // inserted in that order. One pointer of each pair is set, and it leads to the wallet's own
    // object, so positions are changed in place.
    std::multimap<int64_t, std::pair<CWalletTx*, CAccountingRecord*>> mapByTime;
    for (auto& [txid, wtx] : wallet.mapWallet)
        mapByTime.emplace(wtx.nReceivedTime, std::pair(&wtx, nullptr));
    for (CAccountingRecord& record : wallet.listAccountingRecords)
        mapByTime.emplace(record.nTime, std::pair(nullptr, &record));

    wallet.nOrderPosNext = 0;
    std::vector<int64_t> vAssigned; // ascending
    for (const auto& [nTime, item] : mapByTime) {
        const auto [pWtx, pRecord] = item;
        int64_t& nPosition = pWtx != nullptr ? pWtx->nOrderPosition : pRecord->nOrderPosition;
        int64_t nMove = 0;
        if (nPosition == -1) {
            nPosition = wallet.nOrderPosNext++;
            vAssigned.push_back(nPosition);
        } else {
            // Counts the newly assigned positions at or below the stored one. With 0 and 2
            // assigned, a stored 5 moves by 2 to 7, and the next free position is then at least 8.
            nMove = std::upper_bound(vAssigned.begin(), vAssigned.end(), nPosition) - vAssigned.begin();
            nPosition += nMove;
            wallet.nOrderPosNext = std::max(wallet.nOrderPosNext, nPosition + 1);
            if (nMove == 0)
                continue;
        }
        if (!(pWtx != nullptr ? db.WriteTx(pWtx->GetHash(), *pWtx) : db.WriteAccountingRecord(*pRecord)))
            return false;
    }
    return db.WriteOrderPosNext(wallet.nOrderPosNext);
}

void CWalletLoader::FillHistory()
{
    // The history holds pointers into mapWallet and listAccountingRecords, so it has to be filled
    // anew when their items are replaced.
    wallet.mapOrderedItems.clear();
    for (auto& [txid, wtx] : wallet.mapWallet)
        wallet.mapOrderedItems.emplace(wtx.nOrderPosition, std::pair(&wtx, nullptr));
    for (CAccountingRecord& record : wallet.listAccountingRecords)
        wallet.mapOrderedItems.emplace(record.nOrderPosition, std::pair(nullptr, &record));
}

WalletLoadResult CWallet::LoadWallet(bool& fFirstRun)
{
    // Without a file fFirstRun keeps the caller's value.
    if (!IsFileBacked())
        return WalletLoadResult::Ok;
    fFirstRun = false;
    {
        LOCK(cs_wallet);
        CWalletDB db(*pEnvironment, strWalletFile, DatabaseMode::Create);
        const WalletLoadResult result = CWalletLoader(*this, db).Load();
        // The mark is read while the database is open. The handle is then closed, because a
        // rewrite below replaces the file.
        const bool fRewrite = db.IsMarkedForRewrite();
        db.Close();
        // The text is the start of a serialized record key: the length byte 4, then "pool".
        // Records that begin so are left out of the new file, and mapKeyPool is cleared to match.
        if (result == WalletLoadResult::NeedRewrite) {
            // The key pool of such an old file is made anew.
            if (!CDB::Rewrite(*pEnvironment, strWalletFile, "\x04pool"))
                return WalletLoadResult::Fail;
            mapKeyPool.clear();
        }
        // After Corrupt the pool entries stay, as a key that is absent from memory may still stand
        // in the file as a damaged record.
        if (result == WalletLoadResult::Ok || result == WalletLoadResult::NoncriticalError)
            DropLostPoolKeys();
        if (result != WalletLoadResult::Ok)
            return result;
        if (fRewrite && !RewriteFile())
            LogFormat("The wallet's old file could not be replaced: it may still hold keys in the clear\n");
        fFirstRun = !vchDefaultKey.IsValid();
    }
    nodeUISignals.WalletLoaded(this);
    return WalletLoadResult::Ok;
}

WalletLoadResult CWallet::ZapTransactions(std::vector<CWalletTx>& vRemoved)
{
    if (!IsFileBacked())
        return WalletLoadResult::Ok;
    // Only the file is changed here, and mapWallet keeps what it had. A wallet should therefore be
    // loaded after this call, not before.
    LOCK(cs_wallet);
    CWalletDB db(*pEnvironment, strWalletFile, DatabaseMode::Create);
    int nMinVersion;
    if (db.ReadMinVersion(nMinVersion) && nMinVersion > ClientVersionNumber)
        return WalletLoadResult::TooNew;
    return db.TakeAllTransactions(vRemoved) ? WalletLoadResult::Ok : WalletLoadResult::Corrupt;
}

bool CWallet::RewriteFile()
{
    return CDB::Rewrite(*pEnvironment, strWalletFile);
}
