#include "masternode/lock_voting.h"

#include "chaindata/chain_params.h"
#include "chaindata/opcodes.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/settings.h"
#include "foundation/version.h"
#include "masternode/lock_times.h"
#include "masternode/masternode_list.h"
#include "masternode/masternode_records.h"
#include "masternode/sporks.h"
#include "net/peer_network.h"
#include "script/interpreter.h"
#include "validation/chain_state.h"
#include "validation/script_check_queue.h"
#include "validation/transaction_checks.h"
#include "wallet/coin_control.h"

#include <algorithm>
#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace {

constexpr int kMinInputAge = 5; // blocks
// Nodes keep requests that their pools refuse, and that may have cost nothing. What is too large for that would be
// final for some nodes alone.
constexpr size_t kMaxBytes = 10'000;
constexpr unsigned kMaxSigOps = 100;

bool IsLockableOutput(const CTxOut& txout)
{
    const CScript& script = txout.scriptPubKey;
    return script.IsKeyHashPayment() || (!script.empty() && script[0] == OP_RETURN);
}

// How many signatures it may take to check the inputs, which spend these outputs.
unsigned CountSigOps(const CTransaction& tx, const std::vector<CChainOutput>& spent)
{
    unsigned nSigOps = 0;
    for (size_t i = 0; i < spent.size(); ++i) {
        const CScript& scriptSig = tx.vin[i].scriptSig;
        nSigOps += scriptSig.CountSigOps(true) + spent[i].txout.scriptPubKey.CountRedeemSigOps(scriptSig);
    }
    return nSigOps;
}

// By the owners of all that it spends.
bool IsSigned(const CTransaction& tx, const std::vector<CChainOutput>& spent, uint32_t nScriptChecks)
{
    for (uint32_t i = 0; i < spent.size(); ++i)
        if (!CScriptCheck(spent[i].txout.scriptPubKey, tx, i, nScriptChecks, false)())
            return false;
    return true;
}

} // namespace

CLockVoting::CLockVoting(CInstantLocks& locksIn, CChainState& chainIn, const CMasternodeChain& viewIn,
                         CMasternodeMan& listIn, const CSporkManager& sporksIn, CPeerNetwork& networkIn,
                         CLockVotingQuestions questionsIn)
    : locks(locksIn),
      chain(chainIn),
      view(viewIn),
      list(listIn),
      sporks(sporksIn),
      network(networkIn),
      questions(std::move(questionsIn))
{}

void CLockVoting::AddMessages(CLayerMessages& messages)
{
    messages.AddMessage("ix", std::bind_front(&CLockVoting::HandleRequest, this));
    messages.AddMessage(
        "txlvote", [this](CNode& sender, CDataStream& payload, const PunishSender&) { HandleVote(sender, payload); });
    messages.AddObjectKind(MSG_TXLOCK_REQUEST,
                           {.IsKnown = [this](const uint256& txid) { return locks.IsRequestKnown(txid); },
                            .Serve =
                                [this](CNode& peer, const uint256& txid) {
                                    const std::optional<CTransaction> tx = locks.FindRequest(txid);
                                    if (tx)
                                        peer.PushMessage("ix", *tx);
                                    return tx.has_value();
                                },
                            .fAskAll = true});
    messages.AddObjectKind(MSG_TXLOCK_VOTE,
                           {.IsKnown = [this](const uint256& hash) { return locks.FindVote(hash).has_value(); },
                            .Serve =
                                [this](CNode& peer, const uint256& hash) {
                                    const std::optional<CConsensusVote> vote = locks.FindVote(hash);
                                    if (vote)
                                        peer.PushMessage("txlvote", *vote);
                                    return vote.has_value();
                                },
                            .fAskAll = true});
    spendProofs.AddMessages(messages);
}

bool CLockVoting::IsActive() const
{
    return sporks.IsSporkEnabled(SPORK_2_QUICKTX) && questions.IsBlockchainSynced();
}

bool CLockVoting::IsLockFinal(const uint256& txid) const
{
    return !chain.IsForkWarned() && sporks.IsSporkEnabled(SPORK_2_QUICKTX) && locks.IsFinal(txid);
}

