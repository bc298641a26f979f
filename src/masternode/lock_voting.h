#pragma once

#include "masternode/chain_view.h"
#include "masternode/instant_locks.h"
#include "masternode/message_signer.h"
#include "masternode/seen_spends.h"
#include "masternode/spend_proofs.h"
#include "messages/layer_messages.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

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
    // Call it every few seconds. When locks end, the chain is free to move.
    void FollowChain();

    // Whether the payment is final: nobody takes it back.
    bool IsLockFinal(const uint256& txid) const;
    // Votes for a lock, or below zero: -1 when there is none, -2 when the network seems to disagree about the chain, -3
    // when locks are switched off.
    int GetLockSignatureCount(const uint256& txid) const;

    // What the chain asks. CChainHooks has the contract.
    bool MayBeMined(const CTransaction& tx, int64_t nTime) const;
    // Handed on to CSpendProofs, which has the contracts.
    void NotePooled(const CTransaction& tx) { spendProofs.NotePooled(tx); }
    bool NoteRefused(const CTransaction& tx) { return spendProofs.NoteRefused(tx); }
    void NoteReturned(const CTransaction& tx) { spendProofs.NoteReturned(tx); }
    void ProveReturned() { spendProofs.ProveReturned(); }

private:
    using PunishSender = CLayerMessages::PunishSender;

    void HandleRequest(CNode& sender, CDataStream& payload, const PunishSender& Punish);
    void HandleVote(CNode& sender, CDataStream& payload);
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
    CSpendProofs spendProofs{seenSpends, chain, view, network};
    std::atomic<bool> fEnoughVoters = false; // for any lock
    // As they were when votes were last counted. For FollowMasternodes alone.
    std::vector<COutPoint> stableMasternodes;
};
