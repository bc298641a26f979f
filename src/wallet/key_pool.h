#pragma once

#include "script/destination.h"
#include "wallet/crypto_keystore.h"
#include "wallet/wallet_records.h"

#include <cstddef>
#include <cstdint>
#include <map>
#include <set>
#include <unordered_map>
#include <vector>

class CTransaction;
class CWallet;
class CWalletKeys;
class CWalletWriter;
struct CWalletSettings;

// The part of a wallet that makes keys in advance, so that a backup covers what will be used later.
class CKeyPool
{
public:
    CKeyPool(CWalletKeys& keysIn, CWalletWriter& writerIn, const CWalletSettings& settingsIn)
        : keys(keysIn), writer(writerIn), settings(settingsIn)
    {}

    // Throws std::runtime_error when keys cannot be stored.
    bool TopUpKeyPool(uint32_t nSize = 0); // 0 is "-keypool"
    bool NewKeyPool();
    bool DrawKeyFromPool(CPubKey& pubkey);
    int64_t GetOldestPoolKeyTime() const;
    size_t GetKeyPoolSize() const { return mapKeyPool.size(); }
    std::set<CKeyID> GetAllReserveKeyHashes() const;

    void DropLostPoolKeys();
    // Takes keys that the transaction pays out of the pool, with all before them.
    void DropPaidPoolKeys(const CTransaction& tx);
    void ForgetPoolKeys(); // which the file has no more

    // For CPoolKeyReservation.
    int64_t ReserveKeyFromKeyPool(CPoolKeyRecord& record); // -1 for none
    bool KeepPoolKey(int64_t nIndex, const CPoolKeyRecord& record);
    void ReturnPoolKey(int64_t nIndex, const CPoolKeyRecord& record);

private:
    friend class CWalletLoader; // from the file

    void DropPoolKeys(const std::vector<int64_t>& indices);

    CWalletKeys& keys;
    CWalletWriter& writer;
    const CWalletSettings& settings;
    std::map<int64_t, CPoolKeyRecord> mapKeyPool;                      // those that are not on loan
    std::unordered_map<CKeyID, int64_t, CKeyIdHash> mapPoolIndexByKey; // also of those on loan
    int64_t nLastPoolIndex = 0;
    int64_t nFirstPoolIndex = 0; // what is older does not come back from a loan
};

// A key on loan from the key pool. It goes back unless it is kept. Takes cs_wallet.
class CPoolKeyReservation
{
public:
    explicit CPoolKeyReservation(CWallet& walletIn) : wallet(walletIn) {}
    ~CPoolKeyReservation() { Return(); }
    CPoolKeyReservation(const CPoolKeyReservation&) = delete;
    CPoolKeyReservation& operator=(const CPoolKeyReservation&) = delete;

    // The same key at every call. False when the pool is empty and no key can be made.
    bool Reserve(CPubKey& pubkey);
    // False when that cannot be written down: the key must not be used then.
    bool Keep();
    void Return();

private:
    CWallet& wallet;
    int64_t nIndex = -1;
    CPoolKeyRecord record;
};
