/*
 * Answers how much the wallet or an account has, and how much addresses and accounts have
 * received. Balances take off what was sent, whereas the "received" commands add up outputs
 * whatever became of them later. The two single sums go through SumReceived with a test for the
 * script; the two lists share ListTallies, which joins the tallies of TallyReceived with the
 * address book. Balances by account also include the recorded moves. Nearly all commands assert
 * that cs_wallet is already held, and depths are compared with a minimum that defaults to 1.
 */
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
    // Receipts need nMinDepth, while spending counts as soon as CountsForAccounts lets the
    // transaction through. With nMinDepth 1, 50 received in the pool add nothing, but 30 sent from
    // there with a fee of 1 take off 31 at once. The result can therefore be below zero.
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

// What several of these commands take and tell.
const CHelpValue kIncludeEmptyHelp{"includeempty", "boolean, optional, default=false",
                                   "true to list those that received nothing, too"};
const CHelpValue kAccountHelp{"account", "string", kAccountName};
const CHelpValue kReceivedHelp{
    "amount", "numeric", "VRX in all, whatever you have spent since; coins that come back from staking count once"};
const CHelpValue kConfirmationsHelp{"confirmations", "numeric", "of the newest payment; 0 without any"};

const CCommandHelp kGetBalanceHelp{
    .usage = R"(getbalance ( "account" minconf includeWatchonly ))",
    .purpose =
        "Tells how much you have. What others pay you counts once it is in a block or locked by masternodes. So does "
        "the change of your own payments: until then you seem to have less, and getunconfirmedbalance tells the rest. "
        "Coins that have just staked, or that lockunspent keeps, count, too, though you can't spend them now."
        "\nWith parameters, it tells instead how much an account has: what it received less what it paid, which may be "
        "below 0.",
    .arguments = {{"account", "string, optional", R"("*" for all together, "" for the default one)"},
                  kMinConfHelp,
                  kIncludeWatchonlyHelp},
    .result = {{"amount", "numeric", "VRX"}},
    .examples = {{""}, {R"("household", 6)"}},
};

// Answers in three ways: without parameters the wallet's own balance, with "*" the sum over all
// transactions, and with another name that of one account. The first doesn't use the depth and
// filter parameters, so it can differ from the second.
UniValue getbalance(const UniValue& params, bool fHelp)
{
    kGetBalanceHelp.Check(params, fHelp);
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    if (params.empty())
        return AmountToJsonValue(wallet.GetBalance());
    const int nMinDepth = IntParam(params, 1, 1);
    const OwnershipFilter filter = FilterParam(params, 2);
    // Has to be caught before the account sum, which compares names literally and would look for
    // an account called "*". An empty name does go there, as the default account: it is not the
    // same as leaving the parameter out.
    if (params[0].get_str() == "*")
        return AmountToJsonValue(ComputeTotalBalance(wallet.ledger, nMinDepth, filter));
    return AmountToJsonValue(ComputeAccountBalance(wallet, params[0].get_str(), nMinDepth, filter));
}

UniValue getunconfirmedbalance(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        throw std::runtime_error("getunconfirmedbalance\nReturns the server's total unconfirmed balance\n");
    // Hands on the wallet's own figure; accounts, minimum depth and watch-only filter play no part
    // in it.
    return AmountToJsonValue(NodeWallet().wallet.GetUnconfirmedBalance());
}

// Of all transactions that are no mining rewards, with at least so many confirmations. What comes back from a shop's
// own stakes is no payment of its customers.
CAmount SumReceived(const CWalletLedger& ledger, int nMinDepth, const std::function<bool(const CScript&)>& counts)
{
    // `counts` is asked about each output's script, so one transaction may add several amounts:
    // outputs of 5 and 3 to the wanted address and 2 to another give 8. Whether an output has been
    // spent since isn't looked at.
    CAmount nSum = 0;
    for (const auto& [txid, wtx] : ledger.GetTransactions())
        if (!wtx.IsCoinbaseTx() && wtx.IsFinalNow())
            for (const CTxOut& txout : wtx.vout)
                if (counts(txout.scriptPubKey) && !wtx.HasComeBack(txout) && wtx.GetChainDepth() >= nMinDepth)
                    nSum += txout.nValue;
    return nSum;
}

