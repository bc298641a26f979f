#include "commands/account_balance.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/node_wallet.h"
#include "commands/wallet_params.h"
#include "rpc/parameters.h"
#include "script/address.h"
#include "script/standard.h"
#include "wallet/address_book.h"
#include "wallet/wallet.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_ledger.h"

#include <univalue.h>

#include <algorithm>
#include <functional>
#include <limits>

// The commands that tell how much money there is, and how much has come in.

namespace {

// All accounts together: what moves between them cancels out.
CAmount ComputeTotalBalance(const CWalletLedger& ledger, int nMinDepth, OwnershipFilter filter)
{
    CAmount nBalance = 0;
    for (const auto& [txid, wtx] : ledger.GetTransactions()) {
        if (!CountsForAccounts(wtx))
            continue;
        std::vector<COutputEntry> received, sent;
        CAmount nFee;
        std::string strSentAccount;
        wtx.GetAmounts(received, sent, nFee, strSentAccount, filter);
        if (wtx.GetChainDepth() >= nMinDepth)
            for (const COutputEntry& entry : received)
                nBalance += entry.nAmount;
        for (const COutputEntry& entry : sent)
            nBalance -= entry.nAmount;
        nBalance -= nFee;
    }
    return nBalance;
}

UniValue getbalance(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 3)
        ThrowHelp(
            "getbalance ( \"account\" minconf includeWatchonly )\n"
            "\nIf account is not specified, returns the server's total available balance (excluding immature).\n"
            "If account is specified, returns the balance in the account.\n"
            "Note that the account \"\" is not the same as leaving the parameter out.\n"
            "The server total may be different to the balance in the default \"\" account.\n"
            "\nArguments:\n"
            "1. \"account\"      (string, optional) The selected account, or \"*\" for entire wallet. It may be "
            "the default account using \"\".\n"
            "2. minconf          (numeric, optional, default=1) Only include transactions confirmed at least this "
            "many times.\n"
            "3. includeWatchonly (bool, optional, default=false) Also include balance in watchonly addresses (see "
            "'importaddress')\n"
            "\nResult:\n"
            "amount              (numeric) The total amount in vrx received for this account.\n"
            "\nExamples:\n" +
                FormatCliHelpExample("getbalance", ""),
            "\"*\" 6", "\"*\", 6");
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    if (params.empty())
        return AmountToJsonValue(wallet.GetBalance());
    const int nMinDepth = IntParam(params, 1, 1);
    const OwnershipFilter filter = FilterParam(params, 2);
    if (params[0].get_str() == "*")
        return AmountToJsonValue(ComputeTotalBalance(wallet.ledger, nMinDepth, filter));
    return AmountToJsonValue(ComputeAccountBalance(wallet, params[0].get_str(), nMinDepth, filter));
}

UniValue getunconfirmedbalance(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        throw std::runtime_error("getunconfirmedbalance\nReturns the server's total unconfirmed balance\n");
    return AmountToJsonValue(NodeWallet().wallet.GetUnconfirmedBalance());
}

// Of all transactions that are no mining rewards, with at least so many confirmations. What comes back from a shop's
// own stakes is no payment of its customers.
CAmount SumReceived(const CWalletLedger& ledger, int nMinDepth, const std::function<bool(const CScript&)>& counts)
{
    CAmount nSum = 0;
    for (const auto& [txid, wtx] : ledger.GetTransactions())
        if (!wtx.IsCoinbaseTx() && wtx.IsFinalNow())
            for (const CTxOut& txout : wtx.vout)
                if (counts(txout.scriptPubKey) && !wtx.HasComeBack(txout) && wtx.GetChainDepth() >= nMinDepth)
                    nSum += txout.nValue;
    return nSum;
}

