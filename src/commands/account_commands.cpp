#include "commands/groups.h"
#include "commands/help.h"
#include "commands/multisig.h"
#include "commands/node_wallet.h"
#include "commands/wallet_params.h"
#include "foundation/clock.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "script/address.h"
#include "script/standard.h"
#include "wallet/address_book.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_ledger.h"

#include <univalue.h>

#include <algorithm>
#include <stdexcept>

// The commands that hand out addresses, and sort them into accounts.

namespace {

[[noreturn]] void ThrowKeypoolRanOut()
{
    throw BuildRpcErrorObject(RPCErrorCode::KeypoolRanOut, "Error: Keypool ran out, please call keypoolrefill first");
}

CPubKey DrawKey(CWallet& wallet) REQUIRES(wallet.cs_wallet)
{
    CPubKey pubkey;
    if (wallet.keyPool.DrawKeyFromPool(pubkey))
        return pubkey;
    if (wallet.keyPool.GetKeyPoolSize() > 0)
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure,
                                  "Error: The new address cannot be written to the wallet: the disk may be full");
    ThrowKeypoolRanOut();
}

bool IsPaid(const CWalletLedger& ledger, const CKeyID& id)
{
    const CScript script = BuildScriptForDestination(id);
    return std::ranges::any_of(ledger.GetTransactions(), [&script](const auto& item) {
        return std::ranges::find(item.second.vout, script, &CTxOut::scriptPubKey) != item.second.vout.end();
    });
}

// Where the account receives: an address that nobody has paid yet. With `fForceNew` another one than before.
CKeyID AccountReceivingAddress(CWallet& wallet, const std::string& strAccount, bool fForceNew = false)
    REQUIRES(wallet.cs_wallet)
{
    const CPubKey before = wallet.addressBook.GetAccountKey(strAccount);
    if (!fForceNew && before.IsValid() && !IsPaid(wallet.ledger, before.GetID()))
        return before.GetID();
    const CPubKey pubkey = DrawKey(wallet);
    SetLabel(wallet, pubkey.GetID(), strAccount);
    if (!wallet.addressBook.SetAccountKey(strAccount, pubkey))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Error writing the account");
    return pubkey.GetID();
}

UniValue getnewaddress(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 1)
        ThrowHelp(
            "getnewaddress ( \"account\" )\n"
            "\nReturns a new vrx address for receiving payments.\n"
            "If 'account' is specified (recommended), it is added to the address book \n"
            "so payments received with the address will be credited to 'account'.\n"
            "\nArguments:\n"
            "1. \"account\"        (string, optional) The account name for the address to be linked to. if not "
            "provided, the default account \"\" is used. It can also be set to the empty string \"\" to represent "
            "the default account. The account does not need to exist, it will be created if there is no account by "
            "the given name.\n"
            "\nResult:\n"
            "\"vrxaddress\"    (string) The new vrx address\n"
            "\nExamples:\n",
            "\"myaccount\"");
    const std::string strAccount = params.empty() ? "" : AccountFromJsonValue(params[0]);
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    const CKeyID id = DrawKey(wallet).GetID();
    SetLabel(wallet, id, strAccount);
    return CEncodedAddress(id).ToBase58();
}

UniValue getaccountaddress(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp("getaccountaddress \"account\"\n"
                  "\nReturns the current vrx address for receiving payments to this account.\n"
                  "\nArguments:\n"
                  "1. \"account\"       (string, required) The account name for the address. It can also be set to the "
                  "empty string \"\" to represent the default account. The account does not need to exist, it will be "
                  "created and a new address created  if there is no account by the given name.\n"
                  "\nResult:\n"
                  "\"vrxaddress\"   (string) The account vrx address\n"
                  "\nExamples:\n",
                  "\"myaccount\"");
    const std::string strAccount = AccountFromJsonValue(params[0]);
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    return CEncodedAddress(AccountReceivingAddress(wallet, strAccount)).ToBase58();
}

UniValue getrawchangeaddress(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 1)
        ThrowHelp("getrawchangeaddress\n"
                  "\nReturns a new vrx address, for receiving change.\n"
                  "This is for use with raw transactions, NOT normal use.\n"
                  "\nResult:\n"
                  "\"address\"    (string) The address\n"
                  "\nExamples:\n");
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    return CEncodedAddress(DrawKey(wallet).GetID()).ToBase58();
}

