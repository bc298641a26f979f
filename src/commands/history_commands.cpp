#include "commands/groups.h"
#include "commands/help.h"
#include "commands/node_wallet.h"
#include "commands/wallet_params.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "script/address.h"
#include "script/hex_forms.h"
#include "validation/chain_state.h"
#include "wallet/wallet.h"

#include <univalue.h>

#include <algorithm>
#include <optional>

// The commands that list the transactions of the wallet.

namespace {

void WalletTxToJSON(const CWalletTx& wtx, UniValue& object)
{
    cs_main.AssertHeld();
    const CChainState& chain = wtx.Wallet().chain;
    const int nChainDepth = wtx.GetChainDepth(false);
    // A lock no longer counts when the chain has taken a rival.
    const int nLockDepth = nChainDepth < 0 ? 0 : chain.hooks.GetQuickTXConfirmations(wtx.GetHash());
    object.pushKV("confirmations", nChainDepth + nLockDepth);
    object.pushKV("bcconfirmations", nChainDepth);
    if (wtx.IsCoinbaseTx() || wtx.IsStakeTx())
        object.pushKV("generated", true);
    if (nChainDepth > 0) {
        object.pushKV("blockhash", wtx.hashContainingBlock.ToText());
        object.pushKV("blockindex", wtx.nPosInBlock);
        object.pushKV("blocktime", uint64_t{chain.mapBlockIndex.Find(wtx.hashContainingBlock)->nTime});
    }
    object.pushKV("txid", wtx.GetHash().ToText());
    UniValue conflicts(UniValue::VARR);
    for (const uint256& txid : wtx.GetConflictingTxids())
        conflicts.push_back(txid.ToText());
    object.pushKV("walletconflicts", conflicts);
    object.pushKV("time", wtx.GetTxTime());
    object.pushKV("timereceived", uint64_t{wtx.nReceivedTime});
    for (const auto& [strKey, strValue] : wtx.mapAttributes)
        object.__pushKV(strKey, strValue); // never in the place of another member
}

// One entry of a list: money that a transaction sends or brings, or one side of a move between accounts.
struct HistoryEntry
{
    const CWalletTx* pWtx = nullptr; // either this
    const CAccountingRecord* pMove = nullptr;
    bool fSent = false;
    COutputEntry output = {};
    CAmount nFee = 0;
    std::string strAccount = {};
};

constexpr char kAllAccounts[] = "*";

// What the transaction means for an account: first what it sent, then what it received.
void ListEntries(const CWalletTx& wtx, const std::string& strAccount, OwnershipFilter filter,
                 std::vector<HistoryEntry>& entries)
{
    const bool fAll = strAccount == kAllAccounts;
    std::vector<COutputEntry> received, sent;
    CAmount nFee;
    std::string strSentAccount;
    wtx.GetAmounts(received, sent, nFee, strSentAccount, filter);
    if (fAll || strAccount == strSentAccount)
        for (const COutputEntry& output : sent)
            entries.push_back({&wtx, nullptr, true, output, nFee, strSentAccount});
    if (received.empty() || wtx.GetChainDepth() < 0)
        return;
    for (const COutputEntry& output : received) {
        const std::string strReceiver = AccountOf(wtx.Wallet(), output.destination);
        if (fAll || strAccount == strReceiver)
            entries.push_back({&wtx, nullptr, false, output, 0, strReceiver});
    }
}

const char* CategoryOf(const HistoryEntry& entry)
{
    const CWalletTx& wtx = *entry.pWtx;
    if (entry.fSent) {
        const auto mixed = wtx.mapAttributes.find("DS");
        return mixed != wtx.mapAttributes.end() && mixed->second == "1" ? "hushmix" : "send";
    }
    if (!wtx.IsCoinbaseTx())
        return "receive";
    if (wtx.GetChainDepth() < 1)
        return "orphan";
    return wtx.GetBlocksUntilMature() < 1 ? "generate" : "immature";
}

UniValue MoveToJson(const CAccountingRecord& record)
{
    UniValue object(UniValue::VOBJ);
    object.pushKV("account", record.strAccount);
    object.pushKV("category", "move");
    object.pushKV("time", record.nTime);
    object.pushKV("amount", AmountToJsonValue(record.nCreditDebit));
    object.pushKV("otheraccount", record.strOtherAccount);
    object.pushKV("comment", record.strComment);
    return object;
}

UniValue EntryToJson(const HistoryEntry& entry, bool fLong)
{
    if (entry.pMove != nullptr)
        return MoveToJson(*entry.pMove);
    const CWalletTx& wtx = *entry.pWtx;
    const CTxDestination& destination = entry.output.destination;
    const CAmount nSign = entry.fSent ? -1 : 1;
    UniValue object(UniValue::VOBJ);
    if (wtx.GetDebit(OWN_WATCH_ONLY) > 0 || (IsMine(wtx.Wallet(), destination) & OWN_WATCH_ONLY))
        object.pushKV("involvesWatchonly", true);
    object.pushKV("account", entry.strAccount);
    if (!std::holds_alternative<CNoDestination>(destination))
        object.pushKV("address", CEncodedAddress(destination).ToBase58());
    object.pushKV("category", CategoryOf(entry));
    object.pushKV("amount", AmountToJsonValue(nSign * entry.output.nAmount));
    object.pushKV("vout", entry.output.nOutput);
    if (entry.fSent)
        object.pushKV("fee", AmountToJsonValue(-entry.nFee));
    if (fLong)
        WalletTxToJSON(wtx, object);
    return object;
}

template<typename Range>
UniValue EntriesToJson(const Range& entries, bool fLong)
{
    UniValue array(UniValue::VARR);
    for (const HistoryEntry& entry : entries)
        array.push_back(EntryToJson(entry, fLong));
    return array;
}

constexpr char kEntryHelp[] =
    "    \"account\":\"accountname\",       (string) The account name associated with the transaction.\n"
    "    \"address\":\"vrxaddress\",    (string) The vrx address of the transaction. Not present for move "
    "transactions.\n"
    "    \"category\":\"send|receive|move|generate|immature|orphan\", (string) The transaction category.\n"
    "    \"amount\": x.xxx,          (numeric) The amount in vrx. This is negative for the 'send' category, and for "
    "the "
    "'move' category for moves outbound.\n"
    "    \"vout\" : n,               (numeric) the vout value\n"
    "    \"fee\": x.xxx,             (numeric) The amount of the fee in vrx. This is negative and only available for "
    "the "
    "'send' category of transactions.\n"
    "    \"confirmations\": n,       (numeric) The number of confirmations for the transaction.\n"
    "    \"bcconfirmations\": n,     (numeric) The number of blockchain confirmations for the transaction.\n"
    "    \"blockhash\": \"hashvalue\", (string) The block hash containing the transaction.\n"
    "    \"blockindex\": n,          (numeric) The place of the transaction in the block.\n"
    "    \"txid\": \"transactionid\", (string) The transaction id.\n"
    "    \"time\": xxx,              (numeric) The transaction time in seconds since epoch (midnight Jan 1 1970 GMT).\n"
    "    \"timereceived\": xxx,      (numeric) The time received in seconds since epoch (midnight Jan 1 1970 GMT).\n"
    "    \"comment\": \"...\",       (string) If a comment is associated with the transaction.\n";

UniValue listtransactions(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 4)
        ThrowHelp(
            std::string("listtransactions ( \"account\" count from includeWatchonly)\n"
                        "\nReturns up to 'count' most recent transactions skipping the first 'from' transactions "
                        "for account 'account'.\n"
                        "\nArguments:\n"
                        "1. \"account\"    (string, optional) The account name. If not included, it will list all "
                        "transactions for all accounts.\n"
                        "                                     If \"\" is set, it will list transactions for the "
                        "default account.\n"
                        "2. count          (numeric, optional, default=10) The number of transactions to return\n"
                        "3. from           (numeric, optional, default=0) The number of transactions to skip\n"
                        "4. includeWatchonly (bool, optional, default=false) Include transactions to watchonly "
                        "addresses (see 'importaddress')\n"
                        "\nResult:\n"
                        "[\n"
                        "  {\n") +
                kEntryHelp +
                "    \"otheraccount\": \"accountname\",  (string) For the 'move' category of transactions, the "
                "account the funds came from or went to.\n"
                "  }\n"
                "]\n"
                "\nExamples:\n",
            "\"*\" 20 100", "\"*\", 20, 100");
    const CWallet& wallet = NodeWallet().wallet;
    const std::string strAccount = params.empty() ? kAllAccounts : params[0].get_str();
    const int64_t nCount = IntParam(params, 1, 10);
    const int64_t nFrom = IntParam(params, 2, 0);
    const OwnershipFilter filter = FilterParam(params, 3);
    if (nCount < 0)
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Negative count");
    if (nFrom < 0)
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Negative from");

