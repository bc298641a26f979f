#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/json_forms.h"
#include "foundation/data_stream.h"
#include "foundation/encodings.h"
#include "foundation/version.h"
#include "rpc/json_rpc.h"
#include "validation/chain_state.h"

#include <univalue.h>

#include <algorithm>
#include <stdexcept>
#include <unordered_set>

// The commands that ask for blocks, and those that tell the node which blocks to refuse.

namespace {

constexpr char kExampleHash[] = "\"000000316a2adb2fff8799117eeb5d3f23ce9c6c916936504797ac5005f08151\"";

UniValue getblockcount(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("getblockcount\n"
                  "\nReturns the number of blocks in the longest block chain.\n"
                  "\nResult:\n"
                  "n    (numeric) The current block count\n"
                  "\nExamples:\n");
    return Node().chain.GetChainHeight();
}

UniValue getbestblockhash(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("getbestblockhash\n"
                  "\nReturns the hash of the best (tip) block in the longest block chain.\n"
                  "\nResult\n"
                  "\"hex\"      (string) the block hash hex encoded\n"
                  "\nExamples\n");
    const CBlockIndex* pindexTip = Node().chain.GetTip();
    if (pindexTip == nullptr)
        throw std::runtime_error("The chain has no block yet");
    return pindexTip->GetBlockHash().ToHex();
}

UniValue getdifficulty(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("getdifficulty\n"
                  "\nReturns the proof-of-work difficulty as a multiple of the minimum difficulty.\n"
                  "\nResult:\n"
                  "n.nnn       (numeric) the proof-of-work difficulty as a multiple of the minimum difficulty.\n"
                  "\nExamples:\n");
    return BlockDifficulty(Node().chain.GetTip());
}

UniValue getblockhash(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp("getblockhash index\n"
                  "\nReturns hash of block in best-block-chain at index provided.\n"
                  "\nArguments:\n"
                  "1. index         (numeric, required) The block index\n"
                  "\nResult:\n"
                  "\"hash\"         (string) The block hash\n"
                  "\nExamples:\n",
                  "1000");
    cs_main.AssertHeld();
    const CBlockIndex* pindex = Node().chain.chainActive[params[0].get_int()];
    if (pindex == nullptr)
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Block height out of range");
    return pindex->GetBlockHash().ToHex();
}

// The entry of the block that the parameter names. A text that is no hash names none.
CBlockIndex& FindBlock(const UniValue& hash)
{
    const uint256 hashWanted(hash.get_str());
    LOCK(cs_main);
    CBlockIndex* pindex = Node().chain.mapBlockIndex.Find(hashWanted);
    if (pindex == nullptr)
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Block not found");
    return *pindex;
}

std::shared_ptr<const CBlock> ReadBlock(const CBlockIndex& index)
{
    std::shared_ptr<const CBlock> pblock = Node().chain.ReadBlock(index);
    if (!pblock)
        throw BuildRpcErrorObject(RPCErrorCode::InternalError, "Can't read block from disk");
    return pblock;
}

template<typename Record>
std::string ToNetworkHex(const Record& record)
{
    CDataStream stream(STREAM_NETWORK, PROTOCOL_VERSION);
    stream << record;
    return HexEncode(stream);
}

UniValue getblock(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 1 || params.size() > 2)
        ThrowHelp(
            "getblock \"hash\" ( verbose )\n"
            "\nIf verbose is false, returns a string that is serialized, hex-encoded data for block 'hash'.\n"
            "If verbose is true, returns an Object with information about block <hash>.\n"
            "\nArguments:\n"
            "1. \"hash\"          (string, required) The block hash\n"
            "2. verbose           (boolean, optional, default=true) true for a json object, false for the hex encoded "
            "data\n"
            "\nResult (for verbose = true):\n"
            "{\n"
            "  \"hash\" : \"hash\",       (string) the block hash (same as provided)\n"
            "  \"confirmations\" : n,   (numeric) The number of confirmations, or -1 if the block is not on the main "
            "chain\n"
            "  \"size\" : n,            (numeric) The block size\n"
            "  \"height\" : n,          (numeric) The block height or index\n"
            "  \"version\" : n,         (numeric) The block version\n"
            "  \"merkleroot\" : \"xxxx\", (string) The merkle root\n"
            "  \"tx\" : [               (array of string) The transaction ids\n"
            "     \"transactionid\"     (string) The transaction id\n"
            "     ,...\n"
            "  ],\n"
            "  \"time\" : ttt,          (numeric) The block time in seconds since epoch (Jan 1 1970 GMT)\n"
            "  \"nonce\" : n,           (numeric) The nonce\n"
            "  \"bits\" : \"1d00ffff\",   (string) The bits\n"
            "  \"difficulty\" : x.xxx,  (numeric) The difficulty\n"
            "  \"chainwork\" : \"xxxx\",  (string) The work of the chain up to this block, in hexadecimal\n"
            "  \"previousblockhash\" : \"hash\",  (string) The hash of the previous block\n"
            "  \"nextblockhash\" : \"hash\"       (string) The hash of the next block\n"
            "}\n"
            "\nResult (for verbose=false):\n"
            "\"data\"             (string) A string that is serialized, hex-encoded data for block 'hash'.\n"
            "\nExamples:\n",
            kExampleHash);
    const bool fVerbose = params.size() < 2 || params[1].get_bool();
    const CBlockIndex& index = FindBlock(params[0]);
    const std::shared_ptr<const CBlock> pblock = ReadBlock(index);
    return fVerbose ? BlockToJson(Node().chain, *pblock, index, false) : ToNetworkHex(*pblock);
}