UniValue setaccount(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 1 || params.size() > 2)
        ThrowHelp("setaccount \"vrxaddress\" \"account\"\n"
                  "\nSets the account associated with the given address.\n"
                  "\nArguments:\n"
                  "1. \"vrxaddress\"  (string, required) The vrx address to be associated with an account.\n"
                  "2. \"account\"         (string, required) The account to assign the address to.\n"
                  "\nExamples:\n",
                  "\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\" \"tabby\"",
                  "\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\", \"tabby\"");
    const CTxDestination destination = DestinationFromJsonValue(params[0]);
    const std::string strAccount = params.size() > 1 ? AccountFromJsonValue(params[1]) : "";
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    if (IsMine(wallet, destination) == OWN_NONE)
        throw BuildRpcErrorObject(RPCErrorCode::GeneralFailure, "setaccount can only be used with own address");
    // The old account must not go on receiving at an address that is no longer its own.
    if (const auto entry = wallet.addressBook.GetEntries().find(destination);
        entry != wallet.addressBook.GetEntries().end()) {
        const std::string strOldAccount = entry->second.name;
        if (CTxDestination(AccountReceivingAddress(wallet, strOldAccount)) == destination)
            AccountReceivingAddress(wallet, strOldAccount, true);
    }
    SetLabel(wallet, destination, strAccount);
    return {};
}

UniValue getaccount(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp("getaccount \"vrxaddress\"\n"
                  "\nReturns the account associated with the given address.\n"
                  "\nArguments:\n"
                  "1. \"vrxaddress\"  (string, required) The vrx address for account lookup.\n"
                  "\nResult:\n"
                  "\"accountname\"        (string) the account address\n"
                  "\nExamples:\n",
                  "\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\"");
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    return wallet.addressBook.GetName(DestinationFromJsonValue(params[0]));
}

UniValue getaddressesbyaccount(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp("getaddressesbyaccount \"account\"\n"
                  "\nReturns the list of addresses for the given account.\n"
                  "\nArguments:\n"
                  "1. \"account\"  (string, required) The account name.\n"
                  "\nResult:\n"
                  "[                     (json array of string)\n"
                  "  \"vrxaddress\"  (string) a vrx address associated with the given account\n"
                  "  ,...\n"
                  "]\n"
                  "\nExamples:\n",
                  "\"tabby\"");
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    UniValue addresses(UniValue::VARR);
    for (const CTxDestination& destination : wallet.addressBook.GetAccountDestinations(AccountFromJsonValue(params[0])))
        addresses.push_back(CEncodedAddress(destination).ToBase58());
    return addresses;
}

UniValue addmultisigaddress(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 2 || params.size() > 3)
        ThrowHelp("addmultisigaddress nrequired [\"key\",...] ( \"account\" )\n"
                  "\nAdd a nrequired-to-sign multisignature address to the wallet.\n"
                  "Each key is a vrx address or hex-encoded public key.\n"
                  "If 'account' is specified, assign address to that account.\n"
                  "\nArguments:\n"
                  "1. nrequired        (numeric, required) The number of required signatures out of the n keys or "
                  "addresses.\n"
                  "2. \"keysobject\"   (string, required) A json array of vrx addresses or hex-encoded public keys\n"
                  "     [\n"
                  "       \"address\"  (string) vrx address or hex-encoded public key\n"
                  "       ...,\n"
                  "     ]\n"
                  "3. \"account\"      (string, optional) An account to assign the addresses to.\n"
                  "\nResult:\n"
                  "\"vrxaddress\"  (string) A vrx address associated with the keys.\n"
                  "\nExamples:\n"
                  "\nAdd a multisig address from 2 addresses\n",
                  "2 \"[\\\"5wjUBGPgLZVhbYwChjMX4jPFbvUhBBim5u\\\",\\\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\\\"]\"",
                  "2, [\"5wjUBGPgLZVhbYwChjMX4jPFbvUhBBim5u\",\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\"]");
    const std::string strAccount = params.size() > 2 ? AccountFromJsonValue(params[2]) : "";
    CWallet& wallet = NodeWallet().wallet;
    const CScript script = BuildMultisigRedeemScript(params[0].get_int(), params[1].get_array(), &wallet);
    if (!wallet.AddCScript(script))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Error adding script to wallet");
    const CScriptID id(script);
    SetLabel(wallet, id, strAccount, "send");
    return CEncodedAddress(id).ToBase58();
}

