/*
 * Answers questions about the active chain, the unspent outputs, recent fees and the memory pool,
 * and runs the check of the block database. Handlers gather what they need from the shared chain
 * state and turn it into JSON. Two locks matter: cs_main for the chain and its block index, and
 * mempool.cs for the pool. Some handlers expect cs_main to be held on entry; the long-running fee
 * and coin reports take it only briefly and do their disk work outside it. Small structs carry
 * totals or copied pool entries from the gathering step to the JSON.
 */
#include "chaindata/chain_params.h"
#include "chaindata/fee_rate.h"
#include "chainstate/utxo_stats.h"
#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/help_members.h"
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

// Turns a missing tip into an error for the caller of the command, so that handlers can work with
// a reference and need no null test. The annotation lets the compiler's thread safety analysis
// demand cs_main at the call.
const CBlockIndex& RequireTip() REQUIRES(cs_main)
{
    const CBlockIndex* pindexTip = Node().chain.chainActive.Tip();
    if (pindexTip == nullptr)
        throw std::runtime_error("The chain has no block yet");
    return *pindexTip;
}

const CCommandHelp kChainInfoHelp{
    .usage = "getblockchaininfo",
    .purpose = "Returns an object containing various state info regarding block chain processing.",
    .result = {{.kind = "object",
                .members = {{"chain", "string", "current network name as defined in BIP70 (main, test, regtest)"},
                            kBlocksHelp,
                            {"headers", "numeric", "height of the newest header; headers come ahead of their blocks"},
                            {"bestblockhash", "string", "hash of the newest block"},
                            kDifficultyHelp,
                            {"verificationprogress", "numeric", "estimate of verification progress [0..1]"},
                            {"chainwork", "string", "total amount of work in active chain, in hexadecimal"}}}},
};

// Takes height, hash, difficulty, progress and work from one tip, under one hold of cs_main, so
// they describe the same block.
UniValue getblockchaininfo(const UniValue& params, bool fHelp)
{
    kChainInfoHelp.Check(params, fHelp);
    cs_main.AssertHeld();
    const CChainState& chain = Node().chain;
    const CBlockIndex& tip = RequireTip();
    UniValue object(UniValue::VOBJ);
    object.pushKV("chain", Params().GetNetworkName());
    object.pushKV("blocks", tip.nHeight);
    // -1 stands for no known header. Otherwise this may be above "blocks" while the node still
    // fetches blocks for headers it has.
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
    // The two signals form a pair: 0 opens the display and the destructor's 100 closes it. As the
    // closing one sits in a destructor, it is also sent if the work in between throws.
    CVerifyProgress() { nodeUISignals.ProgressChanged(TranslateText("Verifying blocks..."), 0); }
    ~CVerifyProgress() { nodeUISignals.ProgressChanged("", 100); }
};

// The defaults named here, 3 and 288, repeat the fallbacks in verifychain, so both places have to
// change together.
const CCommandHelp kVerifyChainHelp{
    .usage = "verifychain ( checklevel numblocks )",
    .purpose = "Verifies blockchain database."
               "\nWith many blocks this takes minutes, in which the node answers hardly anything else. The option "
               "-checkblocks sets another default for numblocks.",
    .arguments = {{"checklevel", "numeric, optional, 0-4, default=3",
                   "How thorough the block verification is."
                   "\n0: the blocks can be read"
                   "\n1: each is valid by itself"
                   "\n2: the data to undo them is there"
                   "\n3: undoing them in memory gives the right coins"
                   "\n4: connecting them again breaks no rule, and all signatures are right"},
                  {"numblocks", "numeric, optional, default=288, 0=all", "how many of the newest blocks"}},
    .result = {{"true|false", "boolean", "true if nothing is wrong; else the log tells what is"}},
};

UniValue verifychain(const UniValue& params, bool fHelp)
{
    kVerifyChainHelp.Check(params, fHelp);
    // A parameter wins over the option, and the option over the built-in number. So "verifychain
    // 4" checks at level 4, with as many blocks as -checkblocks says, or 288 without it.
    const int nLevel = params.size() > 0 ? params[0].get_int() : static_cast<int>(GetArgInt64("-checklevel", 3));
    const int nBlocks = params.size() > 1 ? params[1].get_int() : static_cast<int>(GetArgInt64("-checkblocks", 288));
    // Needs its name: a nameless temporary would be destroyed at the end of this line and report
    // the end before the check began. As it stands, it lives until VerifyDB has returned.
    const CVerifyProgress progress;
    return Node().chain.VerifyDB(nLevel, nBlocks);
}