UniValue getreceivedbyaddress(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 1 || params.size() > 2)
        ThrowHelp("getreceivedbyaddress \"vrxaddress\" ( minconf )\n"
                  "\nReturns the total amount received by the given vrxaddress in transactions with at least minconf "
                  "confirmations.\n"
                  "\nArguments:\n"
                  "1. \"vrxaddress\"  (string, required) The vrx address for transactions.\n"
                  "2. minconf             (numeric, optional, default=1) Only include transactions confirmed at least "
                  "this many times.\n"
                  "\nResult:\n"
                  "amount   (numeric) The total amount in vrx received at this address.\n"
                  "\nExamples:\n",
                  "\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\" 6", "\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\", 6");
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    const CScript wanted = BuildScriptForDestination(DestinationFromJsonValue(params[0]));
    if (IsMine(wallet, wanted) == OWN_NONE)
        return 0.0;
    return AmountToJsonValue(SumReceived(wallet.ledger, IntParam(params, 1, 1),
                                         [&wanted](const CScript& script) { return script == wanted; }));
}

UniValue getreceivedbyaccount(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 1 || params.size() > 2)
        ThrowHelp(
            "getreceivedbyaccount \"account\" ( minconf )\n"
            "\nReturns the total amount received by addresses with <account> in transactions with at least "
            "[minconf] confirmations.\n"
            "\nArguments:\n"
            "1. \"account\"      (string, required) The selected account, may be the default account using \"\".\n"
            "2. minconf          (numeric, optional, default=1) Only include transactions confirmed at least this "
            "many times.\n"
            "\nResult:\n"
            "amount              (numeric) The total amount in vrx received for this account.\n"
            "\nExamples:\n",
            "\"tabby\" 6", "\"tabby\", 6");
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    const int nMinDepth = IntParam(params, 1, 1);
    const std::set<CTxDestination> wanted = wallet.addressBook.GetAccountDestinations(AccountFromJsonValue(params[0]));
    const CAmount nSum = SumReceived(wallet.ledger, nMinDepth, [&](const CScript& script) {
        CTxDestination destination;
        return ExtractScriptDestination(script, destination) && wanted.contains(destination) &&
               IsMine(wallet, destination) != OWN_NONE;
    });
    return static_cast<double>(nSum) / UNITS_PER_COIN;
}

struct ReceivedTally
{
    CAmount nAmount = 0;
    int nConfirmations = std::numeric_limits<int>::max(); // the fewest
    int nChainConfirmations = std::numeric_limits<int>::max();
    std::vector<uint256> txids; // one for each output
    bool fWatchOnly = false;

    void Add(CAmount nMoreAmount, int nDepth, int nChainDepth, bool fMoreWatchOnly)
    {
        nAmount += nMoreAmount;
        nConfirmations = std::min(nConfirmations, nDepth);
        nChainConfirmations = std::min(nChainConfirmations, nChainDepth);
        fWatchOnly |= fMoreWatchOnly;
    }

    void AmountsToJson(UniValue& object) const
    {
        const auto OrNone = [](int n) { return n == std::numeric_limits<int>::max() ? 0 : n; };
        object.pushKV("amount", AmountToJsonValue(nAmount));
        object.pushKV("confirmations", OrNone(nConfirmations));
        object.pushKV("bcconfirmations", OrNone(nChainConfirmations));
    }
};

std::map<CTxDestination, ReceivedTally> TallyReceived(const CWalletLedger& ledger, int nMinDepth,
                                                      OwnershipFilter filter)
{
    std::map<CTxDestination, ReceivedTally> tallies;
    for (const auto& [txid, wtx] : ledger.GetTransactions()) {
        if (wtx.IsCoinbaseTx() || !wtx.IsFinalNow())
            continue;
        const int nDepth = wtx.GetChainDepth();
        if (nDepth < nMinDepth)
            continue;
        const int nChainDepth = wtx.GetChainDepth(false);
        for (const CTxOut& txout : wtx.vout) {
            CTxDestination destination;
            if (!ExtractScriptDestination(txout.scriptPubKey, destination))
                continue;
            const OwnershipType own = IsMine(ledger.keystore, destination);
            if (!(own & filter) || wtx.HasComeBack(txout))
                continue;
            ReceivedTally& tally = tallies[destination];
            tally.Add(txout.nValue, nDepth, nChainDepth, own & OWN_WATCH_ONLY);
            tally.txids.push_back(txid);
        }
    }
    return tallies;
}

