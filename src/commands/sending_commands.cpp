#include "chaindata/chain_params.h"
#include "commands/account_balance.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/node_wallet.h"
#include "commands/wallet_params.h"
#include "foundation/log.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "script/address.h"
#include "script/standard.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_tx.h"

#include <univalue.h>

#include <algorithm>
#include <set>

// The commands that pay.

namespace {

// What the user notes about a payment. Nobody else sees it.
void NoteComments(CWalletTx& wtx, const std::string& strComment, const std::string& strTo = "")
{
    if (!strComment.empty())
        wtx.mapAttributes["comment"] = strComment;
    if (!strTo.empty())
        wtx.mapAttributes["to"] = strTo;
}

std::string SendMoney(const CTxDestination& destination, CAmount nAmount, CWalletTx& wtx, bool fQuickTX = false)
{
    CWallet& wallet = NodeWallet().wallet;
    if (nAmount > wallet.GetBalance())
        throw BuildRpcErrorObject(RPCErrorCode::InsufficientFunds, "Insufficient funds");

    CPoolKeyReservation changeKey(wallet);
    CAmount nFee = 0;
    std::string strError;
    if (!wallet.CreateTransaction({{BuildScriptForDestination(destination), nAmount}}, wtx, changeKey, nFee, strError,
                                  {.fQuickTX = fQuickTX})) {
        if (nAmount + nFee > wallet.GetBalance())
            strError = FormatString("Error: This transaction requires a transaction fee of at least %s because of its "
                                    "amount, complexity, or use of recently received funds!",
                                    FormatAmount(nFee));
        LogFormat("SendMoney() : %s\n", strError);
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, strError);
    }
    return CommitPayment(wallet, wtx, changeKey, fQuickTX);
}

constexpr char kPaymentArguments[] =
    "\nArguments:\n"
    "1. \"vrxaddress\"  (string, required) The vrx address to send to.\n"
    "2. \"amount\"      (numeric, required) The amount in vrx to send. eg 0.1\n"
    "3. \"comment\"     (string, optional) A comment used to store what the transaction is for.\n"
    "                   This is not part of the transaction, just kept in your wallet.\n"
    "4. \"comment-to\"  (string, optional) A comment to store the name of the person or organization\n"
    "                   to which you're sending the transaction. This is just kept in your wallet, too.\n"
    "\nResult:\n"
    "\"transactionid\"  (string) The transaction id.\n"
    "\nExamples:\n";

constexpr char kCliPayment[] = "\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\" 0.1 \"donation\" \"seans outpost\"";
constexpr char kRpcPayment[] = "\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\", 0.1, \"donation\", \"seans outpost\"";

UniValue SendToAddress(const UniValue& params, bool fQuickTX)
{
    const CTxDestination destination = DestinationFromJsonValue(params[0]);
    const CAmount nAmount = AmountFromJsonValue(params[1]);
    CWalletTx wtx;
    NoteComments(wtx, TextParam(params, 2), TextParam(params, 3));
    NodeWallet().RequireUnlocked();
    return SendMoney(destination, nAmount, wtx, fQuickTX);
}

UniValue sendtoaddress(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 2 || params.size() > 4)
        ThrowHelp(
            "sendtoaddress \"vrxaddress\" amount ( \"comment\" \"comment-to\" )\n"
            "\nSend an amount to a given address. The amount is a real and is rounded to the nearest 0.00000001\n" +
                NodeWallet().GetPassphraseHelpNote() + kPaymentArguments,
            kCliPayment, kRpcPayment);
    return SendToAddress(params, false);
}

UniValue sendtoaddressix(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 2 || params.size() > 4)
        ThrowHelp("sendtoaddressix \"vrxaddress\" amount ( \"comment\" \"comment-to\" )\n"
                  "\nSend an amount to a given address, and have masternodes lock the transaction at once (QuickTX).\n"
                  "The amount is a real and is rounded to the nearest 0.00000001\n" +
                      NodeWallet().GetPassphraseHelpNote() + kPaymentArguments,
                  kCliPayment, kRpcPayment);
    return SendToAddress(params, true);
}

void RequireAccountFunds(const std::string& strAccount, CAmount nAmount, int nMinDepth)
{
    if (nAmount > ComputeAccountBalance(NodeWallet().wallet, strAccount, nMinDepth, OWN_SPENDABLE))
        throw BuildRpcErrorObject(RPCErrorCode::InsufficientFunds, "Account has insufficient funds");
}