const CCommandHelp kCoinsInfoHelp{
    .usage = "gettxoutsetinfo",
    .purpose = "Returns statistics about the unspent transaction output set. Note this call may take some time.",
    .result = {{.kind = "object",
                .members = {{"height", "numeric", "the block up to which the outputs are counted"},
                            {"bestblock", "string", "its hash"},
                            {"transactions", "numeric", "those with outputs that nobody has spent yet"},
                            {"txouts", "numeric", "these outputs"},
                            {"bytes_serialized", "numeric", "bytes, all together"},
                            {"hash_serialized", "string",
                             "hash over them all: nodes with the same coins have the same"},
                            {"total_amount", "numeric", "VRX, all together"}}}},
};

// Works in three steps: write the coins held in memory to the database, walk the database for the
// totals, then find the height of the block they belong to. Without the first step, the walk would
// miss changes that exist only in memory.
UniValue gettxoutsetinfo(const UniValue& params, bool fHelp)
{
    kCoinsInfoHelp.Check(params, fHelp);
    CChainState& chain = Node().chain;
    // Made before the work starts, because it is also the answer when something fails: a caller
    // then gets an empty object, not an error.
    UniValue object(UniValue::VOBJ);
    CValidationState state;
    CUtxoSetStats stats;
    // The database shows the coins as they were when the walk began, whatever blocks come meanwhile.
    if (!chain.FlushChainStateToDisk(state, FlushMode::Always) || !chain.coinsDB->GetStats(stats))
        return object;
    {
        // The lock covers only the look-up in the block index, not the long walk before it. The
        // block is found by the hash that came with the totals, not taken from the chain's tip,
        // which may have moved on during the walk.
        LOCK(cs_main);
        const CBlockIndex* pindex = chain.mapBlockIndex.Find(stats.hashBestBlock);
        if (pindex == nullptr)
            return object;
        // The height has to be filled in here, from the block index entry that belongs to the
        // hash.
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
    // What the added transactions spent, less what they paid out.
    CAmount nFees = 0;

    // The undo record must be the one for this very transaction: it holds the outputs that its
    // inputs spent, with their values, and these are what the fee is worked out from.
    void Add(const CTransaction& tx, const CTxSpentUndo& spent)
    {
        ++nTransactions;
        nBytes += SerialSizeOf(tx, STREAM_NETWORK, PROTOCOL_VERSION);
        // The fee is inputs less outputs, booked in reverse order, so the sum may dip below zero
        // on the way. With outputs of 7 and inputs of 5 and 3, it goes from 0 to -7, then -2, and
        // ends at 1.
        nFees -= tx.GetValueOut();
        for (const CSpentOutputUndo& output : spent.vSpent)
            nFees += output.txout.nValue;
    }
};

// What a block spent lies in the undo files, in one piece: no need to look for the transactions that it came from.
void AddFeesOf(const CBlockIndex& index, CFeeTotals& totals)
{
    // Adds to the totals it is given, so one CFeeTotals can run through many blocks. A failure to
    // read throws, which ends the whole report instead of leaving a block out unnoticed.
    const CChainState& chain = Node().chain;
    const std::shared_ptr<const CBlock> pblock = chain.ReadBlock(index);
    if (!pblock)
        throw BuildRpcErrorObject(RPCErrorCode::DatabaseFailure, "failed to read block from disk");
    // The first transaction creates the block's reward and pays no fee. In a stake block the
    // second one is the stake itself, which pays out more than it spends and would count as a
    // negative fee.
    const size_t nFirst = pblock->IsStakeBlock() ? 2 : 1;
    // A block without payments is done here, and its undo data is never read.
    if (pblock->vtx.size() <= nFirst)
        return;
    CBlockUndo undo;
    // Undo data has no entry for the first transaction, as that spends nothing; hence one entry
    // fewer than there are transactions. Any other count would pair payments with the wrong
    // inputs. The block needs a predecessor, which getfeeinfo ensures by starting above height 0.
    if (!chain.blockFiles.ReadUndoFromDisk(undo, {index.nBlockFile, index.nUndoDataPos}, index.pprev->GetBlockHash()) ||
        undo.vTxUndo.size() + 1 != pblock->vtx.size())
        throw BuildRpcErrorObject(RPCErrorCode::DatabaseFailure, "failed to read tx from disk");
    // The index is shifted by one for the missing first entry. In a stake block of 4 transactions
    // there are 3 undo entries; the loop takes transactions 2 and 3 with entries 1 and 2.
    for (size_t i = nFirst; i < pblock->vtx.size(); ++i)
        totals.Add(pblock->vtx[i], undo.vTxUndo[i - 1]);
}

const CCommandHelp kFeeInfoHelp{
    .usage = "getfeeinfo blocks",
    .purpose = "Returns details of transaction fees over the last n blocks."
               "\nFees are in VRX.",
    .arguments = {{"blocks", "int, required", "how many blocks to go back from the newest"}},
    .result = {{.kind = "object",
                .members = {{"txcount", "numeric", "payments in these blocks"},
                            {"txbytes", "numeric", "bytes, all together"},
                            {"ttlfee", "string", "fees, all together"},
                            {"feeperkb", "string", "Average fee per kb over the block range"},
                            {"rec_highpriorityfee_perkb", "string",
                             "Recommended fee per kb to use for a high priority tx"}}}},
    .examples = {{"5"}},
};

// First collects the blocks under the lock, then reads them from disk without it, and at last
// derives the rates from the sums.
UniValue getfeeinfo(const UniValue& params, bool fHelp)
{
    kFeeInfoHelp.Check(params, fHelp);
    // Added to the average rate for the recommended one; in the smallest units of an amount, not
    // in VRX.
    constexpr CAmount kHighPriorityExtra = 1000;

    // Held in 64 bits so that the subtraction from the height can't overflow, even for the lowest
    // int. The sign is tested only after that.
    const int64_t nBlocks = params[0].get_int();
    std::vector<const CBlockIndex*> blocks;
    {
        // Ends with this block, so that other work on the chain isn't held up while files are
        // read. The pointers collected here are used after that, so the index entries must outlive
        // the lock.
        LOCK(cs_main);
        const CBlockIndexChain& chainActive = Node().chain.chainActive;
        // Both ends count: at height 1000, a parameter of 5 starts at 995 and takes in the six
        // blocks up to 1000, and 0 takes the newest alone.
        const int64_t nStart = chainActive.Height() - nBlocks;
        // A start at 0 is refused as well, since the first block has no predecessor for AddFeesOf
        // to use. At height 1000, the largest parameter is therefore 999.
        if (nBlocks < 0 || nStart <= 0)
            throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "invalid start height");
        for (int nHeight = static_cast<int>(nStart); nHeight <= chainActive.Height(); ++nHeight)
            blocks.push_back(chainActive[nHeight]);
    }
    CFeeTotals totals;
    for (const CBlockIndex* pindex : blocks) {
        // Tested before each block, because a long range can take a while and would otherwise
        // delay the node's end.
        if (IsShutdownRequested())
            throw std::runtime_error("Shutting down");
        AddFeesOf(*pindex, totals);
    }

    // The average is weighted by size, not taken per transaction: fees of 3000 units over 1500
    // bytes give 2000 per 1000 bytes, and so 3000 as the recommended rate.
    const CAmount nFeePerKB = CFeePerKilobyte(totals.nFees, totals.nBytes).FeeFor(1000);
    UniValue object(UniValue::VOBJ);
    object.pushKV("txcount", totals.nTransactions);
    object.pushKV("txbytes", totals.nBytes);
    object.pushKV("ttlfee", FormatAmount(totals.nFees));
    object.pushKV("feeperkb", FormatAmount(nFeePerKB));
    object.pushKV("rec_highpriorityfee_perkb", FormatAmount(nFeePerKB + kHighPriorityExtra));
    return object;
}