const CCommandHelp kGetReceivedByAddressHelp{
    .usage = R"(getreceivedbyaddress "vrxaddress" ( minconf ))",
    .purpose = "Tells how much one of your addresses has received.",
    .arguments = {{"vrxaddress", "string, required"}, kMinConfHelp},
    .result = {kReceivedHelp},
    .examples = {{R"("2LfKk7vwyRHLiZ6bEzG84XygCZjNrWybHeq", 6)"}},
};

UniValue getreceivedbyaddress(const UniValue& params, bool fHelp)
{
    kGetReceivedByAddressHelp.Check(params, fHelp);
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    const CScript wanted = BuildScriptForDestination(DestinationFromJsonValue(params[0]));
    // An address of somebody else gives 0 instead of an error. Without this test, payments that
    // the wallet made to that address would be counted as received.
    if (IsMine(wallet, wanted) == OWN_NONE)
        return 0.0;
    return AmountToJsonValue(SumReceived(wallet.ledger, IntParam(params, 1, 1),
                                         [&wanted](const CScript& script) { return script == wanted; }));
}

const CCommandHelp kGetReceivedByAccountHelp{
    .usage = R"(getreceivedbyaccount "account" ( minconf ))",
    .purpose = "Tells how much the addresses of an account have received.",
    .arguments = {{"account", "string, required", kAccountName}, kMinConfHelp},
    .result = {kReceivedHelp},
    .examples = {{R"("household", 6)"}},
};

UniValue getreceivedbyaccount(const UniValue& params, bool fHelp)
{
    kGetReceivedByAccountHelp.Check(params, fHelp);
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    const int nMinDepth = IntParam(params, 1, 1);
    const std::set<CTxDestination> wanted = wallet.addressBook.GetAccountDestinations(AccountFromJsonValue(params[0]));
    // Membership in the account isn't enough, since the address book also names addresses of other
    // people: IsMine keeps out what was paid to them. It comes last, after the lookup in the set.
    // Scripts from which no destination can be extracted are not counted.
    const CAmount nSum = SumReceived(wallet.ledger, nMinDepth, [&](const CScript& script) {
        CTxDestination destination;
        return ExtractScriptDestination(script, destination) && wanted.contains(destination) &&
               IsMine(wallet, destination) != OWN_NONE;
    });
    // The cast makes this a floating-point division. Dividing whole numbers would cut off the
    // fraction of a coin.
    return static_cast<double>(nSum) / UNITS_PER_COIN;
}

// Running sum of what came in, used for one address by TallyReceived and for a whole account by
// listreceivedbyaccount.
struct ReceivedTally
{
    CAmount nAmount = 0;
    // The largest int stands for "no payment yet", so that std::min accepts the first depth as it
    // is. Payments at depths 12 and 3 leave 3.
    int nConfirmations = std::numeric_limits<int>::max(); // the fewest
    int nChainConfirmations = std::numeric_limits<int>::max();
    std::vector<uint256> txids; // one for each output
    bool fWatchOnly = false;

    // Leaves txids alone: TallyReceived appends them itself, and the list by account doesn't tell
    // them.
    void Add(CAmount nMoreAmount, int nDepth, int nChainDepth, bool fMoreWatchOnly)
    {
        nAmount += nMoreAmount;
        nConfirmations = std::min(nConfirmations, nDepth);
        nChainConfirmations = std::min(nChainConfirmations, nChainDepth);
        fWatchOnly |= fMoreWatchOnly;
    }

