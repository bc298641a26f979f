/*
 * Reads a wallet's database file into its key store, address book, key pool, ledger and history.
 * CWallet::LoadWallet takes the wallet lock and runs Load, which checks the minimum version, sends
 * each record to the reader for its type, and then settles what depends on all records together:
 * watch marks, missing keys, order positions. A reader reports a bad record by throwing;
 * ReadRecord turns that into false, and ReadAllRecords into the worst result so far. Load writes
 * to the file only when that result is Ok.
 */
#include "wallet/wallet_loader.h"

#include "chainstate/validation_state.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/version.h"
#include "script/address.h"
#include "validation/transaction_checks.h"
#include "wallet/address_book.h"
#include "wallet/database_environment.h"
#include "wallet/key_pool.h"
#include "wallet/key_records.h"
#include "wallet/wallet.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_ledger.h"

#include <boost/thread/thread.hpp>

#include <algorithm>

namespace {

// Takes just the address from the front of the key and leaves the rest in the stream, where
// "destdata" finds the name of its entry.
CTxDestination TakeDestination(CDataStream& key)
{
    return CEncodedAddress(Take<std::string>(key)).GetDestination();
}

} // namespace

CWalletLoader::CWalletLoader(CWallet& walletIn, CWalletDB& dbIn)
    : wallet(walletIn),
      addressBook(walletIn.addressBook),
      keyPool(walletIn.keyPool),
      ledger(walletIn.ledger),
      history(walletIn.history),
      db(dbIn)
{
    // The loader fills the wallet's parts through references, so the caller keeps this lock until
    // Load has returned.
    wallet.cs_wallet.AssertHeld();
}

// One row of the table in FindRecordType. Read is a plain function pointer, so the lambdas capture
// nothing and get the loader and the wallet as arguments.
struct CWalletLoader::RecordType
{
    const char* pszName;
    void (*Read)(CWalletLoader& loader, CWallet& wallet, CDataStream& key, CDataStream& value);
};

