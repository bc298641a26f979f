/*
 * Stores the wallet as typed records: a method builds a key from a type text and whatever tells
 * the record apart, then hands it to Read, Write or Erase of the CDB base. Changes of several
 * records go through AllOrNothing, so that a failure halfway can be taken back as a whole. Scans
 * put a cursor on the first possible key of a type and stop at the first key that no longer
 * belongs, which relies on keys being sorted by their bytes. They read the fields of a key in the
 * order in which Key put them there.
 */
#include "wallet/wallet_database.h"

#include "chaindata/script.h"
#include "chainstate/active_chain.h"
#include "hashing/double_sha256.h"
#include "script/standard.h"
#include "wallet/database_environment.h"
#include "wallet/wallet_tx.h"

#include <algorithm>
#include <stdexcept>

namespace {

constexpr char kMarked = '1'; // the value of a record that has nothing but its key

// The key of a record: its type, and what tells it from others of that type.
std::string Key(const char* pszType)
{
    // Becomes a std::string, which is stored with its length in front: "name" turns into 04
    // 6e616d65.
    return pszType;
}

template<typename Field>
std::pair<std::string, Field> Key(const char* pszType, const Field& field)
{
    return {pszType, field};
}

template<typename Field, typename Second>
std::pair<std::string, std::pair<Field, Second>> Key(const char* pszType, const Field& field, const Second& second)
{
    // Pairs leave no mark of their own in the file, so the nesting vanishes: type, field and
    // second simply follow each other, and a scan can read them back with three plain >>.
    return {pszType, {field, second}};
}

} // namespace

bool CWalletDB::AllOrNothing(const std::function<bool()>& work)
{
    // Joins the transaction that is open. A failure is only reported here, so whoever began it
    // must abort on false, or the steps done so far could still be committed.
    if (IsInTxn())
        return work();
    // The order counts: work does not run without a transaction, and nothing is committed unless
    // work returned true.
    if (BeginTxn() && work() && CommitTxn())
        return true;
    // Reached when beginning, working or committing failed.
    AbortTxn();
    return false;
}

bool CWalletDB::WriteName(const std::string& strAddress, const std::string& strName)
{
    return Write(Key("name", strAddress), strName);
}

bool CWalletDB::EraseName(const std::string& strAddress)
{
    return Erase(Key("name", strAddress));
}

bool CWalletDB::WritePurpose(const std::string& strAddress, const std::string& strPurpose)
{
    return Write(Key("purpose", strAddress), strPurpose);
}

bool CWalletDB::ErasePurpose(const std::string& strAddress)
{
    return Erase(Key("purpose", strAddress));
}

bool CWalletDB::WriteDestData(const std::string& strAddress, const std::string& strKey, const std::string& strValue)
{
    return Write(Key("destdata", strAddress, strKey), strValue);
}

bool CWalletDB::EraseDestData(const std::string& strAddress, const std::string& strKey)
{
    return Erase(Key("destdata", strAddress, strKey));
}

bool CWalletDB::WriteTx(const uint256& txid, const CWalletTx& wtx)
{
    return Write(Key("tx", txid), wtx);
}

bool CWalletDB::EraseTx(const uint256& txid)
{
    return Erase(Key("tx", txid));
}

// Works in two passes: first it reads every transaction, then it erases them in one go. A damaged
// record ends the first pass, before anything has been touched. After a failure vRemoved may hold
// a part of the list.
bool CWalletDB::TakeAllTransactions(std::vector<CWalletTx>& vRemoved)
{
    vRemoved.clear();
    CRecordStream key, value;
    // The type alone is the beginning of every transaction's key and sorts before them all, so the
    // scan starts at the first one.
    key << Key("tx");
    CDBCursor cursor = OpenCursor();
    for (auto result = cursor.Seek(key, value); result != CursorResult::End; result = cursor.Next(key, value)) {
        std::string strType;
        if (result == CursorResult::Error)
            return false;
        key >> strType;
        // Keys of one type lie side by side: the first other type means that there are no more
        // transactions.
        if (strType != "tx")
            break;
        try {
            // Read straight into its place in the list. A record that ends too early makes the
            // stream throw.
            value >> vRemoved.emplace_back();
        } catch (const std::ios_base::failure&) {
            return false;
        }
    }
    // The scan is over before the erasing starts, so that no cursor stands on records that are
    // about to go.
    cursor.Close();
    return AllOrNothing([&] {
        // The best block goes in the same transaction, even when the list is empty. If one erasing
        // fails, all_of stops and the best block comes back as well.
        return Erase(Key("bestblock")) && std::all_of(vRemoved.begin(), vRemoved.end(),
                                                      [this](const CWalletTx& wtx) { return EraseTx(wtx.GetHash()); });
    });
}

