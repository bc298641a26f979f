#include "chaindata/chain_params.h"
#include "chaindata/fee_rate.h"
#include "chainstate/utxo_stats.h"
#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/json_forms.h"
#include "foundation/clock.h"
#include "foundation/options.h"
#include "foundation/shutdown.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"
#include "foundation/version.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "script/json_forms.h"
#include "validation/chain_state.h"
#include "validation/checkpoints.h"
#include "validation/undo_data.h"

#include <univalue.h>

#include <set>
#include <stdexcept>

// The commands that report on the chain as a whole, on the coins and on the memory pool.

namespace {

const CBlockIndex& RequireTip() REQUIRES(cs_main)
{
    const CBlockIndex* pindexTip = Node().chain.chainActive.Tip();
    if (pindexTip == nullptr)
        throw std::runtime_error("The chain has no block yet");
    return *pindexTip;
}

UniValue getblockchaininfo(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp(
            "getblockchaininfo\n"
            "Returns an object containing various state info regarding block chain processing.\n"
            "\nResult:\n"
            "{\n"
            "  \"chain\": \"xxxx\",        (string) current network name as defined in BIP70 (main, test, regtest)\n"
            "  \"blocks\": xxxxxx,         (numeric) the current number of blocks processed in the server\n"
            "  \"headers\": xxxxxx,        (numeric) the current number of headers we have validated\n"
            "  \"bestblockhash\": \"...\", (string) the hash of the currently best block\n"
            "  \"difficulty\": xxxxxx,     (numeric) the current difficulty\n"
            "  \"verificationprogress\": xxxx, (numeric) estimate of verification progress [0..1]\n"
            "  \"chainwork\": \"xxxx\"     (string) total amount of work in active chain, in hexadecimal\n"
            "}\n"
            "\nExamples:\n");
    cs_main.AssertHeld();
    const CChainState& chain = Node().chain;
    const CBlockIndex& tip = RequireTip();
    UniValue object(UniValue::VOBJ);
    object.pushKV("chain", Params().GetNetworkName());
    object.pushKV("blocks", tip.nHeight);
    object.pushKV("headers", chain.bestHeaderIndex ? chain.bestHeaderIndex->nHeight : -1);
    object.pushKV("bestblockhash", tip.GetBlockHash().ToHex());
    object.pushKV("difficulty", BlockDifficulty(&tip));
    object.pushKV("verificationprogress", EstimateVerificationProgress(&tip, true, GetTime()));
    object.pushKV("chainwork", tip.nChainWork.ToHex());
    return object;
}

// Shows that the node is busy, to the end of a scope.
struct CVerifyProgress
{
    CVerifyProgress() { nodeUISignals.ProgressChanged(TranslateText("Verifying blocks..."), 0); }
    ~CVerifyProgress() { nodeUISignals.ProgressChanged("", 100); }
};

UniValue verifychain(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 2)
        ThrowHelp("verifychain ( checklevel numblocks )\n"
                  "\nVerifies blockchain database.\n"
                  "\nArguments:\n"
                  "1. checklevel   (numeric, optional, 0-4, default=3) How thorough the block verification is.\n"
                  "2. numblocks    (numeric, optional, default=288, 0=all) The number of blocks to check.\n"
                  "\nResult:\n"
                  "true|false       (boolean) Verified or not\n"
                  "\nExamples:\n");
    const int nLevel = params.size() > 0 ? params[0].get_int() : static_cast<int>(GetArgInt64("-checklevel", 3));
    const int nBlocks = params.size() > 1 ? params[1].get_int() : static_cast<int>(GetArgInt64("-checkblocks", 288));
    const CVerifyProgress progress;
    return Node().chain.VerifyDB(nLevel, nBlocks);
}

