#pragma once

#include "masternode/chain_view.h"
#include "masternode/instant_locks.h"
#include "masternode/message_signer.h"
#include "messages/layer_messages.h"

#include <functional>
#include <optional>
#include <vector>

class CChainState;
class CMasternodeMan;
class CPeerNetwork;
class CSporkManager;

// What voting about locks asks the rest of the layer.
struct CLockVotingQuestions
{
    // Whether the chain is up to date. Before that, requests and votes are ignored.
    std::function<bool()> IsBlockchainSynced;
    // In whose name this node votes. None when it runs no masternode.
    std::function<std::optional<CMasternodeVoter>()> GetVoter;
};

// Has payments locked ("QuickTX"): peers send requests, the ten masternodes with the best ranks vote, and when six have
// done so, the chain follows. Any thread may call.
class CLockVoting
{
public:
    CLockVoting(CInstantLocks& locks, CChainState& chain, const CMasternodeChain& view, CMasternodeMan& list,
                const CSporkManager& sporks, CPeerNetwork& network, CLockVotingQuestions questions);

    // "ix" brings requests, "txlvote" votes.
    void AddMessages(CLayerMessages& messages);

    // Asks the network to lock the inputs of a transaction, which is in the memory pool. The caller may hold the locks
    // of the chain and the wallet, and offers the transaction to all peers as a plain one, too.
    void RequestLock(const CTransaction& tx);

    // Call it once a minute.
    void RemoveExpiredLocks();

    // Votes for a lock, or below zero: -1 when there is none, -2 when the network seems to disagree about the chain, -3
    // when locks are switched off.
    int GetLockSignatureCount(const uint256& txid) const;

private:
    using PunishSender = CLayerMessages::PunishSender;

    void HandleRequest(CNode& sender, CDataStream& payload, const PunishSender& Punish);
    void HandleVote(CNode& sender, CDataStream& payload);
    bool IsActive() const;

    // At which height masternodes are ranked for the lock of a transaction: 0 while an input is unknown or too new.
    // None for what nobody may lock.
    std::optional<int> GetLockHeight(const CTransaction& tx) const;
    // Those in blocks.
    std::vector<CChainOutput> FindSpentOutputs(const CTransaction& tx) const;
    std::optional<CChainOutput> LookUpOutput(const COutPoint& out) const;

    void Begin(const CTransaction& tx, int nLockHeight, LockRequest request);
    void DoConsensusVote(const uint256& txid, int nLockHeight);
    // Asks the sender for a masternode that we do not know well enough.
    bool ProcessConsensusVote(CNode& sender, const CConsensusVote& vote);
    bool IsRankGoodEnough(const COutPoint& collateral, int nLockHeight) const;
    void Count(const CConsensusVote& vote);

    void NoteEndedLocks();

    void Complete(const CTransaction& tx);
    bool IsHeld(const CTransaction& tx) const;
    bool Enforce(const CTransaction& tx);

    CInstantLocks& locks;
    CChainState& chain;
    const CMasternodeChain& view;
    CMasternodeMan& list;
    const CSporkManager& sporks;
    CPeerNetwork& network;
    const CLockVotingQuestions questions;
};