bool CWalletDB::WriteOrderPosNext(int64_t nOrderPosNext)
{
    return Write(Key("orderposnext"), nOrderPosNext);
}

bool CWalletDB::WriteBestBlock(const CBlockLocator& locator)
{
    return Write(Key("bestblock"), locator);
}

bool CWalletDB::ReadBestBlock(CBlockLocator& locator)
{
    return Read(Key("bestblock"), locator);
}

bool CWalletDB::WriteKey(const CPubKey& pubkey, const CPrivKey& privkey, const CKeyCreationInfo& info)
{
    // It spares the loading a check of each pair of keys.
    CPrivKey both(pubkey.begin(), pubkey.end());
    // The public key comes first, then the private one. The hash in the file depends on this
    // order.
    both.insert(both.end(), privkey.begin(), privkey.end());
    return AllOrNothing([&] {
        // The false forbids overwriting, but keymeta has none and is written first. For a key that
        // is already there the second step fails, and the transaction brings the old keymeta back.
        return Write(Key("keymeta", pubkey), info) &&
               Write(Key("key", pubkey), std::pair(privkey, DoubleSha256(both)), false) &&
               EraseWatchOnly(BuildScriptForDestination(pubkey.GetID()));
    });
}

bool CWalletDB::WriteCryptedKey(const CPubKey& pubkey, const std::vector<unsigned char>& vchCryptedSecret,
                                const CKeyCreationInfo& info)
{
    // The encrypted key enters and the plain one leaves in the same transaction, so the file is
    // never without both. Erasing also succeeds for a key that was never stored in the clear.
    return AllOrNothing([&] {
        return Write(Key("keymeta", pubkey), info) && Write(Key("ckey", pubkey), vchCryptedSecret, false) &&
               Erase(Key("key", pubkey)) && Erase(Key("wkey", pubkey)) &&
               EraseWatchOnly(BuildScriptForDestination(pubkey.GetID()));
    });
}

bool CWalletDB::WriteMasterKey(uint32_t nId, const CMasterKey& masterKey)
{
    return Write(Key("mkey", nId), masterKey);
}

bool CWalletDB::WriteCScript(const CScriptID& id, const CScript& redeemScript)
{
    return Write(Key("cscript", id), redeemScript);
}

// The whole script is in the key of the record, so adding it twice leaves one record.
bool CWalletDB::WriteWatchOnly(const CScript& script)
{
    return Write(Key("watchs", script), kMarked);
}

bool CWalletDB::EraseWatchOnly(const CScript& script)
{
    return Erase(Key("watchs", script));
}

bool CWalletDB::WriteMultiSig(const CScript& script)
{
    return Write(Key("multisig", script), kMarked);
}

bool CWalletDB::EraseMultiSig(const CScript& script)
{
    return Erase(Key("multisig", script));
}

bool CWalletDB::WriteDefaultKey(const CPubKey& pubkey)
{
    return Write(Key("defaultkey"), pubkey);
}

bool CWalletDB::ReadPool(int64_t nIndex, CPoolKeyRecord& keypool)
{
    return Read(Key("pool", nIndex), keypool);
}

bool CWalletDB::WritePool(int64_t nIndex, const CPoolKeyRecord& keypool)
{
    return Write(Key("pool", nIndex), keypool);
}

bool CWalletDB::ErasePool(int64_t nIndex)
{
    return Erase(Key("pool", nIndex));
}

bool CWalletDB::WriteVersion(int nVersion)
{
    return Write(Key("version"), nVersion);
}

bool CWalletDB::ReadMinVersion(int& nVersion)
{
    return Read(Key("minversion"), nVersion);
}

bool CWalletDB::WriteMinVersion(int nVersion)
{
    return Write(Key("minversion"), nVersion);
}

bool CWalletDB::ReadAccount(const std::string& strAccount, CAccountRecord& account)
{
    // Cleared first, so that a key left in the caller's record cannot pass for that of an account
    // that has none.
    account.vchPubKey = CPubKey();
    return Read(Key("acc", strAccount), account);
}

