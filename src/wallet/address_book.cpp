#include "script/address.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/wallet.h"
#include "wallet/wallet_database.h"

#include <algorithm>

namespace {

std::string TextOf(const CTxDestination& destination)
{
    return CEncodedAddress(destination).ToBase58();
}

} // namespace

bool CWallet::SetAddressBookEntry(const CTxDestination& destination, const std::string& strName,
                                  const std::string& strPurpose)
{
    bool fNew;
    {
        LOCK(cs_wallet);
        const std::string strAddress = TextOf(destination);
        if (!writer.WriteTogether([&](CWalletDB& db) {
                return (strPurpose.empty() || db.WritePurpose(strAddress, strPurpose)) &&
                       db.WriteName(strAddress, strName);
            }))
            return false;
        const auto [entry, fInserted] = mapAddressBook.try_emplace(destination);
        fNew = fInserted;
        entry->second.name = strName;
        if (!strPurpose.empty())
            entry->second.purpose = strPurpose;
    }
    NotifyAddressBookChanged(this, destination, strName, IsMine(*this, destination) != OWN_NONE, strPurpose,
                             fNew ? CT_NEW : CT_UPDATED);
    return true;
}

bool CWallet::DeleteAddressBookEntry(const CTxDestination& destination)
{
    {
        LOCK(cs_wallet);
        const std::string strAddress = TextOf(destination);
        const auto entry = mapAddressBook.find(destination);
        if (!writer.WriteTogether([&](CWalletDB& db) {
                if (entry != mapAddressBook.end())
                    for (const auto& [strKey, strValue] : entry->second.mapData)
                        if (!db.EraseDestData(strAddress, strKey))
                            return false;
                return db.ErasePurpose(strAddress) && db.EraseName(strAddress);
            }))
            return false;
        mapAddressBook.erase(destination);
    }
    NotifyAddressBookChanged(this, destination, "", IsMine(*this, destination) != OWN_NONE, "", CT_DELETED);
    return true;
}

bool CWallet::AddDestinationValue(const CTxDestination& destination, const std::string& strKey,
                                  const std::string& strValue)
{
    LOCK(cs_wallet);
    if (std::holds_alternative<CNoDestination>(destination) ||
        !writer.WriteRecord([&](CWalletDB& db) { return db.WriteDestData(TextOf(destination), strKey, strValue); }))
        return false;
    mapAddressBook[destination].mapData[strKey] = strValue;
    return true;
}

bool CWallet::EraseDestinationValue(const CTxDestination& destination, const std::string& strKey)
{
    LOCK(cs_wallet);
    const auto entry = mapAddressBook.find(destination);
    if (entry == mapAddressBook.end() || !entry->second.mapData.contains(strKey) ||
        !writer.WriteRecord([&](CWalletDB& db) { return db.EraseDestData(TextOf(destination), strKey); }))
        return false;
    entry->second.mapData.erase(strKey);
    return true;
}

bool CWallet::GetDestinationValue(const CTxDestination& destination, const std::string& strKey,
                                  std::string* pValue) const
{
    LOCK(cs_wallet);
    const auto entry = mapAddressBook.find(destination);
    if (entry == mapAddressBook.end())
        return false;
    const auto value = entry->second.mapData.find(strKey);
    if (value == entry->second.mapData.end())
        return false;
    if (pValue)
        *pValue = value->second;
    return true;
}

std::set<CTxDestination> CWallet::GetAccountDestinations(const std::string& strAccount) const
{
    LOCK(cs_wallet);
    std::set<CTxDestination> destinations;
    for (const auto& [destination, entry] : mapAddressBook)
        if (entry.name == strAccount)
            destinations.insert(destination);
    return destinations;
}

CPubKey CWallet::GetAccountKey(const std::string& strAccount) const
{
    LOCK(cs_wallet);
    CAccountRecord account;
    CWalletDB(*pEnvironment, strWalletFile).ReadAccount(strAccount, account);
    return account.vchPubKey;
}