    void AmountsToJson(UniValue& object) const
    {
        // Turns the marker for "no payment" into 0, so that the largest int never reaches the
        // caller.
        const auto OrNone = [](int n) { return n == std::numeric_limits<int>::max() ? 0 : n; };
        object.pushKV("amount", AmountToJsonValue(nAmount));
        object.pushKV("confirmations", OrNone(nConfirmations));
        object.pushKV("bcconfirmations", OrNone(nChainConfirmations));
    }
};

// Goes through the ledger once and sorts outputs by destination, which spares the lists a separate
// search for each address.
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
        // Only nDepth decides whether the transaction counts. This second depth, asked for with
        // false, is merely reported as "bcconfirmations".
        const int nChainDepth = wtx.GetChainDepth(false);
        for (const CTxOut& txout : wtx.vout) {
            CTxDestination destination;
            if (!ExtractScriptDestination(txout.scriptPubKey, destination))
                continue;
            const OwnershipType own = IsMine(ledger.keystore, destination);
            // `own` and `filter` are sets of bits: one in common is enough. What HasComeBack
            // recognizes is left out, as in SumReceived, so that both ways of asking agree on it.
            if (!(own & filter) || wtx.HasComeBack(txout))
                continue;
            // The subscript creates the tally, so it must come after all tests: ListTallies takes
            // a missing destination to mean that nothing was received.
            ReceivedTally& tally = tallies[destination];
            tally.Add(txout.nValue, nDepth, nChainDepth, own & OWN_WATCH_ONLY);
            // Added once for each output, so a payment with two outputs to the same address has
            // its id listed twice.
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
    // Depth, empty entries and watch-only are parameters 0, 1 and 2 in both list commands, which
    // is why they can hand over their parameters unread.
    const int nMinDepth = IntParam(params, 0, 1);
    const bool fIncludeEmpty = FlagParam(params, 1, false);
    const auto tallies = TallyReceived(wallet.ledger, nMinDepth, FilterParam(params, 2));
    std::vector<std::pair<CTxDestination, ReceivedTally>> result;
    // The address book leads and the tallies follow: what came in at an address without an entry
    // is not listed. With includeempty an entry gets a blank tally, and that goes for labelled
    // addresses of other people as well.
    for (const auto& [destination, entry] : wallet.addressBook.GetEntries())
        if (const auto tally = tallies.find(destination); tally != tallies.end())
            result.emplace_back(*tally);
        else if (fIncludeEmpty)
            result.emplace_back(destination, ReceivedTally());
    return result;
}

const CCommandHelp kListReceivedByAddressHelp{
    .usage = "listreceivedbyaddress ( minconf includeempty includeWatchonly)",
    .purpose = "Lists how much each of your addresses has received, and in which payments.",
    .arguments = {kMinConfHelp, kIncludeEmptyHelp, kIncludeWatchonlyHelp},
    .result = {{.kind = "array",
                .members = {{.kind = "object",
                             .members = {kInvolvesWatchonlyHelp,
                                         {"address", "string"},
                                         kAccountHelp,
                                         kReceivedHelp,
                                         kConfirmationsHelp,
                                         kChainConfirmationsHelp,
                                         {"txids", "array", "the payments", {{"txid", "string"}}}}}}}},
    .examples = {{"6, true"}},
};

