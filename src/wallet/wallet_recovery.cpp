#include "foundation/clock.h"
#include "foundation/files.h"
#include "foundation/log.h"
#include "wallet/database.h"
#include "wallet/database_environment.h"
#include "wallet/key_records.h"
#include "wallet/wallet_file.h"
#include "wallet/wallet_records.h"

#include <boost/filesystem/operations.hpp>

#include <algorithm>
#include <array>
#include <map>
#include <set>
#include <span>
#include <string_view>

namespace fs = boost::filesystem;

namespace {

// Empty for what is no record of a wallet.
std::string TypeOf(const std::vector<unsigned char>& key)
{
    CRecordStream stream(key);
    std::string strType;
    try {
        stream >> strType;
    } catch (const std::ios_base::failure&) {
        strType.clear();
    }
    return strType;
}

// A key record that cannot be loaded would keep the whole wallet from loading, and each start would warn of another.
bool IsLoadable(const std::string& strType, const SalvagedRecord& record)
{
    CRecordStream key(record.first), value(record.second);
    try {
        std::string strIgnored;
        key >> strIgnored;
        if (strType == "mkey") {
            uint32_t nId;
            CMasterKey masterKey;
            key >> nId;
            value >> masterKey;
        } else if (strType == "ckey") {
            ReadCryptedKey(key, value);
        } else if (strType == "pool") {
            Take<int64_t>(key);
            Take<CPoolKeyRecord>(value);
        } else if (strType == "name" || strType == "purpose") {
            Take<std::string>(key);
            Take<std::string>(value);
        } else if (IsKeyRecordType(strType)) {
            ReadPlainKey(strType, key, value);
        }
        return true;
    } catch (const std::exception& e) {
        LogFormat("WARNING: CWalletDB::Recover skipping %s: %s\n", strType, e.what());
        return false;
    }
}

bool HasAny(const std::vector<SalvagedRecord>& vRecords, const std::set<std::string>& setTypes)
{
    return std::any_of(vRecords.begin(), vRecords.end(),
                       [&setTypes](const SalvagedRecord& record) { return setTypes.contains(TypeOf(record.first)); });
}

const std::set<std::string> kPlainKeys = {"key", "wkey"};
const std::set<std::string> kCryptedKeys = {"ckey", "mkey"};
// Without them, coins at shared and watched addresses would be out of sight, older backups would not have the next
// keys, and the user would miss his labels.
const std::set<std::string> kBesideKeys = {"keymeta", "cscript", "multisig", "watchs", "pool", "name", "purpose"};

// The records by their keys.
using SalvagedWallet = std::map<std::vector<unsigned char>, std::vector<unsigned char>>;

// Whether the key is there that a "keymeta" record tells of. Records begin with the length and the name of their type.
bool HasKeyOf(const SalvagedWallet& wallet, const std::vector<unsigned char>& keyInfo)
{
    const auto pubkey = std::span(keyInfo).subspan(std::string_view("\7keymeta").size());
    return std::ranges::any_of(std::array{"\3key", "\4wkey", "\4ckey"}, [&](std::string_view type) {
        std::vector<unsigned char> key(type.begin(), type.end());
        key.insert(key.end(), pubkey.begin(), pubkey.end());
        return wallet.contains(key);
    });
}

SalvagedWallet SalvageWallet(CWalletDBEnvironment& environment, const std::string& strFile, bool fOnlyKeys)
{
    const std::vector<SalvagedRecord> vSafe = environment.Salvage(strFile, false);
    std::vector<SalvagedRecord> vDoubtful = environment.Salvage(strFile, true);

    // Beside encrypted keys, plain ones are traces of the time before; and the other way round, encrypted ones come
    // from an encryption that was given up.
    const bool fEncrypted =
        HasAny(vSafe, kCryptedKeys) || (!HasAny(vSafe, kPlainKeys) && HasAny(vDoubtful, kCryptedKeys));
    std::set<std::string> setUnwanted = fEncrypted ? kPlainKeys : kCryptedKeys;
    // The chain shall be searched anew for what is lost.
    setUnwanted.insert("bestblock");

    SalvagedWallet wallet;
    const auto add = [&](const std::vector<SalvagedRecord>& vRecords) {
        for (const SalvagedRecord& record : vRecords) {
            const std::string strType = TypeOf(record.first);
            if (!strType.empty() && !setUnwanted.contains(strType) &&
                (!fOnlyKeys || IsKeyRecordType(strType) || kBesideKeys.contains(strType)) &&
                !wallet.contains(record.first) && IsLoadable(strType, record))
                wallet.insert(record);
        }
    };
    add(vSafe);
    // No two keys look the same when they are encrypted: what has the secret of another key is torn.
    std::set<std::vector<unsigned char>> setSecrets;
    for (const auto& [key, value] : wallet)
        if (TypeOf(key) == "ckey")
            setSecrets.insert(value);
    std::erase_if(vDoubtful, [&setSecrets](const SalvagedRecord& record) {
        return TypeOf(record.first) == "ckey" && setSecrets.contains(record.second);
    });
    // It may have been deleted: an address that somebody has, or a payment that was never to go out.
    setUnwanted.insert({"pool", "tx", "keymeta"});
    if (fOnlyKeys)
        setUnwanted.insert({"name", "purpose"}); // the file may well be sound
    add(vDoubtful);
    // A torn one would tell of a key that never was, and the user would be warned of lost coins.
    for (const SalvagedRecord& record : vDoubtful)
        if (TypeOf(record.first) == "keymeta" && HasKeyOf(wallet, record.first))
            wallet.insert(record);
    return wallet;
}

} // namespace

bool RecoverWalletFile(CWalletDBEnvironment& environment, const std::string& strFile, bool fOnlyKeys, fs::path& damaged)
{
    const SalvagedWallet wallet = SalvageWallet(environment, strFile, fOnlyKeys);
    LogFormat("Salvage(aggressive) found %u records\n", wallet.size());
    const auto isKey = [](const auto& record) {
        const std::string strType = TypeOf(record.first);
        return IsKeyRecordType(strType) && strType != "mkey";
    };
    if (std::none_of(wallet.begin(), wallet.end(), isKey))
        return ReportError("No keys can be read from %s", strFile);

    const auto write = [&wallet](const CWalletDBEnvironment::AddRecord& add) {
        return std::all_of(wallet.begin(), wallet.end(),
                           [&add](const auto& record) { return add(record.first, record.second); });
    };
    if (!environment.MakeReplacement(strFile, write))
        return ReportError("Cannot create database file %s", strFile);

    const fs::path file = environment.PathOf(strFile);
    damaged = file.parent_path() / FormatString("wallet.%d.bak", GetTime());
    if (ReplaceFileByRename(file, damaged) && environment.InstallReplacement(strFile)) {
        LogFormat("Renamed %s to %s\n", file.string(), damaged.string());
        return true;
    }
    boost::system::error_code ignored;
    fs::rename(damaged, file, ignored);
    return ReportError("Cannot put the recovered %s in its place", file.string());
}