bool CWallet::SetAccountKey(const std::string& strAccount, const CPubKey& pubkey)
{
    LOCK(cs_wallet);
    return writer.WriteRecord([&](CWalletDB& db) { return db.WriteAccount(strAccount, {pubkey}); });
}

bool CWallet::RecordMove(CAccountingRecord debit, CAccountingRecord credit)
{
    LOCK(cs_wallet);
    if (!writer.WriteTogether([&](CWalletDB& db) {
            debit.nOrderPosition = NextOrderPosition(&db);
            credit.nOrderPosition = NextOrderPosition(&db);
            return db.AppendAccountingRecord(debit) && db.AppendAccountingRecord(credit);
        }))
        return false;
    for (CAccountingRecord* pRecord : {&debit, &credit}) {
        listAccountingRecords.push_back(std::move(*pRecord));
        CAccountingRecord& stored = listAccountingRecords.back();
        mapOrderedItems.emplace(stored.nOrderPosition, std::pair(nullptr, &stored));
    }
    return true;
}

std::map<CTxDestination, CAmount> CWallet::GetBalancesByAddress() const
{
    LOCK(cs_main);
    LOCK(cs_wallet);
    std::map<CTxDestination, CAmount> balances;
    for (const auto& [txid, wtx] : mapWallet) {
        if (!wtx.IsTrusted() || (wtx.IsCoinbaseTx() && wtx.GetBlocksUntilMature() > 0) ||
            wtx.GetChainDepth() < (wtx.GetDebit(OWN_ALL) > 0 ? 0 : 1))
            continue;
        for (uint32_t n = 0; n < wtx.vout.size(); ++n) {
            CTxDestination destination;
            if (IsMine(*this, wtx.vout[n].scriptPubKey) != OWN_NONE &&
                ExtractScriptDestination(wtx.vout[n].scriptPubKey, destination))
                balances[destination] += IsSpent(txid, n) ? 0 : wtx.vout[n].nValue;
        }
    }
    return balances;
}

std::set<std::set<CTxDestination>> CWallet::GroupAddressesByOwnership() const
{
    LOCK(cs_wallet);
    // Each destination leads to another one of its group, and the last of them stands for all.
    std::map<CTxDestination, CTxDestination> leader;
    const auto leaderOf = [&leader](CTxDestination destination) {
        for (;;) {
            CTxDestination& next = leader.try_emplace(destination, destination).first->second;
            if (next == destination)
                return destination;
            next = leader.at(next); // shortens the way for the next one
            destination = next;
        }
    };

    for (const auto& [txid, wtx] : mapWallet) {
        std::vector<CTxDestination> group; // spent together, with what came back from it
        CTxDestination destination;
        for (const CTxIn& txin : wtx.vin)
            if (const CTxOut* pSpent = FindSpentOutput(txin);
                pSpent && IsMine(*this, pSpent->scriptPubKey) != OWN_NONE &&
                ExtractScriptDestination(pSpent->scriptPubKey, destination))
                group.push_back(destination);
        for (const CTxOut& txout : wtx.vout) {
            if (IsMine(*this, txout.scriptPubKey) == OWN_NONE ||
                !ExtractScriptDestination(txout.scriptPubKey, destination))
                continue;
            leaderOf(destination);
            if (!group.empty() && IsChange(txout))
                group.push_back(destination);
        }
        for (const CTxDestination& member : group)
            leader[leaderOf(member)] = leaderOf(group[0]);
    }

    std::map<CTxDestination, std::set<CTxDestination>> groups;
    for (const auto& [destination, next] : std::map(leader))
        groups[leaderOf(destination)].insert(destination);
    std::set<std::set<CTxDestination>> result;
    for (auto& [first, group] : groups)
        result.insert(std::move(group));
    return result;
}