const CCommandHelp kPoolInfoHelp{
    .usage = "getmempoolinfo",
    .purpose = "Returns details on the active state of the TX memory pool.",
    .result = {{.kind = "object",
                .members = {{"size", "numeric", "Current tx count"}, {"bytes", "numeric", "Sum of all tx sizes"}}}},
};

UniValue getmempoolinfo(const UniValue& params, bool fHelp)
{
    kPoolInfoHelp.Check(params, fHelp);
    const CTxMemPool& mempool = Node().chain.mempool;
    // Held over both calls, so that the count and the total size belong to the same state of the
    // pool.
    LOCK(mempool.cs);
    UniValue object(UniValue::VOBJ);
    // size_t is not the same type on all platforms. Naming uint64_t settles which number type is
    // passed on, and the braces refuse a conversion that would lose digits.
    object.pushKV("size", uint64_t{mempool.Count()});
    object.pushKV("bytes", mempool.TotalSize());
    return object;
}

// What is shown of a pooled transaction.
struct CPooledInfo
{
    // Not part of ToJson: getrawmempool uses it as the key under which the rest appears. CopyPool
    // fills this struct by position, so the order of the fields matters, above all between
    // neighbours of like type.
    uint256 txid;
    uint64_t nSize;
    CAmount nFee;
    int64_t nTime;
    // The chain's height when the transaction came in, not that of a block containing it.
    uint64_t nHeight;
    double dStartingPriority;
    double dCurrentPriority;
    // A set, so that a transaction which spends two outputs of the same parent names it once.
    std::set<uint256> depends; // on others in the pool

