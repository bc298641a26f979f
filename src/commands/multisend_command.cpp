#include "commands/groups.h"
#include "commands/help.h"
#include "commands/node_wallet.h"
#include "commands/wallet_params.h"
#include "foundation/format.h"
#include "foundation/text.h"
#include "rpc/json_rpc.h"
#include "script/address.h"
#include "script/standard.h"
#include "wallet/wallet.h"
#include "wallet/wallet_ledger.h"

#include <univalue.h>

#include <algorithm>
#include <stdexcept>

// "multisend": shares rewards among addresses. Its first parameter is a command of its own, or an address.

namespace {

using Entries = CMultiSend::Entries;

[[noreturn]] void ThrowDatabaseFailure(const std::string& strMessage)
{
    throw BuildRpcErrorObject(RPCErrorCode::DatabaseFailure, strMessage);
}

// Names repeat in these objects, as callers know them.
UniValue MultiSendSettingsToJson(const CWallet& wallet)
{
    const CMultiSendSettings settings = wallet.multiSend.GetSettings();
    UniValue result(UniValue::VARR);
    UniValue switches(UniValue::VOBJ);
    switches.pushKV("MultiSendStake Activated?", settings.fOnStake);
    switches.pushKV("MultiSendMasternode Activated?", settings.fOnMasternodeReward);
    result.push_back(switches);
    if (!settings.vDisabled.empty()) {
        UniValue disabled(UniValue::VOBJ);
        for (const std::string& strAddress : settings.vDisabled)
            disabled.__pushKV("Disabled From Sending", strAddress);
        result.push_back(disabled);
    }
    result.push_back("MultiSend Addresses to Send To:");
    UniValue entries(UniValue::VOBJ);
    for (size_t i = 0; i < settings.vEntries.size(); ++i) {
        entries.__pushKV(FormatString("Address %u", i), settings.vEntries[i].first);
        entries.__pushKV("Percent", settings.vEntries[i].second);
    }
    result.push_back(entries);
    return result;
}

UniValue MultiSendBalancesToJson(const CWallet& wallet)
{
    cs_main.AssertHeld();
    wallet.cs_wallet.AssertHeld();
    std::map<std::string, double> balances;
    for (const COutput& output : wallet.ledger.ListAvailableOutputs()) {
        CTxDestination destination;
        if (ExtractScriptDestination(output.tx->vout[static_cast<size_t>(output.i)].scriptPubKey, destination))
            balances[CEncodedAddress(destination).ToBase58()] +=
                static_cast<double>(output.GetValue()) / UNITS_PER_COIN;
    }
    UniValue result(UniValue::VARR);
    for (const auto& [strAddress, dBalance] : balances) {
        UniValue object(UniValue::VOBJ);
        object.pushKV("Address ", strAddress);
        object.pushKV("Balance ", dBalance);
        result.push_back(object);
    }
    return result;
}

UniValue Clear(CWallet& wallet)
{
    const bool fErased = wallet.multiSend.ReplaceEntries({});
    const bool fStored = wallet.multiSend.Switch(false, false);
    UniValue object(UniValue::VOBJ);
    object.pushKV("Erased from database", fErased && fStored);
    object.pushKV("Erased from RAM", fErased);
    return object;
}

UniValue Activate(CWallet& wallet, bool CMultiSendSettings::* pSwitch)
{
    constexpr char kCheckVector[] = "Unable to activate MultiSend, check MultiSend vector";
    CMultiSendSettings settings = wallet.multiSend.GetSettings();
    if (settings.vEntries.empty())
        throw BuildRpcErrorObject(RPCErrorCode::InvalidRequest, kCheckVector);
    if (!CEncodedAddress(settings.vEntries[0].first).IsValid())
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, kCheckVector);
    settings.*pSwitch = true;
    if (wallet.multiSend.Switch(settings.fOnStake, settings.fOnMasternodeReward))
        return MultiSendSettingsToJson(wallet);
    UniValue error(UniValue::VOBJ);
    error.pushKV("error", "MultiSend activated but writing settings to DB failed");
    UniValue result(UniValue::VARR);
    result.push_back(error);
    result.push_back(MultiSendSettingsToJson(wallet));
    return result;
}

UniValue Deactivate(CWallet& wallet)
{
    if (!wallet.multiSend.Switch(false, false))
        ThrowDatabaseFailure("MultiSend deactivated but writing settings to DB failed");
    return MultiSendSettingsToJson(wallet);
}

UniValue EnableAll(CWallet& wallet)
{
    if (!wallet.multiSend.EnableAllAddresses())
        ThrowDatabaseFailure("failed to clear old vector from walletDB");
    return MultiSendSettingsToJson(wallet);
}

struct MultiSendCommand
{
    std::string_view name;
    UniValue (*Run)(CWallet& wallet);
};

constexpr auto kPrint = [](CWallet& wallet) { return MultiSendSettingsToJson(wallet); };
constexpr auto kPrintAddresses = [](CWallet& wallet) { return MultiSendBalancesToJson(wallet); };
constexpr auto kActivateStake = [](CWallet& wallet) { return Activate(wallet, &CMultiSendSettings::fOnStake); };
constexpr auto kActivateMasternode = [](CWallet& wallet) {
    return Activate(wallet, &CMultiSendSettings::fOnMasternodeReward);
};