UniValue gettxoutsetinfo(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("gettxoutsetinfo\n"
                  "\nReturns statistics about the unspent transaction output set.\n"
                  "Note this call may take some time.\n"
                  "\nResult:\n"
                  "{\n"
                  "  \"height\":n,     (numeric) The current block height (index)\n"
                  "  \"bestblock\": \"hex\",   (string) the best block hash hex\n"
                  "  \"transactions\": n,      (numeric) The number of transactions\n"
                  "  \"txouts\": n,            (numeric) The number of output transactions\n"
                  "  \"bytes_serialized\": n,  (numeric) The serialized size\n"
                  "  \"hash_serialized\": \"hash\",   (string) The serialized hash\n"
                  "  \"total_amount\": x.xxx          (numeric) The total amount\n"
                  "}\n"
                  "\nExamples:\n");
    CChainState& chain = Node().chain;
    UniValue object(UniValue::VOBJ);
    CValidationState state;
    CUtxoSetStats stats;
    // The database shows the coins as they were when the walk began, whatever blocks come meanwhile.
    if (!chain.FlushChainStateToDisk(state, FlushMode::Always) || !chain.coinsDB->GetStats(stats))
        return object;
    {
        LOCK(cs_main);
        const CBlockIndex* pindex = chain.mapBlockIndex.Find(stats.hashBestBlock);
        if (pindex == nullptr)
            return object;
        stats.nHeight = pindex->nHeight;
    }
    object.pushKV("height", stats.nHeight);
    object.pushKV("bestblock", stats.hashBestBlock.ToHex());
    object.pushKV("transactions", stats.nTxCount);
    object.pushKV("txouts", stats.nTxOutCount);
    object.pushKV("bytes_serialized", stats.nBytesSerialized);
    object.pushKV("hash_serialized", stats.hashSerializedSet.ToHex());
    object.pushKV("total_amount", AmountToJsonValue(stats.nTotalValue));
    return object;
}

// Of transactions that pay fees.
struct CFeeTotals
{
    uint64_t nTransactions = 0;
    uint64_t nBytes = 0;
    CAmount nFees = 0;

    void Add(const CTransaction& tx, const CTxSpentUndo& spent)
    {
        ++nTransactions;
        nBytes += SerialSizeOf(tx, STREAM_NETWORK, PROTOCOL_VERSION);
        nFees -= tx.GetValueOut();
        for (const CSpentOutputUndo& output : spent.vSpent)
            nFees += output.txout.nValue;
    }
};

// What a block spent lies in the undo files, in one piece: no need to look for the transactions that it came from.
void AddFeesOf(const CBlockIndex& index, CFeeTotals& totals)
{
    const CChainState& chain = Node().chain;
    const std::shared_ptr<const CBlock> pblock = chain.ReadBlock(index);
    if (!pblock)
        throw BuildRpcErrorObject(RPCErrorCode::DatabaseFailure, "failed to read block from disk");
    const size_t nFirst = pblock->IsStakeBlock() ? 2 : 1;
    if (pblock->vtx.size() <= nFirst)
        return;
    CBlockUndo undo;
    if (!chain.blockFiles.ReadUndoFromDisk(undo, {index.nBlockFile, index.nUndoDataPos}, index.pprev->GetBlockHash()) ||
        undo.vTxUndo.size() + 1 != pblock->vtx.size())
        throw BuildRpcErrorObject(RPCErrorCode::DatabaseFailure, "failed to read tx from disk");
    for (size_t i = nFirst; i < pblock->vtx.size(); ++i)
        totals.Add(pblock->vtx[i], undo.vTxUndo[i - 1]);
}

UniValue getfeeinfo(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp(
            "getfeeinfo blocks\n"
            "\nReturns details of transaction fees over the last n blocks.\n"
            "\nArguments:\n"
            "1. blocks     (int, required) the number of blocks to get transaction data from\n"
            "\nResult:\n"
            "{\n"
            "  \"txcount\": xxxxx                (numeric) Current tx count\n"
            "  \"txbytes\": xxxxx                (numeric) Sum of all tx sizes\n"
            "  \"ttlfee\": xxxxx                 (numeric) Sum of all fees\n"
            "  \"feeperkb\": xxxxx               (numeric) Average fee per kb over the block range\n"
            "  \"rec_highpriorityfee_perkb\": xxxxx    (numeric) Recommended fee per kb to use for a high priority "
            "tx\n"
            "}\n"
            "\nExamples:\n",
            "5");
    constexpr CAmount kHighPriorityExtra = 1000;

    const int64_t nBlocks = params[0].get_int();
    std::vector<const CBlockIndex*> blocks;
    {
        LOCK(cs_main);
        const CBlockIndexChain& chainActive = Node().chain.chainActive;
        const int64_t nStart = chainActive.Height() - nBlocks;
        if (nBlocks < 0 || nStart <= 0)
            throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "invalid start height");
        for (int nHeight = static_cast<int>(nStart); nHeight <= chainActive.Height(); ++nHeight)
            blocks.push_back(chainActive[nHeight]);
    }
    CFeeTotals totals;
    for (const CBlockIndex* pindex : blocks) {
        if (IsShutdownRequested())
            throw std::runtime_error("Shutting down");
        AddFeesOf(*pindex, totals);
    }

    const CAmount nFeePerKB = CFeePerKilobyte(totals.nFees, totals.nBytes).FeeFor(1000);
    UniValue object(UniValue::VOBJ);
    object.pushKV("txcount", totals.nTransactions);
    object.pushKV("txbytes", totals.nBytes);
    object.pushKV("ttlfee", FormatAmount(totals.nFees));
    object.pushKV("feeperkb", FormatAmount(nFeePerKB));
    object.pushKV("rec_highpriorityfee_perkb", FormatAmount(nFeePerKB + kHighPriorityExtra));
    return object;
}