int CLockVoting::GetLockSignatureCount(const uint256& txid) const
{
    if (chain.IsForkWarned())
        return -2;
    return sporks.IsSporkEnabled(SPORK_2_QUICKTX) ? locks.CountMatchingVotes(txid) : -3;
}

// Requests.

void CLockVoting::HandleRequest(CNode& sender, CDataStream& payload, const PunishSender& Punish)
{
    if (payload.size() > MAX_TX_SIZE)
        return Punish(100); // reading it would take many times its size
    CTransaction tx;
    payload >> tx;
    const uint256& txid = tx.GetHash();
    NoteArrival(sender, {MSG_TXLOCK_REQUEST, txid});
    NoteArrival(sender, {MSG_TX, txid});
    if (!IsActive() || locks.IsRequestKnown(txid))
        return;
    CValidationState state;
    if (!CheckTransaction(tx, state))
        return Punish(state.GetBanScore());
    const std::optional<std::vector<int>> lockHeights = FindLockHeights(tx);
    if (!lockHeights)
        return;

    bool fAccepted;
    {
        LOCK(cs_main);
        // Peers may have sent it as a plain payment before.
        fAccepted = chain.mempool.Contains(txid) || chain.AcceptToMemoryPool(state, tx, {});
    }
    LogLimited("ProcessMessageQuickTX::ix - Transaction Lock Request: peer=%d %s : %s %s\n", sender.nPeerId,
               sender.GetSubVersion(), fAccepted ? "accepted" : "rejected", txid.ToText());
    if (fAccepted)
        network.RelayTransactionToPeers(tx); // also to those who know nothing of locks
    if (state.GetBanScore() > 0)
        return Punish(state.GetBanScore());
    if (lockHeights->empty() || IsTooLate(tx))
        return; // it may come again when its inputs are old enough
    if (fAccepted) {
        network.RelayInventoryToPeers({MSG_TXLOCK_REQUEST, txid});
        Begin(tx, *lockHeights, LockRequest::Accepted);
        DoConsensusVote(tx);
        return;
    }

    // The pool does not always come to the signatures. Without them, masternodes could end the locks of others.
    const std::vector<CChainOutput> spent = FindSpentOutputs(tx);
    if (spent.size() < tx.vin.size())
        return;
    if (IsSigned(tx, spent, POOL_SCRIPT_CHECKS))
        Begin(tx, *lockHeights, LockRequest::Refused);
    else if (!IsSigned(tx, spent, CHECK_P2SH)) // such as no pool takes do no harm
        Punish(100);
}

void CLockVoting::RequestLock(const CTransaction& tx)
{
    if (!sporks.IsSporkEnabled(SPORK_2_QUICKTX) || IsTooLate(tx))
        return;
    const std::vector<int> lockHeights = FindLockHeights(tx).value_or(std::vector<int>());
    if (lockHeights.empty())
        return;
    network.RelayLockRequestToPeers(tx, true);
    {
        LOCK(cs_main);
        for (const CNodeHandle& peer : network.Peers())
            if (peer->fHandshakeDone) // it has the payment now, and will not ask for it
                chain.signals.Notify(&CValidationInterface::InventorySeen, tx.GetHash());
    }
    if (fLiteMode)
        return; // it hears of no votes
    Begin(tx, lockHeights, LockRequest::Accepted);
    DoConsensusVote(tx);
}

