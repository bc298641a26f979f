#pragma once

#include "wallet/database.h"
#include "wallet/wallet_records.h"

#include <cstdint>
#include <functional>
#include <list>
#include <string>
#include <utility>
#include <vector>

class CScript;
class CScriptID;
class CWalletTx;
struct CBlockLocator;

// The wallet's file, record by record. Writing overwrites, erasing a missing record succeeds. Addresses are texts, as
// people know them.
class CWalletDB : public CDB
{
public:
    using CDB::CDB;

    bool WriteName(const std::string& strAddress, const std::string& strName);
    bool EraseName(const std::string& strAddress);
    bool WritePurpose(const std::string& strAddress, const std::string& strPurpose);
    bool ErasePurpose(const std::string& strAddress);
    bool WriteDestData(const std::string& strAddress, const std::string& strKey, const std::string& strValue);
    bool EraseDestData(const std::string& strAddress, const std::string& strKey);

    bool WriteTx(const uint256& txid, const CWalletTx& wtx);
    bool EraseTx(const uint256& txid);
    // Removes all transactions and hands them out. The next start looks for them in the chain, if this one does not get
    // that far. False, with nothing removed, when one is damaged.
    bool TakeAllTransactions(std::vector<CWalletTx>& vRemoved);
    bool WriteOrderPosNext(int64_t nOrderPosNext);
    bool WriteBestBlock(const CBlockLocator& locator);
    bool ReadBestBlock(CBlockLocator& locator);

    // Fails for a key that is there: keys are never overwritten. Its address is no longer only watched.
    bool WriteKey(const CPubKey& pubkey, const CPrivKey& privkey, const CKeyCreationInfo& info);
    // The same; the plain key goes.
    bool WriteCryptedKey(const CPubKey& pubkey, const std::vector<unsigned char>& vchCryptedSecret,
                         const CKeyCreationInfo& info);
    bool WriteMasterKey(uint32_t nId, const CMasterKey& masterKey);
    bool WriteCScript(const CScriptID& id, const CScript& redeemScript);
    bool WriteWatchOnly(const CScript& script);
    bool EraseWatchOnly(const CScript& script);
    bool WriteMultiSig(const CScript& script);
    bool EraseMultiSig(const CScript& script);
    bool WriteDefaultKey(const CPubKey& pubkey);
    bool ReadPool(int64_t nIndex, CPoolKeyRecord& keypool);
    bool WritePool(int64_t nIndex, const CPoolKeyRecord& keypool);
    bool ErasePool(int64_t nIndex);

    // The program that wrote the file last, and the oldest one that can read it.
    bool WriteVersion(int nVersion);
    bool ReadMinVersion(int& nVersion);
    bool WriteMinVersion(int nVersion);

    // The key is invalid when the account has none.
    bool ReadAccount(const std::string& strAccount, CAccountRecord& account);
    bool WriteAccount(const std::string& strAccount, const CAccountRecord& account);
    // By account and number.
    bool WriteAccountingRecord(const CAccountingRecord& record);
    // Gives it the next free number. The wallet has been loaded.
    bool AppendAccountingRecord(CAccountingRecord& record);
    // "*" stands for all accounts. Throws std::runtime_error when reading fails.
    std::list<CAccountingRecord> ListAccountCreditDebit(const std::string& strAccount);
    CAmount SumAccountCreditDebit(const std::string& strAccount);

    bool WriteStakeSplitThreshold(uint64_t nStakeSplitThreshold);
    bool WriteAutoCombineSettings(bool fEnable, int64_t nCombineThreshold);
    bool WriteMultiSendSettings(bool fOnStake, bool fOnMasternodeReward, int nLastHeight);
    // Records by place in the list: to replace one, erase the old list, then write the new one.
    bool WriteMultiSendEntries(const std::vector<std::pair<std::string, int>>& vEntries);
    bool EraseMultiSendEntries(const std::vector<std::pair<std::string, int>>& vEntries);
    bool WriteMultiSendDisabled(const std::vector<std::string>& vDisabled);
    bool EraseMultiSendDisabled(const std::vector<std::string>& vDisabled);

    // Runs in a transaction of its own, which leaves no trace after a failure, unless there is one: its caller then
    // takes it back.
    bool AllOrNothing(const std::function<bool()>& work);

private:
    template<typename Entry>
    bool WriteList(const char* pszType, const std::vector<Entry>& list);
    bool EraseList(const char* pszType, size_t nSize);
};
