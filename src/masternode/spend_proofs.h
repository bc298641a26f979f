#pragma once

#include "chaindata/transaction.h"
#include "messages/layer_messages.h"

#include <functional>

class CBlock;
class CBlockIndex;
class CChainState;
class CMasternodeChain;
class CPeerNetwork;
class CSeenSpends;

// Spreads the news of which coins are spent. Any thread may call.
//
// Masternodes must not vote for a payment when the pools of others have held a rival for long. But a rival reaches only
// those nodes that have no other one. So whoever refuses a payment proves to all peers which coins it spends, each coin
// once, and so does whoever has it from a block alone that has left the chain. The proof is the same payment without
// those signatures that he cannot check: whose coins are in no block, as its parents were refused, too.
class CSpendProofs
{
public:
    CSpendProofs(CSeenSpends& seenSpends, CChainState& chain, const CMasternodeChain& view, CPeerNetwork& network);

    // "spendproof" brings proofs.
    void AddMessages(CLayerMessages& messages);

    // Call it every few seconds. Peers hear of coins that a new block has, and that our pool spends already. What is
    // settled is forgotten.
    void FollowChain();
    // Call it at once when the chain may have lost a block, without its lock: peers hear of payments that only the
    // block had.
    void ProveReturned();

    // What the chain tells. CChainHooks has the contracts.
    void NotePooled(const CTransaction& tx);
    // It has cost nothing, and scripts can take long: each coin is looked at once, and who sends what its owner has not
    // signed does so once, too.
    bool NoteRefused(const CTransaction& tx);
    void NoteReturned(const CTransaction& tx);

private:
    using PunishSender = CLayerMessages::PunishSender;

    void HandleProof(CNode& sender, CDataStream& payload, const PunishSender& Punish);

    // False when an owner has not signed it.
    bool Prove(const CTransaction& tx);
    void PassOnProof(CMutableTransaction proof);
    // Shows the blocks of the chain up to this one that are new since the last call, the newest first. When the node
    // was away for long, it shows some of them.
    void ForNewBlocks(const CBlockIndex* pindex, const CBlockIndex*& pindexLast,
                      const std::function<void(const CBlock& block, int nHeight)>& Show) const;
    void ProveLateSpends();
    void ForgetSpends();

    CSeenSpends& seenSpends;
    CChainState& chain;
    const CMasternodeChain& view;
    CPeerNetwork& network;
    // The blocks up to which these two have looked. For FollowChain alone.
    const CBlockIndex* pindexProven = nullptr;
    const CBlockIndex* pindexForgotten = nullptr;
};