bool CWalletDB::WriteAccount(const std::string& strAccount, const CAccountRecord& account)
{
    return Write(Key("acc", strAccount), account);
}

bool CWalletDB::WriteAccountingRecord(const CAccountingRecord& record)
{
    // A record that is not storable is refused before anything is written.
    return record.IsStorable() && Write(Key("acentry", record.strAccount, record.nEntryNo), record);
}

bool CWalletDB::AppendAccountingRecord(CAccountingRecord& record)
{
    // The counter belongs to the environment, not to this object. It moves on even if the record
    // is then refused, so numbers may have gaps.
    record.nEntryNo = ++environment.nLastAccountingEntryNo;
    return WriteAccountingRecord(record);
}

// The records come in the order of their keys, not of their numbers. Numbers are stored lowest
// byte first, so 256 (00 01) comes before 1 (01 00). Names have their length in front, so "b"
// comes before "aa".
std::list<CAccountingRecord> CWalletDB::ListAccountCreditDebit(const std::string& strAccount)
{
    const bool fAll = strAccount == "*";
    std::list<CAccountingRecord> records;
    CRecordStream key, value;
    // Number 0 is the lowest of an account. For all accounts the scan starts at the empty name,
    // whose length byte 00 sorts before any other.
    key << Key("acentry", fAll ? std::string() : strAccount, uint64_t{0});
    CDBCursor cursor = OpenCursor();
    for (auto result = cursor.Seek(key, value); result != CursorResult::End; result = cursor.Next(key, value)) {
        if (result == CursorResult::Error)
            throw std::runtime_error("CWalletDB::ListAccountCreditDebit() : error scanning DB");
        std::string strType;
        CAccountingRecord record;
        key >> strType;
        if (strType != "acentry")
            break;
        // The value holds neither account nor number. They come from the key, and reading the
        // value below fills in the rest.
        key >> record.strAccount >> record.nEntryNo;
        if (!fAll && record.strAccount != strAccount)
            break;
        value >> record;
        records.push_back(std::move(record));
    }
    return records;
}

CAmount CWalletDB::SumAccountCreditDebit(const std::string& strAccount)
{
    CAmount nSum = 0;
    for (const CAccountingRecord& record : ListAccountCreditDebit(strAccount))
        nSum += record.nCreditDebit;
    return nSum;
}

bool CWalletDB::WriteStakeSplitThreshold(uint64_t nStakeSplitThreshold)
{
    return Write(Key("stakeSplitThreshold"), nStakeSplitThreshold);
}

bool CWalletDB::WriteAutoCombineSettings(bool fEnable, int64_t nCombineThreshold)
{
    return Write(Key("autocombinesettings"), std::pair(fEnable, nCombineThreshold));
}

bool CWalletDB::WriteMultiSendSettings(bool fOnStake, bool fOnMasternodeReward, int nLastHeight)
{
    return Write(Key("msettingsv2"), std::pair(std::pair(fOnStake, fOnMasternodeReward), nLastHeight));
}

// The place in the list is the key, always as four bytes. Only the places of this list are
// written: two entries over an old list of three leave the old record at place 2.
template<typename Entry>
bool CWalletDB::WriteList(const char* pszType, const std::vector<Entry>& list)
{
    return AllOrNothing([&] {
        for (size_t i = 0; i < list.size(); ++i)
            if (!Write(Key(pszType, static_cast<int32_t>(i)), list[i]))
                return false;
        return true;
    });
}

// Needs nothing but the length, which must be that of the list in the file. A shorter one would
// leave the last records behind.
bool CWalletDB::EraseList(const char* pszType, size_t nSize)
{
    return AllOrNothing([&] {
        for (size_t i = 0; i < nSize; ++i)
            if (!Erase(Key(pszType, static_cast<int32_t>(i))))
                return false;
        return true;
    });
}

bool CWalletDB::WriteMultiSendEntries(const std::vector<std::pair<std::string, int>>& vEntries)
{
    return WriteList("multisend", vEntries);
}

bool CWalletDB::EraseMultiSendEntries(const std::vector<std::pair<std::string, int>>& vEntries)
{
    return EraseList("multisend", vEntries.size());
}

bool CWalletDB::WriteMultiSendDisabled(const std::vector<std::string>& vDisabled)
{
    return WriteList("mdisabled", vDisabled);
}

bool CWalletDB::EraseMultiSendDisabled(const std::vector<std::string>& vDisabled)
{
    return EraseList("mdisabled", vDisabled.size());
}
