#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/help_members.h"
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

constexpr char kExampleHash[] = R"("000009f7b0c55ab5c9ff639ec964e4d36f47b38b3617ee17cae03b089ba1e6cd")";

const CCommandHelp kBlockCountHelp{
    .usage = "getblockcount",
    .purpose = "Returns the number of blocks in the longest block chain.",
    .result = {{"n", "numeric", "height of the newest block, as the first one has height 0"}},
};

UniValue getblockcount(const UniValue& params, bool fHelp)
{
    kBlockCountHelp.Check(params, fHelp);
    return Node().chain.GetChainHeight();
}

const CCommandHelp kBestBlockHashHelp{
    .usage = "getbestblockhash",
    .purpose = "Returns the hash of the best (tip) block in the longest block chain.",
    .result = {{"hex", "string", "the block hash hex encoded"}},
    .resultHeading = "Result",
    .examplesHeading = "Examples",
};

UniValue getbestblockhash(const UniValue& params, bool fHelp)
{
    kBestBlockHashHelp.Check(params, fHelp);
    const CBlockIndex* pindexTip = Node().chain.GetTip();
    if (pindexTip == nullptr)
        throw std::runtime_error("The chain has no block yet");
    return pindexTip->GetBlockHash().ToHex();
}

const CCommandHelp kGetDifficultyHelp{
    .usage = "getdifficulty",
    .purpose = "Returns the proof-of-work difficulty as a multiple of the minimum difficulty.",
    .result = {{"n.nnn", "numeric", "difficulty of the newest block; below 1 on the regression-test network"}},
};

UniValue getdifficulty(const UniValue& params, bool fHelp)
{
    kGetDifficultyHelp.Check(params, fHelp);
    return BlockDifficulty(Node().chain.GetTip());
}

const CCommandHelp kBlockHashHelp{
    .usage = "getblockhash index",
    .purpose = "Returns hash of block in best-block-chain at index provided.",
    .arguments = {{"index", "numeric, required", "height of the block, 0 for the first one"}},
    .result = {{"hash", "string"}},
    .examples = {{"1000"}},
};

UniValue getblockhash(const UniValue& params, bool fHelp)
{
    kBlockHashHelp.Check(params, fHelp);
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

const CHelpValue kVerboseHelp{"verbose", "boolean, optional, default=true", "false for hex"};

// What a block and its header both have.
const CHelpValue kPreviousBlockHelp{"previousblockhash", "string, optional", "missing for the first block"};
const CHelpValue kMerkleRootHelp{"merkleroot", "string", "hash over the ids of its transactions"};
const CHelpValue kBlockTimeHelp{"time", "numeric", "Unix time"};
const CHelpValue kNonceHelp{"nonce", "numeric", "the number that its miner found; 0 for a staked block"};
const CHelpValue kBitsHelp{"bits", "string", R"(the target that its hash had to reach, in short, like "1d00ffff")"};

const CCommandHelp kBlockHelp{
    .usage = "getblock \"hash\" ( verbose )",
    .purpose = "Shows a block with the ids of its transactions, or the whole block in hex.",
    .arguments = {{"hash", "string, required", "as getblockhash tells it"}, kVerboseHelp},
    .result = {{.kind = "object",
                .text = "with verbose true",
                .members = {{"hash", "string"},
                            {"confirmations", "numeric",
                             "blocks from this one to the newest, which has 1, "
                             "or -1 if the block is not on the main chain"},
                            {"size", "numeric", "bytes"},
                            {"height", "numeric", "0 for the first block"},
                            {"version", "numeric"},
                            kMerkleRootHelp,
                            {"tx",
                             "array",
                             "its transactions: the first pays the miner; in a staked block the second is the stake",
                             {{"txid", "string"}}},
                            kBlockTimeHelp,
                            kNonceHelp,
                            kBitsHelp,
                            kDifficultyHelp,
                            {"chainwork", "string", "work in the chain up to this block, in hex"},
                            kPreviousBlockHelp,
                            {"nextblockhash", "string, optional",
                             "missing for the newest block, and off the main chain"}}},
               {"data", "string", "with verbose false: the block in hex"}},
    .examples = {{kExampleHash}},
};

UniValue getblock(const UniValue& params, bool fHelp)
{
    kBlockHelp.Check(params, fHelp);
    const bool fVerbose = params.size() < 2 || params[1].get_bool();
    const CBlockIndex& index = FindBlock(params[0]);
    const std::shared_ptr<const CBlock> pblock = ReadBlock(index);
    return fVerbose ? BlockToJson(Node().chain, *pblock, index, false) : ToNetworkHex(*pblock);
}

const CCommandHelp kBlockHeaderHelp{
    .usage = "getblockheader \"hash\" ( verbose )",
    .purpose = "Shows the header of a block: the 80 bytes that its hash is made from.",
    .arguments = {{"hash", "string, required", "as getblockhash tells it"}, kVerboseHelp},
    .result =
        {{.kind = "object",
          .text = "with verbose true",
          .members =
              {{"version", "numeric"}, kPreviousBlockHelp, kMerkleRootHelp, kBlockTimeHelp, kBitsHelp, kNonceHelp}},
         {"data", "string", "with verbose false: the header in hex"}},
    .examples = {{kExampleHash}},
};

UniValue getblockheader(const UniValue& params, bool fHelp)
{
    kBlockHeaderHelp.Check(params, fHelp);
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

const CCommandHelp kChainTipsHelp{
    .usage = "getchaintips",
    .purpose = "Return information about all known tips in the block tree, including the main chain as well as "
               "orphaned branches.",
    .fBreaksPurpose = false,
    .result =
        {{.kind = "array",
          .text = "the highest first",
          .members =
              {{.kind = "object",
                .members =
                    {{"height", "numeric"},
                     {"hash", "string"},
                     {"branchlen", "numeric",
                      "blocks since the branch left the main chain, 0 for the main chain itself"},
                     {"status", "string",
                      "one of these:\n1. \"invalid\": one of its blocks breaks a rule, or invalidateblock refused it\n"
                      "2. \"headers-only\": not all of its blocks have come yet\n"
                      "3. \"valid-headers\": all have come, but not all are checked\n"
                      "4. \"valid-fork\": all are valid, but the main chain has more work\n"
                      "5. \"active\": the main chain"}}}}}},
};

UniValue getchaintips(const UniValue& params, bool fHelp)
{
    kChainTipsHelp.Check(params, fHelp);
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

const CCommandHelp kInvalidateBlockHelp{
    .usage = "invalidateblock \"hash\"",
    .purpose = "Permanently marks a block as invalid, as if it violated a consensus rule."
               "\nYour node leaves this block and all that build on it, though the others keep them: payments to you "
               "can vanish. reconsiderblock takes it back.",
    .arguments = {{"hash", "string, required", "the block to refuse"}},
    .examples = {{R"("blockhash")"}},
};

UniValue invalidateblock(const UniValue& params, bool fHelp)
{
    kInvalidateBlockHelp.Check(params, fHelp);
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

const CCommandHelp kReconsiderBlockHelp{
    .usage = "reconsiderblock \"hash\"",
    .purpose = "Removes invalidity status of a block and its descendants, reconsider them for activation."
               "\nThis can be used to undo the effects of invalidateblock.",
    .arguments = {{"hash", "string, required", "the block to try again"}},
    .examples = {{R"("blockhash")"}},
};

UniValue reconsiderblock(const UniValue& params, bool fHelp)
{
    kReconsiderBlockHelp.Check(params, fHelp);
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