UniValue listreceivedbyaddress(const UniValue& params, bool fHelp)
{
    kListReceivedByAddressHelp.Check(params, fHelp);
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    UniValue result(UniValue::VARR);
    for (const auto& [destination, tally] : ListTallies(wallet, params)) {
        UniValue object(UniValue::VOBJ);
        // Present only when true, so readers must take a missing field for false.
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

const CCommandHelp kListReceivedByAccountHelp{
    .usage = "listreceivedbyaccount ( minconf includeempty includeWatchonly)",
    .purpose = "Lists how much the addresses of each account have received.",
    .arguments = {kMinConfHelp, kIncludeEmptyHelp, kIncludeWatchonlyHelp},
    .result = {{.kind = "array",
                .members = {{.kind = "object",
                             .members = {kInvolvesWatchonlyHelp, kAccountHelp, kReceivedHelp, kConfirmationsHelp,
                                         kChainConfirmationsHelp}}}}},
    .examples = {{"6, true"}},
};

UniValue listreceivedbyaccount(const UniValue& params, bool fHelp)
{
    kListReceivedByAccountHelp.Check(params, fHelp);
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    // Several addresses may share a name, and their tallies are merged under it. Addresses with 5
    // at 10 confirmations and 2 at 3 confirmations make 7 at 3.
    std::map<std::string, ReceivedTally> accounts;
    // A blank tally, as includeempty yields it, is harmless to the merge: it adds 0, and its
    // largest int never wins against a real depth. If an account has only blank ones, the marker
    // survives and is told as 0.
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

const CCommandHelp kListAccountsHelp{
    .usage = "listaccounts ( minconf includeWatchonly)",
    .purpose = "Lists your accounts, and how much each has: what it received less what it paid, which may be below 0.",
    .arguments = {kMinConfHelp, kIncludeWatchonlyHelp},
    .result = {{.kind = "object",
                .members = {{"account", "numeric", R"(one for each account, in VRX; "" is the default one)"}}}},
    .examples = {{"6"}},
};

// Computes all accounts in one pass over the ledger instead of one pass for each. The map creates
// accounts on first use, so a name can come from the address book, a transaction or a move.
UniValue listaccounts(const UniValue& params, bool fHelp)
{
    kListAccountsHelp.Check(params, fHelp);
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    const int nMinDepth = IntParam(params, 0, 1);
    const OwnershipFilter filter = FilterParam(params, 1);

    std::map<std::string, CAmount> balances;
    // Starts accounts that have an address matching the filter at 0, so that they appear even
    // without any transaction. Names used only for other people's addresses are not added here.
    for (const auto& [destination, entry] : wallet.addressBook.GetEntries())
        if (IsMine(wallet, destination) & filter)
            balances[entry.name] = 0;
    for (const auto& [txid, wtx] : wallet.ledger.GetTransactions()) {
        const int nDepth = wtx.GetChainDepth();
        // A negative depth means that the transaction is neither in the chain nor in the pool.
        // Such ones, and rewards that are not yet mature, change no balance.
        if (nDepth < 0 || wtx.GetBlocksUntilMature() > 0)
            continue;
        std::vector<COutputEntry> received, sent;
        CAmount nFee;
        std::string strSentAccount;
        wtx.GetAmounts(received, sent, nFee, strSentAccount, filter);
        // The subscript adds the account if it is new, so the name that GetAmounts reports as
        // sender appears in the result even if nothing is taken off.
        CAmount& nSenderBalance = balances[strSentAccount];
        nSenderBalance -= nFee;
        for (const COutputEntry& entry : sent)
            nSenderBalance -= entry.nAmount;
        // Only receipts wait for the minimum depth; fee and payments were taken off above at any
        // depth from 0 on. Each receipt goes to the account that its address has now, so
        // setaccount also shifts past receipts.
        if (nDepth >= nMinDepth)
            for (const COutputEntry& entry : received)
                balances[wallet.addressBook.GetName(entry.destination)] += entry.nAmount;
    }
    // Each move has a negative and a positive record, which shift money between accounts and leave
    // their sum as it was. No depth applies to them.
    for (const CAccountingRecord& record : wallet.history.GetMoves())
        balances[record.strAccount] += record.nCreditDebit;

    UniValue result(UniValue::VOBJ);
    for (const auto& [strAccount, nBalance] : balances)
        result.__pushKV(strAccount, AmountToJsonValue(nBalance)); // all differ: no search needed
    return result;
}

// All of them require a wallet, and none is marked RPC_OK_SAFE_MODE, unlike most of the account
// commands.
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

// Refers to the constant table and copies nothing, so the span can be kept for as long as the
// program runs.
std::span<const CRPCCommandEntry> BalanceCommands()
{
    return kBalanceCommands;
}
