#include "masternode/lock_voting.h"

#include "chaindata/chain_params.h"
#include "chaindata/opcodes.h"
#include "foundation/log.h"
#include "foundation/settings.h"
#include "foundation/version.h"
#include "masternode/masternode_list.h"
#include "masternode/masternode_records.h"
#include "masternode/sporks.h"
#include "net/peer_network.h"
#include "script/interpreter.h"
#include "validation/chain_state.h"
#include "validation/script_check_queue.h"
#include "validation/transaction_checks.h"

#include <algorithm>
#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace {

constexpr int kRanksThatVote = 10;
constexpr int kMinProtocol = 70103;
constexpr int kMinInputAge = 5; // blocks
constexpr CAmount kMinFee = UNITS_PER_COIN / 100;
// Of a request that is kept although the memory pool refuses it: it may have cost its sender nothing.
constexpr size_t kMaxRefusedBytes = 10'000;
constexpr unsigned kMaxRefusedSigOps = 100;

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
bool IsSigned(const CTransaction& tx, const std::vector<CChainOutput>& spent)
{
    for (uint32_t i = 0; i < spent.size(); ++i)
        if (!CScriptCheck(spent[i].txout.scriptPubKey, tx, i, CHECK_P2SH, false)())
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
                                    const std::optional<CTransaction> tx = locks.FindAcceptedRequest(txid);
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
}

bool CLockVoting::IsActive() const
{
    return sporks.IsSporkEnabled(SPORK_2_QUICKTX) && questions.IsBlockchainSynced();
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
    const std::optional<int> nLockHeight = GetLockHeight(tx);
    if (!nLockHeight)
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
    if (*nLockHeight == 0)
        return; // it may come again when its inputs are old enough
    if (fAccepted) {
        network.RelayInventoryToPeers({MSG_TXLOCK_REQUEST, txid});
        Begin(tx, *nLockHeight, LockRequest::Accepted);
        DoConsensusVote(txid, *nLockHeight);
        return;
    }

    if (SerialSizeOf(tx, STREAM_NETWORK, PROTOCOL_VERSION) > kMaxRefusedBytes)
        return;
    const std::vector<CChainOutput> spent = FindSpentOutputs(tx);
    if (spent.size() < tx.vin.size() || CountSigOps(tx, spent) > kMaxRefusedSigOps)
        return;
    // The pool does not always come to the signatures. Without them, six masternodes could end the locks of others.
    if (!IsSigned(tx, spent))
        return Punish(100);
    Begin(tx, *nLockHeight, LockRequest::Refused);
}

void CLockVoting::RequestLock(const CTransaction& tx)
{
    const int nLockHeight = sporks.IsSporkEnabled(SPORK_2_QUICKTX) ? GetLockHeight(tx).value_or(0) : 0;
    if (nLockHeight == 0)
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
    Begin(tx, nLockHeight, LockRequest::Accepted);
    DoConsensusVote(tx.GetHash(), nLockHeight);
}

std::optional<int> CLockVoting::GetLockHeight(const CTransaction& tx) const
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

    const std::vector<CChainOutput> spent = FindSpentOutputs(tx);
    if (spent.size() < tx.vin.size())
        return 0;
    CAmount nValueIn = 0;
    int nYoungest = 0;
    for (const CChainOutput& output : spent) {
        nValueIn += output.txout.nValue;
        nYoungest = std::max(nYoungest, output.nHeight);
    }
    if (nValueIn - nValueOut < kMinFee)
        return Refuse("did not include enough fees");
    const CBlockIndex* pindexTip = view.GetTip();
    if (pindexTip == nullptr || pindexTip->nHeight + 1 - nYoungest < kMinInputAge)
        return 0;
    return spent[0].nHeight + kMinInputAge - 2; // all nodes count so
}

std::vector<CChainOutput> CLockVoting::FindSpentOutputs(const CTransaction& tx) const
{
    constexpr int kMaxLookups = 10; // each takes the disk's time
    int nLookups = 0;
    std::vector<CChainOutput> spent;
    for (const CTxIn& txin : tx.vin) {
        std::optional<CChainOutput> output = view.FindUnspentOutput(txin.prevout);
        // A rival may have come into a block before all have heard of the lock.
        if (!output && ++nLookups <= kMaxLookups)
            output = LookUpOutput(txin.prevout);
        if (output)
            spent.push_back(*output);
    }
    return spent;
}

