#pragma once

#include "foundation/data_stream.h"
#include "foundation/uint256.h"

#include <cstdint>
#include <string>
#include <vector>

class CAddressBook;
class CKeyPool;
class CWallet;
class CWalletDB;
class CWalletHistory;
class CWalletLedger;
enum class WalletLoadResult;

// Fills a wallet from its file. The caller holds cs_wallet.
class CWalletLoader
{
public:
    CWalletLoader(CWallet& walletIn, CWalletDB& dbIn);

    WalletLoadResult Load();

private:
    struct RecordType;
    static const RecordType* FindRecordType(const std::string& strType);

    // False for a damaged record, which is logged. `strType` is what it would have been.
    bool ReadRecord(CDataStream& key, CDataStream& value, std::string& strType);
    void ReadTx(CDataStream& key, CDataStream& value);
    void ReadAccountingRecord(CDataStream& key, CDataStream& value);
    void ReadScript(CDataStream& value);

    WalletLoadResult ReadAllRecords();
    void DropNeedlessWatchMarks();
    bool AssignOrderPositions();
    void FillHistory();

    CWallet& wallet;
    CAddressBook& addressBook;
    CKeyPool& keyPool;
    CWalletLedger& ledger;
    CWalletHistory& history;
    CWalletDB& db;
    uint32_t nPlainKeys = 0;
    uint32_t nCryptedKeys = 0;
    uint32_t nKeyInfoRecords = 0;
    int32_t nFileVersion = 0;
    bool fMissingOrder = false;        // something has no place in the history
    std::vector<uint256> vTxToRewrite; // in an old form
};
