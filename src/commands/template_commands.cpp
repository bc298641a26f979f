#include "chaindata/chain_params.h"
#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "foundation/clock.h"
#include "foundation/format.h"
#include "foundation/text.h"
#include "masternode/payment_vote.h"
#include "mining/miner.h"
#include "net/peer_network.h"
#include "rpc/json_rpc.h"
#include "rpc/places.h"
#include "rpc/server.h"
#include "script/hex_forms.h"
#include "validation/chain_state.h"

#include <boost/signals2/connection.hpp>
#include <univalue.h>

#include <map>
#include <stdexcept>

// The commands for miners outside of this program, after BIP 22 and BIP 23: they get a template, work on it, and hand
// in the block.

namespace {

constexpr int64_t kMaxTemplateAge = 5;           // seconds, while the pool changes
constexpr int64_t kPoolPatienceMs = 60'000;      // a long poll waits so long for a block before it looks at the pool,
constexpr int64_t kPoolCheckIntervalMs = 10'000; // and again and again after that

std::shared_ptr<const CBlock> DecodeBlock(const std::string& hex)
{
    auto pblock = std::make_shared<CBlock>();
    if (!BlockFromHex(*pblock, hex))
        throw BuildRpcErrorObject(RPCErrorCode::DecodeFailed, "Block decode failed");
    return pblock;
}

// In the words of BIP 22: null is a success.
UniValue ValidationStateToBip22Result(const CValidationState& state)
{
    if (state.IsValid())
        return {};
    if (state.IsError())
        throw BuildRpcErrorObject(RPCErrorCode::TransactionError, state.GetRejectReason());
    return state.GetRejectReason().empty() ? "rejected" : state.GetRejectReason();
}

// What is known of a block that somebody offers. Null for one that still has to be checked.
const char* KnownBlockResult(const CBlockIndex& index)
{
    if (index.nStatus & BLOCK_FAILED_MASK)
        return "duplicate-invalid";
    return (index.nStatus & BLOCK_VALID_MASK) >= BLOCK_VALID_SIGNATURES ? "duplicate" : nullptr;
}

UniValue JudgeProposal(const UniValue& data)
{
    if (!data.isStr())
        throw BuildRpcErrorObject(RPCErrorCode::WrongType, "Missing data String key for proposal");
    const std::shared_ptr<const CBlock> pblock = DecodeBlock(data.get_str());

    LOCK(cs_main);
    CChainState& chain = Node().chain;
    if (const CBlockIndex* pindex = chain.mapBlockIndex.Find(pblock->GetHash())) {
        const char* pszResult = KnownBlockResult(*pindex);
        return pszResult ? pszResult : "duplicate-inconclusive";
    }
    const CBlockIndex* pindexTip = chain.chainActive.Tip();
    if (pindexTip == nullptr || pblock->hashPrevBlock != pindexTip->GetBlockHash())
        return "inconclusive-not-best-prevblk";
    CValidationState state;
    if (!chain.TestBlockValidity(state, *pblock, false, true) && state.IsValid())
        return "rejected";
    return ValidationStateToBip22Result(state);
}

uint256 GetTipHash()
{
    LOCK(cs_main);
    const CBlockIndex* pindexTip = Node().chain.chainActive.Tip();
    return pindexTip ? pindexTip->GetBlockHash() : uint256();
}

// What the miner has, as its "longpollid" says: the tip's hash and the pool's update count. Anything but a text stands
// for the latest template.
std::pair<uint256, uint32_t> ParseLongPollId(const UniValue& id)
{
    if (!id.isStr()) {
        LOCK(cs_main);
        return {GetTipHash(), Node().blockTemplate.nPoolUpdates};
    }
    constexpr size_t kHashDigits = 2 * uint256::SIZE;
    const std::string& text = id.get_str();
    if (text.size() < kHashDigits)
        throw std::out_of_range("longpollid is too short");
    return {uint256(text.substr(0, kHashDigits)), static_cast<uint32_t>(ToInt64(text.substr(kHashDigits)))};
}

// Returns when there is another tip, or after a while when there are other transactions; at once when too many wait
// already. Holds no lock.
void WaitForNews(const UniValue& longPollId)
{
    CChainState& chain = Node().chain;
    const auto [hashWatched, nPoolUpdates] = ParseLongPollId(longPollId);
    const boost::signals2::scoped_connection waker = rpcServerStopping.connect([&chain] { chain.WakeTipWaiters(); });
    const CRPCLongPlace place;
    if (!place)
        return;
    int64_t nDeadline = GetTimeMs() + kPoolPatienceMs;
    while (IsRpcServerRunning() && GetTipHash() == hashWatched) {
        const int64_t nLeft = nDeadline - GetTimeMs();
        if (nLeft > 0) {
            chain.WaitForTipChange(hashWatched, nLeft);
            continue;
        }
        if (chain.mempool.GetUpdateCount() != nPoolUpdates)
            break;
        nDeadline += kPoolCheckIntervalMs;
    }
    if (!IsRpcServerRunning())
        throw BuildRpcErrorObject(RPCErrorCode::NotConnected, "Shutting down");
}

// The template for the next block, built anew where the last one is out of date.
CCachedTemplate GetTemplate()
{
    LOCK(cs_main);
    CChainState& chain = Node().chain;
    CCachedTemplate& cached = Node().blockTemplate;
    const CBlockIndex* pindexTip = chain.chainActive.Tip();
    const uint32_t nPoolUpdates = chain.mempool.GetUpdateCount();
    const bool fPoolChanged = cached.nPoolUpdates != nPoolUpdates && GetTime() - cached.nTime > kMaxTemplateAge;
    if (!cached.candidate || cached.pindexPrev != pindexTip || fPoolChanged) {
        cached = {nullptr, pindexTip, GetTime(), nPoolUpdates};
        cached.candidate = Node().miner.Assembler().CreateMinedBlock(CScript() << OP_1);
        if (!cached.candidate)
            throw BuildRpcErrorObject(RPCErrorCode::OutOfMemory, "Out of memory");
    }
    return cached;
}

UniValue TransactionsToJson(const CBlockCandidate& candidate)
{
    std::map<uint256, uint64_t> positions;
    UniValue transactions(UniValue::VARR);
    for (uint64_t i = 0; i < candidate.block.vtx.size(); ++i) {
        const CTransaction& tx = candidate.block.vtx[i];
        positions.emplace(tx.GetHash(), i);
        if (tx.IsCoinbaseTx())
            continue;
        UniValue depends(UniValue::VARR);
        for (const CTxIn& txin : tx.vin)
            if (const auto it = positions.find(txin.prevout.hash); it != positions.end())
                depends.push_back(it->second);
        UniValue object(UniValue::VOBJ);
        object.pushKV("data", TxToHex(tx));
        object.pushKV("hash", tx.GetHash().ToHex());
        object.pushKV("depends", depends);
        object.pushKV("fee", candidate.vTxFees[i]);
        object.pushKV("sigops", candidate.vTxSigOps[i]);
        transactions.push_back(object);
    }
    return transactions;
}

template<typename... Texts>
UniValue TextsToJson(const Texts&... texts)
{
    UniValue array(UniValue::VARR);
    (array.push_back(texts), ...);
    return array;
}

UniValue TemplateToJson(const CCachedTemplate& blockTemplate)
{
    const CBlock& block = blockTemplate.candidate->block;
    const CBlockIndex& indexPrev = *blockTemplate.pindexPrev;
    const CTransaction& coinbase = block.vtx[0];
    const bool fPayee = !block.scriptBlockPayee.empty();
    CBlock head(static_cast<const CBlockHead&>(block));
    RefreshBlockTime(head, indexPrev);
    UniValue coinbaseAux(UniValue::VOBJ);
    coinbaseAux.pushKV("flags", "");

    UniValue object(UniValue::VOBJ);
    object.pushKV("capabilities", TextsToJson("proposal"));
    object.pushKV("version", block.nVersion);
    object.pushKV("previousblockhash", block.hashPrevBlock.ToHex());
    object.pushKV("transactions", TransactionsToJson(*blockTemplate.candidate));
    object.pushKV("coinbaseaux", coinbaseAux);
    object.pushKV("coinbasevalue", coinbase.GetValueOut());
    object.pushKV("longpollid", indexPrev.GetBlockHash().ToHex() + std::to_string(blockTemplate.nPoolUpdates));
    object.pushKV("target", uint256().FromCompact(head.nBits).ToHex());
    object.pushKV("mintime", indexPrev.GetMedianTimePast() + 1);
    object.pushKV("mutable", TextsToJson("time", "transactions", "prevblock"));
    object.pushKV("noncerange", "00000000ffffffff");
    object.pushKV("sigoplimit", int{MAX_BLOCK_SIGOPS});
    object.pushKV("sizelimit", uint64_t{MAX_BLOCK_SIZE});
    object.pushKV("curtime", uint64_t{head.nTime});
    object.pushKV("bits", FormatString("%08x", head.nBits));
    object.pushKV("height", indexPrev.nHeight + 1);
    object.pushKV("votes", UniValue(UniValue::VARR));
    object.pushKV("payee", fPayee ? PayeeToText(block.scriptBlockPayee) : "");
    object.pushKV("payee_amount", fPayee ? UniValue(coinbase.vout[1].nValue) : UniValue(""));
    object.pushKV("masternode_payments", int64_t{head.nTime} > Params().GetMasternodePaymentsStartTime());
    object.pushKV("enforce_masternode_payments", true);
    return object;
}

const CCommandHelp kBlockTemplateHelp{
    .usage = "getblocktemplate ( \"jsonrequestobject\" )",
    .purpose =
        "Gives miners outside of this program a block to work on, as BIP 22 has it, or checks the block that they "
        "propose, as BIP 23 has it. There is a template only while blocks are mined, which are the first 200 of "
        "a network, and while the node has a peer.",
    .arguments = {{"jsonrequestobject",
                   "object, optional",
                   "",
                   {{"mode", "string, optional, default=template",
                     "template: gives the next block\nproposal: checks one, which needs no work yet and is not kept"},
                    {"longpollid", "string, optional",
                     "of the template that you have: the answer then waits for another newest block, or after a minute "
                     "for other payments"},
                    {"data", "string, required for proposals", "the block in hex"}}}},
    .result =
        {{.kind = "object",
          .text = "for a template",
          .members =
              {{"capabilities", "array", "what else the command can do", {{"proposal", "string"}}},
               {"version", "numeric"},
               {"previousblockhash", "string", "hash of the newest block"},
               {"transactions",
                "array",
                "for the block, behind the one that pays the miner",
                {{.kind = "object",
                  .members = {{"data", "string", "the transaction in hex"},
                              {"hash", "string", "its id"},
                              {"depends",
                               "array",
                               "those that it spends from",
                               {{"n", "numeric", "place in this list, from 1"}}},
                              {"fee", "numeric", "in units of 0.00000001 VRX"},
                              {"sigops", "numeric", "signature checks that it counts for"}}}}},
               {"coinbaseaux", "object", "for the transaction that pays the miner", {{"flags", "string", "empty"}}},
               {"coinbasevalue", "numeric", "all that this transaction pays, in units of 0.00000001 VRX"},
               {"longpollid", "string", "to ask for the next template"},
               {"target", "string", "the highest hash that the block may have"},
               {"mintime", "numeric", "Unix time that the block has at least"},
               {"mutable",
                "array",
                "what the miner may change",
                {{"", "string", R"("time", "transactions" and "prevblock")"}}},
               {"noncerange", "string", "the lowest and the highest nonce in hex"},
               {"sigoplimit", "numeric", "signature checks that the block may have"},
               {"sizelimit", "numeric", "bytes that it may have"},
               {"curtime", "numeric", "Unix time"},
               {"bits", "string", "the target in short"},
               {"height", "numeric", "of this block"},
               {"votes", "array", "empty"},
               {"payee", "string",
                "address that the block has to pay, for a masternode or from the budget; empty if there is none"},
               {"payee_amount", "numeric or string",
                "what it gets, in units of 0.00000001 VRX; an empty string if there is none"},
               {"masternode_payments", "boolean", "whether masternodes are paid yet"},
               {"enforce_masternode_payments", "boolean", "true"}}},
         {.kind = "string or null", .text = "for a proposal: null if the block is valid, else what is wrong with it"}},
};

UniValue getblocktemplate(const UniValue& params, bool fHelp)
{
    kBlockTemplateHelp.Check(params, fHelp);
    std::string strMode = "template";
    UniValue longPollId;
    if (params.size() > 0) {
        const UniValue& request = params[0].get_obj();
        const UniValue& mode = request["mode"];
        if (!mode.isNull())
            strMode = mode.isStr() ? mode.get_str() : "";
        longPollId = request["longpollid"];
        if (strMode == "proposal")
            return JudgeProposal(request["data"]);
    }
    if (strMode != "template")
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid mode");
    if (Node().network.Peers().empty())
        throw BuildRpcErrorObject(RPCErrorCode::NotConnected, "Varnex is not connected!");
    if (Node().chain.IsInitialSync())
        throw BuildRpcErrorObject(RPCErrorCode::InInitialDownload, "Varnex is downloading blocks...");
    if (!longPollId.isNull())
        WaitForNews(longPollId);
    return TemplateToJson(GetTemplate());
}

// Hears what becomes of one block when it is tried against the coins.
class submitblock_StateCatcher : public CValidationInterface
{
public:
    explicit submitblock_StateCatcher(const uint256& hashBlockIn) : hashBlock(hashBlockIn) {}

