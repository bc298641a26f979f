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
#include <stdexcept>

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

UniValue getnetworkhashps(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 2)
        ThrowHelp("getnetworkhashps ( blocks height )\n"
                  "\nReturns the estimated network hashes per second based on the last n blocks.\n"
                  "Pass in [blocks] to override # of blocks, -1 specifies since last difficulty change.\n"
                  "Pass in [height] to estimate the network speed at the time when a certain block was found.\n"
                  "\nArguments:\n"
                  "1. blocks     (numeric, optional, default=120) The number of blocks, or -1 for blocks since last "
                  "difficulty change.\n"
                  "2. height     (numeric, optional, default=-1) To estimate at the time of the given height.\n"
                  "\nResult:\n"
                  "x             (numeric) Hashes per second estimated\n"
                  "\nExamples:\n");
    return EstimateNetworkHashRate(params.size() > 0 ? params[0].get_int() : kDefaultLookup,
                                   params.size() > 1 ? params[1].get_int() : -1);
}

UniValue getmininginfo(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("getmininginfo\n"
                  "\nReturns a json object containing mining-related information.\n"
                  "\nResult:\n"
                  "{\n"
                  "  \"blocks\": nnn,             (numeric) The current block\n"
                  "  \"currentblocksize\": nnn,   (numeric) The last block size\n"
                  "  \"currentblocktx\": nnn,     (numeric) The last block transaction\n"
                  "  \"difficulty\": xxx.xxxxx    (numeric) The current difficulty\n"
                  "  \"errors\": \"...\"          (string) Current errors\n"
                  "  \"genproclimit\": n          (numeric) The processor limit for generation. -1 if no generation. "
                  "(see getgenerate or setgenerate calls)\n"
                  "  \"networkhashps\": n         (numeric) The hashes per second of the network\n"
                  "  \"pooledtx\": n              (numeric) The size of the mem pool\n"
                  "  \"testnet\": true|false      (boolean) If using testnet or not\n"
                  "  \"chain\": \"xxxx\",         (string) current network name as defined in BIP70 (main, test, "
                  "regtest)\n"
                  "  \"generate\": true|false     (boolean) If the generation is on or off (see getgenerate or "
                  "setgenerate calls)\n"
                  "  \"hashespersec\": n          (numeric) The hashes per second of the generation, or 0 if no "
                  "generation.\n"
                  "}\n"
                  "\nExamples:\n");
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

UniValue getgenerate(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("getgenerate\n"
                  "\nReturn if the server is set to generate coins or not. The default is false.\n"
                  "It is set with the command line argument -gen (or varnex.conf setting gen)\n"
                  "It can also be set with the setgenerate call.\n"
                  "\nResult\n"
                  "true|false      (boolean) If the server is set to generate coins or not\n"
                  "\nExamples:\n");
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

UniValue setgenerate(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 1 || params.size() > 2)
        throw std::runtime_error(
            "setgenerate generate ( genproclimit )\n"
            "\nSet 'generate' true or false to turn generation on or off.\n"
            "Generation is limited to 'genproclimit' processors, -1 is unlimited.\n"
            "See the getgenerate call for the current setting.\n"
            "\nArguments:\n"
            "1. generate         (boolean, required) Set to true to turn on generation, off to turn off.\n"
            "2. genproclimit     (numeric, optional) Set the processor limit for when generation is on. Can be -1 for "
            "unlimited.\n"
            "                    Note: in -regtest mode, genproclimit controls how many blocks are generated "
            "immediately.\n"
            "\nResult\n"
            "[ blockhashes ]     (array, -regtest only) hashes of blocks generated\n"
            "\nExamples:\n"
            "\nSet the generation on with a limit of one processor\n" +
            FormatCliHelpExample("setgenerate", "true 1") + "\nCheck the setting\n" +
            FormatCliHelpExample("getgenerate", "") + "\nTurn off generation\n" +
            FormatCliHelpExample("setgenerate", "false") + "\nUsing json rpc\n" +
            FormatRpcHelpExample("setgenerate", "true, 1"));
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

UniValue gethashespersec(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("gethashespersec\n"
                  "\nReturns a recent hashes per second performance measurement while generating.\n"
                  "See the getgenerate and setgenerate calls to turn generation on and off.\n"
                  "\nResult:\n"
                  "n            (numeric) The recent hashes per second when generation is on (will return 0 if "
                  "generation is off)\n"
                  "\nExamples:\n");
    return Node().miner.GetHashesPerSecond();
}

UniValue prioritisetransaction(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 3)
        ThrowHelp(
            "prioritisetransaction <txid> <priority delta> <fee delta>\n"
            "Accepts the transaction into mined blocks at a higher (or lower) priority\n"
            "\nArguments:\n"
            "1. \"txid\"       (string, required) The transaction id.\n"
            "2. priority delta (numeric, required) The priority to add or subtract.\n"
            "                  The transaction selection algorithm considers the tx as it would have a higher "
            "priority.\n"
            "                  (priority of a transaction is calculated: coinage * value_in_uvrx / txsize)\n"
            "3. fee delta      (numeric, required) The fee value (in uvrx) to add (or subtract, if negative).\n"
            "                  The fee is not actually paid, only the algorithm for selecting transactions into a "
            "block\n"
            "                  considers the transaction as it would have paid a higher (or lower) fee.\n"
            "\nResult\n"
            "true              (boolean) Returns true\n"
            "\nExamples:\n",
            "\"txid\" 0.0 10000", "\"txid\", 0.0, 10000");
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

UniValue estimatefee(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        throw std::runtime_error("estimatefee nblocks\n"
                                 "\nEstimates the approximate fee per kilobyte\n"
                                 "needed for a transaction to begin confirmation\n"
                                 "within nblocks blocks.\n"
                                 "\nArguments:\n"
                                 "1. nblocks     (numeric)\n"
                                 "\nResult:\n"
                                 "n :    (numeric) estimated fee-per-kilobyte\n"
                                 "\n"
                                 "-1.0 is returned if not enough transactions and\n"
                                 "blocks have been observed to make an estimate.\n"
                                 "\nExample:\n" +
                                 FormatCliHelpExample("estimatefee", "6"));
    const CFeePerKilobyte rate = Node().chain.mempool.EstimateFeeRate(ReadBlockCount(params));
    return rate == CFeePerKilobyte() ? UniValue(-1.0) : AmountToJsonValue(rate.FeeFor(1000));
}

UniValue estimatepriority(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        throw std::runtime_error("estimatepriority nblocks\n"
                                 "\nEstimates the approximate priority\n"
                                 "a zero-fee transaction needs to begin confirmation\n"
                                 "within nblocks blocks.\n"
                                 "\nArguments:\n"
                                 "1. nblocks     (numeric)\n"
                                 "\nResult:\n"
                                 "n :    (numeric) estimated priority\n"
                                 "\n"
                                 "-1.0 is returned if not enough transactions and\n"
                                 "blocks have been observed to make an estimate.\n"
                                 "\nExample:\n" +
                                 FormatCliHelpExample("estimatepriority", "6"));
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
