/*
 * Shows peers by signature that a coin is spent when they may lack the payment that spends it, and
 * takes such proofs from them. Payments from peers, from the pool's refusals and from disconnected
 * blocks end in Prove, which checks signatures, notes the coins in CSeenSpends and lets
 * PassOnProof store and announce the result. FollowChain does the regular work: it proves spends
 * of coins that have only now come into a block, and forgets settled ones.
 */
#include "masternode/spend_proofs.h"

#include "chaindata/block.h"
#include "foundation/settings.h"
#include "foundation/version.h"
#include "masternode/chain_view.h"
#include "masternode/seen_spends.h"
#include "net/peer_network.h"
#include "script/interpreter.h"
#include "validation/chain_state.h"
#include "validation/script_check_queue.h"
#include "validation/transaction_checks.h"

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <utility>
#include <vector>

namespace {

// No pool takes a payment of a coin that needs more of them.
constexpr unsigned kMaxSigOpsOfCoin = 15;

} // namespace

CSpendProofs::CSpendProofs(CSeenSpends& seenSpendsIn, CChainState& chainIn, const CMasternodeChain& viewIn,
                           CPeerNetwork& networkIn)
    : seenSpends(seenSpendsIn), chain(chainIn), view(viewIn), network(networkIn)
{}

void CSpendProofs::AddMessages(CLayerMessages& messages)
{
    messages.AddMessage("spendproof", std::bind_front(&CSpendProofs::HandleProof, this));
    // In lite mode every proof counts as known. The pool is asked too, because a proof that has
    // kept all its scripts is the payment itself, with the same hash.
    messages.AddObjectKind(MSG_SPEND_PROOF, {.IsKnown =
                                                 [this](const uint256& hash) {
                                                     return fLiteMode || chain.mempool.Contains(hash) ||
                                                            seenSpends.FindProof(hash);
                                                 },
                                             .Serve =
                                                 [this](CNode& peer, const uint256& hash) {
                                                     const auto proof = seenSpends.FindProof(hash);
                                                     if (proof)
                                                         peer.PushMessage("spendproof", *proof);
                                                     return proof != nullptr;
                                                 }});
}

void CSpendProofs::FollowChain()
{
    ProveLateSpends();
    ForgetSpends();
}

void CSpendProofs::NotePooled(const CTransaction& tx)
{
    if (!fLiteMode)
        seenSpends.NotePooled(tx);
}

void CSpendProofs::HandleProof(CNode& sender, CDataStream& payload, const PunishSender& Punish)
{
    if (payload.size() > MAX_STANDARD_TX_SIZE)
        return Punish(100);
    CTransaction proof;
    payload >> proof;
    NoteArrival(sender, {MSG_SPEND_PROOF, proof.GetHash()});
    CValidationState state;
    if (!CheckTransaction(proof, state))
        return Punish(state.GetBanScore());
    if (!NoteRefused(proof))
        Punish(100);
}

// False means that a signature has failed. A payment that the pool once had, or one that proves
// nothing new, gives true, so its sender is not punished.
bool CSpendProofs::NoteRefused(const CTransaction& tx)
{
    return fLiteMode || seenSpends.PooledSince(tx) || Prove(tx); // peers have got what the pool had from this node
}

void CSpendProofs::NoteReturned(const CTransaction& tx)
{
    // Has to come before NotePooled for the same payment: after that PooledSince has an answer,
    // and the proof would be left out.
    if (!fLiteMode && !seenSpends.PooledSince(tx))
        seenSpends.NoteReturned(tx);
}

void CSpendProofs::ProveReturned()
{
    for (const uint256& txid : seenSpends.TakeReturned())
        if (CTransaction tx; chain.mempool.FindTx(txid, tx))
            Prove(tx);
}

bool CSpendProofs::Prove(const CTransaction& tx)
{
    if (SerialSizeOf(tx, STREAM_NETWORK, PROTOCOL_VERSION) > MAX_STANDARD_TX_SIZE || tx.IsStakeTx())
        return true; // no pool has it
    CMutableTransaction proof(tx);
    std::vector<COutPoint> spent;
    // Say the first of three coins was proven an hour ago, the second is unspent and signed, and
    // the third is unknown to the chain. The proof then keeps only the second script, and only the
    // second coin is noted.
    for (uint32_t i = 0; i < tx.vin.size(); ++i) {
        const COutPoint& coin = tx.vin[i].prevout;
        const CScript& scriptSig = tx.vin[i].scriptSig;
        const bool fNew = !scriptSig.empty() && scriptSig.HasOnlyPushes() && seenSpends.NeedsProof(coin);
        const std::optional<CChainOutput> output = fNew ? view.FindUnspentOutput(coin) : std::nullopt;
        if (!output || output->txout.scriptPubKey.CountRedeemSigOps(scriptSig) > kMaxSigOpsOfCoin) {
            // Signatures do not cover the scripts of inputs, so those that remain are still valid
            // without this one.
            proof.vin[i].scriptSig.clear();
            continue;
        }
        if (!CScriptCheck(output->txout.scriptPubKey, tx, i, CHECK_P2SH, false)())
            return false;
        spent.push_back(coin);
    }
    // This ends the relay: a proof that comes back from a peer finds its coins noted already, so
    // nothing in it is new. Coins are noted only after the loop, so a bad signature in a later
    // input leaves no trace of earlier ones.
    if (spent.empty())
        return true;
    for (const COutPoint& coin : spent)
        seenSpends.NoteRefused(coin);
    PassOnProof(std::move(proof));
    return true;
}

