/*
 * Turns blocks, headers and transactions into JSON objects, and compact targets into difficulties.
 * BlockToJson calls TransactionToJson for each transaction if details are wanted. What depends on
 * the active chain is read under cs_main, while blocks and transactions are written without it.
 */
#include "commands/json_forms.h"

#include "foundation/format.h"
#include "foundation/version.h"
#include "rpc/parameters.h"
#include "script/json_forms.h"
#include "validation/chain_state.h"

namespace {

// -1 for a block that is not in the active chain.
int CountConfirmations(const CBlockIndexChain& chainActive, const CBlockIndex& index)
{
    // The newest block counts 1: at height 100, block 98 has 100 - 98 + 1 = 3.
    return chainActive.Holds(&index) ? chainActive.Height() - index.nHeight + 1 : -1;
}

std::string BitsToText(uint32_t nBits)
{
    return FormatString("%08x", nBits);
}

} // namespace

double BlockDifficulty(const CBlockIndex* pindex)
{
    if (pindex == nullptr)
        return 1;
    // The top byte is an exponent to base 256, the rest a mantissa, and 29 is the exponent of the
    // easiest target. 0x1c00ffff starts at 65535 / 65535 = 1 and takes one step up to 256;
    // 0x1e00ffff takes one step down to 1/256.
    int nExponent = static_cast<int>(pindex->nBits >> 24);
    double dDifficulty = double{0xffff} / (pindex->nBits & 0xffffff);
    for (; nExponent < 29; ++nExponent)
        dDifficulty *= 256;
    for (; nExponent > 29; --nExponent)
        dDifficulty /= 256;
    return dDifficulty;
}

UniValue BlockToJson(const CChainState& chain, const CBlock& block, const CBlockIndex& index, bool fTxDetails)
{
    int nConfirmations;
    const CBlockIndex* pindexNext;
    {
        // Both values are read under one lock, so they fit the same state of the chain even if a
        // block arrives meanwhile.
        LOCK(cs_main);
        nConfirmations = CountConfirmations(chain.chainActive, index);
        pindexNext = chain.chainActive.Next(&index);
    }

    UniValue transactions(UniValue::VARR);
    transactions.reserve(block.vtx.size());
    for (const CTransaction& tx : block.vtx) {
        if (fTxDetails) {
            UniValue transaction(UniValue::VOBJ);
            // The empty hash leaves out the members about the block, which the object around it
            // already has.
            TransactionToJson(chain, tx, {}, transaction);
            transactions.push_back(transaction);
        } else {
            transactions.push_back(tx.GetHash().ToHex());
        }
    }

    UniValue object(UniValue::VOBJ);
    object.pushKV("hash", index.GetBlockHash().ToHex());
    object.pushKV("confirmations", nConfirmations);
    object.pushKV("size", uint64_t{SerialSizeOf(block, STREAM_NETWORK, PROTOCOL_VERSION)});
    object.pushKV("height", index.nHeight);
    object.pushKV("version", block.nVersion);
    object.pushKV("merkleroot", block.hashMerkleRoot.ToHex());
    object.pushKV("tx", transactions);
    object.pushKV("time", uint64_t{block.nTime});
    object.pushKV("nonce", uint64_t{block.nNonce});
    object.pushKV("bits", BitsToText(block.nBits));
    object.pushKV("difficulty", BlockDifficulty(&index));
    object.pushKV("chainwork", index.nChainWork.ToHex());
    // The first block has no predecessor, so the member is missing there.
    if (index.pprev)
        object.pushKV("previousblockhash", index.pprev->GetBlockHash().ToHex());
    if (pindexNext)
        object.pushKV("nextblockhash", pindexNext->GetBlockHash().ToHex());
    return object;
}

UniValue HeaderToJson(const CBlock& block, const CBlockIndex& index)
{
    UniValue object(UniValue::VOBJ);
    object.pushKV("version", block.nVersion);
    if (index.pprev)
        object.pushKV("previousblockhash", index.pprev->GetBlockHash().ToHex());
    object.pushKV("merkleroot", block.hashMerkleRoot.ToHex());
    object.pushKV("time", uint64_t{block.nTime});
    object.pushKV("bits", BitsToText(block.nBits));
    object.pushKV("nonce", uint64_t{block.nNonce});
    return object;
}

void TransactionToJson(const CChainState& chain, const CTransaction& tx, const uint256& hashBlock, UniValue& object)
{
    TxFieldsToJson(tx, object, AmountToJsonValue);
    // Returns before the lock, so a transaction without a block never waits for cs_main.
    if (hashBlock.IsNull())
        return;
    object.pushKV("blockhash", hashBlock.ToHex());
    LOCK(cs_main);
    const CBlockIndex* pindex = chain.mapBlockIndex.Find(hashBlock);
    // For a block that the index does not know, "blockhash" is all that is told.
    if (pindex == nullptr)
        return;
    if (!chain.chainActive.Holds(pindex)) {
        // A block off the active chain gives 0 here, where BlockToJson gives -1, and the times are
        // left out.
        object.pushKV("confirmations", 0);
        return;
    }
    object.pushKV("confirmations", CountConfirmations(chain.chainActive, *pindex));
    object.pushKV("time", uint64_t{pindex->nTime});
    object.pushKV("blocktime", uint64_t{pindex->nTime});
}

std::vector<CHelpValue> ScriptHelp(bool fWithHex)
{
    // The empty list adds nothing when joined, so "hex" vanishes without disturbing the order of
    // the others.
    return JoinHelp(
        {{{"asm", "string", "the script in words"}},
         fWithHex ? std::vector<CHelpValue>{{"hex", "string", "the script in hex"}} : std::vector<CHelpValue>(),
         {{"reqSigs", "numeric, optional", "how many of its addresses have to sign"},
          {"type", "string", "pubkeyhash, scripthash, pubkey, multisig, nulldata or nonstandard"},
          {"addresses", "array, optional", "whom it pays, if that can be told", {{"vrxaddress", "string"}}}}});
}