// What the entries of the address book received, in its order. Entries with nothing are left out unless the second
// parameter asks for them.
std::vector<std::pair<CTxDestination, ReceivedTally>> ListTallies(const CWallet& wallet, const UniValue& params)
    REQUIRES(wallet.cs_wallet)
{
    const int nMinDepth = IntParam(params, 0, 1);
    const bool fIncludeEmpty = FlagParam(params, 1, false);
    const auto tallies = TallyReceived(wallet.ledger, nMinDepth, FilterParam(params, 2));
    std::vector<std::pair<CTxDestination, ReceivedTally>> result;
    for (const auto& [destination, entry] : wallet.addressBook.GetEntries())
        if (const auto tally = tallies.find(destination); tally != tallies.end())
            result.emplace_back(*tally);
        else if (fIncludeEmpty)
            result.emplace_back(destination, ReceivedTally());
    return result;
}

UniValue listreceivedbyaddress(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 3)
        ThrowHelp(
            "listreceivedbyaddress ( minconf includeempty includeWatchonly)\n"
            "\nList balances by receiving address.\n"
            "\nArguments:\n"
            "1. minconf       (numeric, optional, default=1) The minimum number of confirmations before payments "
            "are included.\n"
            "2. includeempty  (numeric, optional, default=false) Whether to include addresses that haven't "
            "received any payments.\n"
            "3. includeWatchonly (bool, optional, default=false) Whether to include watchonly addresses (see "
            "'importaddress').\n"
            "\nResult:\n"
            "[\n"
            "  {\n"
            "    \"involvesWatchonly\" : \"true\",    (bool) Only returned if imported addresses were involved in "
            "transaction\n"
            "    \"address\" : \"receivingaddress\",  (string) The receiving address\n"
            "    \"account\" : \"accountname\",       (string) The account of the receiving address. The default "
            "account is \"\".\n"
            "    \"amount\" : x.xxx,                  (numeric) The total amount in vrx received by the address\n"
            "    \"confirmations\" : n                (numeric) The number of confirmations of the most recent "
            "transaction included\n"
            "    \"bcconfirmations\" : n              (numeric) The number of blockchain confirmations of the "
            "most recent transaction included\n"
            "    \"txids\" : [\"id\",...]             (array) The transactions, once for each output\n"
            "  }\n"
            "  ,...\n"
            "]\n"
            "\nExamples:\n",
            "6 true", "6, true, true");
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    UniValue result(UniValue::VARR);
    for (const auto& [destination, tally] : ListTallies(wallet, params)) {
        UniValue object(UniValue::VOBJ);
        if (tally.fWatchOnly)
            object.pushKV("involvesWatchonly", true);
        object.pushKV("address", CEncodedAddress(destination).ToBase58());
        object.pushKV("account", wallet.addressBook.GetName(destination));
        tally.AmountsToJson(object);
        UniValue txids(UniValue::VARR);
        for (const uint256& txid : tally.txids)
            txids.push_back(txid.ToText());
        object.pushKV("txids", txids);
        result.push_back(object);
    }
    return result;
}

UniValue listreceivedbyaccount(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 3)
        ThrowHelp(
            "listreceivedbyaccount ( minconf includeempty includeWatchonly)\n"
            "\nList balances by account.\n"
            "\nArguments:\n"
            "1. minconf      (numeric, optional, default=1) The minimum number of confirmations before payments "
            "are included.\n"
            "2. includeempty (boolean, optional, default=false) Whether to include accounts that haven't received "
            "any payments.\n"
            "3. includeWatchonly (bool, optional, default=false) Whether to include watchonly addresses (see "
            "'importaddress').\n"
            "\nResult:\n"
            "[\n"
            "  {\n"
            "    \"involvesWatchonly\" : \"true\",    (bool) Only returned if imported addresses were involved in "
            "transaction\n"
            "    \"account\" : \"accountname\",  (string) The account name of the receiving account\n"
            "    \"amount\" : x.xxx,             (numeric) The total amount received by addresses with this "
            "account\n"
            "    \"confirmations\" : n           (numeric) The number of confirmations of the most recent "
            "transaction included\n"
            "    \"bcconfirmations\" : n         (numeric) The number of blockchain confirmations of the most "
            "recent transaction included\n"
            "  }\n"
            "  ,...\n"
            "]\n"
            "\nExamples:\n",
            "6 true", "6, true, true");
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    std::map<std::string, ReceivedTally> accounts;
    for (const auto& [destination, tally] : ListTallies(wallet, params))
        accounts[wallet.addressBook.GetName(destination)].Add(tally.nAmount, tally.nConfirmations,
                                                              tally.nChainConfirmations, tally.fWatchOnly);
    UniValue result(UniValue::VARR);
    for (const auto& [strAccount, tally] : accounts) {
        UniValue object(UniValue::VOBJ);
        if (tally.fWatchOnly)
            object.pushKV("involvesWatchonly", true);
        object.pushKV("account", strAccount);
        tally.AmountsToJson(object);
        result.push_back(object);
    }
    return result;
}