std::optional<CChainOutput> CLockVoting::LookUpOutput(const COutPoint& out) const
{
    CTransaction tx;
    uint256 hashBlock;
    if (!chain.GetTransaction(out.hash, tx, hashBlock, false) || out.n >= tx.vout.size())
        return std::nullopt;
    LOCK(cs_main);
    const CBlockIndex* pindex = chain.mapBlockIndex.Find(hashBlock);
    if (pindex == nullptr || !chain.chainActive.Holds(pindex))
        return std::nullopt;
    return CChainOutput{tx.vout[out.n], pindex->nHeight};
}

// Votes.

void CLockVoting::HandleVote(CNode& sender, CDataStream& payload)
{
    CConsensusVote vote;
    payload >> vote;
    NoteArrival(sender, {MSG_TXLOCK_VOTE, vote.GetHash()});
    // A height that no lock has would stand for the tip.
    if (!IsActive() || !IsBareInput(vote.vinVoter) || vote.nBlockHeight <= 0 || !locks.NeedsVote(vote) ||
        !ProcessConsensusVote(sender, vote))
        return;

    // The request may be on its way still, while the payment has come as a plain one.
    if (CTransaction tx; !locks.HasTransaction(vote.txHash) && chain.mempool.FindTx(vote.txHash, tx))
        if (const int nLockHeight = GetLockHeight(tx).value_or(0); nLockHeight > 0)
            Begin(tx, nLockHeight, LockRequest::None);
    Count(vote);
}

bool CLockVoting::ProcessConsensusVote(CNode& sender, const CConsensusVote& vote)
{
    const std::optional<CMasternode> entry = list.FindByVin(vote.vinVoter.prevout);
    if (!entry || !vote.SignatureValid(entry->pubKeyMasternode)) {
        LogLimited("QuickTX::ProcessConsensusVote - %s\n", entry ? "Signature invalid" : "Unknown Masternode");
        list.AskForMN(sender, vote.vinVoter); // its owner may have announced another key
        return false;
    }
    return IsRankGoodEnough(vote.vinVoter.prevout, vote.nBlockHeight);
}

bool CLockVoting::IsRankGoodEnough(const COutPoint& collateral, int nLockHeight) const
{
    const int nRank = list.GetMasternodeRank(collateral, nLockHeight, kMinProtocol);
    const bool fGood = nRank >= 1 && nRank <= kRanksThatVote;
    LogFormatCategory("quicktx", "QuickTX - Masternode %s is %sin the top %d (%d)\n", collateral.ToText(),
                      fGood ? "" : "not ", kRanksThatVote, nRank);
    return fGood;
}

void CLockVoting::DoConsensusVote(const uint256& txid, int nLockHeight)
{
    const std::optional<CMasternodeVoter> voter = questions.GetVoter();
    if (!voter || !IsRankGoodEnough(voter->collateral, nLockHeight))
        return;
    CConsensusVote vote(txid, voter->collateral, nLockHeight);
    const std::optional<CMasternode> entry = list.FindByVin(voter->collateral);
    if (!entry || !vote.Sign(voter->key) || !vote.SignatureValid(entry->pubKeyMasternode)) {
        LogFormat("QuickTX::DoConsensusVote - Failed to sign consensus vote\n");
        return;
    }
    Count(vote);
}

void CLockVoting::Begin(const CTransaction& tx, int nLockHeight, LockRequest request)
{
    for (const CConsensusVote& vote : locks.AddTransaction(tx, nLockHeight, request))
        Count(vote);
}

// A vote that came before its transaction is passed on only now: under its name, peers could miss somebody else's.
void CLockVoting::Count(const CConsensusVote& vote)
{
    const CInstantLocks::CVoteResult result = locks.AddVote(vote);
    if (!result.fCounted)
        return;
    network.RelayInventoryToPeers({MSG_TXLOCK_VOTE, vote.GetHash()});
    {
        LOCK(cs_main);
        chain.signals.Notify(&CValidationInterface::InventorySeen, vote.txHash); // the voter has it
    }
    if (result.fConflict)
        NoteEndedLocks();
    if (result.completed)
        Complete(*result.completed);
}

void CLockVoting::RemoveExpiredLocks()
{
    if (locks.RemoveExpiredQuickTXLocks())
        NoteEndedLocks();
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
    if (!IsHeld(tx) && !Enforce(tx))
        return;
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
    bool fAccepted;
    {
        LOCK(cs_main);
        const std::vector<CTransaction> rivals = chain.mempool.RemoveConflicting(tx);
        chain.DisconnectBlockAndInputs(state, tx);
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
    return true;
}

void CLockVoting::EndLock(const uint256& txid, const std::string& strReason)
{
    LogFormat("QuickTX - The lock of %s ends: %s\n", txid.ToText(), strReason);
    locks.EndLock(txid);
    NoteEndedLocks();
}