// The others are read by those who need them, or come from newer versions.
const CWalletLoader::RecordType* CWalletLoader::FindRecordType(const std::string& strType)
{
    // The name must match exactly. When a reader runs, the type has already been taken from the
    // key, so it begins with what follows. An unknown type gives null, which ReadRecord counts as
    // a success.
    static constexpr RecordType kTypes[] = {
        {"name", [](CWalletLoader& loader, auto&, CDataStream& key,
                    CDataStream& value) { value >> loader.addressBook.mapAddressBook[TakeDestination(key)].name; }},
        {"purpose",
         [](CWalletLoader& loader, auto&, CDataStream& key, CDataStream& value) {
             value >> loader.addressBook.mapAddressBook[TakeDestination(key)].purpose;
         }},
        {"destdata",
         [](CWalletLoader& loader, auto&, CDataStream& key, CDataStream& value) {
             // This key holds two strings, the address and then the entry's name, and they must be
             // taken in that order.
             auto& mapData = loader.addressBook.mapAddressBook[TakeDestination(key)].mapData;
             value >> mapData[Take<std::string>(key)];
         }},
        {"tx",
         [](CWalletLoader& loader, CWallet&, CDataStream& key, CDataStream& value) { loader.ReadTx(key, value); }},
        {"acentry", [](CWalletLoader& loader, CWallet&, CDataStream& key,
                       CDataStream& value) { loader.ReadAccountingRecord(key, value); }},
        {"key",
         [](CWalletLoader& loader, CWallet& wallet, CDataStream& key, CDataStream& value) {
             ++loader.nPlainKeys;
             const auto [pubkey, secret] = ReadPlainKey("key", key, value);
             // The qualified call goes straight to the key store, past anything CWallet does under
             // the same name.
             if (!wallet.CCryptoKeyStore::AddKeyWithPubKey(secret, pubkey))
                 ThrowDamaged("LoadKey failed");
         }},
        {"wkey",
         [](auto&, CWallet& wallet, CDataStream& key, CDataStream& value) {
             const auto [pubkey, secret] = ReadPlainKey("wkey", key, value);
             if (!wallet.CCryptoKeyStore::AddKeyWithPubKey(secret, pubkey))
                 ThrowDamaged("LoadKey failed");
         }},
        {"ckey",
         [](CWalletLoader& loader, CWallet& wallet, CDataStream& key, CDataStream& value) {
             // Counted before it is read, so that a damaged encrypted key still makes Load look
             // for a master key.
             ++loader.nCryptedKeys;
             const auto [pubkey, vchCryptedSecret] = ReadCryptedKey(key, value);
             if (!wallet.CCryptoKeyStore::AddCryptedKey(pubkey, vchCryptedSecret))
                 ThrowDamaged("LoadCryptedKey failed");
         }},
        {"mkey",
         [](auto&, CWallet& wallet, CDataStream& key, CDataStream& value) {
             wallet.cs_wallet.AssertHeld();
             const auto nId = Take<uint32_t>(key);
             // An id that is already there is not replaced: the first record stays and the second
             // counts as damaged.
             if (!wallet.mapMasterKeyRecords.emplace(nId, Take<CMasterKey>(value)).second)
                 ThrowDamaged(FormatString("duplicate CMasterKey id %u", nId));
             // The highest id is kept, so the records may come in any order.
             wallet.nLastMasterKeyId = std::max(wallet.nLastMasterKeyId, nId);
         }},
        {"keymeta",
         [](CWalletLoader& loader, CWallet& wallet, CDataStream& key, CDataStream& value) {
             const CKeyID id = Take<CPubKey>(key).GetID();
             wallet.NoteKeyTime(id, Take<CKeyCreationInfo>(value));
             ++loader.nKeyInfoRecords;
         }},
        {"pool",
         [](CWalletLoader& loader, CWallet& wallet, CDataStream& key, CDataStream& value) {
             wallet.cs_wallet.AssertHeld();
             const auto nIndex = Take<int64_t>(key);
             // The two maps mirror each other, index to key and key to index, and must be filled
             // together. The time is added with emplace, which leaves alone an entry that the key
             // already has.
             const auto poolKey = Take<CPoolKeyRecord>(value);
             loader.keyPool.mapKeyPool[nIndex] = poolKey;
             loader.keyPool.mapPoolIndexByKey[poolKey.vchPubKey.GetID()] = nIndex;
             loader.keyPool.nLastPoolIndex = std::max(loader.keyPool.nLastPoolIndex, nIndex);
             // Until its own record follows.
             wallet.mapKeyCreationInfo.emplace(poolKey.vchPubKey.GetID(), CKeyCreationInfo(poolKey.nTime));
         }},
        {"defaultkey",
         [](auto&, CWallet& wallet, CDataStream&, CDataStream& value) {
             wallet.cs_wallet.AssertHeld();
             value >> wallet.vchDefaultKey;
         }},
        {"cscript",
         [](CWalletLoader& loader, CWallet&, CDataStream&, CDataStream& value) { loader.ReadScript(value); }},
        {"watchs",
         [](auto&, CWallet& wallet, CDataStream& key, CDataStream& value) {
             wallet.cs_wallet.AssertHeld();
             wallet.nEarliestKeyTime = 1; // nobody knows how old it is
             // Only '1' sets the mark. A record with another value is read without error and adds
             // no script.
             if (Take<char>(value) == '1')
                 wallet.CBasicKeyStore::AddWatchScript(Take<CScript>(key));
         }},
        {"multisig",
         [](auto&, CWallet& wallet, CDataStream& key, CDataStream& value) {
             wallet.cs_wallet.AssertHeld();
             wallet.nEarliestKeyTime = 1;
             if (Take<char>(value) == '1')
                 wallet.CBasicKeyStore::AddMultiSigScript(Take<CScript>(key));
         }},
        {"orderposnext",
         [](CWalletLoader& loader, auto&, CDataStream&, CDataStream& value) { value >> loader.history.nOrderPosNext; }},
        {"version",
         [](CWalletLoader& loader, CWallet&, CDataStream&, CDataStream& value) {
             value >> loader.nFileVersion;
             if (loader.nFileVersion == 10'300)
                 loader.nFileVersion = 300;
         }},
        {"stakeSplitThreshold",
         [](auto&, CWallet& wallet, CDataStream&, CDataStream& value) {
             wallet.cs_wallet.AssertHeld();
             value >> wallet.nStakeSplitThreshold;
         }},
        {"autocombinesettings",
         [](auto&, CWallet& wallet, CDataStream&, CDataStream& value) {
             wallet.cs_wallet.AssertHeld();
             value >> wallet.fAutoCombine >> wallet.nCombineThreshold;
         }},
        {"msettingsv2",
         [](auto&, CWallet& wallet, CDataStream&, CDataStream& value) {
             CMultiSendSettings& settings = wallet.multiSend.settings;
             value >> settings.fOnStake >> settings.fOnMasternodeReward >> settings.nLastHeight;
         }},
        {"multisend",
         [](auto&, CWallet& wallet, CDataStream&, CDataStream& value) {
             const auto entry = Take<std::pair<std::string, int32_t>>(value);
             // An entry whose address does not parse is left out silently; the record still counts
             // as read.
             if (CEncodedAddress(entry.first).IsValid())
                 wallet.multiSend.settings.vEntries.push_back(entry);
         }},
        {"mdisabled",
         [](auto&, CWallet& wallet, CDataStream&, CDataStream& value) {
             wallet.multiSend.settings.vDisabled.push_back(Take<std::string>(value));
         }},
    };
    const auto type = std::find_if(std::begin(kTypes), std::end(kTypes),
                                   [&strType](const RecordType& candidate) { return strType == candidate.pszName; });
    return type == std::end(kTypes) ? nullptr : type;
}

// The type is handed back through strType before its reader runs, so the caller knows what kind of
// record failed even when the reader throws.
bool CWalletLoader::ReadRecord(CDataStream& key, CDataStream& value, std::string& strType)
{
    try {
        key >> strType;
        if (const RecordType* const pType = FindRecordType(strType))
            pType->Read(*this, wallet, key, value);
        return true;
    } catch (const std::exception& e) {
        LogFormat("%s\n", e.what());
        return false;
    }
}

void CWalletLoader::ReadTx(CDataStream& key, CDataStream& value)
{
    const auto txid = Take<uint256>(key);
    auto wtx = Take<CWalletTx>(value);
    CValidationState state;
    // The key repeats the txid. Comparing it with the hash of what was read catches a transaction
    // that still parses but is not the one stored under this key.
    if (!CheckTransaction(wtx, state) || !state.IsValid() || wtx.GetHash() != txid)
        ThrowDamaged("invalid transaction " + txid.ToHex());

    // Old versions kept other things in this field.
    const uint32_t nOld = wtx.fReceivedTimeIsTxTime;
    // Both ends belong to the range. With 31500 in the field and the bytes 1 and 0 and a string
    // left in the value, the flag becomes 1, the second byte is skipped and the string becomes the
    // account. With nothing left, the flag is 0. A field of 1 or 31704 stays as it is.
    if (31'404 <= nOld && nOld <= 31'703) {
        wtx.fReceivedTimeIsTxTime = 0;
        if (value.empty()) {
            LogFormat("LoadWallet() repairing tx ver=%d %s\n", nOld, txid.ToHex());
        } else {
            wtx.fReceivedTimeIsTxTime = Take<unsigned char>(value);
            Take<unsigned char>(value);
            value >> wtx.strFromAccount;
            LogFormat("LoadWallet() upgrading tx ver=%d %d '%s' %s\n", nOld, wtx.fReceivedTimeIsTxTime,
                      wtx.strFromAccount, txid.ToHex());
        }
        // Only noted here. Load writes it after the cursor is gone, and only if the whole file was
        // read without damage.
        vTxToRewrite.push_back(txid);
    }
    // -1 stands for no position. A single one is enough to make Load run AssignOrderPositions over
    // everything.
    fMissingOrder |= wtx.nOrderPosition == -1;
    ledger.LoadTransaction(wtx);
}

void CWalletLoader::ReadAccountingRecord(CDataStream& key, CDataStream& value)
{
    CAccountingRecord record;
    key >> record.strAccount >> record.nEntryNo;
    // Also of a damaged record: its number stays taken.
    auto& nLast = wallet.pEnvironment->nLastAccountingEntryNo;
    // The counter belongs to the database environment and not to this wallet, so it may only be
    // raised.
    nLast = std::max<uint64_t>(nLast, record.nEntryNo);
    value >> record;
    fMissingOrder |= record.nOrderPosition == -1;
    history.listAccountingRecords.push_back(std::move(record));
}

void CWalletLoader::ReadScript(CDataStream& value)
{
    const auto script = Take<CScript>(value);
    // A script of exactly the maximum size is still added. A larger one is left out with a
    // warning, and the record does not count as damaged.
    if (script.size() > MAX_SCRIPT_ELEMENT_SIZE)
        LogFormat("%s: Warning: This wallet contains a redeemScript of size %i which exceeds maximum size %i thus can "
                  "never be redeemed. Do not use address %s.\n",
                  "LoadCScript", script.size(), MAX_SCRIPT_ELEMENT_SIZE, CEncodedAddress(CScriptID(script)).ToBase58());
    else if (!wallet.CBasicKeyStore::AddCScript(script))
        ThrowDamaged("LoadCScript failed");
}

WalletLoadResult CWalletLoader::Load()
{
    wallet.cs_wallet.AssertHeld();
    // Cleared first, so that a file without a "defaultkey" record leaves it invalid. LoadWallet
    // recognizes a first run by that.
    wallet.vchDefaultKey = CPubKey();
    int nMinVersion;
    // Asked before any record is read, so a file that needs a newer program puts nothing into the
    // wallet. nMinVersion has a value only when this returns true.
    if (db.ReadMinVersion(nMinVersion)) {
        if (nMinVersion > ClientVersionNumber)
            return WalletLoadResult::TooNew;
        wallet.nWalletVersion = nMinVersion;
        wallet.nWalletMaxVersion = std::max(wallet.nWalletMaxVersion, nMinVersion);
    }

    WalletLoadResult result = ReadAllRecords();
    // Has to wait for the last record, because a script's keys may come after its watch mark.
    DropNeedlessWatchMarks();
    // This overrides even an Ok from reading: each record may be sound by itself while the keys
    // cannot be used.
    if (nCryptedKeys > 0 && wallet.mapMasterKeyRecords.empty()) {
        LogFormat("The master key is missing: no passphrase can open the encrypted keys\n");
        result = WalletLoadResult::Corrupt;
    }
    // Counts the keys of which the creation time is known but the key itself was not loaded.
    wallet.nMissingKeys = static_cast<size_t>(std::ranges::count_if(
        wallet.mapKeyCreationInfo, [this](const auto& item) { return !wallet.ContainsKey(item.first); }));
    LogFormat("nFileVersion = %d\n", nFileVersion);
    LogFormat("Keys: %u plaintext, %u encrypted, %u w/ metadata, %u total\n", nPlainKeys, nCryptedKeys, nKeyInfoRecords,
              nPlainKeys + nCryptedKeys);
    // With 100 keys and 98 "keymeta" records, at least two keys have no time of their own, so the
    // earliest time cannot be relied on.
    if (nPlainKeys + nCryptedKeys != nKeyInfoRecords)
        wallet.nEarliestKeyTime = 1; // some key may be as old as the chain

    // Nothing is written into a damaged file.
    if (result != WalletLoadResult::Ok) {
        // What could be read is still put in order, though some items may have the position -1
        // here.
        FillHistory();
        return result;
    }
    // at() finds each of them, because ReadTx hands every id it notes to the ledger as well.
    for (const uint256& txid : vTxToRewrite)
        db.WriteTx(txid, ledger.mapWallet.at(txid)); // else the next time
    // LoadWallet answers this result by rewriting the file and forgetting the pool's keys.
    if (nCryptedKeys > 0 && (nFileVersion == 40'000 || nFileVersion == 50'000))
        return WalletLoadResult::NeedRewrite;
    if (nFileVersion < ClientVersionNumber)
        db.WriteVersion(ClientVersionNumber);
    if (fMissingOrder && !AssignOrderPositions())
        return WalletLoadResult::Fail;
    // Comes after AssignOrderPositions, because the history is keyed by the positions as they are
    // at this moment.
    FillHistory();
    return WalletLoadResult::Ok;
}

WalletLoadResult CWalletLoader::ReadAllRecords()
{
    auto worst = WalletLoadResult::Ok;
    CDBCursor cursor = db.OpenCursor();
    CRecordStream key, value;
    for (;;) {
        // Lets a shutdown interrupt a long load: the exception passes through Load, and unwinding
        // destroys the cursor.
        boost::this_thread::interruption_point();
        const CursorResult result = cursor.Next(key, value);
        if (result == CursorResult::End)
            return worst;
        // Without a working cursor the remaining records cannot be reached, so this ends the loop,
        // unlike a single bad record.
        if (result == CursorResult::Error) {
            LogFormat("Error reading next record from wallet database\n");
            return WalletLoadResult::Corrupt;
        }
        std::string strType;
        if (ReadRecord(key, value, strType))
            continue;
        // The result only gets worse. A bad "tx", then a bad key, then a bad "name" give
        // NoncriticalError, Corrupt and again Corrupt.
        if (IsKeyRecordType(strType))
            worst = WalletLoadResult::Corrupt;
        else if (worst == WalletLoadResult::Ok)
            worst = WalletLoadResult::NoncriticalError;
        // A -rescan that the user has set himself keeps his value.
        if (strType == "tx")
            SetFlagIfUnset("-rescan", true); // the chain still has it
    }
}

// Who could only watch an address may have got its keys later. The repair of a damaged file also finds marks that were
// deleted then: they must not lock him out.
void CWalletLoader::DropNeedlessWatchMarks()
{
    LOCK(wallet.cs_KeyStore);
    // Loops over a copy, because the body changes the set itself.
    for (const CScript& script : std::set(wallet.setWatchOnlyScripts)) {
        // The mark goes before IsMine is asked, so that the answer rests on keys and multisig
        // scripts alone. If they do not make it ours, the mark comes back. The lock keeps others
        // from seeing the moment between.
        wallet.CBasicKeyStore::RemoveWatchScript(script);
        if (!(IsMine(wallet, script) & (OWN_SPENDABLE | OWN_MULTISIG)))
            wallet.CBasicKeyStore::AddWatchScript(script);
    }
}

// Old files know only times. What has no position gets one by its time, and moves on what follows.
bool CWalletLoader::AssignOrderPositions()
{
    // In each pair one pointer is set and the other null. Items with equal times stay in the order
    // of insertion, so transactions come before accounting records.
    std::multimap<int64_t, std::pair<CWalletTx*, CAccountingRecord*>> mapByTime;
    for (auto& [txid, wtx] : ledger.mapWallet)
        mapByTime.emplace(wtx.nReceivedTime, std::pair(&wtx, nullptr));
    for (CAccountingRecord& record : history.listAccountingRecords)
        mapByTime.emplace(record.nTime, std::pair(nullptr, &record));

    history.nOrderPosNext = 0;
    std::vector<int64_t> vAssigned; // ascending
    for (const auto& [nTime, item] : mapByTime) {
        const auto [pWtx, pRecord] = item;
        // A reference, so the new position goes straight into the transaction or record.
        int64_t& nPosition = pWtx != nullptr ? pWtx->nOrderPosition : pRecord->nOrderPosition;
        int64_t nMove = 0;
        if (nPosition == -1) {
            nPosition = history.nOrderPosNext++;
            vAssigned.push_back(nPosition);
        } else {
            // Moves a position up by the number of newly given ones at or below it. If A is older
            // and has none, and B has 0, A gets 0; B finds one such position and moves to 1, and
            // the next free one is 2. The search needs vAssigned sorted, which holds because
            // nOrderPosNext never falls within the loop.
            nMove = std::upper_bound(vAssigned.begin(), vAssigned.end(), nPosition) - vAssigned.begin();
            nPosition += nMove;
            history.nOrderPosNext = std::max(history.nOrderPosNext, nPosition + 1);
            // Nothing has changed, so nothing is written. A newly given position does not pass
            // here and always reaches the write.
            if (nMove == 0)
                continue;
        }
        // The first failed write ends it, and Load returns Fail. Positions already changed in
        // memory stay changed.
        if (!(pWtx != nullptr ? db.WriteTx(pWtx->GetHash(), *pWtx) : db.WriteAccountingRecord(*pRecord)))
            return false;
    }
    return db.WriteOrderPosNext(history.nOrderPosNext);
}

void CWalletLoader::FillHistory()
{
    // Built from nothing each time. The entries point into the ledger's map and the list of
    // records, so those must outlive them.
    history.mapOrderedItems.clear();
    for (auto& [txid, wtx] : ledger.mapWallet)
        history.mapOrderedItems.emplace(wtx.nOrderPosition, std::pair(&wtx, nullptr));
    for (CAccountingRecord& record : history.listAccountingRecords)
        history.mapOrderedItems.emplace(record.nOrderPosition, std::pair(nullptr, &record));
}

WalletLoadResult CWallet::LoadWallet(bool& fFirstRun)
{
    // A wallet without a file has nothing to load, and fFirstRun keeps the caller's value.
    if (!IsFileBacked())
        return WalletLoadResult::Ok;
    fFirstRun = false;
    {
        LOCK(cs_wallet);
        CWalletDB db(*pEnvironment, strWalletFile, DatabaseMode::Create);
        const WalletLoadResult result = CWalletLoader(*this, db).Load();
        // Asked before the database is closed, and closed before RewriteFile replaces the file.
        const bool fRewrite = db.IsMarkedForRewrite();
        db.Close();
        // Record keys begin with their type, written as its length and its letters, so "\x04pool"
        // is the prefix of the pool records.
        if (result == WalletLoadResult::NeedRewrite) {
            // The key pool of such an old file is made anew.
            if (!writer.RewriteFile("\x04pool"))
                return WalletLoadResult::Fail;
            keyPool.ForgetPoolKeys();
        }
        // The pool is tidied after a NoncriticalError too, although that result is then returned
        // below. Keys that a loaded transaction has already paid must not be handed out again.
        if (result == WalletLoadResult::Ok || result == WalletLoadResult::NoncriticalError) {
            keyPool.DropLostPoolKeys();
            for (const auto& [txid, wtx] : ledger.GetTransactions())
                keyPool.DropPaidPoolKeys(wtx);
        }
        if (result != WalletLoadResult::Ok)
            return result;
        // A failure here is only logged, since the wallet itself has been loaded completely.
        if (fRewrite && !writer.RewriteFile())
            LogFormat("The wallet's old file could not be replaced: it may still hold keys in the clear\n");
        fFirstRun = !vchDefaultKey.IsValid();
    }
    // Sent after the block above has released cs_wallet, so listeners do not run under the lock
    // taken here. Any result but Ok returns earlier and sends nothing.
    nodeUISignals.WalletLoaded(this);
    return WalletLoadResult::Ok;
}

// Moves the transactions from the file into vRemoved. The ledger is not touched, so what is
// already loaded stays in memory.
WalletLoadResult CWallet::ZapTransactions(std::vector<CWalletTx>& vRemoved)
{
    if (!IsFileBacked())
        return WalletLoadResult::Ok;
    LOCK(cs_wallet);
    CWalletDB db(*pEnvironment, strWalletFile, DatabaseMode::Create);
    int nMinVersion;
    // A file from a newer version is refused before anything is taken out of it.
    if (db.ReadMinVersion(nMinVersion) && nMinVersion > ClientVersionNumber)
        return WalletLoadResult::TooNew;
    return db.TakeAllTransactions(vRemoved) ? WalletLoadResult::Ok : WalletLoadResult::Corrupt;
}