    // The newest first, until the page is full.
    const auto nWanted = static_cast<size_t>(nFrom + nCount);
    std::vector<HistoryEntry> entries;
    for (auto item = wallet.mapOrderedItems.rbegin(); item != wallet.mapOrderedItems.rend() && entries.size() < nWanted;
         ++item) {
        const auto [pWtx, pMove] = item->second;
        if (pWtx != nullptr)
            ListEntries(*pWtx, strAccount, filter, entries);
        else if (strAccount == kAllAccounts || strAccount == pMove->strAccount)
            entries.push_back({.pMove = pMove});
    }
    entries.resize(std::min(entries.size(), nWanted));
    entries.erase(entries.begin(), entries.begin() + std::min(nFrom, std::ssize(entries)));
    std::ranges::reverse(entries);
    return EntriesToJson(entries, true);
}

// Of the block with so many confirmations; zero when the chain is shorter.
uint256 GetHashOfDepth(int nDepth)
{
    LOCK(cs_main);
    const CBlockIndexChain& chainActive = NodeWallet().wallet.chain.chainActive;
    const CBlockIndex* pindex = chainActive[chainActive.Height() + 1 - nDepth];
    return pindex ? pindex->GetBlockHash() : uint256();
}

// Some of the wallet's transactions since a block, in the order of their ids.
struct HistoryPortion
{
    std::vector<UniValue> entries = {};
    std::optional<uint256> next = {}; // where the next one begins
};