UniValue listaddressgroupings(const UniValue&, bool fHelp)
{
    if (fHelp)
        ThrowHelp("listaddressgroupings\n"
                  "\nLists groups of addresses which have had their common ownership\n"
                  "made public by common use as inputs or as the resulting change\n"
                  "in past transactions\n"
                  "\nResult:\n"
                  "[\n"
                  "  [\n"
                  "    [\n"
                  "      \"vrxaddress\",     (string) The vrx address\n"
                  "      amount,                 (numeric) The amount in vrx\n"
                  "      \"account\"             (string, optional) The account\n"
                  "    ]\n"
                  "    ,...\n"
                  "  ]\n"
                  "  ,...\n"
                  "]\n"
                  "\nExamples:\n");
    cs_main.AssertHeld();
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    const std::map<CTxDestination, CAmount> balances = wallet.ledger.GetBalancesByAddress();
    UniValue groups(UniValue::VARR);
    for (const std::set<CTxDestination>& group : wallet.ledger.GroupAddressesByOwnership()) {
        UniValue members(UniValue::VARR);
        for (const CTxDestination& destination : group) {
            UniValue member(UniValue::VARR);
            member.push_back(CEncodedAddress(destination).ToBase58());
            const auto balance = balances.find(destination);
            member.push_back(AmountToJsonValue(balance == balances.end() ? 0 : balance->second));
            if (const auto entry = wallet.addressBook.GetEntries().find(destination);
                entry != wallet.addressBook.GetEntries().end())
                member.push_back(entry->second.name);
            members.push_back(member);
        }
        groups.push_back(members);
    }
    return groups;
}

UniValue move(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 3 || params.size() > 5)
        ThrowHelp(
            "move \"fromaccount\" \"toaccount\" amount ( minconf \"comment\" )\n"
            "\nMove a specified amount from one account in your wallet to another.\n"
            "\nArguments:\n"
            "1. \"fromaccount\"   (string, required) The name of the account to move funds from. May be the "
            "default account using \"\".\n"
            "2. \"toaccount\"     (string, required) The name of the account to move funds to. May be the default "
            "account using \"\".\n"
            "3. amount            (numeric, required) Quantity of vrx to move between accounts.\n"
            "4. minconf           (numeric, optional, default=1) Not used; it is there for older callers.\n"
            "5. \"comment\"       (string, optional) An optional comment, stored in the wallet only.\n"
            "\nResult:\n"
            "true|false           (boolean) true if successful.\n"
            "\nExamples:\n",
            "\"timotei\" \"akiko\" 0.01 6 \"happy birthday!\"", "\"timotei\", \"akiko\", 0.01, 6, \"happy birthday!\"");
    constexpr size_t kMaxText = 65'500; // what can be read back, with room for the entry's other texts

    CAccountingRecord debit;
    debit.strAccount = AccountFromJsonValue(params[0]);
    debit.strOtherAccount = AccountFromJsonValue(params[1]);
    const CAmount nAmount = AmountFromJsonValue(params[2]);
    IntParam(params, 3, 1);
    if (params.size() > 4)
        debit.strComment = params[4].get_str().c_str(); // it ends at its first zero byte
    for (const std::string* pText : {&debit.strAccount, &debit.strOtherAccount, &debit.strComment})
        if (pText->size() > kMaxText)
            throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid parameter, text too long");
    debit.nCreditDebit = -nAmount;
    debit.nTime = GetNetworkAdjustedTime();

    CAccountingRecord credit = debit;
    std::swap(credit.strAccount, credit.strOtherAccount);
    credit.nCreditDebit = nAmount;
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    if (!wallet.history.RecordMove(debit, credit))
        throw BuildRpcErrorObject(RPCErrorCode::DatabaseFailure, "database error");
    return true;
}

constexpr CRPCCommandEntry kAccountCommands[] = {
    {"wallet", "addmultisigaddress", addmultisigaddress, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "getaccount", getaccount, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "getaccountaddress", getaccountaddress, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "getaddressesbyaccount", getaddressesbyaccount, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "getnewaddress", getnewaddress, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "getrawchangeaddress", getrawchangeaddress, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "listaddressgroupings", listaddressgroupings, RPC_REQ_WALLET},
    {"wallet", "move", move, RPC_REQ_WALLET},
    {"wallet", "setaccount", setaccount, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
};

} // namespace

std::span<const CRPCCommandEntry> AccountCommands()
{
    return kAccountCommands;
}
