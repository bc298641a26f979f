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

const std::string kPaysNow = "Pays at once. Check the address: who is paid by mistake need not give the money back. ";
const std::string kPaysFromAccount = "The account must have the amount. The coins come from your whole wallet, as "
                                     "accounts are only notes of yours.";
constexpr char kPaidAmount[] = "VRX; the fee comes on top";

const CHelpValue kFromAccountHelp{"fromaccount", "string, required", kAccountName};
const CHelpValue kCommentToHelp{"comment-to", "string, optional", "whom you pay: only your wallet notes it"};
const CHelpValue kPaidTxidHelp{"txid", "string", "the payment, for gettransaction"};

const std::vector<CHelpValue> kPaymentArguments{
    {"vrxaddress", "string, required"}, {"amount", "numeric, required", kPaidAmount}, kCommentHelp, kCommentToHelp};

constexpr char kPaymentExample[] = R"("2LfKk7vwyRHLiZ6bEzG84XygCZjNrWybHeq", 1.5, "a book", "Corner Bookshop")";

UniValue SendToAddress(const UniValue& params, bool fQuickTX)
{
    const CTxDestination destination = DestinationFromJsonValue(params[0]);
    const CAmount nAmount = AmountFromJsonValue(params[1]);
    CWalletTx wtx;
    NoteComments(wtx, TextParam(params, 2), TextParam(params, 3));
    NodeWallet().RequireUnlocked();
    return SendMoney(destination, nAmount, wtx, fQuickTX);
}

const CCommandHelp kSendToAddressHelp{
    .usage = R"(sendtoaddress "vrxaddress" amount ( "comment" "comment-to" ))",
    .purpose = kPaysNow + "The payment comes into a block after 20 seconds at the earliest; sendtoaddressix is faster.",
    .fNeedsUnlocked = true,
    .arguments = kPaymentArguments,
    .result = {kPaidTxidHelp},
    .examples = {{kPaymentExample}},
};

UniValue sendtoaddress(const UniValue& params, bool fHelp)
{
    kSendToAddressHelp.Check(params, fHelp);
    return SendToAddress(params, false);
}

const CCommandHelp kSendToAddressIxHelp{
    .usage = R"(sendtoaddressix "vrxaddress" amount ( "comment" "comment-to" ))",
    .purpose = kPaysNow +
               "Masternodes lock the payment within seconds (QuickTX), and it counts as five blocks then. The fee is "
               "at least 0.01 VRX."
               "\nThe coins that it spends need 6 confirmations. If they are worth more than 1,000 VRX together, "
               "however little you pay, or if they are more than some fifty, the payment gets no lock and costs as "
               "much. gettransaction tells whether it has one: \"confirmations\" is above \"bcconfirmations\" then.",
    .fNeedsUnlocked = true,
    .arguments = kPaymentArguments,
    .result = {kPaidTxidHelp},
    .examples = {{kPaymentExample}},
};

UniValue sendtoaddressix(const UniValue& params, bool fHelp)
{
    kSendToAddressIxHelp.Check(params, fHelp);
    return SendToAddress(params, true);
}

void RequireAccountFunds(const std::string& strAccount, CAmount nAmount, int nMinDepth)
{
    if (nAmount > ComputeAccountBalance(NodeWallet().wallet, strAccount, nMinDepth, OWN_SPENDABLE))
        throw BuildRpcErrorObject(RPCErrorCode::InsufficientFunds, "Account has insufficient funds");
}

const CCommandHelp kSendFromHelp{
    .usage = R"(sendfrom "fromaccount" "tovrxaddress" amount ( minconf "comment" "comment-to" ))",
    .purpose = kPaysNow + kPaysFromAccount,
    .fNeedsUnlocked = true,
    .arguments = {kFromAccountHelp,
                  {"tovrxaddress", "string, required"},
                  {"amount", "numeric, required", kPaidAmount},
                  kMinConfHelp,
                  kCommentHelp,
                  kCommentToHelp},
    .result = {kPaidTxidHelp},
    .examples = {{R"("", "2LfKk7vwyRHLiZ6bEzG84XygCZjNrWybHeq", 1.5, 6, "a book", "Corner Bookshop")"}},
};

UniValue sendfrom(const UniValue& params, bool fHelp)
{
    kSendFromHelp.Check(params, fHelp);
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

const CCommandHelp kSendManyHelp{
    .usage = R"(sendmany "fromaccount" {"address":amount,...} ( minconf "comment" ))",
    .purpose = kPaysNow + "All addresses share one transaction and one fee. " + kPaysFromAccount,
    .fNeedsUnlocked = true,
    .arguments = {kFromAccountHelp,
                  {"amounts", "object, required", "whom to pay, each once", {{"address", "numeric", kPaidAmount}}},
                  kMinConfHelp,
                  kCommentHelp},
    .result = {kPaidTxidHelp},
    .examples =
        {{R"("", {"2LfKk7vwyRHLiZ6bEzG84XygCZjNrWybHeq":1.5, "2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf":2}, 1, "wages")"}},
};

UniValue sendmany(const UniValue& params, bool fHelp)
{
    kSendManyHelp.Check(params, fHelp);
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

const CCommandHelp kSetTxFeeHelp{
    .usage = "settxfee amount",
    .purpose = "Sets the fee of all your later payments, until the node stops. The option -paytxfee does so for good. "
               "No payment costs more than -maxtxfee, which is 1 VRX unless you change it.",
    .arguments = {{"amount", "numeric, required",
                   "VRX per 1000 bytes, and the least that a payment costs; 0 leaves it to the node"}},
    .result = {{"true", "boolean"}},
    .examples = {{"0.0002"}},
};

UniValue settxfee(const UniValue& params, bool fHelp)
{
    kSetTxFeeHelp.Check(params, fHelp);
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
