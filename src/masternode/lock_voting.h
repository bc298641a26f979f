#pragma once

#include "masternode/chain_view.h"
#include "masternode/instant_locks.h"
#include "masternode/message_signer.h"
#include "masternode/seen_spends.h"
#include "messages/layer_messages.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

class CBlock;
class CChainState;
class CMasternodeMan;
class CPeerNetwork;
class CSporkManager;
struct CRivalInBlock;

// What voting about locks asks the rest of the layer.
struct CLockVotingQuestions
{
    // Whether the chain is up to date. Before that, requests and votes are ignored.
    std::function<bool()> IsBlockchainSynced;
    // In whose name this node votes. None when it runs no masternode.
    std::function<std::optional<CMasternodeVoter>()> GetVoter;
};

// Has payments locked ("QuickTX"): peers send requests, masternodes vote, and when a lock is complete, the chain
// follows. CInstantLocks tells whose votes count, and lock_times.h when it is time for what. Any thread may call.
//
// Masternodes must not vote for a payment when the pools of others have held a rival for long. But a rival reaches only
// those nodes that have no other one. So whoever refuses a payment proves to all peers which coins it spends, each coin
// once, and so does whoever has it from a block alone that has left the chain. The proof is the same payment without
// those signatures that he cannot check: whose coins are in no block, as its parents were refused, too.
class CLockVoting
{
public:
    CLockVoting(CInstantLocks& locks, CChainState& chain, const CMasternodeChain& view, CMasternodeMan& list,
                const CSporkManager& sporks, CPeerNetwork& network, CLockVotingQuestions questions);

    // "ix" brings requests, "txlvote" votes, "spendproof" proofs.
    void AddMessages(CLayerMessages& messages);

    // Asks the network to lock the inputs of a transaction, which is in the memory pool. The caller may hold the locks
    // of the chain and the wallet, and offers the transaction to all peers as a plain one, too.
    void RequestLock(const CTransaction& tx);

    // Counts the votes of those who rank well by now. Call it once a minute.
    void CountAnew();
    // Call it every few seconds, when the list has looked who has gone. Votes count anew if somebody has, or has come.
    void FollowMasternodes();
    // Call it every few seconds. Peers hear of coins that a new block has, and that our pool spends already. What is
    // settled is forgotten, and when locks end, the chain is free to move.
    void FollowChain();
    // Call it at once when the chain may have lost a block, without its lock: peers hear of payments that only the
    // block had.
    void ProveReturned();

    // Whether the payment is final: nobody takes it back.
    bool IsLockFinal(const uint256& txid) const;
    // Votes for a lock, or below zero: -1 when there is none, -2 when the network seems to disagree about the chain, -3
    // when locks are switched off.
    int GetLockSignatureCount(const uint256& txid) const;

    // What the chain asks and tells. CChainHooks has the contracts.
    bool MayBeMined(const CTransaction& tx, int64_t nTime) const;
    void NotePooled(const CTransaction& tx);
    // It has cost nothing, and scripts can take long: each coin is looked at once, and who sends what its owner has not
    // signed does so once, too.
    bool NoteRefused(const CTransaction& tx);
    void NoteReturned(const CTransaction& tx);

private:
    using PunishSender = CLayerMessages::PunishSender;

    void HandleRequest(CNode& sender, CDataStream& payload, const PunishSender& Punish);
    void HandleVote(CNode& sender, CDataStream& payload);
    void HandleProof(CNode& sender, CDataStream& payload, const PunishSender& Punish);
    bool IsActive() const;

    // At which heights masternodes are ranked for the coins of a transaction. Empty for a payment that has to do
    // without a lock, as an input is unknown or too new, or it is too large. None for what nobody would lock.
    std::optional<std::vector<int>> FindLockHeights(const CTransaction& tx) const;
    // Those in blocks.
    std::vector<CChainOutput> FindSpentOutputs(const CTransaction& tx) const;
    std::optional<CChainOutput> FindSpentOutput(const COutPoint& out) const;
    bool IsTooLate(const CTransaction& tx) const;

    void Begin(const CTransaction& tx, const std::vector<int>& lockHeights, LockRequest request);
    void DoConsensusVote(const CTransaction& tx);
    // Asks the sender for a masternode that we do not know well enough.
    bool ProcessConsensusVote(CNode& sender, const CConsensusVote& vote);
    void CountKept(const std::vector<CConsensusVote>& votes);
    void Count(const CConsensusVote& vote);
    void Follow(const CInstantLocks::CVoteResult& result);

    void NoteEndedLocks();

    // False when an owner has not signed it.
    bool Prove(const CTransaction& tx);
    void PassOnProof(CMutableTransaction proof);
    // Shows the blocks of the chain up to this one that are new since the last call, the newest first. When the node
    // was away for long, it shows some of them.
    void ForNewBlocks(const CBlockIndex* pindex, const CBlockIndex*& pindexLast,
                      const std::function<void(const CBlock& block, int nHeight)>& Show) const;
    void ProveLateSpends();
    void ForgetSpends();

    void Complete(const CTransaction& tx);
    void TellOfFinal(const CTransaction& tx);
    bool IsHeld(const CTransaction& tx) const;
    // True when the chain follows the lock, and surely that of all others, too.
    bool Enforce(const CTransaction& tx);
    bool MayBlockGo(const CTransaction& tx, const CRivalInBlock& rival) const;
    void EndLock(const uint256& txid, const std::string& strReason);

    CInstantLocks& locks;
    CChainState& chain;
    const CMasternodeChain& view;
    CMasternodeMan& list;
    const CSporkManager& sporks;
    CPeerNetwork& network;
    const CLockVotingQuestions questions;
    CSeenSpends seenSpends;
    std::atomic<bool> fEnoughVoters = false; // for any lock
    // As they were when votes were last counted. For FollowMasternodes alone.
    std::vector<COutPoint> stableMasternodes;
    // The blocks up to which these two have looked. For FollowChain alone.
    const CBlockIndex* pindexProven = nullptr;
    const CBlockIndex* pindexForgotten = nullptr;
};
