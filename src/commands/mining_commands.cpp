#include "chaindata/chain_params.h"
#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/help_members.h"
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
    .purpose = "Estimates how many hashes the whole network tries in a second, from the work in a number of blocks and "
               "the time that they took. Staked blocks count as if somebody had mined them.",
    .arguments = {{"blocks", "numeric, optional, default=120",
                   "how many blocks; 0 or less for all since the last height that 2016 divides"},
                  {"height", "numeric, optional, default=-1", "height of the last of them, -1 for the newest"}},
    .result = {{"n", "numeric", "hashes per second"}},
};

UniValue getnetworkhashps(const UniValue& params, bool fHelp)
{
    kNetworkHashRateHelp.Check(params, fHelp);
    return EstimateNetworkHashRate(params.size() > 0 ? params[0].get_int() : kDefaultLookup,
                                   params.size() > 1 ? params[1].get_int() : -1);
}

const CCommandHelp kMiningInfoHelp{
    .usage = "getmininginfo",
    .purpose = "Sums up what this node and the network do to mine blocks.",
    .result = {{.kind = "object",
                .members = {kBlocksHelp,
                            {"currentblocksize", "numeric", "bytes of the block that this node tried to make last"},
                            {"currentblocktx", "numeric", "payments in that block"},
                            kDifficultyHelp,
                            kErrorsHelp,
                            {"genproclimit", "numeric", "how many processors may mine, -1 for all"},
                            {"networkhashps", "numeric", "see getnetworkhashps"},
                            {"pooledtx", "numeric", "payments that wait for a block"},
                            kTestnetHelp,
                            {"chain", "string", "main, test or regtest"},
                            {"generate", "boolean", "whether this node mines"},
                            {"hashespersec", "numeric", "see gethashespersec"}}}},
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
    .purpose =
        "Tells whether this node mines: setgenerate and the option -gen decide that. Whether your coins stake is "
        "another question, for getstakingstatus.",
    .result = {{"true|false", "boolean"}},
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
    .purpose =
        "Mines blocks, and your wallet gets the rewards. Only the first 200 blocks of a network are mined: after "
        "them, coins make the blocks."
        "\nIt goes on until you turn it off or the node stops. On the regression-test network it makes the "
        "blocks at once, and is done.",
    .arguments = {{"generate", "boolean, required", "true to mine, false to stop"},
                  {"genproclimit", "numeric, optional, default=-1",
                   "how many processors may mine, -1 for all; on the regression-test network how many blocks to make, "
                   "which is 1 if you don't say"}},
    .result = {{.kind = "array or null",
                .text = "the new blocks on the regression-test network, else null",
                .members = {{"hash", "string"}}}},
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
    .purpose = "Tells how many hashes this node tries in a second while it mines.",
    .result = {{"n", "numeric", "0 if it doesn't mine"}},
};

UniValue gethashespersec(const UniValue& params, bool fHelp)
{
    kHashRateHelp.Check(params, fHelp);
    return Node().miner.GetHashesPerSecond();
}

const CCommandHelp kPrioritiseHelp{
    .usage = "prioritisetransaction <txid> <priority delta> <fee delta>",
    .purpose = "Makes a transaction more or less urgent for the blocks that this node makes. Nobody pays more or less "
               "for it, and other nodes don't know of it. Calls for the same transaction add up until the node stops.",
    .arguments = {{"txid", "string, required", "the transaction, which may still be to come"},
                  {"priority delta", "numeric, required",
                   "what to add to its priority: that is the value of its coins in units of 0.00000001 VRX, times the "
                   "blocks that they have rested, divided by its size in bytes"},
                  {"fee delta", "numeric, required",
                   "what to add to its fee in the eyes of this node, in units of 0.00000001 VRX"}},
    .result = {{"true", "boolean"}},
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

const CHelpValue kWaitHelp{"nblocks", "numeric, required", "how many blocks the payment may wait, up to 25"};

const CCommandHelp kEstimateFeeHelp{
    .usage = "estimatefee nblocks",
    .purpose = "Estimates the fee that a payment needs to get into one of the next blocks. The node learns it from the "
               "payments that it sees.",
    .arguments = {kWaitHelp},
    .result = {{"n", "numeric", "VRX per 1000 bytes, or -1 if it has seen too few"}},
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
    .purpose = "Estimates the priority that a payment without a fee needs to get into one of the next blocks. "
               "prioritisetransaction tells what priority is.",
    .arguments = {kWaitHelp},
    .result = {{"n", "numeric", "the priority, or -1 if the node has seen too few such payments"}},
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