std::optional<std::vector<int>> CLockVoting::FindLockHeights(const CTransaction& tx) const
{
    const auto Refuse = [&](const char* pszReason) {
        LogFormatCategory("quicktx", "IsIXTXValid - %s - %s\n", pszReason, tx.GetHash().ToText());
        return std::nullopt;
    };
    if (tx.nLockTime != 0U)
        return Refuse("Transaction has a lock time");
    if (!std::ranges::all_of(tx.vout, IsLockableOutput))
        return Refuse("Invalid Script");
    const CAmount nValueOut = tx.GetValueOut();
    const int64_t nMaxCoins =
        std::min(sporks.GetSporkValue(SPORK_5_MAX_VALUE), Params().GetMaxMoney() / UNITS_PER_COIN);
    if (nValueOut > nMaxCoins * UNITS_PER_COIN)
        return Refuse("Transaction value too high");

    std::vector<int> lockHeights;
    const std::vector<CChainOutput> spent = FindSpentOutputs(tx);
    if (spent.size() < tx.vin.size())
        return lockHeights;
    CAmount nValueIn = 0;
    int nYoungest = 0;
    for (const CChainOutput& output : spent) {
        nValueIn += output.txout.nValue;
        nYoungest = std::max(nYoungest, output.nHeight);
    }
    if (nValueIn - nValueOut < MIN_QUICKTX_FEE)
        return Refuse("did not include enough fees");
    const CBlockIndex* pindexTip = view.GetTip();
    if (pindexTip == nullptr || pindexTip->nHeight + 1 - nYoungest < kMinInputAge ||
        SerialSizeOf(tx, STREAM_NETWORK, PROTOCOL_VERSION) > kMaxBytes || CountSigOps(tx, spent) > kMaxSigOps)
        return lockHeights;
    for (const CChainOutput& output : spent)
        if (const int nLockHeight = output.nHeight + kMinInputAge - 2; // all nodes count so
            std::ranges::count(lockHeights, nLockHeight) == 0)
            lockHeights.push_back(nLockHeight);
    return lockHeights;
}

std::vector<CChainOutput> CLockVoting::FindSpentOutputs(const CTransaction& tx) const
{
    std::vector<CChainOutput> spent;
    for (const CTxIn& txin : tx.vin)
        if (const std::optional<CChainOutput> output = FindSpentOutput(txin.prevout))
            spent.push_back(*output);
    return spent;
}

// A rival may have come into a block before all have heard of the lock.
std::optional<CChainOutput> CLockVoting::FindSpentOutput(const COutPoint& out) const
{
    LOCK(cs_main);
    if (std::optional<CChainOutput> output = view.FindUnspentOutput(out))
        return output;
    const CRecentSpends::Spend* pSpend = chain.FindRecentSpend(out);
    return pSpend ? std::optional(CChainOutput{pSpend->txout, pSpend->nOriginHeight}) : std::nullopt;
}

bool CLockVoting::IsTooLate(const CTransaction& tx) const
{
    return !locks.HasTransaction(tx.GetHash()) && seenSpends.IsTooLateToLock(tx);
}

// Votes.

void CLockVoting::HandleVote(CNode& sender, CDataStream& payload)
{
    CConsensusVote vote;
    payload >> vote;
    NoteArrival(sender, {MSG_TXLOCK_VOTE, vote.GetHash()});
    // Heights that no lock has would stand for the tip.
    if (!IsActive() || !IsBareInput(vote.vinVoter) || vote.nBlockHeight <= 0 || !locks.NeedsVote(vote) ||
        !ProcessConsensusVote(sender, vote))
        return;

    // The request may be on its way still, while the payment has come as a plain one.
    if (CTransaction tx; !locks.HasTransaction(vote.txHash) && chain.mempool.FindTx(vote.txHash, tx) && !IsTooLate(tx))
        if (const auto lockHeights = FindLockHeights(tx); lockHeights && !lockHeights->empty())
            Begin(tx, *lockHeights, LockRequest::None);
    Count(vote);
    // A flood of free requests can have pushed it out before its first vote came, and nobody announces it twice.
    if (!locks.HasTransaction(vote.txHash))
        sender.PushMessage("getdata", std::vector{CInv(MSG_TXLOCK_REQUEST, vote.txHash)});
}

bool CLockVoting::ProcessConsensusVote(CNode& sender, const CConsensusVote& vote)
{
    const std::optional<CMasternode> entry = list.FindByVin(vote.vinVoter.prevout);
    if (!entry || !vote.SignatureValid(entry->pubKeyMasternode)) {
        LogLimited("QuickTX::ProcessConsensusVote - %s\n", entry ? "Signature invalid" : "Unknown Masternode");
        list.AskForMN(sender, vote.vinVoter); // its owner may have announced another key
        return false;
    }
    return true;
}

