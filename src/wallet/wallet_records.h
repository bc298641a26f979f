#pragma once

#include "foundation/amount.h"
#include "foundation/clock.h"
#include "foundation/secure_memory.h"
#include "foundation/serialize.h"
#include "script/key.h"
#include "wallet/crypter.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

// What the wallet's file holds besides transactions, as CWalletDB reads and writes it. Many records begin with the
// version of the program that wrote them, which means nothing to the reader.

// The version field, wherever a record has one.
struct CWriterVersion
{
    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        ::Serialize(stream, int32_t{stream.GetVersion()});
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        int32_t nIgnored;
        ::Unserialize(stream, nIgnored);
    }
};

// When a key was made.
struct CKeyCreationInfo
{
    static constexpr int32_t CURRENT_VERSION = 1;

    int32_t nVersion = CURRENT_VERSION;
    int64_t nCreateTime = 0; // 0 when not known

    CKeyCreationInfo() = default;
    explicit CKeyCreationInfo(int64_t nCreateTimeIn) : nCreateTime(nCreateTimeIn) {}

    SERIALIZE_FIELDS(nVersion, nCreateTime)
};

// A key that waits in the key pool.
struct CPoolKeyRecord
{
    int64_t nTime = GetTime(); // when it was made
    CPubKey vchPubKey;

    CPoolKeyRecord() = default;
    explicit CPoolKeyRecord(const CPubKey& pubkey) : vchPubKey(pubkey) {}

    SERIALIZE_FIELDS(CWriterVersion(), nTime, vchPubKey)
};

// A private key as very old wallets keep it.
struct CWalletKeyRecord
{
    CPrivKey vchPrivKey;
    int64_t nTimeCreated = 0;
    int64_t nTimeExpires = 0;
    std::string strComment;

    SERIALIZE_FIELDS(CWriterVersion(), vchPrivKey, nTimeCreated, nTimeExpires, LimitedString(strComment, 65'536))
};

// The address at which an account receives.
struct CAccountRecord
{
    CPubKey vchPubKey;

    SERIALIZE_FIELDS(CWriterVersion(), vchPubKey)
};

// Texts by name. Some fields of a record travel among them.
using Attributes = std::map<std::string, std::string>;

// The record's place in the wallet's history: under "n", which is missing for -1.
void PutOrderPosition(Attributes& attributes, int64_t nOrderPosition);
int64_t TakeOrderPosition(Attributes& attributes);

// One side of a move of money between two accounts of the wallet, which no transaction shows.
struct CAccountingRecord
{
    static constexpr size_t MAX_TEXT = 65'536;

    std::string strAccount; // this and the number are the record's key
    uint64_t nEntryNo = 0;
    CAmount nCreditDebit = 0;
    int64_t nTime = 0; // seconds since 1970
    std::string strOtherAccount;
    std::string strComment; // ends at its first NUL
    Attributes mapAttributes;
    int64_t nOrderPosition = -1;         // in the wallet's history; -1 for none
    std::vector<unsigned char> vchExtra; // what newer versions may have added

    // Whether its texts are short enough to be read back.
    bool IsStorable() const;

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        SerializeMany(stream, CWriterVersion(), nCreditDebit, nTime, strOtherAccount, PackComment());
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        std::string strPacked;
        UnserializeMany(stream, CWriterVersion(), nCreditDebit, nTime, LimitedString(strOtherAccount, MAX_TEXT),
                        LimitedString(strPacked, MAX_TEXT));
        UnpackComment(strPacked);
    }

private:
    // The attributes and the extra bytes follow the comment, behind a NUL.
    std::string PackComment() const;
    void UnpackComment(const std::string& strPacked);
};