HistoryPortion GetPortionSince(const uint256& hashSince, const uint256& txidFirst, OwnershipFilter filter)
{
    constexpr int kTransactions = 1000;
    const CWallet& wallet = NodeWallet().wallet;
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    const CBlockIndexChain& chainActive = wallet.chain.chainActive;
    const CBlockIndex* pindexSince = wallet.chain.mapBlockIndex.Find(hashSince);
    // Other blocks may have taken the place of the given one: those count too.
    if (pindexSince != nullptr)
        pindexSince = chainActive.FindForkPoint(pindexSince);

    std::vector<HistoryEntry> entries;
    auto it = wallet.mapWallet.lower_bound(txidFirst);
    for (int i = 0; i < kTransactions && it != wallet.mapWallet.end(); ++i, ++it)
        if (pindexSince == nullptr || it->second.GetChainDepth(false) < chainActive.Height() + 1 - pindexSince->nHeight)
            ListEntries(it->second, kAllAccounts, filter, entries);

    HistoryPortion portion;
    portion.entries.reserve(entries.size());
    for (const HistoryEntry& entry : entries)
        portion.entries.push_back(EntryToJson(entry, true));
    if (it != wallet.mapWallet.end())
        portion.next = it->first;
    return portion;
}

UniValue listsinceblock(const UniValue& params, bool fHelp)
{
    if (fHelp)
        ThrowHelp(
            std::string("listsinceblock ( \"blockhash\" target-confirmations includeWatchonly)\n"
                        "\nGet all transactions in blocks since block [blockhash], or all transactions if omitted\n"
                        "\nArguments:\n"
                        "1. \"blockhash\"   (string, optional) The block hash to list transactions since\n"
                        "2. target-confirmations:    (numeric, optional) The confirmations required, must be 1 or "
                        "more\n"
                        "3. includeWatchonly:        (bool, optional, default=false) Include transactions to "
                        "watchonly addresses (see 'importaddress')\n"
                        "\nResult:\n"
                        "{\n"
                        "  \"transactions\": [\n"
                        "  {\n") +
                kEntryHelp +
                "  }],\n"
                "  \"lastblock\": \"lastblockhash\"     (string) The hash of the last block\n"
                "}\n"
                "\nExamples:\n",
            "\"000000316a2adb2fff8799117eeb5d3f23ce9c6c916936504797ac5005f08151\" 6",
            "\"000000316a2adb2fff8799117eeb5d3f23ce9c6c916936504797ac5005f08151\", 6");
    const uint256 hashSince = params.empty() ? uint256() : uint256(params[0].get_str());
    const int nTarget = IntParam(params, 1, 1);
    if (nTarget < 1)
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid parameter");
    const OwnershipFilter filter = FilterParam(params, 2);

    // First the last block: what comes while the list is written belongs to the next one.
    const uint256 hashLast = GetHashOfDepth(nTarget);
    UniValue transactions(UniValue::VARR);
    for (std::optional<uint256> next = uint256(); next;) {
        const HistoryPortion portion = GetPortionSince(hashSince, *next, filter);
        next = portion.next;
        // Without the locks, so that others get them now.
        std::string strEntries;
        for (const UniValue& entry : portion.entries)
            strEntries += (strEntries.empty() ? "" : ",") + entry.write();
        if (!strEntries.empty())
            transactions.push_back(WrittenJson(strEntries));
    }

    UniValue object(UniValue::VOBJ);
    object.pushKV("transactions", transactions);
    object.pushKV("lastblock", hashLast.ToText());
    return object;
}