void CSpendProofs::PassOnProof(CMutableTransaction proof)
{
    const CTransaction tx(std::move(proof));
    // Stored before it is announced, as peers that ask for it are served from there.
    seenSpends.KeepProof(tx);
    network.RelayInventoryToPeers({MSG_SPEND_PROOF, tx.GetHash()});
}

void CSpendProofs::ForNewBlocks(const CBlockIndex* pindex, const CBlockIndex*& pindexLast,
                                const std::function<void(const CBlock& block, int nHeight)>& Show) const
{
    constexpr int kMaxBlocks = 100;
    const CBlockIndex* pindexBefore = std::exchange(pindexLast, pindex);
    // Goes from the newest block down to the first that the last walk's chain shares. After 500, a
    // tip at 503 shows 503, 502 and 501; after a reorganisation the blocks of the new branch are
    // shown. pindexLast has moved on already, so what lies beyond 100 blocks is not made up for
    // later.
    for (int nLeft = kMaxBlocks; nLeft > 0 && pindex; --nLeft, pindex = pindex->pprev) {
        if (pindexBefore && pindexBefore->AncestorAt(pindex->nHeight) == pindex)
            return;
        CBlockIndex entry;
        {
            LOCK(cs_main);
            entry = *pindex;
        }
        if (const std::shared_ptr<const CBlock> pblock = chain.ReadBlock(entry))
            Show(*pblock, entry.nHeight);
    }
}

// Whoever has refused a payment of our pool could not check the signature for a coin that was in no block yet. Blocks
// can have many coins and the pool many payments, so the pool is asked for one coin at a time.
void CSpendProofs::ProveLateSpends()
{
    std::set<uint256> proven;
    const auto ProveSpendOf = [&](const COutPoint& coin, int nHeight) {
        // Held to the end, since pSpender points into the pool.
        LOCK(chain.mempool.cs);
        const CTransaction* pSpender = chain.mempool.FindSpender(coin);
        if (pSpender == nullptr)
            return;
        const auto nPooledAt = static_cast<int>(chain.mempool.GetEntries().at(pSpender->GetHash()).nHeight);
        // A payment pooled at height 700 with a coin from block 701 is proven; one pooled at 701
        // came when the coin was in a block already. The set keeps a payment that spends several
        // new coins from being announced twice.
        if (nPooledAt >= nHeight || !proven.insert(pSpender->GetHash()).second)
            return;
        CMutableTransaction proof(*pSpender);
        // Coins whose own payment still waits in the pool are in no block, so peers could not
        // check their scripts yet.
        for (CTxIn& txin : proof.vin)
            if (chain.mempool.Contains(txin.prevout.hash))
                txin.scriptSig.clear();
        PassOnProof(std::move(proof));
    };
    ForNewBlocks(view.GetTip(), pindexProven, [&](const CBlock& block, int nHeight) {
        for (const CTransaction& tx : block.vtx)
            for (uint32_t n = 0; n < tx.vout.size(); ++n)
                ProveSpendOf({tx.GetHash(), n}, nHeight);
    });
}

// Locks take off four blocks at most. The others are there for reorganisations: whoever had the payments of so many
// blocks proves them anew.
void CSpendProofs::ForgetSpends()
{
    constexpr int kSettledBlocks = 30;
    // With the tip at 1,000, blocks up to 970 are settled. This walk has its own marker, as it
    // trails the one for proofs.
    if (const CBlockIndex* pindexTip = view.GetTip())
        ForNewBlocks(pindexTip->AncestorAt(pindexTip->nHeight - kSettledBlocks), pindexForgotten,
                     [this](const CBlock& block, int) {
                         for (const CTransaction& tx : block.vtx)
                             seenSpends.Forget(tx);
                     });
    // Both locks are taken here because the question below is asked under the lock of CSeenSpends,
    // which comes after them.
    LOCK(cs_main);
    LOCK(chain.mempool.cs);
    seenSpends.ForgetOld([this](const COutPoint& coin) {
        cs_main.AssertHeld();
        return chain.mempool.FindSpender(coin) != nullptr || chain.FindRecentSpend(coin) != nullptr;
    });
}
