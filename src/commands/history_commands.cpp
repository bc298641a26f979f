/*
 * Lists what the wallet's transactions paid and received, for three commands. ListEntries splits a
 * transaction into entries, one per output; WriteEntries turns the entries into JSON text, and for
 * the long form adds what DescribeTransaction tells of the whole transaction. Entries hold plain
 * pointers into the wallet, so they have to be written while its locks are still held. Two
 * commands expect their caller to hold the locks; listsinceblock takes them itself, in short
 * turns, so that a big wallet does not block the node for the length of the list.
 */
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/node_wallet.h"
#include "commands/wallet_params.h"
#include "rpc/json_object_text.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "script/address.h"
#include "script/hex_forms.h"
#include "validation/chain_state.h"
#include "wallet/address_book.h"
#include "wallet/wallet.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_hooks.h"
#include "wallet/wallet_ledger.h"

#include <boost/thread/thread.hpp>
#include <univalue.h>

#include <algorithm>
#include <numeric>
#include <optional>
#include <tuple>
#include <utility>

// The commands that list the transactions of the wallet.

namespace {

// What every form of the transaction tells.
CJsonObjectText DescribeTransaction(const CWalletTx& wtx)
{
    // The depth and the block index are read below, and both follow the active chain.
    cs_main.AssertHeld();
    const CChainState& chain = wtx.Ledger().chain;
    const int nChainDepth = wtx.GetChainDepth(false);
    // A lock no longer counts when the chain has taken a rival.
    const int nLockDepth = nChainDepth < 0 ? 0 : chain.hooks.GetQuickTXConfirmations(wtx.GetHash());
    CJsonObjectText object;
    // In the newest block with a lock worth 5, this gives 1 + 5 = 6 while "bcconfirmations" stays
    // 1. At depth -1 the lock counts 0, and both say -1.
    object.AddNumber("confirmations", nChainDepth + nLockDepth);
    object.AddNumber("bcconfirmations", nChainDepth);
    if (wtx.IsCoinbaseTx() || wtx.IsStakeTx())
        object.AddJson("generated", "true");
    // The entry that Find returns is used without a test: this relies on a depth above 0 meaning
    // that the block is in the index.
    if (nChainDepth > 0) {
        object.AddText("blockhash", wtx.hashContainingBlock.ToText());
        object.AddNumber("blockindex", wtx.nPosInBlock);
        object.AddNumber("blocktime", chain.mapBlockIndex.Find(wtx.hashContainingBlock)->nTime);
    }
    object.AddText("txid", wtx.GetHash().ToText());
    // Written as raw JSON, so the quotes are added by hand. Two ids give ["a","b"], none gives [].
    std::string strConflicts;
    for (const uint256& txid : wtx.GetConflictingTxids())
        strConflicts += (strConflicts.empty() ? "\"" : ",\"") + txid.ToText() + '"';
    object.AddJson("walletconflicts", '[' + strConflicts + ']');
    object.AddNumber("time", wtx.GetTxTime());
    object.AddNumber("timereceived", wtx.nReceivedTime);
    // All attributes go out under their own keys, also those that the help does not name, such as
    // "DS". A new attribute in the wallet therefore shows up in the answers by itself.
    for (const auto& [strKey, strValue] : wtx.mapAttributes)
        object.AddText(strKey, strValue);
    return object;
}

// One entry of a list: money that a transaction sends or brings, or one side of a move between accounts.
struct HistoryEntry
{
    // One of the two pointers is set and the other stays null. The entry owns neither. The members
    // from fSent on have a meaning for payments only; a move brings its own account and amount.
    const CWalletTx* pWtx = nullptr; // either this
    const CAccountingRecord* pMove = nullptr;
    bool fSent = false;
    COutputEntry output = {};
    CAmount nFee = 0;
    std::string strAccount = {};
};

// Compared by content with what the caller gave, so an account that is itself called "*" cannot be
// listed alone.
constexpr char kAllAccounts[] = "*";

// What the transaction means for an account: first what it sent, then what it received.
void ListEntries(const CWalletTx& wtx, const std::string& strAccount, OwnershipFilter filter,
                 std::vector<HistoryEntry>& entries)
{
    // Appends to the entries and leaves those already there alone, so that a caller can gather
    // many transactions in one list.
    const bool fAll = strAccount == kAllAccounts;
    std::vector<COutputEntry> received, sent;
    CAmount nFee;
    std::string strSentAccount;
    wtx.GetAmounts(received, sent, nFee, strSentAccount, filter);
    // Each sent output carries the fee of the whole transaction. With two outputs and a fee of
    // 0.1, both entries show 0.1, so fees must not be added up over entries.
    if (fAll || strAccount == strSentAccount)
        for (const COutputEntry& output : sent)
            entries.push_back({&wtx, nullptr, true, output, nFee, strSentAccount});
    // A transaction that the chain has ruled out brings no money, so its received side is dropped.
    // What it sent has been listed above all the same.
    if (received.empty() || wtx.GetChainDepth() < 0)
        return;
    for (const COutputEntry& output : received) {
        // The receiving account is looked up for each output by its address, so one transaction
        // can give entries to several accounts.
        const std::string strReceiver = wtx.Ledger().addressBook.GetName(output.destination);
        if (fAll || strAccount == strReceiver)
            entries.push_back({&wtx, nullptr, false, output, 0, strReceiver});
    }
}

// For payments only, as it reads pWtx. Whether the entry was sent is asked first, so the later
// cases concern received outputs.
const char* CategoryOf(const HistoryEntry& entry)
{
    const CWalletTx& wtx = *entry.pWtx;
    if (entry.fSent) {
        const auto mixed = wtx.mapAttributes.find("DS");
        return mixed != wtx.mapAttributes.end() && mixed->second == "1" ? "hushmix" : "send";
    }
    // A stake is not a coinbase transaction, so what comes back from it counts as "receive".
    if (!wtx.IsCoinbaseTx())
        return "receive";
    // ListEntries has already left out received outputs with a negative depth, so in a list this
    // case means a depth of 0.
    if (wtx.GetChainDepth() < 1)
        return "orphan";
    return wtx.GetBlocksUntilMature() < 1 ? "generate" : "immature";
}

// Gives the bare number without quotes, so it has to be added with AddJson; AddText would make a
// string of it.
std::string AmountText(CAmount nAmount)
{
    return AmountToJsonValue(nAmount).getValStr();
}

CJsonObjectText DescribeMove(const CAccountingRecord& record)
{
    CJsonObjectText object;
    object.AddText("account", record.strAccount);
    object.AddText("category", "move");
    object.AddNumber("time", record.nTime);
    object.AddJson("amount", AmountText(record.nCreditDebit));
    object.AddText("otheraccount", record.strOtherAccount);
    object.AddText("comment", record.strComment);
    return object;
}

// Needs an entry with pWtx set. The members for the whole transaction are not added here, but by
// WriteEntries.
CJsonObjectText DescribePayment(const HistoryEntry& entry)
{
    const CWalletTx& wtx = *entry.pWtx;
    const CTxDestination& destination = entry.output.destination;
    // Outputs hold positive amounts, and the sign comes from the direction: 2.5 sent with a fee of
    // 0.1 shows "amount" -2.5 and "fee" -0.1. A stake's fee is negative inside, as it pays out
    // more than it takes in, and so shows above 0.
    const CAmount nSign = entry.fSent ? -1 : 1;
    CJsonObjectText object;
    // Tells of watch-only coins on either side: those that the transaction spends, or the address
    // that this output pays.
    if (wtx.GetDebit(OWN_WATCH_ONLY) > 0 || (IsMine(wtx.Ledger().keystore, destination) & OWN_WATCH_ONLY))
        object.AddJson("involvesWatchonly", "true");
    object.AddText("account", entry.strAccount);
    if (!std::holds_alternative<CNoDestination>(destination))
        object.AddText("address", CEncodedAddress(destination).ToBase58());
    object.AddText("category", CategoryOf(entry));
    object.AddJson("amount", AmountText(nSign * entry.output.nAmount));
    object.AddNumber("vout", entry.output.nOutput);
    if (entry.fSent)
        object.AddJson("fee", AmountText(-entry.nFee));
    return object;
}

// With commas between them.
template<typename Range>
std::string WriteEntries(const Range& entries, bool fLong)
{
    // A guess that saves moving the text as it grows: 100 entries reserve 45,000 bytes. Longer
    // entries still fit, at the price of a new allocation.
    constexpr size_t kUsualBytes = 450;
    std::string text;
    text.reserve(entries.size() * kUsualBytes);
    const CWalletTx* pWtx = nullptr; // described last: most have several entries
    CJsonObjectText transaction;
    for (const HistoryEntry& entry : entries) {
        CJsonObjectText object = entry.pMove ? DescribeMove(*entry.pMove) : DescribePayment(entry);
        if (fLong && entry.pWtx) {
            // The exchange stores the new pointer and compares the old one, so a transaction is
            // described once for a run of neighbouring entries. Entries that are not neighbours
            // would still come out right, just more slowly. A move leaves the pointer as it is.
            if (std::exchange(pWtx, entry.pWtx) != entry.pWtx)
                transaction = DescribeTransaction(*pWtx);
            object.AddMembers(transaction);
        }
        // An empty range gives an empty text, which listsinceblock relies on to find portions
        // without entries.
        if (!text.empty())
            text += ',';
        object.AppendTo(text);
    }
    return text;
}

// What DescribePayment tells.
const std::vector<CHelpValue> kPaymentHelp{
    kInvolvesWatchonlyHelp,
    {"account", "string", "the account that paid or was paid; \"\" is the default one"},
    {"address", "string, optional", "which it was paid to, if the script has one"},
    {"category", "string",
     "what it is"
     "\nsend: you paid, or staked"
     "\nreceive: you were paid, or your stake came back"
     "\nimmature: the reward for a block that you mined, which is not ripe yet"
     "\ngenerate: the same, ripe"
     "\norphan: the same, lost, as the block has left the chain"
     "\nhushmix: you paid, in old wallets"},
    {"amount", "numeric", "VRX, below 0 if you paid"},
    {"vout", "numeric", "number of the output, from 0"},
    {"fee", "numeric, optional",
     "VRX for the whole transaction, below 0; missing unless you paid; above 0 for a stake: the reward of its block, "
     "of which a masternode may have got most"}};

// What DescribeTransaction tells.
const std::vector<CHelpValue> kTransactionHelp{
    {"confirmations", "numeric",
     "1 in the newest block, and 5 more once masternodes have locked it; 0 while it waits for a block; below 0 if no "
     "node takes it any more"},
    kChainConfirmationsHelp,
    {"generated", "boolean, optional", "true for the reward of a block: no customer has paid that"},
    {"blockhash", "string, optional", "the block that holds it; missing, like the next two, while it waits for one"},
    {"blockindex", "numeric, optional", "its place there, from 0"},
    {"blocktime", "numeric, optional", "Unix time of the block"},
    {"txid", "string"},
    {"walletconflicts",
     "array",
     "those in your wallet that spend the same coins: only one can stay",
     {{"txid", "string"}}},
    {"time", "numeric", "Unix time of the payment, as well as your wallet can tell"},
    {"timereceived", "numeric", "Unix time at which your wallet first saw it"},
    {"comment", "string, optional", "what it is for, if you noted it"},
    {"to", "string, optional", "whom you paid, if you noted it"}};

// Built when the program starts, from the two lists above. They have to stay above it, since the
// variables of a file are initialized in the order of their definitions. The order of the members
// is that in which WriteEntries writes them.
const CHelpValue kHistoryPaymentHelp{.kind = "object",
                                     .text = "one for each output that concerns you",
                                     .members = JoinHelp({kPaymentHelp, kTransactionHelp})};

// What DescribeMove tells.
const CHelpValue kHistoryMoveHelp{.kind = "object",
                                  .text = "what \"move\" moved between accounts",
                                  .members = {{"account", "string", kAccountName},
                                              {"category", "string", "move"},
                                              {"time", "numeric", "Unix time"},
                                              {"amount", "numeric", "VRX, below 0 if the account gave them"},
                                              {"otheraccount", "string", "the other side"},
                                              {"comment", "string", "what it is for"}}};

// The array names two kinds of members, as payments and moves stand mixed in one list.
const CCommandHelp kListTransactionsHelp{
    .usage = R"(listtransactions ( "account" count from includeWatchonly))",
    .purpose =
        "Lists your newest payments, those that you made and those that you received, with the newest at the end. "
        "What your coins earn is among them: see \"generated\".",
    .arguments = {{"account", R"(string, optional, default="*")", R"("*" for all, "" for the default one)"},
                  {"count", "numeric, optional, default=10", "how many to list"},
                  {"from", "numeric, optional, default=0", "how many of the newest to leave out"},
                  kIncludeWatchonlyHelp},
    .result = {{.kind = "array", .members = {kHistoryPaymentHelp, kHistoryMoveHelp}}},
    .examples = {{R"("*", 20, 100)"}},
};

UniValue listtransactions(const UniValue& params, bool fHelp)
{
    kListTransactionsHelp.Check(params, fHelp);
    const CWallet& wallet = NodeWallet().wallet;
    // The lock has to stay held until the text is written, because the entries point into the
    // wallet.
    wallet.cs_wallet.AssertHeld();
    const std::string strAccount = params.empty() ? kAllAccounts : params[0].get_str();
    const int64_t nCount = IntParam(params, 1, 10);
    const int64_t nFrom = IntParam(params, 2, 0);
    const OwnershipFilter filter = FilterParam(params, 3);
    // Both numbers have to be checked before they are added: a negative sum would become a huge
    // size_t, and the loop would walk the whole history.
    if (nCount < 0)
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Negative count");
    if (nFrom < 0)
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Negative from");

    // The newest first, until the page is full.
    const auto nWanted = static_cast<size_t>(nFrom + nCount);
    std::vector<HistoryEntry> entries;
    for (auto item = wallet.history.GetItems().rbegin();
         item != wallet.history.GetItems().rend() && entries.size() < nWanted; ++item) {
        // Each item is a transaction or a move, so pMove may be used when pWtx is null.
        const auto [pWtx, pMove] = item->second;
        if (pWtx != nullptr)
            ListEntries(*pWtx, strAccount, filter, entries);
        else if (strAccount == kAllAccounts || strAccount == pMove->strAccount)
            entries.push_back({.pMove = pMove});
    }
    // The last transaction may have added more entries than were wanted, so the surplus goes
    // first. With count 20 and from 100, up to 120 entries are gathered and the newest 100
    // dropped. If there are just 110, 10 remain; if there are 90, the minimum keeps the erase
    // within bounds and the list is empty.
    entries.resize(std::min(entries.size(), nWanted));
    entries.erase(entries.begin(), entries.begin() + std::min(nFrom, std::ssize(entries)));
    // This turns the entries within a transaction around as well: what it received now stands
    // before what it sent.
    std::ranges::reverse(entries);
    return WrittenJson('[' + WriteEntries(entries, true) + ']');
}

// Of the block with so many confirmations; zero when the chain is shorter.
uint256 GetHashOfDepth(int nDepth)
{
    // Takes the lock for this lookup alone. The hash is returned by value, so nothing points into
    // the chain afterwards.
    LOCK(cs_main);
    const CBlockIndexChain& chainActive = NodeWallet().wallet.chain.chainActive;
    // The newest block has depth 1. At height 100, depth 6 gives block 95, since 100 - 95 + 1 = 6.
    // A depth beyond the first block gives an index below 0 and so no block.
    const CBlockIndex* pindex = chainActive[chainActive.Height() + 1 - nDepth];
    return pindex ? pindex->GetBlockHash() : uint256();
}

// Some of the wallet's transactions since a block, in the order of their ids, and where the next portion begins.
std::pair<std::string, std::optional<uint256>> WritePortionSince(const uint256& hashSince, const uint256& txidFirst,
                                                                 OwnershipFilter filter)
{
    // Counts the transactions looked at, not those listed, so that the time under the locks stays
    // limited even if few of them match. A portion can therefore be empty without being the last.
    constexpr int kTransactions = 500;
    const CWallet& wallet = NodeWallet().wallet;
    // cs_main comes before cs_wallet; taking them the other way round could deadlock with a thread
    // that uses this order.
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    const CBlockIndexChain& chainActive = wallet.chain.chainActive;
    // A zero or unknown hash finds nothing, and then all transactions are listed.
    const CBlockIndex* pindexSince = wallet.chain.mapBlockIndex.Find(hashSince);
    // Other blocks may have taken the place of the given one: those count too.
    if (pindexSince != nullptr)
        pindexSince = chainActive.FindForkPoint(pindexSince);

    std::vector<HistoryEntry> entries;
    // The id is looked up afresh because no iterator may outlive the locks. If that transaction
    // has gone meanwhile, the next greater id takes its place. The first call passes zero, which
    // is below all ids.
    auto it = wallet.ledger.GetTransactions().lower_bound(txidFirst);
    // With the given block at 95 and the newest at 100, the limit is 6: a transaction in block 95
    // has depth 6 and is left out, one in block 96 has depth 5 and is listed. Depths of 0 and
    // below pass, too, so waiting and conflicting transactions come each time.
    for (int i = 0; i < kTransactions && it != wallet.ledger.GetTransactions().end(); ++i, ++it)
        if (pindexSince == nullptr || it->second.GetChainDepth(false) < chainActive.Height() + 1 - pindexSince->nHeight)
            ListEntries(it->second, kAllAccounts, filter, entries);

    // The text is finished before the locks go, and the id of the next transaction is copied, so
    // the result holds no pointer into the wallet.
    return {WriteEntries(entries, true),
            it == wallet.ledger.GetTransactions().end() ? std::nullopt : std::optional(it->first)};
}

const CCommandHelp kListSinceBlockHelp{
    .usage = R"(listsinceblock ( "blockhash" target-confirmations includeWatchonly))",
    .purpose = "Lists all your payments since a block, for programs that follow them. Ask each time with the "
               "\"lastblock\" of the last answer: you miss none, but some come more than once.",
    .arguments = {{"blockhash", "string, optional", "without it, all payments"},
                  {"target-confirmations", "numeric, optional, default=1",
                   "a payment comes again in later answers until it has so many"},
                  kIncludeWatchonlyHelp},
    .result = {{.kind = "object",
                .members = {{"transactions", "array", "", {kHistoryPaymentHelp}},
                            {"lastblock", "string", "\"blockhash\" for the next time"}}}},
    .examples = {{R"("5d3c8f0a91b7e246c05f7a1e3b9d8264f0a7c5e1932b8d6470fe1a2c3b4d5968", 6)"}},
};

UniValue listsinceblock(const UniValue& params, bool fHelp)
{
    // Does not count the parameters, unlike Check: those beyond the third are ignored.
    if (fHelp)
        kListSinceBlockHelp.Throw();
    const uint256 hashSince = params.empty() ? uint256() : uint256(params[0].get_str());
    const int nTarget = IntParam(params, 1, 1);
    // With 0 the lookup would go one past the newest block and give a zero hash, and the next call
    // with that would list everything again.
    if (nTarget < 1)
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid parameter");
    const OwnershipFilter filter = FilterParam(params, 2);

    // First the last block: what comes while the list is written belongs to the next one.
    const uint256 hashLast = GetHashOfDepth(nTarget);
    std::vector<std::string> portions;
    // Zero starts at the smallest id, and an empty optional ends the loop. 1,100 transactions take
    // three rounds: 500, 500 and 100. An empty wallet takes one.
    for (std::optional<uint256> next = uint256(); next;) {
        // The call on the right is complete before the tie overwrites "next", so its argument
        // stays valid while it is used.
        std::tie(portions.emplace_back(), next) = WritePortionSince(hashSince, *next, filter);
        // Whoever waits for the locks has to wake up before they are taken again.
        boost::this_thread::sleep_for(boost::chrono::microseconds(200));
    }
    // An empty portion would otherwise leave a comma with nothing behind it.
    std::erase(portions, "");

    const std::string strBegin = R"({"transactions":[)", strEnd = R"(],"lastblock":")" + hashLast.ToText() + R"("})";
    std::string text = strBegin;
    // Room for all portions with a comma for each, one more than needed, so that a long text is
    // not copied again while it grows.
    text.reserve(std::accumulate(portions.begin(), portions.end(), strBegin.size() + strEnd.size(),
                                 [](size_t n, const std::string& portion) { return n + portion.size() + 1; }));
    for (std::string& portion : portions) {
        if (text.size() > strBegin.size())
            text += ',';
        text += std::exchange(portion, {}); // gives its memory back at once
    }
    return WrittenJson(text += strEnd);
}

const CCommandHelp kGetTransactionHelp{
    .usage = R"(gettransaction "txid" ( includeWatchonly ))",
    .purpose = "Tells what your wallet knows of one of its payments. For those of others, use getrawtransaction.",
    .arguments = {{"txid", "string, required"}, kIncludeWatchonlyHelp},
    .result = {{.kind = "object",
                .members =
                    JoinHelp({{{"amount", "numeric", "VRX that you received, below 0 if you paid; without the fee"},
                               {"fee", "numeric, optional",
                                "VRX, below 0; missing unless you paid; above 0 for a stake: the reward of its block. "
                                "Add \"amount\", and you know what you earned"}},
                              kTransactionHelp,
                              {{"details",
                                "array",
                                "one for each output that concerns you",
                                {{.kind = "object", .members = kPaymentHelp}}},
                               {"hex", "string", "the transaction in hex"}}})}},
    .examples = {{R"("7a1c4e93b5d20f68e1a3c7954d8b6f20c9e5731ab84d02f6357e9c1b8a4d6f03")"}},
};

UniValue gettransaction(const UniValue& params, bool fHelp)
{
    kGetTransactionHelp.Check(params, fHelp);
    const uint256 txid(params[0].get_str());
    const OwnershipFilter filter = FilterParam(params, 1);
    const CWallet& wallet = NodeWallet().wallet;
    // Protects pWtx, which points into the ledger, up to the end of the command.
    wallet.cs_wallet.AssertHeld();
    const CWalletTx* pWtx = wallet.ledger.GetWalletTx(txid);
    if (pWtx == nullptr)
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Invalid or non-wallet transaction id");
    const CAmount nDebit = pWtx->GetDebit(filter);
    // Out minus in, so below 0 for a payment. Spending coins of 10 to pay 7 with 2.9 back gives
    // 9.9 - 10 = -0.1, and "amount" becomes 2.9 - 10 + 0.1 = -7. For a stake of 100 that pays out
    // 105, of which 102 are yours, the fee is 5 and the amount -3; together they make the 2
    // earned.
    const CAmount nFee = nDebit > 0 ? pWtx->GetValueOut() - nDebit : 0;

    CJsonObjectText object;
    object.AddJson("amount", AmountText(pWtx->GetCredit(filter) - nDebit - nFee));
    if (nDebit > 0)
        object.AddJson("fee", AmountText(nFee));
    object.AddMembers(DescribeTransaction(*pWtx));
    std::vector<HistoryEntry> details;
    ListEntries(*pWtx, kAllAccounts, filter, details);
    // The short form, as the members of the transaction already stand in the object around it.
    object.AddJson("details", '[' + WriteEntries(details, false) + ']');
    object.AddText("hex", TxToHex(*pWtx));
    std::string text;
    object.AppendTo(text);
    return WrittenJson(text);
}

// The flag RPC_THREAD_SAFE stands at listsinceblock alone, which takes its own locks. The others
// assert that theirs are held, so they must not get the flag as they are.
constexpr CRPCCommandEntry kHistoryCommands[] = {
    {"wallet", "gettransaction", gettransaction, RPC_REQ_WALLET},
    {"wallet", "listsinceblock", listsinceblock, RPC_THREAD_SAFE | RPC_REQ_WALLET},
    {"wallet", "listtransactions", listtransactions, RPC_REQ_WALLET},
};

} // namespace

std::span<const CRPCCommandEntry> HistoryCommands()
{
    // The span stays valid for as long as the program runs, as the table is static.
    return kHistoryCommands;
}
