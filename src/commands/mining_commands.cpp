#include "chaindata/chain_params.h"
#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/json_forms.h"
#include "foundation/options.h"
#include "mining/miner.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "script/hex_forms.h"
#include "validation/chain_state.h"

#include <univalue.h>

#include <algorithm>

// The commands that drive the miner, and those that estimate.

namespace {

constexpr int kDefaultLookup = 120;
constexpr int kDifficultyInterval = 2016; // blocks

// The work per second in the `nLookup` blocks up to a height, as the times of the blocks tell. Without such a height it
// is the tip's; a look-up of 0 or less goes back to the last multiple of kDifficultyInterval.
int64_t EstimateNetworkHashRate(int nLookup, int nHeight)
{
    LOCK(cs_main);
    const CBlockIndexChain& chainActive = Node().chain.chainActive;
    const CBlockIndex* pindexLast =
        nHeight >= 0 && nHeight < chainActive.Height() ? chainActive[nHeight] : chainActive.Tip();
    if (pindexLast == nullptr || pindexLast->nHeight == 0)
        return 0;
    if (nLookup <= 0)
        nLookup = pindexLast->nHeight % kDifficultyInterval + 1;
    nLookup = std::min(nLookup, pindexLast->nHeight);

    const CBlockIndex* pindexFirst = pindexLast;
    uint32_t nMinTime = pindexLast->nTime;
    uint32_t nMaxTime = nMinTime;
    for (; nLookup > 0; --nLookup) {
        pindexFirst = pindexFirst->pprev;
        nMinTime = std::min(nMinTime, pindexFirst->nTime);
        nMaxTime = std::max(nMaxTime, pindexFirst->nTime);
    }
    if (nMinTime == nMaxTime)
        return 0;
    const uint256 work = pindexLast->nChainWork - pindexFirst->nChainWork;
    return static_cast<int64_t>(work.ToDouble() / (nMaxTime - nMinTime));
}

bool IsGenerating()
{
    return GetArgFlag("-gen", false);
}

const CCommandHelp kNetworkHashRateHelp{
    .usage = "getnetworkhashps ( blocks height )",
    .purpose = "",
    .arguments = {{"blocks", "numeric, optional, default=120", ""}, {"height", "numeric, optional, default=-1", ""}},
    .result = {{"n", "numeric", ""}},
};

UniValue getnetworkhashps(const UniValue& params, bool fHelp)
{
    kNetworkHashRateHelp.Check(params, fHelp);
    return EstimateNetworkHashRate(params.size() > 0 ? params[0].get_int() : kDefaultLookup,
                                   params.size() > 1 ? params[1].get_int() : -1);
}

const CCommandHelp kMiningInfoHelp{
    .usage = "getmininginfo",
    .purpose = "",
    .result = {{.kind = "object",
                .members = {{"blocks", "numeric", ""},
                            {"currentblocksize", "numeric", ""},
                            {"currentblocktx", "numeric", ""},
                            {"difficulty", "numeric", ""},
                            {"errors", "string", ""},
                            {"genproclimit", "numeric", ""},
                            {"networkhashps", "numeric", ""},
                            {"pooledtx", "numeric", ""},
                            {"testnet", "boolean", ""},
                            {"chain", "string", ""},
                            {"generate", "boolean", ""},
                            {"hashespersec", "numeric", ""}}}},
};

UniValue getmininginfo(const UniValue& params, bool fHelp)
{
    kMiningInfoHelp.Check(params, fHelp);
    cs_main.AssertHeld();
    const CChainState& chain = Node().chain;
    const CTemplateStats lastTemplate = GetLastTemplateStats();
    UniValue object(UniValue::VOBJ);
    object.pushKV("blocks", chain.chainActive.Height());
    object.pushKV("currentblocksize", lastTemplate.nBytes);
    object.pushKV("currentblocktx", lastTemplate.nTransactions);
    object.pushKV("difficulty", BlockDifficulty(chain.chainActive.Tip()));
    object.pushKV("errors", chain.GetWarnings("statusbar"));
    object.pushKV("genproclimit", static_cast<int>(GetArgInt64("-genproclimit", -1)));
    object.pushKV("networkhashps", EstimateNetworkHashRate(kDefaultLookup, -1));
    object.pushKV("pooledtx", uint64_t{chain.mempool.Count()});
    object.pushKV("testnet", Params().ReportsTestnetField());
    object.pushKV("chain", Params().GetNetworkName());
    object.pushKV("generate", IsGenerating());
    object.pushKV("hashespersec", Node().miner.GetHashesPerSecond());
    return object;
}

const CCommandHelp kGenerateHelp{
    .usage = "getgenerate",
    .purpose = "",
    .result = {{"true|false", "boolean", ""}},
};

UniValue getgenerate(const UniValue& params, bool fHelp)
{
    kGenerateHelp.Check(params, fHelp);
    return IsGenerating();
}

UniValue GenerateNow(CStakingWallet& wallet, int nBlocks)
{
    std::string strError;
    const std::vector<uint256> hashes = Node().miner.GenerateBlocks(wallet, nBlocks, strError);
    if (!strError.empty())
        throw BuildRpcErrorObject(RPCErrorCode::InternalError, strError);
    UniValue result(UniValue::VARR);
    for (const uint256& hash : hashes)
        result.push_back(hash.ToHex());
    return result;
}

const CCommandHelp kSetGenerateHelp{
    .usage = "setgenerate generate ( genproclimit )",
    .purpose = "",
    .arguments = {{"generate", "boolean, required", ""}, {"genproclimit", "numeric, optional, default=-1", ""}},
    .result = {{.kind = "array", .text = "", .members = {{"hash", "string", ""}}}},
    .examples = {{"true, 1", "Set the generation on with a limit of one processor"},
                 {"", "Check the setting", "getgenerate"},
                 {"false", "Turn off generation"}},
    .requestArgs = "true, 1",
    .requestCaption = "Using json rpc",
};

UniValue setgenerate(const UniValue& params, bool fHelp)
{
    kSetGenerateHelp.Check(params, fHelp);
    CStakingWallet* pWallet = Node().wallet.GetStakingWallet();
    if (pWallet == nullptr)
        throw BuildRpcErrorObject(RPCErrorCode::MethodNotFound, "Method not found (disabled)");
    const int nLimit = params.size() > 1 ? params[1].get_int() : -1;
    const bool fGenerate = params[0].get_bool() && nLimit != 0;
    if (fGenerate && Params().MinesBlocksOnDemand())
        return GenerateNow(*pWallet, std::max(nLimit, 1));

    SetArg("-gen", fGenerate ? "1" : "0");
    SetArg("-genproclimit", std::to_string(nLimit));
    Node().miner.ControlMinerThreads(fGenerate, pWallet, nLimit);
    return {};
}

const CCommandHelp kHashRateHelp{
    .usage = "gethashespersec",
    .purpose = "",
    .result = {{"n", "numeric", ""}},
};

UniValue gethashespersec(const UniValue& params, bool fHelp)
{
    kHashRateHelp.Check(params, fHelp);
    return Node().miner.GetHashesPerSecond();
}

const CCommandHelp kPrioritiseHelp{
    .usage = "prioritisetransaction <txid> <priority delta> <fee delta>",
    .purpose = "",
    .arguments = {{"txid", "string, required", ""},
                  {"priority delta", "numeric, required", ""},
                  {"fee delta", "numeric, required", ""}},
    .result = {{"true", "boolean", ""}},
    .examples = {{R"("txid", 0.0, 10000)"}},
};

UniValue prioritisetransaction(const UniValue& params, bool fHelp)
{
    kPrioritiseHelp.Check(params, fHelp);
    const uint256 txid = ParseHashText(params[0].get_str(), "txid");
    const CAmount nFeeDelta = params[2].get_int64();
    Node().chain.mempool.PrioritiseTransaction(txid, params[1].get_real(), nFeeDelta);
    return true;
}

int ReadBlockCount(const UniValue& params)
{
    CheckRpcParamTypes(params, {UniValue::VNUM});
    return std::max(params[0].get_int(), 1);
}

const CCommandHelp kEstimateFeeHelp{
    .usage = "estimatefee nblocks",
    .purpose = "",
    .arguments = {{"nblocks", "numeric, required", ""}},
    .result = {{"n", "numeric", ""}},
    .examples = {{"6"}},
    .fRequest = false,
};

UniValue estimatefee(const UniValue& params, bool fHelp)
{
    kEstimateFeeHelp.Check(params, fHelp);
    const CFeePerKilobyte rate = Node().chain.mempool.EstimateFeeRate(ReadBlockCount(params));
    return rate == CFeePerKilobyte() ? UniValue(-1.0) : AmountToJsonValue(rate.FeeFor(1000));
}

const CCommandHelp kEstimatePriorityHelp{
    .usage = "estimatepriority nblocks",
    .purpose = "",
    .arguments = {{"nblocks", "numeric, required", ""}},
    .result = {{"n", "numeric", ""}},
    .examples = {{"6"}},
    .fRequest = false,
};

UniValue estimatepriority(const UniValue& params, bool fHelp)
{
    kEstimatePriorityHelp.Check(params, fHelp);
    return Node().chain.mempool.EstimatePriorityFor(ReadBlockCount(params));
}

constexpr CRPCCommandEntry kMiningCommands[] = {
    {"mining", "getnetworkhashps", getnetworkhashps, RPC_OK_SAFE_MODE},
    {"mining", "getmininginfo", getmininginfo, RPC_OK_SAFE_MODE},
    {"mining", "prioritisetransaction", prioritisetransaction, RPC_OK_SAFE_MODE},
    {"generating", "getgenerate", getgenerate, RPC_OK_SAFE_MODE},
    {"generating", "gethashespersec", gethashespersec, RPC_OK_SAFE_MODE},
    {"generating", "setgenerate", setgenerate, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"util", "estimatefee", estimatefee, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"util", "estimatepriority", estimatepriority, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
};

} // namespace

std::span<const CRPCCommandEntry> MiningCommands()
{
    return kMiningCommands;
}