    // Uses nothing but the copied fields, so it needs no lock on the pool.
    UniValue ToJson() const
    {
        UniValue dependencies(UniValue::VARR);
        for (const uint256& parent : depends)
            dependencies.push_back(parent.ToHex());
        UniValue object(UniValue::VOBJ);
        // Matches the number of pairs added below; with another pair, raise it too.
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

// Copies what the verbose listing shows while the pool is locked, and leaves the slower making of
// JSON to the caller, after the lock is gone.
std::vector<CPooledInfo> CopyPool(const CChainState& chain)
{
    // Read once, ahead of the pool's lock, so that the current priorities of all entries are
    // measured at the same height.
    const auto nTipHeight = static_cast<uint32_t>(chain.GetChainHeight());
    std::vector<CPooledInfo> infos;
    LOCK(chain.mempool.cs);
    infos.reserve(chain.mempool.Count());
    for (const auto& [txid, entry] : chain.mempool.GetEntries()) {
        // The two priorities come from the same function at different heights: that of the entry's
        // arrival, and the chain's now. The empty braces at the end are the parents, which the
        // loop below fills in.
        infos.push_back({txid,
                         entry.nTxSize,
                         entry.nFee,
                         entry.nTime,
                         entry.nHeight,
                         entry.GetPriorityAt(entry.nHeight),
                         entry.GetPriorityAt(nTipHeight),
                         {}});
        // Only parents that are still in the pool are named. An input that spends an output of a
        // transaction outside it adds nothing, so an empty list means that the transaction waits
        // for no other.
        for (const CTxIn& txin : entry.tx.vin)
            if (chain.mempool.Contains(txin.prevout.hash))
                infos.back().depends.insert(txin.prevout.hash);
    }
    return infos;
}

const CCommandHelp kPoolHelp{
    .usage = "getrawmempool ( verbose )",
    .purpose = "Returns all transaction ids in memory pool as a json array of string transaction ids."
               "\nIn the pool, payments wait for a block.",
    .arguments = {{"verbose", "boolean, optional, default=false", "true to know more of each"}},
    .result = {{.kind = "array", .text = "with verbose false", .members = {{"txid", "string"}}},
               {.kind = "object",
                .text = "with verbose true",
                .members = {{"txid",
                             "object",
                             "one for each transaction, named by its id",
                             {{"size", "numeric", "bytes"},
                              {"fee", "numeric", "VRX"},
                              {"time", "numeric", "Unix time at which it came"},
                              {"height", "numeric", "newest block at that time"},
                              {"startingpriority", "numeric", "priority at that time (see prioritisetransaction)"},
                              {"currentpriority", "numeric", "priority now"},
                              {"depends", "array", "those in the pool that it spends from", {{"txid", "string"}}}}}}}},
    .examples = {{"true"}},
    .examplesHeading = "Examples",
};

// The short form lists ids alone; the verbose one goes through CopyPool and gives an object with
// the ids as keys. The two answers thus differ in their JSON type as well, array against object.
UniValue getrawmempool(const UniValue& params, bool fHelp)
{
    kPoolHelp.Check(params, fHelp);
    const CChainState& chain = Node().chain;
    // The size is tested first, so that an absent parameter counts as false and is never read.
    if (params.size() == 0 || !params[0].get_bool()) {
        UniValue txids(UniValue::VARR);
        for (const uint256& txid : chain.mempool.ListTxids())
            txids.push_back(txid.ToHex());
        return txids;
    }
    const std::vector<CPooledInfo> infos = CopyPool(chain);
    UniValue object(UniValue::VOBJ);
    object.reserve(infos.size());
    // The ids come from the pool's entries, one for each transaction, so leaving out the search
    // for an equal key loses nothing. With 10000 entries, that search would come to about 50
    // million comparisons.
    for (const CPooledInfo& info : infos)
        object.__pushKV(info.txid.ToHex(), info.ToJson()); // pushKV would look for each id among all before it
    return object;
}

const CCommandHelp kOutputHelp{
    .usage = "gettxout \"txid\" n ( includemempool )",
    .purpose = "Returns details about an unspent transaction output.",
    .arguments = {{"txid", "string, required", "the transaction that made it"},
                  {"n", "numeric, required", "its number there, from 0"},
                  {"includemempool", "boolean, optional, default=true",
                   "whether payments that wait for a block count, too"}},
    .result = {{.kind = "object or null",
                .text = "null if there is no such output, or if it is spent",
                .members = {{"bestblock", "string", "hash of the newest block"},
                            {"confirmations", "numeric", "0 while its transaction waits for a block"},
                            {"value", "numeric", "VRX"},
                            {"scriptPubKey", "object", "what it takes to spend it", ScriptHelp(true)},
                            {"version", "numeric", "of the transaction"},
                            {"coinbase", "boolean", "true for the reward of a miner"}}}},
    .examples = {{"", "Get unspent transactions", "listunspent"}, {R"("txid", 1)", "View the details"}},
    .requestCaption = "As a json rpc call",
};

// Fetches all outputs of the transaction, takes away those that the pool spends if the pool
// counts, and then looks at output n. An unknown transaction, a spent output and a number out of
// range all give null, so the caller can't tell them apart.
UniValue gettxout(const UniValue& params, bool fHelp)
{
    kOutputHelp.Check(params, fHelp);
    cs_main.AssertHeld();
    CChainState& chain = Node().chain;
    // Called for its error alone. The answer names the newest block and counts confirmations from
    // it, so there has to be one.
    RequireTip();
    const uint256 txid(params[0].get_str());
    const int n = params[1].get_int();
    const bool fWithPool = params.size() < 3 || params[2].get_bool();

    CUnspentOutputs coins;
    if (fWithPool) {
        // One lock over both steps: the pool must not change between reading the outputs and
        // removing those it spends.
        LOCK(chain.mempool.cs);
        if (!CCoinsViewMemPool(chain.coinsTip.get(), chain.mempool).ReadCoins(txid, coins))
            return {};
        // Reading alone would still show a confirmed output that a waiting payment already spends.
        // This removes such outputs, so that with the pool counted they are reported as gone.
        chain.mempool.RemoveSpentByPool(txid, coins);
    } else if (!chain.coinsTip->ReadCoins(txid, coins)) {
        return {};
    }
    // The sign is tested before the cast, which would turn -1 into 4294967295. Past this line,
    // output n exists and is unspent, so vout may be indexed with it.
    if (n < 0 || !coins.IsAvailable(static_cast<uint32_t>(n)))
        return {};

    // The block up to which the coin view has been brought, so that the confirmations fit the
    // coins just read.
    const CBlockIndex* pindex = chain.mapBlockIndex.Find(chain.coinsTip->GetBestBlock());
    const CTxOut& txout = coins.vout[static_cast<size_t>(n)];
    UniValue script(UniValue::VOBJ);
    ScriptPubKeyToJson(txout.scriptPubKey, script, true);
    UniValue object(UniValue::VOBJ);
    object.pushKV("bestblock", pindex->GetBlockHash().ToHex());
    // The block that holds the transaction counts as the first confirmation: made at height 100
    // with the newest at 105 gives 6. Outputs from the pool carry MEMPOOL_HEIGHT in place of a
    // real height, which must be caught before the subtraction.
    object.pushKV("confirmations", coins.nHeight == MEMPOOL_HEIGHT ? 0 : pindex->nHeight - coins.nHeight + 1);
    object.pushKV("value", AmountToJsonValue(txout.nValue));
    object.pushKV("scriptPubKey", script);
    object.pushKV("version", coins.nVersion);
    object.pushKV("coinbase", coins.fFromCoinBase);
    return object;
}

// The flags have to fit how a handler locks. getblockchaininfo and gettxout assert that cs_main is
// held, so they must not be marked RPC_THREAD_SAFE; the marked ones that read the chain index or
// the pool's entries lock for themselves.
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

// As the table is static, the returned view stays valid while the program runs.
std::span<const CRPCCommandEntry> StateCommands()
{
    return kStateCommands;
}
