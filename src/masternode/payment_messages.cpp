/*
 * Handles the two payment messages and serves single votes to peers. A vote goes from HandleVote
 * to CMasternodePayments, and the synchronisation hears of it when it is accepted or was known
 * already. A request is answered with the hashes of votes and then their number; the votes
 * themselves are served through the object kind registered at the end. Until the blockchain is
 * synced, both messages are read and then ignored.
 */
#include "masternode/payment_messages.h"

#include "chaindata/chain_params.h"
#include "foundation/log.h"
#include "masternode/masternode_list.h"
#include "masternode/payments.h"
#include "masternode/synchronisation.h"
#include "messages/batches.h"
#include "messages/layer_messages.h"
#include "net/peer_network.h"

#include <functional>
#include <memory>

namespace {

constexpr int kPenalty = 20;

class CPaymentMessages
{
public:
    using PunishSender = CLayerMessages::PunishSender;

    CPaymentMessages(CMasternodePayments& paymentsIn, CMasternodeMan& listIn, CMasternodeSync& syncIn)
        : payments(paymentsIn), list(listIn), sync(syncIn)
    {}

    void HandleVote(CNode& sender, CDataStream& payload, const PunishSender&) const;
    void HandleRequest(CNode& sender, CDataStream& payload, const PunishSender& Punish) const;

    // Not only a question: finding the vote also reports it to the synchronisation, both for votes
    // that arrive again and for hashes asked about through the object kind.
    bool IsVoteKnown(const uint256& hash) const
    {
        const bool fKnown = payments.votes.Find(hash).has_value();
        if (fKnown)
            sync.NoteWinnerItemSeen(hash);
        return fKnown;
    }

private:
    CMasternodePayments& payments;
    CMasternodeMan& list;
    CMasternodeSync& sync;
};

void CPaymentMessages::HandleVote(CNode& sender, CDataStream& payload, const PunishSender&) const
{
    CMasternodePaymentWinner vote;
    payload >> vote;
    const uint256 hash = vote.GetHash();
    // Stands before the returns, so the arrival is noted even when the vote is then dropped.
    NoteArrival(sender, {MSG_MASTERNODE_WINNER, hash});
    if (!sync.IsBlockchainSynced() || IsVoteKnown(hash))
        return;

    const PaymentVoteResult result = payments.TakeVote(vote);
    // No result costs the sender anything here: the penalty function is not even named.
    if (result == PaymentVoteResult::Accepted)
        sync.NoteWinnerItemSeen(hash);
    // We may have missed an announcement, perhaps with another key: see CMasternodeVerdict.
    if (result == PaymentVoteResult::UnknownVoter)
        list.AskForMN(sender, vote.vin);
}

void CPaymentMessages::HandleRequest(CNode& sender, CDataStream& payload, const PunishSender& Punish) const
{
    constexpr const char* kMark = "mnget";
    int32_t nCountNeeded = 0;
    payload >> nCountNeeded;
    // Leaves without the mark, so a peer that asked too early may ask again.
    if (!sync.IsBlockchainSynced())
        return;
    if (Params().GetNetworkId() == NET_MAIN && sender.HasFulfilledRequest(kMark)) {
        LogLimited("CMasternodePayments::ProcessMessageMasternodePayments() : mnget - peer already asked me for the "
                   "list\n");
        return Punish(kPenalty);
    }
    sender.FulfilledRequest(kMark);

    // At once, and also what we have told it before: while it caught up it could not take votes.
    const std::vector<uint256> hashes = payments.ListVotesForPeer(nCountNeeded);
    CBatches<CInv> batches(sender, "inv");
    for (const uint256& hash : hashes)
        batches.Add({MSG_MASTERNODE_WINNER, hash});
    batches.Send();
    // Sent even when there are no votes, with a 0. The number covers all batches together.
    sender.PushMessage("ssc", int32_t{MASTERNODE_SYNC_WINNERS}, static_cast<int32_t>(hashes.size()));
    LogFormatCategory("mnpayments", "mnget - Sent Masternode winners to peer %i\n", sender.nPeerId);
}

} // namespace

void AddPaymentMessages(CLayerMessages& messages, CMasternodePayments& payments, CMasternodeMan& list,
                        CMasternodeSync& sync)
{
    // Three of the callbacks share this object and keep it alive. It holds only references, so the
    // payments, the list and the synchronisation must outlive the use of `messages`.
    const auto handlers = std::make_shared<const CPaymentMessages>(payments, list, sync);
    messages.AddMessage("mnw", std::bind_front(&CPaymentMessages::HandleVote, handlers));
    messages.AddMessage("mnget", std::bind_front(&CPaymentMessages::HandleRequest, handlers));
    messages.AddObjectKind(MSG_MASTERNODE_WINNER,
                           {.IsKnown = [handlers](const uint256& hash) { return handlers->IsVoteKnown(hash); },
                            .Serve =
                                [&payments](CNode& peer, const uint256& hash) {
                                    // The vote may not be there; then nothing is sent and the
                                    // answer is false.
                                    const auto vote = payments.votes.Find(hash);
                                    if (vote)
                                        peer.PushMessage("mnw", *vote);
                                    return vote.has_value();
                                }});
}
