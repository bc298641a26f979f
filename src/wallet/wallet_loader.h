#pragma once

#include "foundation/data_stream.h"
#include "foundation/uint256.h"
#include "script/key.h"

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

class CWallet;
class CWalletDB;
enum class WalletLoadResult;

// The records whose loss is the loss of money: "key", "wkey", "ckey" and "mkey".
bool IsKeyRecordType(const std::string& strType);

// What follows the type in the key, and the value, of such records. They throw an std::exception with the reason when
// the record is damaged.
std::pair<CPubKey, CKey> ReadPlainKey(const std::string& strType, CDataStream& key, CDataStream& value);
std::pair<CPubKey, std::vector<unsigned char>> ReadCryptedKey(CDataStream& key, CDataStream& value);

// Fills a wallet from its file. The caller holds cs_wallet.
class CWalletLoader
{
public:
    CWalletLoader(CWallet& walletIn, CWalletDB& dbIn) : wallet(walletIn), db(dbIn) {}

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
    bool AssignOrderPositions();
    void FillHistory();

    CWallet& wallet;
    CWalletDB& db;
    uint32_t nPlainKeys = 0;
    uint32_t nCryptedKeys = 0;
    uint32_t nKeyInfoRecords = 0;
    int32_t nFileVersion = 0;
    bool fMissingOrder = false;        // something has no place in the history
    std::vector<uint256> vTxToRewrite; // in an old form
};