    void BlockCheckDone(const CBlock& block, const CValidationState& state) override
    {
        if (block.GetHash() == hashBlock)
            caught = state;
    }

    const uint256 hashBlock;
    std::optional<CValidationState> caught; // guarded by cs_main
};

const CCommandHelp kSubmitBlockHelp{
    .usage = "submitblock \"hexdata\" ( \"jsonparametersobject\" )",
    .purpose = "Hands in a block that was mined outside of this program. If it is valid, all peers get it.",
    .arguments = {{"hexdata", "string, required", "the block"},
                  {"jsonparametersobject", "object, optional", "changes nothing"}},
    .result = {{.kind = "string or null",
                .text =
                    "null if it is the newest block now. Else \"duplicate\" if the node had it, \"inconclusive\" if "
                    "another branch has more work, or what is wrong with it"}},
    .examples = {{R"("mydata")"}},
};

UniValue submitblock(const UniValue& params, bool fHelp)
{
    kSubmitBlockHelp.Check(params, fHelp);
    CChainState& chain = Node().chain;
    const std::shared_ptr<const CBlock> pblock = DecodeBlock(params[0].get_str());
    bool fKnown = false;
    {
        LOCK(cs_main);
        if (const CBlockIndex* pindex = chain.mapBlockIndex.Find(pblock->GetHash())) {
            if (const char* pszResult = KnownBlockResult(*pindex))
                return pszResult;
            fKnown = true;
        }
    }

    const auto catcher = std::make_shared<submitblock_StateCatcher>(pblock->GetHash());
    struct CListening
    {
        CValidationSignals& signals;
        const std::shared_ptr<CValidationInterface> listener;
        CListening(CValidationSignals& signalsIn, std::shared_ptr<CValidationInterface> listenerIn)
            : signals(signalsIn), listener(std::move(listenerIn))
        {
            signals.Register(listener);
        }
        ~CListening() { signals.Unregister(listener.get()); }
    };
    CValidationState state;
    bool fAccepted;
    {
        const CListening listening(chain.signals, catcher);
        fAccepted = chain.ProcessNewBlock(state, CChainState::NO_PEER, pblock);
    }

    LOCK(cs_main);
    if (fKnown)
        return fAccepted && !catcher->caught ? "duplicate-inconclusive" : "duplicate";
    if (!fAccepted)
        return state.IsValid() ? "rejected" : ValidationStateToBip22Result(state);
    return catcher->caught ? ValidationStateToBip22Result(*catcher->caught) : "inconclusive";
}

constexpr CRPCCommandEntry kTemplateCommands[] = {
    {"mining", "getblocktemplate", getblocktemplate, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"mining", "submitblock", submitblock, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
};

} // namespace

std::span<const CRPCCommandEntry> TemplateCommands()
{
    return kTemplateCommands;
}