UniValue getmempoolinfo(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("getmempoolinfo\n"
                  "\nReturns details on the active state of the TX memory pool.\n"
                  "\nResult:\n"
                  "{\n"
                  "  \"size\": xxxxx                (numeric) Current tx count\n"
                  "  \"bytes\": xxxxx               (numeric) Sum of all tx sizes\n"
                  "}\n"
                  "\nExamples:\n");
    const CTxMemPool& mempool = Node().chain.mempool;
    LOCK(mempool.cs);
    UniValue object(UniValue::VOBJ);
    object.pushKV("size", uint64_t{mempool.Count()});
    object.pushKV("bytes", mempool.TotalSize());
    return object;
}

// What is shown of a pooled transaction.
struct CPooledInfo
{
    uint256 txid;
    uint64_t nSize;
    CAmount nFee;
    int64_t nTime;
    uint64_t nHeight;
    double dStartingPriority;
    double dCurrentPriority;
    std::set<uint256> depends; // on others in the pool

    UniValue ToJson() const
    {
        UniValue dependencies(UniValue::VARR);
        for (const uint256& parent : depends)
            dependencies.push_back(parent.ToHex());
        UniValue object(UniValue::VOBJ);
        object.reserve(7);
        object.pushKV("size", nSize);
        object.pushKV("fee", AmountToJsonValue(nFee));
        object.pushKV("time", nTime);
        object.pushKV("height", nHeight);
        object.pushKV("startingpriority", dStartingPriority);
        object.pushKV("currentpriority", dCurrentPriority);
        object.pushKV("depends", dependencies);
        return object;
    }
};

std::vector<CPooledInfo> CopyPool(const CChainState& chain)
{
    const auto nTipHeight = static_cast<uint32_t>(chain.GetChainHeight());
    std::vector<CPooledInfo> infos;
    LOCK(chain.mempool.cs);
    infos.reserve(chain.mempool.Count());
    for (const auto& [txid, entry] : chain.mempool.GetEntries()) {
        infos.push_back({txid,
                         entry.nTxSize,
                         entry.nFee,
                         entry.nTime,
                         entry.nHeight,
                         entry.GetPriorityAt(entry.nHeight),
                         entry.GetPriorityAt(nTipHeight),
                         {}});
        for (const CTxIn& txin : entry.tx.vin)
            if (chain.mempool.Contains(txin.prevout.hash))
                infos.back().depends.insert(txin.prevout.hash);
    }
    return infos;
}

UniValue getrawmempool(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 1)
        ThrowHelp("getrawmempool ( verbose )\n"
                  "\nReturns all transaction ids in memory pool as a json array of string transaction ids.\n"
                  "\nArguments:\n"
                  "1. verbose           (boolean, optional, default=false) true for a json object, false for array of "
                  "transaction ids\n"
                  "\nResult: (for verbose = false):\n"
                  "[                     (json array of string)\n"
                  "  \"transactionid\"     (string) The transaction id\n"
                  "  ,...\n"
                  "]\n"
                  "\nResult: (for verbose = true):\n"
                  "{                           (json object)\n"
                  "  \"transactionid\" : {       (json object)\n"
                  "    \"size\" : n,             (numeric) transaction size in bytes\n"
                  "    \"fee\" : n,              (numeric) transaction fee in vrx\n"
                  "    \"time\" : n,             (numeric) local time transaction entered pool in seconds since 1 Jan "
                  "1970 GMT\n"
                  "    \"height\" : n,           (numeric) block height when transaction entered pool\n"
                  "    \"startingpriority\" : n, (numeric) priority when transaction entered pool\n"
                  "    \"currentpriority\" : n,  (numeric) transaction priority now\n"
                  "    \"depends\" : [           (array) unconfirmed transactions used as inputs for this transaction\n"
                  "        \"transactionid\",    (string) parent transaction id\n"
                  "       ... ]\n"
                  "  }, ...\n"
                  "}\n"
                  "\nExamples\n",
                  "true");
    const CChainState& chain = Node().chain;
    if (params.size() == 0 || !params[0].get_bool()) {
        UniValue txids(UniValue::VARR);
        for (const uint256& txid : chain.mempool.ListTxids())
            txids.push_back(txid.ToHex());
        return txids;
    }
    const std::vector<CPooledInfo> infos = CopyPool(chain);
    UniValue object(UniValue::VOBJ);
    object.reserve(infos.size());
    for (const CPooledInfo& info : infos)
        object.__pushKV(info.txid.ToHex(), info.ToJson()); // pushKV would look for each id among all before it
    return object;
}