UniValue getblockheader(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 1 || params.size() > 2)
        ThrowHelp("getblockheader \"hash\" ( verbose )\n"
                  "\nIf verbose is false, returns a string that is serialized, hex-encoded data for block 'hash' "
                  "header.\n"
                  "If verbose is true, returns an Object with information about block <hash> header.\n"
                  "\nArguments:\n"
                  "1. \"hash\"          (string, required) The block hash\n"
                  "2. verbose           (boolean, optional, default=true) true for a json object, false for the hex "
                  "encoded data\n"
                  "\nResult (for verbose = true):\n"
                  "{\n"
                  "  \"version\" : n,         (numeric) The block version\n"
                  "  \"previousblockhash\" : \"hash\",  (string) The hash of the previous block\n"
                  "  \"merkleroot\" : \"xxxx\", (string) The merkle root\n"
                  "  \"time\" : ttt,          (numeric) The block time in seconds since epoch (Jan 1 1970 GMT)\n"
                  "  \"bits\" : \"1d00ffff\",   (string) The bits\n"
                  "  \"nonce\" : n            (numeric) The nonce\n"
                  "}\n"
                  "\nResult (for verbose=false):\n"
                  "\"data\"             (string) A string that is serialized, hex-encoded data for block 'hash' "
                  "header.\n"
                  "\nExamples:\n",
                  kExampleHash);
    const bool fVerbose = params.size() < 2 || params[1].get_bool();
    const CBlockIndex& index = FindBlock(params[0]);
    const std::shared_ptr<const CBlock> pblock = ReadBlock(index);
    return fVerbose ? HeaderToJson(*pblock, index) : ToNetworkHex<CBlockHead>(*pblock);
}

const char* TipStatus(const CBlockIndexChain& chainActive, const CBlockIndex& index)
{
    if (chainActive.Holds(&index))
        return "active";
    if (index.nStatus & BLOCK_FAILED_MASK)
        return "invalid";
    if (index.nChainTx == 0)
        return "headers-only";
    const uint32_t nValidity = index.nStatus & BLOCK_VALID_MASK;
    return nValidity >= BLOCK_VALID_SIGNATURES ? "valid-fork"
           : nValidity >= BLOCK_VALID_LINKED   ? "valid-headers"
                                               : "unknown";
}

// The active tip and the ends of all other branches, the highest first; none in an empty chain. Few blocks lie off the
// active chain, so only those are remembered on the way.
std::vector<const CBlockIndex*> FindChainTips(const CChainState& chain) REQUIRES(cs_main)
{
    std::vector<const CBlockIndex*> tips;
    if (chain.chainActive.Tip() == nullptr)
        return tips;
    std::unordered_set<const CBlockIndex*> parents;
    for (const CBlockIndex* pindex : chain.mapBlockIndex) {
        if (chain.chainActive.Holds(pindex))
            continue;
        tips.push_back(pindex);
        parents.insert(pindex->pprev);
    }
    std::erase_if(tips, [&](const CBlockIndex* pindex) { return parents.contains(pindex); });
    tips.push_back(chain.chainActive.Tip());
    std::ranges::stable_sort(tips, std::greater(), &CBlockIndex::nHeight);
    return tips;
}