// For what all others will count as well: they may have heard of a rival by now, and would not give it up for a payment
// that comes later.
void CLockVoting::DoConsensusVote(const CTransaction& tx)
{
    const std::optional<CMasternodeVoter> voter = questions.GetVoter();
    if (!voter || !seenSpends.MayVoteFor(tx))
        return;
    const std::optional<int> nLockHeight = locks.FindVoteHeight(tx.GetHash(), voter->collateral);
    LogFormatCategory("quicktx", "QuickTX - This masternode is %sin the top %d for %s\n", nLockHeight ? "" : "not ",
                      CInstantLocks::VOTERS, tx.GetHash().ToText());
    if (!nLockHeight)
        return;
    CConsensusVote vote(tx.GetHash(), voter->collateral, *nLockHeight);
    const std::optional<CMasternode> entry = list.FindByVin(voter->collateral);
    if (!entry || !vote.Sign(voter->key) || !vote.SignatureValid(entry->pubKeyMasternode)) {
        LogFormat("QuickTX::DoConsensusVote - Failed to sign consensus vote\n");
        return;
    }
    seenSpends.NoteVote(tx);
    Count(vote);
}

// Others may have begun when the payment came, while this node lacked the last block that its coins had to wait for. By
// this node's clock, a late lock would be in time.
void CLockVoting::Begin(const CTransaction& tx, const std::vector<int>& lockHeights, LockRequest request)
{
    CountKept(locks.AddTransaction(tx, lockHeights, request, seenSpends.SpentInPoolSince(tx)));
}

// The owner may have announced another key since they came: nobody else would count them.
void CLockVoting::CountKept(const std::vector<CConsensusVote>& votes)
{
    for (const CConsensusVote& vote : votes)
        if (const std::optional<CMasternode> entry = list.FindByVin(vote.vinVoter.prevout);
            entry && vote.SignatureValid(entry->pubKeyMasternode))
            Count(vote);
}

// A vote that came before its transaction is passed on only now: under its name, peers could miss somebody else's.
void CLockVoting::Count(const CConsensusVote& vote)
{
    const CInstantLocks::CVoteResult result = locks.AddVote(vote);
    if (!result.fKept)
        return;
    network.RelayInventoryToPeers({MSG_TXLOCK_VOTE, vote.GetHash()});
    {
        LOCK(cs_main);
        chain.signals.Notify(&CValidationInterface::InventorySeen, vote.txHash); // the voter has it
    }
    Follow(result);
}

void CLockVoting::Follow(const CInstantLocks::CVoteResult& result)
{
    // Also one that our pool has refused: others may know its rival alone, and must leave that out of their blocks.
    if (result.fContends)
        network.RelayInventoryToPeers({MSG_TXLOCK_REQUEST, result.txid});
    if (result.fConflict)
        NoteEndedLocks();
    if (result.completed)
        Complete(*result.completed);
    if (result.final)
        TellOfFinal(*result.final);
}

// All nodes have to come to the same result within seconds: a lock that some complete later takes no block off there.
void CLockVoting::FollowMasternodes()
{
    std::vector<COutPoint> stable = list.ListStableMasternodes();
    fEnoughVoters = stable.size() >= CInstantLocks::VOTES_OF_FEW;
    if (stable == stableMasternodes)
        return;
    stableMasternodes = std::move(stable);
    CountAnew();
}

void CLockVoting::CountAnew()
{
    for (const CInstantLocks::CVoteResult& result : locks.CountAnew())
        Follow(result);
    CountKept(locks.TakeVotesOfNewVoters());
}

void CLockVoting::FollowChain()
{
    spendProofs.FollowChain();
    bool fFree = locks.RemoveExpiredQuickTXLocks();
    {
        LOCK(cs_main);
        fFree |= locks.YieldLocks(chain.MeasureWaitingBranch());
    }
    if (!fFree)
        return;
    NoteEndedLocks();
    CValidationState state;
    chain.ActivateBestChain(state);
}

// Blocks that waited for their sake need not wait any more. Wallets have counted a locked payment as confirmed: they
// look at it again when the pool seems to have changed.
void CLockVoting::NoteEndedLocks()
{
    LOCK(cs_main);
    chain.RetryWaitingBlocks();
    chain.mempool.AddUpdateCount(1);
}

// What a complete lock does.

void CLockVoting::Complete(const CTransaction& tx)
{
    LogFormatCategory("quicktx", "QuickTX - Transaction Lock Is Complete %s !\n", tx.GetHash().ToText());
    if ((IsHeld(tx) || Enforce(tx)) && locks.NoteFollowed(tx.GetHash()))
        TellOfFinal(tx);
}

