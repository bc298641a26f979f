/*
 * Keeps a name, a purpose and free key-value data for destinations, in memory and in the wallet
 * file. Changes go to the file first and reach mapAddressBook only when that write reports
 * success, so a failure leaves the map as it was. Lookups of entries are answered from the map
 * alone, while account keys have no copy there and are read from the file at each call.
 */
#include "wallet/address_book.h"

#include "script/address.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_writer.h"

#include <variant>

namespace {

std::string TextOf(const CTxDestination& destination)
{
    return CEncodedAddress(destination).ToBase58();
}

} // namespace

// Uses find, since operator[] would add an entry for each unknown destination that is asked about.
std::string CAddressBook::GetName(const CTxDestination& destination) const
{
    const auto entry = mapAddressBook.find(destination);
    return entry == mapAddressBook.end() ? "" : entry->second.name;
}

// Goes through the whole book. For "" it finds entries with an empty name, but not destinations
// that have no entry.
std::set<CTxDestination> CAddressBook::GetAccountDestinations(const std::string& strAccount) const
{
    std::set<CTxDestination> destinations;
    for (const auto& [destination, entry] : mapAddressBook)
        if (entry.name == strAccount)
            destinations.insert(destination);
    return destinations;
}

bool CAddressBook::SetEntry(const CTxDestination& destination, const std::string& strName,
                            const std::string& strPurpose)
{
    const std::string strAddress = TextOf(destination);
    // An empty purpose is not written, and the entry keeps the one it had.
    if (!writer.WriteTogether([&](CWalletDB& db) {
            return (strPurpose.empty() || db.WritePurpose(strAddress, strPurpose)) && db.WriteName(strAddress, strName);
        }))
        return false;
    CAddressBookEntry& entry = mapAddressBook[destination];
    entry.name = strName;
    if (!strPurpose.empty())
        entry.purpose = strPurpose;
    return true;
}

bool CAddressBook::DeleteEntry(const CTxDestination& destination)
{
    const std::string strAddress = TextOf(destination);
    const auto entry = mapAddressBook.find(destination);
    // Each data record has its own key in the file and must be erased singly. Without an entry,
    // the name and purpose records are still erased.
    if (!writer.WriteTogether([&](CWalletDB& db) {
            if (entry != mapAddressBook.end())
                for (const auto& [strKey, strValue] : entry->second.mapData)
                    if (!db.EraseDestData(strAddress, strKey))
                        return false;
            return db.ErasePurpose(strAddress) && db.EraseName(strAddress);
        }))
        return false;
    mapAddressBook.erase(destination);
    return true;
}

bool CAddressBook::AddDestinationValue(const CTxDestination& destination, const std::string& strKey,
                                       const std::string& strValue)
{
    if (std::holds_alternative<CNoDestination>(destination) ||
        !writer.WriteRecord([&](CWalletDB& db) { return db.WriteDestData(TextOf(destination), strKey, strValue); }))
        return false;
    // Creates an entry with an empty name if there was none, which GetAccountDestinations then
    // lists under "".
    mapAddressBook[destination].mapData[strKey] = strValue;
    return true;
}

bool CAddressBook::EraseDestinationValue(const CTxDestination& destination, const std::string& strKey)
{
    const auto entry = mapAddressBook.find(destination);
    // A key that is not there gives false without touching the file.
    if (entry == mapAddressBook.end() || !entry->second.mapData.contains(strKey) ||
        !writer.WriteRecord([&](CWalletDB& db) { return db.EraseDestData(TextOf(destination), strKey); }))
        return false;
    entry->second.mapData.erase(strKey);
    return true;
}

bool CAddressBook::GetDestinationValue(const CTxDestination& destination, const std::string& strKey,
                                       std::string* pValue) const
{
    const auto entry = mapAddressBook.find(destination);
    if (entry == mapAddressBook.end())
        return false;
    const auto value = entry->second.mapData.find(strKey);
    if (value == entry->second.mapData.end())
        return false;
    // A null pValue only asks whether the key exists; on false, *pValue stays untouched.
    if (pValue)
        *pValue = value->second;
    return true;
}

CPubKey CAddressBook::GetAccountKey(const std::string& strAccount) const
{
    // Without a record the key keeps its default state, which is how callers see that there is
    // none.
    CAccountRecord account;
    CWalletDB(*writer.pEnvironment, writer.strFile).ReadAccount(strAccount, account);
    return account.vchPubKey;
}

bool CAddressBook::SetAccountKey(const std::string& strAccount, const CPubKey& pubkey)
{
    return writer.WriteRecord([&](CWalletDB& db) { return db.WriteAccount(strAccount, {pubkey}); });
}