constexpr MultiSendCommand kMultiSendCommands[] = {
    {"print", kPrint},
    {"printaddress", kPrintAddresses},
    {"printaddresses", kPrintAddresses},
    {"clear", Clear},
    {"enablestake", kActivateStake},
    {"activatestake", kActivateStake},
    {"enablemasternode", kActivateMasternode},
    {"activatemasternode", kActivateMasternode},
    {"disable", Deactivate},
    {"deactivate", Deactivate},
    {"enableall", EnableAll},
};

void ReplaceEntries(CWallet& wallet, Entries entries)
{
    if (!wallet.multiSend.ReplaceEntries(std::move(entries)))
        ThrowDatabaseFailure("walletdb WriteMultiSend failed!");
}

int ParseNumber(const std::string& text)
{
    int32_t n;
    if (!ParseInt32Strict(text, &n))
        throw std::runtime_error("not a number: " + text);
    return n;
}

void DeleteEntry(CWallet& wallet, const std::string& strIndex)
{
    Entries entries = wallet.multiSend.GetSettings().vEntries;
    const int nIndex = ParseNumber(strIndex);
    if (nIndex < 0 || nIndex >= std::ssize(entries))
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid parameter, no such MultiSend entry");
    entries.erase(entries.begin() + nIndex);
    ReplaceEntries(wallet, std::move(entries));
}

void DisableAddress(CWallet& wallet, const std::string& strAddress)
{
    if (!CEncodedAddress(strAddress).IsValid())
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "address you want to disable is not valid");
    if (!wallet.multiSend.DisableAddress(strAddress))
        ThrowDatabaseFailure("disabled address from sending, but failed to store it to walletDB");
}

void AddEntry(CWallet& wallet, const UniValue& address, const std::string& strPercent)
{
    DestinationFromJsonValue(address);
    const int nPercent = ParseNumber(strPercent);
    if (nPercent < 0)
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid parameter, expected valid percentage");
    if (wallet.IsLocked())
        throw BuildRpcErrorObject(RPCErrorCode::WalletLocked,
                                  "Error: Please enter the wallet passphrase with walletpassphrase first.");
    if (nPercent == 0)
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Sending 0% of stake is not valid");
    Entries entries = wallet.multiSend.GetSettings().vEntries;
    if (CMultiSend::SumOfPercents(entries) + nPercent > 100)
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter,
                                  "Failed to add to MultiSend vector, the sum of your MultiSend is greater than 100%");
    if (std::ranges::find(entries, address.get_str(), &Entries::value_type::first) != entries.end())
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter,
                                  "Failed to add to MultiSend vector, cannot use the same address twice");
    entries.emplace_back(address.get_str(), nPercent);
    ReplaceEntries(wallet, std::move(entries));
}

[[noreturn]] void ThrowMultiSendHelp()
{
    throw std::runtime_error(
        "multisend <command>\n"
        "\n"
        "Gives away what you earn: whenever the reward of a stake or of your masternode can be spent, your\n"
        "wallet pays a part of it to each address of a list, by itself and for a fee. It does so only while\n"
        "it is open. What is shared, and with whom, is up to these commands:\n"
        "\n"
        "  <address> <percent> - adds an address, and its part of each reward, in whole percent\n"
        "  delete <number> - takes out an address: the first one is number 0\n"
        "  clear - empties the list, and shares nothing any more\n"
        "  enablestake/activatestake - shares the rewards of stakes\n"
        "  enablemasternode/activatemasternode - shares the rewards of masternodes\n"
        "  disable/deactivate - shares nothing any more, and keeps the list\n"
        "  disable <address> - shares no rewards that come in on this address of yours\n"
        "  enableall - shares those again\n"
        "  print - shows all this\n"
        "  printaddresses - shows how much you can spend from each of your addresses\n");
}

UniValue multisend(const UniValue& params, bool fHelp)
{
    if (fHelp || params.empty() || params.size() > 2)
        ThrowMultiSendHelp();
    CWallet& wallet = NodeWallet().wallet;
    const std::string& strFirst = params[0].get_str();
    if (params.size() == 1) {
        const auto command = std::ranges::find(kMultiSendCommands, strFirst, &MultiSendCommand::name);
        if (command == std::end(kMultiSendCommands))
            ThrowMultiSendHelp();
        return command->Run(wallet);
    }
    const std::string& strSecond = params[1].get_str();
    if (strFirst == "delete")
        DeleteEntry(wallet, strSecond);
    else if (strFirst == "disable")
        DisableAddress(wallet, strSecond);
    else
        AddEntry(wallet, params[0], strSecond);
    return MultiSendSettingsToJson(wallet);
}

constexpr CRPCCommandEntry kMultiSend[] = {{"wallet", "multisend", multisend, RPC_REQ_WALLET}};

} // namespace

std::span<const CRPCCommandEntry> MultiSendCommands()
{
    return kMultiSend;
}