void CLockVoting::TellOfFinal(const CTransaction& tx)
{
    LOCK(cs_main);
    chain.signals.Notify(&CValidationInterface::TransactionLocked, tx);
}

bool CLockVoting::IsHeld(const CTransaction& tx) const
{
    LOCK(cs_main);
    return chain.mempool.Contains(tx.GetHash()) || chain.coinsTip->ContainsCoins(tx.GetHash());
}

// The pool has refused the transaction, or a block has brought a rival: whatever contradicts the lock has to go.
bool CLockVoting::Enforce(const CTransaction& tx)
{
    CValidationState state;
    bool fAccepted, fSure = true;
    {
        LOCK(cs_main);
        const std::vector<CTransaction> rivals = chain.mempool.RemoveConflicting(tx);
        chain.DisconnectBlockAndInputs(state, tx, [&](const CRivalInBlock& rival) {
            fSure = fSure && (!rival.nFollowed || GetTime() - *rival.nFollowed < LOCK_FINAL_SECONDS);
            return MayBlockGo(tx, rival);
        });
        CValidationState stateOfTx;
        fAccepted = chain.AcceptToMemoryPool(stateOfTx, tx, {});
        if (!fAccepted) {
            // Masternodes can vote for what no block may take. That must not keep the owner from his coins.
            EndLock(tx.GetHash(), stateOfTx.GetRejectReason());
            for (const CTransaction& rival : rivals)
                chain.AcceptToMemoryPool(stateOfTx, rival, {.fLimitFree = false});
        } else {
            for (const CTransaction& rival : rivals)
                chain.signals.Notify(&CValidationInterface::TransactionSynced, rival, nullptr);
        }
    }
    CValidationState stateOfTip;
    chain.ActivateBestChain(stateOfTip);
    if (!fAccepted)
        return false;
    if (!IsHeld(tx)) { // blocks are not always held to locks
        EndLock(tx.GetHash(), "the chain has kept a rival");
        return false;
    }
    locks.NoteAccepted(tx.GetHash());
    network.RelayTransactionToPeers(tx);
    network.RelayInventoryToPeers({MSG_TXLOCK_REQUEST, tx.GetHash()});
    return fSure;
}

bool CLockVoting::MayBlockGo(const CTransaction& tx, const CRivalInBlock& rival) const
{
    // A rival that is too deep has to be found, too: then the others stay.
    static_assert(BlocksToYieldTo(0, false) <= CChainState::MAX_RIVAL_DEPTH);
    const bool fOfEarlierRun = rival.nReceived == 0; // nobody knows what the pool had then
    const bool fTooDeep = (rival.nFollowed && GetTime() - *rival.nFollowed >= LOCK_UNDO_SECONDS) ||
                          rival.nDepth >= BlocksToYieldTo(locks.SecondsTaken(tx.GetHash()), false);
    if (fOfEarlierRun || fTooDeep)
        return false;
    // It may be an honest one, which had no reason to leave the rival out. Not even all ten voters together take it
    // off.
    const std::optional<int64_t> nContendsSince = locks.ContendsSince(tx.GetHash());
    const std::optional<int64_t> nPooledSince = seenSpends.PooledSince(rival.tx);
    const bool fSettled = nPooledSince && *nPooledSince <= rival.nReceived - LOCK_REQUEST_SECONDS;
    return !fSettled || (nContendsSince && *nContendsSince <= rival.nReceived);
}

void CLockVoting::EndLock(const uint256& txid, const std::string& strReason)
{
    LogFormat("QuickTX - The lock of %s ends: %s\n", txid.ToText(), strReason);
    locks.EndLock(txid);
    NoteEndedLocks();
}

// What the chain asks.

bool CLockVoting::MayBeMined(const CTransaction& tx, int64_t nTime) const
{
    if (!fEnoughVoters)
        return true;
    const int64_t nAge = GetTime() - nTime;
    const bool fYoung = nAge >= 0 && nAge < LOCK_MINING_SECONDS; // else a clock that is set back would stop payments
    // Nearly all payments of a large pool need no more than this one question.
    return (!fYoung && !locks.HasContender(tx)) || locks.IsComplete(tx.GetHash()) ||
           !sporks.IsSporkEnabled(SPORK_2_QUICKTX);
}