UniValue gettxout(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 2 || params.size() > 3)
        throw std::runtime_error("gettxout \"txid\" n ( includemempool )\n"
                                 "\nReturns details about an unspent transaction output.\n"
                                 "\nArguments:\n"
                                 "1. \"txid\"       (string, required) The transaction id\n"
                                 "2. n              (numeric, required) vout value\n"
                                 "3. includemempool  (boolean, optional) Whether to include the mem pool\n"
                                 "\nResult:\n"
                                 "{\n"
                                 "  \"bestblock\" : \"hash\",    (string) the block hash\n"
                                 "  \"confirmations\" : n,       (numeric) The number of confirmations\n"
                                 "  \"value\" : x.xxx,           (numeric) The transaction value in vrx\n"
                                 "  \"scriptPubKey\" : {         (json object)\n"
                                 "     \"asm\" : \"code\",       (string)\n"
                                 "     \"hex\" : \"hex\",        (string)\n"
                                 "     \"reqSigs\" : n,          (numeric) Number of required signatures\n"
                                 "     \"type\" : \"pubkeyhash\", (string) The type, eg pubkeyhash\n"
                                 "     \"addresses\" : [          (array of string) array of vrx addresses\n"
                                 "        \"vrxaddress\"     (string) vrx address\n"
                                 "        ,...\n"
                                 "     ]\n"
                                 "  },\n"
                                 "  \"version\" : n,            (numeric) The version\n"
                                 "  \"coinbase\" : true|false   (boolean) Coinbase or not\n"
                                 "}\n"
                                 "\nExamples:\n"
                                 "\nGet unspent transactions\n" +
                                 FormatCliHelpExample("listunspent", "") + "\nView the details\n" +
                                 FormatCliHelpExample("gettxout", "\"txid\" 1") + "\nAs a json rpc call\n" +
                                 FormatRpcHelpExample("gettxout", "\"txid\", 1"));
    cs_main.AssertHeld();
    CChainState& chain = Node().chain;
    RequireTip();
    const uint256 txid(params[0].get_str());
    const int n = params[1].get_int();
    const bool fWithPool = params.size() < 3 || params[2].get_bool();

    CUnspentOutputs coins;
    if (fWithPool) {
        LOCK(chain.mempool.cs);
        if (!CCoinsViewMemPool(chain.coinsTip.get(), chain.mempool).ReadCoins(txid, coins))
            return {};
        chain.mempool.RemoveSpentByPool(txid, coins);
    } else if (!chain.coinsTip->ReadCoins(txid, coins)) {
        return {};
    }
    if (n < 0 || !coins.IsAvailable(static_cast<uint32_t>(n)))
        return {};

    const CBlockIndex* pindex = chain.mapBlockIndex.Find(chain.coinsTip->GetBestBlock());
    const CTxOut& txout = coins.vout[static_cast<size_t>(n)];
    UniValue script(UniValue::VOBJ);
    ScriptPubKeyToJson(txout.scriptPubKey, script, true);
    UniValue object(UniValue::VOBJ);
    object.pushKV("bestblock", pindex->GetBlockHash().ToHex());
    object.pushKV("confirmations", coins.nHeight == MEMPOOL_HEIGHT ? 0 : pindex->nHeight - coins.nHeight + 1);
    object.pushKV("value", AmountToJsonValue(txout.nValue));
    object.pushKV("scriptPubKey", script);
    object.pushKV("version", coins.nVersion);
    object.pushKV("coinbase", coins.fFromCoinBase);
    return object;
}

constexpr CRPCCommandEntry kStateCommands[] = {
    {"blockchain", "getblockchaininfo", getblockchaininfo, RPC_OK_SAFE_MODE},
    {"blockchain", "verifychain", verifychain, RPC_OK_SAFE_MODE},
    {"blockchain", "gettxoutsetinfo", gettxoutsetinfo, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"blockchain", "getfeeinfo", getfeeinfo, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"blockchain", "getmempoolinfo", getmempoolinfo, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"blockchain", "getrawmempool", getrawmempool, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"blockchain", "gettxout", gettxout, RPC_OK_SAFE_MODE},
};

} // namespace

std::span<const CRPCCommandEntry> StateCommands()
{
    return kStateCommands;
}