UniValue getchaintips(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp(
            "getchaintips\n"
            "\nReturn information about all known tips in the block tree, including the main chain as well as orphaned "
            "branches.\n"
            "\nResult:\n"
            "[\n"
            "  {\n"
            "    \"height\": xxxx,         (numeric) height of the chain tip\n"
            "    \"hash\": \"xxxx\",         (string) block hash of the tip\n"
            "    \"branchlen\": 0          (numeric) zero for main chain, else the length of the branch\n"
            "    \"status\": \"active\"      (string) status of the chain\n"
            "  }\n"
            "  ,...\n"
            "]\n"
            "Possible values for status:\n"
            "1.  \"invalid\"               This branch contains at least one invalid block\n"
            "2.  \"headers-only\"          Not all blocks for this branch are available, but the headers are valid\n"
            "3.  \"valid-headers\"         All blocks are available for this branch, but they were never fully "
            "validated\n"
            "4.  \"valid-fork\"            This branch is not part of the active chain, but is fully validated\n"
            "5.  \"active\"                This is the tip of the active main chain, which is certainly valid\n"
            "\nExamples:\n");
    cs_main.AssertHeld();
    const CChainState& chain = Node().chain;
    UniValue result(UniValue::VARR);
    for (const CBlockIndex* pindex : FindChainTips(chain)) {
        UniValue tip(UniValue::VOBJ);
        tip.pushKV("height", pindex->nHeight);
        tip.pushKV("hash", pindex->GetBlockHash().ToHex());
        tip.pushKV("branchlen", pindex->nHeight - chain.chainActive.FindForkPoint(pindex)->nHeight);
        tip.pushKV("status", TipStatus(chain.chainActive, *pindex));
        result.push_back(tip);
    }
    return result;
}

void ChooseChainAgain()
{
    CValidationState state;
    Node().chain.ActivateBestChain(state);
    if (!state.IsValid())
        throw BuildRpcErrorObject(RPCErrorCode::DatabaseFailure, state.GetRejectReason());
}

UniValue invalidateblock(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp("invalidateblock \"hash\"\n"
                  "\nPermanently marks a block as invalid, as if it violated a consensus rule.\n"
                  "\nArguments:\n"
                  "1. hash   (string, required) the hash of the block to mark as invalid\n"
                  "\nResult:\n"
                  "\nExamples:\n",
                  "\"blockhash\"");
    CBlockIndex& index = FindBlock(params[0]);
    if (index.pprev == nullptr)
        throw BuildRpcErrorObject(RPCErrorCode::DatabaseFailure, "The first block cannot be invalid");
    {
        LOCK(cs_main);
        CValidationState state;
        if (!Node().chain.MarkBlockInvalid(state, &index))
            throw BuildRpcErrorObject(RPCErrorCode::DatabaseFailure, state.GetRejectReason());
    }
    ChooseChainAgain();
    return {};
}

UniValue reconsiderblock(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp("reconsiderblock \"hash\"\n"
                  "\nRemoves invalidity status of a block and its descendants, reconsider them for activation.\n"
                  "This can be used to undo the effects of invalidateblock.\n"
                  "\nArguments:\n"
                  "1. hash   (string, required) the hash of the block to reconsider\n"
                  "\nResult:\n"
                  "\nExamples:\n",
                  "\"blockhash\"");
    CBlockIndex& index = FindBlock(params[0]);
    {
        LOCK(cs_main);
        Node().chain.ClearBlockFailureFlags(&index);
    }
    ChooseChainAgain();
    return {};
}

constexpr CRPCCommandEntry kChainCommands[] = {
    {"blockchain", "getblockcount", getblockcount, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"blockchain", "getbestblockhash", getbestblockhash, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"blockchain", "getdifficulty", getdifficulty, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"blockchain", "getblockhash", getblockhash, RPC_OK_SAFE_MODE},
    {"blockchain", "getblock", getblock, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"blockchain", "getblockheader", getblockheader, RPC_THREAD_SAFE},
    {"blockchain", "getchaintips", getchaintips, RPC_OK_SAFE_MODE},
    {"hidden", "invalidateblock", invalidateblock, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"hidden", "reconsiderblock", reconsiderblock, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
};

} // namespace

std::span<const CRPCCommandEntry> ChainCommands()
{
    return kChainCommands;
}