UniValue sendfrom(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 3 || params.size() > 6)
        ThrowHelp("sendfrom \"fromaccount\" \"tovrxaddress\" amount ( minconf \"comment\" \"comment-to\" )\n"
                  "\nSent an amount from an account to a vrx address.\n"
                  "The amount is a real and is rounded to the nearest 0.00000001.\n" +
                      NodeWallet().GetPassphraseHelpNote() +
                      "\nArguments:\n"
                      "1. \"fromaccount\"   (string, required) The account to send from. May be the default account "
                      "using \"\".\n"
                      "2. \"tovrxaddress\"  (string, required) The vrx address to send funds to.\n"
                      "3. amount          (numeric, required) The amount in vrx. (transaction fee is added on top).\n"
                      "4. minconf         (numeric, optional, default=1) Only use funds with at least this many "
                      "confirmations.\n"
                      "5. \"comment\"       (string, optional) A comment that is kept in your wallet.\n"
                      "6. \"comment-to\"    (string, optional) The name of who is paid, kept in your wallet.\n"
                      "\nResult:\n"
                      "\"transactionid\"    (string) The transaction id.\n"
                      "\nExamples:\n",
                  "\"tabby\" \"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\" 0.01 6 \"donation\" \"seans outpost\"",
                  "\"tabby\", \"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\", 0.01, 6, \"donation\", \"seans outpost\"");
    CWalletTx wtx;
    wtx.strFromAccount = AccountFromJsonValue(params[0]);
    const CTxDestination destination = DestinationFromJsonValue(params[1]);
    const CAmount nAmount = AmountFromJsonValue(params[2]);
    const int nMinDepth = IntParam(params, 3, 1);
    NoteComments(wtx, TextParam(params, 4), TextParam(params, 5));
    NodeWallet().RequireUnlocked();
    RequireAccountFunds(wtx.strFromAccount, nAmount, nMinDepth);
    return SendMoney(destination, nAmount, wtx);
}

CWallet::Recipients RecipientsFromJsonValue(const UniValue& amounts)
{
    CWallet::Recipients recipients;
    std::set<CTxDestination> seen;
    const std::vector<std::string>& names = amounts.get_obj().getKeys();
    for (size_t i = 0; i < names.size(); ++i) {
        const CEncodedAddress address(names[i]);
        if (!address.IsValid())
            throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Invalid VRX address: " + names[i]);
        if (!seen.insert(address.GetDestination()).second)
            throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid parameter, duplicated address: " + names[i]);
        recipients.emplace_back(BuildScriptForDestination(address.GetDestination()),
                                AmountFromJsonValue(amounts.getValues()[i]));
    }
    return recipients;
}

UniValue sendmany(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 2 || params.size() > 4)
        ThrowHelp("sendmany \"fromaccount\" {\"address\":amount,...} ( minconf \"comment\" )\n"
                  "\nSend multiple times. Amounts are double-precision floating point numbers.\n" +
                      NodeWallet().GetPassphraseHelpNote() +
                      "\nArguments:\n"
                      "1. \"fromaccount\"   (string, required) The account to send the funds from, can be \"\" for the "
                      "default account\n"
                      "2. \"amounts\"       (string, required) A json object with addresses and amounts\n"
                      "    {\n"
                      "      \"address\":amount   (numeric) The vrx address is the key, the numeric amount in vrx is "
                      "the value\n"
                      "      ,...\n"
                      "    }\n"
                      "3. minconf         (numeric, optional, default=1) Only use the balance confirmed at least this "
                      "many times.\n"
                      "4. \"comment\"       (string, optional) A comment\n"
                      "\nResult:\n"
                      "\"transactionid\"    (string) The transaction id for the send. Only 1 transaction is created "
                      "regardless of \n"
                      "                   the number of addresses.\n"
                      "\nExamples:\n",
                  "\"\" \"{\\\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\\\":0.01}\" 6 \"testing\"",
                  "\"\", {\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\":0.01}, 6, \"testing\"");
    CWalletTx wtx;
    wtx.strFromAccount = AccountFromJsonValue(params[0]);
    const UniValue& amounts = params[1].get_obj();
    const int nMinDepth = IntParam(params, 2, 1);
    NoteComments(wtx, TextParam(params, 3));
    const CWallet::Recipients recipients = RecipientsFromJsonValue(amounts);
    CAmount nTotal = 0;
    for (const auto& [script, nAmount] : recipients) // nobody has more than all money
        nTotal = std::min(nTotal, Params().GetMaxMoney()) + nAmount;
    NodeWallet().RequireUnlocked();
    RequireAccountFunds(wtx.strFromAccount, nTotal, nMinDepth);

    CWallet& wallet = NodeWallet().wallet;
    CPoolKeyReservation changeKey(wallet);
    CAmount nFee = 0;
    std::string strError;
    if (!wallet.CreateTransaction(recipients, wtx, changeKey, nFee, strError))
        throw BuildRpcErrorObject(RPCErrorCode::InsufficientFunds, strError);
    return CommitPayment(wallet, wtx, changeKey);
}

UniValue settxfee(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp("settxfee amount\n"
                  "\nSet the transaction fee per kB.\n"
                  "\nArguments:\n"
                  "1. amount         (numeric, required) The transaction fee in VRX/kB rounded to the nearest "
                  "0.00000001\n"
                  "\nResult\n"
                  "true|false        (boolean) Returns true if successful\n"
                  "\nExamples:\n",
                  "0.00001");
    const CAmount nAmount = params[0].get_real() == 0 ? 0 : AmountFromJsonValue(params[0]);
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    wallet.settings.payTxFeeRate = CFeePerKilobyte(nAmount);
    return true;
}

constexpr CRPCCommandEntry kSendingCommands[] = {
    {"wallet", "sendfrom", sendfrom, RPC_REQ_WALLET},
    {"wallet", "sendmany", sendmany, RPC_REQ_WALLET},
    {"wallet", "sendtoaddress", sendtoaddress, RPC_REQ_WALLET},
    {"wallet", "sendtoaddressix", sendtoaddressix, RPC_REQ_WALLET},
    {"wallet", "settxfee", settxfee, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
};

} // namespace

std::span<const CRPCCommandEntry> SendingCommands()
{
    return kSendingCommands;
}