UniValue listaccounts(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 2)
        ThrowHelp(
            "listaccounts ( minconf includeWatchonly)\n"
            "\nReturns Object that has account names as keys, account balances as values.\n"
            "\nArguments:\n"
            "1. minconf          (numeric, optional, default=1) Only include transactions with at least this many "
            "confirmations\n"
            "2. includeWatchonly (bool, optional, default=false) Include balances in watchonly addresses (see "
            "'importaddress')\n"
            "\nResult:\n"
            "{                      (json object where keys are account names, and values are numeric balances\n"
            "  \"account\": x.xxx,  (numeric) The property name is the account name, and the value is the total "
            "balance for the account.\n"
            "  ...\n"
            "}\n"
            "\nExamples:\n",
            "6");
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    const int nMinDepth = IntParam(params, 0, 1);
    const OwnershipFilter filter = FilterParam(params, 1);

    std::map<std::string, CAmount> balances;
    for (const auto& [destination, entry] : wallet.addressBook.GetEntries())
        if (IsMine(wallet, destination) & filter)
            balances[entry.name] = 0;
    for (const auto& [txid, wtx] : wallet.ledger.GetTransactions()) {
        const int nDepth = wtx.GetChainDepth();
        if (nDepth < 0 || wtx.GetBlocksUntilMature() > 0)
            continue;
        std::vector<COutputEntry> received, sent;
        CAmount nFee;
        std::string strSentAccount;
        wtx.GetAmounts(received, sent, nFee, strSentAccount, filter);
        CAmount& nSenderBalance = balances[strSentAccount];
        nSenderBalance -= nFee;
        for (const COutputEntry& entry : sent)
            nSenderBalance -= entry.nAmount;
        if (nDepth >= nMinDepth)
            for (const COutputEntry& entry : received)
                balances[wallet.addressBook.GetName(entry.destination)] += entry.nAmount;
    }
    for (const CAccountingRecord& record : wallet.history.GetMoves())
        balances[record.strAccount] += record.nCreditDebit;

    UniValue result(UniValue::VOBJ);
    for (const auto& [strAccount, nBalance] : balances)
        result.__pushKV(strAccount, AmountToJsonValue(nBalance)); // all differ: no search needed
    return result;
}

constexpr CRPCCommandEntry kBalanceCommands[] = {
    {"wallet", "getbalance", getbalance, RPC_REQ_WALLET},
    {"wallet", "getreceivedbyaccount", getreceivedbyaccount, RPC_REQ_WALLET},
    {"wallet", "getreceivedbyaddress", getreceivedbyaddress, RPC_REQ_WALLET},
    {"wallet", "getunconfirmedbalance", getunconfirmedbalance, RPC_REQ_WALLET},
    {"wallet", "listaccounts", listaccounts, RPC_REQ_WALLET},
    {"wallet", "listreceivedbyaccount", listreceivedbyaccount, RPC_REQ_WALLET},
    {"wallet", "listreceivedbyaddress", listreceivedbyaddress, RPC_REQ_WALLET},
};

} // namespace

std::span<const CRPCCommandEntry> BalanceCommands()
{
    return kBalanceCommands;
}
