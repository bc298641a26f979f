#pragma once

#include "script/destination.h"
#include "script/key.h"

#include <map>
#include <set>
#include <string>

class CWalletWriter;

// What the user calls a destination. Labels are the names of accounts too.
struct CAddressBookEntry
{
    std::string name;
    std::string purpose; // "receive", "send" or as the caller says
    std::map<std::string, std::string> mapData;
};

// The part of a wallet that knows destinations by name, and where accounts receive. What cannot be written does not
// change.
class CAddressBook
{
public:
    explicit CAddressBook(CWalletWriter& writerIn) : writer(writerIn) {}

    const std::map<CTxDestination, CAddressBookEntry>& GetEntries() const { return mapAddressBook; }
    // Also the name of its account: "" for those that have none.
    std::string GetName(const CTxDestination& destination) const;
    std::set<CTxDestination> GetAccountDestinations(const std::string& strAccount) const;

    // For CWallet::SetAddressBookEntry and DeleteAddressBookEntry, which also tell the windows.
    bool SetEntry(const CTxDestination& destination, const std::string& strName, const std::string& strPurpose);
    bool DeleteEntry(const CTxDestination& destination);

    bool AddDestinationValue(const CTxDestination& destination, const std::string& strKey, const std::string& strValue);
    bool EraseDestinationValue(const CTxDestination& destination, const std::string& strKey);
    bool GetDestinationValue(const CTxDestination& destination, const std::string& strKey, std::string* pValue) const;

    // Where the account receives; not valid when it has no such key yet. Throws std::runtime_error when the file cannot
    // be read.
    CPubKey GetAccountKey(const std::string& strAccount) const;
    bool SetAccountKey(const std::string& strAccount, const CPubKey& pubkey);

private:
    friend class CWalletLoader; // from the file

    CWalletWriter& writer;
    std::map<CTxDestination, CAddressBookEntry> mapAddressBook;
};