UniValue gettransaction(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 1 || params.size() > 2)
        ThrowHelp(
            "gettransaction \"txid\" ( includeWatchonly )\n"
            "\nGet detailed information about in-wallet transaction <txid>\n"
            "\nArguments:\n"
            "1. \"txid\"    (string, required) The transaction id\n"
            "2. \"includeWatchonly\"    (bool, optional, default=false) Whether to include watchonly addresses in "
            "balance calculation and details[]\n"
            "\nResult:\n"
            "{\n"
            "  \"amount\" : x.xxx,        (numeric) The transaction amount in vrx\n"
            "  \"fee\" : x.xxx,           (numeric) The fee, of a payment of this wallet\n"
            "  \"confirmations\" : n,     (numeric) The number of confirmations\n"
            "  \"bcconfirmations\" : n,   (numeric) The number of blockchain confirmations\n"
            "  \"blockhash\" : \"hash\",  (string) The block hash\n"
            "  \"blockindex\" : xx,       (numeric) The block index\n"
            "  \"blocktime\" : ttt,       (numeric) The time in seconds since epoch (1 Jan 1970 GMT)\n"
            "  \"txid\" : \"transactionid\",   (string) The transaction id.\n"
            "  \"time\" : ttt,            (numeric) The transaction time in seconds since epoch (1 Jan 1970 GMT)\n"
            "  \"timereceived\" : ttt,    (numeric) The time received in seconds since epoch (1 Jan 1970 GMT)\n"
            "  \"details\" : [\n"
            "    {\n"
            "      \"account\" : \"accountname\",  (string) The account name involved in the transaction, can be "
            "\"\" for the default account.\n"
            "      \"address\" : \"vrxaddress\",   (string) The vrx address involved in the transaction\n"
            "      \"category\" : \"send|receive\",    (string) The category, either 'send' or 'receive'\n"
            "      \"amount\" : x.xxx                  (numeric) The amount in vrx\n"
            "      \"vout\" : n,                       (numeric) the vout value\n"
            "    }\n"
            "    ,...\n"
            "  ],\n"
            "  \"hex\" : \"data\"         (string) Raw data for transaction\n"
            "}\n"
            "\nExamples:\n",
            "\"1075db55d416d3ca199f55b6084e2115b9345e16c5cf302fc80e9d5fbf5d48d\"");
    const uint256 txid(params[0].get_str());
    const OwnershipFilter filter = FilterParam(params, 1);
    const CWalletTx* pWtx = NodeWallet().wallet.GetWalletTx(txid);
    if (pWtx == nullptr)
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Invalid or non-wallet transaction id");
    const CAmount nDebit = pWtx->GetDebit(filter);
    const CAmount nFee = nDebit > 0 ? pWtx->GetValueOut() - nDebit : 0;

    UniValue object(UniValue::VOBJ);
    object.pushKV("amount", AmountToJsonValue(pWtx->GetCredit(filter) - nDebit - nFee));
    if (nDebit > 0)
        object.pushKV("fee", AmountToJsonValue(nFee));
    WalletTxToJSON(*pWtx, object);
    std::vector<HistoryEntry> details;
    ListEntries(*pWtx, kAllAccounts, filter, details);
    object.pushKV("details", EntriesToJson(details, false));
    object.pushKV("hex", TxToHex(*pWtx));
    return object;
}

constexpr CRPCCommandEntry kHistoryCommands[] = {
    {"wallet", "gettransaction", gettransaction, RPC_REQ_WALLET},
    {"wallet", "listsinceblock", listsinceblock, RPC_THREAD_SAFE | RPC_REQ_WALLET},
    {"wallet", "listtransactions", listtransactions, RPC_REQ_WALLET},
};

} // namespace

std::span<const CRPCCommandEntry> HistoryCommands()
{
    return kHistoryCommands;
}
