/*
 * Stands between the peers' messages and the stores of voted objects. Registered handlers read an
 * object or a vote, drop it while the blockchain is behind or when the store knows it, and
 * otherwise let the store judge it; the verdict decides what is asked for in return. The same
 * registration tells whether an item is known and serves it from a copy. Requests for lists are
 * answered with batches of offers and a closing count, and newcomers get the same unasked. The
 * stores are held by reference, so they must outlive the registered handlers.
 */
#include "governance/vote_messages.h"

#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "masternode/ask_times.h"
#include "masternode/masternode_list.h"
#include "masternode/sporks.h"
#include "messages/layer_messages.h"
#include "net/peer_network.h"

#include <algorithm>
#include <memory>
#include <utility>

namespace {

constexpr int kTooManyRequests = 20;
constexpr int64_t kBetweenRequests = 24 * 60 * 60; // for the same object or vote

template<typename Object>
class CVoteMessages
{
public:
    using Vote = typename Object::Vote;

    CVoteMessages(CVotedObjects<Object>& objectsIn, const CGovernanceWorld& worldIn)
        : objects(objectsIn), world(worldIn)
    {}

    // Not a pure lookup: it first reports a kept item to the synchronisation, so an announcement
    // of something we already have counts too.
    bool IsKnown(const uint256& hash) const
    {
        NoteItem(hash);
        return objects.IsKnown(hash);
    }
    bool IsVoteKnown(const uint256& hash) const
    {
        NoteItem(hash);
        return objects.IsVoteKnown(hash);
    }

    void HandleObject(CNode& sender, CDataStream& payload)
    {
        Object object;
        payload >> object;
        const uint256 hash = object.GetHash();
        // Done before any return, so that an object we drop also ends the request for it.
        NoteArrival(sender, {kKind.nObjectType, hash});
        // The order matters: while blocks are missing, IsKnown is not even asked, and the object
        // is dropped without being remembered. It can be taken when it comes again later.
        if (!world.sync.IsBlockchainSynced() || IsKnown(hash))
            return;
        std::string strError;
        // IsKnown found nothing kept a moment ago, so the new object has to be reported here. One
        // that still waits for confirmations of its fee makes Add return false as well, and is
        // logged with the refused.
        if (objects.Add(object, strError))
            NoteItem(hash);
        else
            LogFormatCategory(kKind.strLogCategory, "%s - refused %s - %s\n", kKind.strObject, hash.ToText(), strError);
    }

    void HandleVote(CNode& sender, CDataStream& payload)
    {
        Vote vote;
        payload >> vote;
        const uint256 hash = vote.GetHash();
        NoteArrival(sender, {kKind.nVoteType, hash});
        if (!world.sync.IsBlockchainSynced() || IsVoteKnown(hash))
            return;
        std::string strError;
        // The last argument lets in votes whose object has not arrived. The store keeps them and
        // answers Early, which leads to a request for the object below.
        const VoteVerdict verdict = objects.AddVote(vote, strError, true);
        if (verdict == VoteVerdict::Counted)
            return NoteItem(hash);
        if (verdict == VoteVerdict::Early)
            return AskForObject(sender, vote.GetObjectHash());
        LogFormatCategory(kKind.strLogCategory, "%s - refused %s - %s\n", kKind.strVote, hash.ToText(), strError);
        // Only an unknown masternode or a bad signature gets past this point. The store has not
        // remembered such a vote as refused, so another copy is judged afresh.
        if (verdict == VoteVerdict::Refused)
            return;
        // We may have missed an announcement, perhaps with another key: see CMasternodeVerdict. Once that has come, the
        // vote is as good as others.
        world.list.AskForMN(sender, vote.vin);
        // The delay gives the announcement time to arrive before the vote does. MayAsk keeps a
        // vote that fails again from going round in a circle every 120 seconds.
        if (MayAsk(sender, hash))
            sender.ScheduleRepeatedRequest({kKind.nVoteType, hash}, kRetrySeconds);
    }

private:
    static constexpr const CVotedKind& kKind = Object::kKind;
    static constexpr int64_t kRetrySeconds = 120;

    // Whatever a peer has prolongs the synchronisation, also when we know it, but not what it may have made up: with
    // that, it could keep us from ever checking what blocks pay.
    void NoteItem(const uint256& hash) const
    {
        // For a vote this is true only if its object is there, so an early vote does not count
        // yet.
        if (objects.IsKept(hash))
            world.sync.NoteItemSeen(kKind.asset, hash);
    }
    // It need not be asked for any more.
    void NoteArrival(CNode& sender, const CInv& inv) const
    {
        sender.MarkInventoryKnown(inv);
        world.network.requestTimes.Erase(inv);
    }
    // MayAsk stands last in the condition because a yes uses up the chance to ask this peer for a
    // day. It is reached only if a request would really go out.
    void AskForObject(CNode& peer, const uint256& hash)
    {
        // During the synchronisation it comes by itself.
        if (world.sync.IsSyncFinished() && !objects.IsKnown(hash) && MayAsk(peer, hash))
            peer.PushMessage(kKind.strRequest, hash);
    }
    // Each peer: what a liar has sent must not keep us from asking others.
    bool MayAsk(const CNode& peer, const uint256& hash)
    {
        return asked.MayAsk({peer.nPeerId, hash}, GetTime(), kBetweenRequests);
    }

    CVotedObjects<Object>& objects;
    const CGovernanceWorld world;
    // By the id of the peer. For the thread that handles messages.
    CAskTimes<std::pair<int, uint256>> asked{CVotedObjects<Object>::MAX_REFUSED};
};

} // namespace

template<typename Object>
void AddVotedObjectMessages(CLayerMessages& messages, CVotedObjects<Object>& objects, const CGovernanceWorld& world)
{
    using PunishSender = CLayerMessages::PunishSender;
    const CVotedKind& kind = Object::kKind;
    // Shared by the closures below, so it lives as long as any of them, and objects and votes use
    // one memory of what was asked.
    const auto handlers = std::make_shared<CVoteMessages<Object>>(objects, world);
    messages.AddMessage(kind.strObject, [handlers](CNode& sender, CDataStream& payload, const PunishSender&) {
        handlers->HandleObject(sender, payload);
    });
    messages.AddMessage(kind.strVote, [handlers](CNode& sender, CDataStream& payload, const PunishSender&) {
        handlers->HandleVote(sender, payload);
    });
    // IsKnown goes through the handlers instead of straight to the store, so that announced items
    // are reported to the synchronisation. Serve returns whether anything was sent.
    messages.AddObjectKind(kind.nObjectType,
                           {.IsKnown = [handlers](const uint256& hash) { return handlers->IsKnown(hash); },
                            .Serve =
                                [&objects](CNode& peer, const uint256& hash) {
                                    // A copy made under the store's lock, so that lock is not held
                                    // while the message is pushed.
                                    const std::optional<Object> object = objects.FindObject(hash);
                                    if (object)
                                        peer.PushMessage(Object::kKind.strObject, *object);
                                    return object.has_value();
                                }});
    messages.AddObjectKind(kind.nVoteType,
                           {.IsKnown = [handlers](const uint256& hash) { return handlers->IsVoteKnown(hash); },
                            .Serve =
                                [&objects](CNode& peer, const uint256& hash) {
                                    // Can be empty although the vote is known: the store holds
                                    // back votes whose signer it cannot establish or that may not
                                    // be offered.
                                    const auto vote = objects.FindVoteToServe(hash);
                                    if (vote)
                                        peer.PushMessage(Object::kKind.strVote, *vote);
                                    return vote.has_value();
                                }});
}

// The body of the template is only in this source, so a further kind of object needs its own line
// here to link.
template void AddVotedObjectMessages(CLayerMessages&, CVotedObjects<CBudgetProposal>&, const CGovernanceWorld&);
template void AddVotedObjectMessages(CLayerMessages&, CVotedObjects<CFinalizedBudget>&, const CGovernanceWorld&);
template void AddVotedObjectMessages(CLayerMessages&, CVotedObjects<CCommunityProposal>&, const CGovernanceWorld&);

void AddSyncRequest(CLayerMessages& messages, const CVotedKind& kind, const CGovernanceWorld& world,
                    std::function<void(CNode& peer, const uint256& hash)> Answer)
{
    // `kind` is captured by reference and must outlive the handler, while `world` and `Answer` are
    // copied into it.
    messages.AddMessage(kind.strRequest, [&kind, world, Answer](CNode& sender, CDataStream& payload,
                                                                const CLayerMessages::PunishSender& Punish) {
        uint256 hash;
        payload >> hash;
        // Comes before the request is marked as fulfilled, so a peer that asks too early does not
        // use up its one full list.
        if (!world.sync.IsBlockchainSynced())
            return;
        // The null hash asks for everything. Requests for a single object, and all those on other
        // networks, pass without this limit.
        if (hash.IsNull() && Params().GetNetworkId() == NET_MAIN) {
            if (sender.HasFulfilledRequest(kind.strRequest)) {
                LogFormatCategory(kind.strLogCategory, "%s - peer already asked me for the list\n", kind.strRequest);
                return Punish(kTooManyRequests);
            }
            sender.FulfilledRequest(kind.strRequest);
        }
        Answer(sender, hash);
    });
}

void SendOffers(CNode& peer, const CVotedKind& kind, const std::vector<CInv>& offers)
{
    // At once, and also what we have told it before: it asks because it has missed that.
    constexpr size_t kInvItems = 10'000;
    // 25,000 offers go out as 10,000, 10,000 and 5,000. Without offers the loop sends nothing, and
    // the peer gets just the count 0.
    for (size_t nSent = 0; nSent < offers.size(); nSent += kInvItems) {
        const auto begin = offers.begin() + static_cast<std::ptrdiff_t>(nSent);
        const size_t nItems = std::min(kInvItems, offers.size() - nSent);
        peer.PushMessage("inv", std::vector<CInv>(begin, begin + static_cast<std::ptrdiff_t>(nItems)));
    }
    // The total over all batches, sent after the last of them.
    peer.PushMessage("ssc", kind.nCountedItem, static_cast<int32_t>(offers.size()));
}

void OfferToAll(const CGovernanceWorld& world, const CVotedKind& kind, const std::vector<CInv>& offers)
{
    const int nMinVersion = world.sporks.GetMinPeerProtocolVersion();
    for (const CNodeHandle& peer : world.network.Peers()) {
        if (!peer->fHandshakeDone || peer->nPeerVersion < nMinVersion)
            continue;
        for (const CInv& inv : offers)
            peer->QueueInventory(inv);
        peer->PushMessage("ssc", kind.nCountedItem, static_cast<int32_t>(offers.size()));
    }
}

template<typename Object>
void CNewcomerOffers<Object>::Send()
{
    const int nMinVersion = world.sporks.GetMinPeerProtocolVersion();
    std::vector<CNodeHandle> newcomers;
    {
        // Taken before the lock, since no other lock may be taken under a leaf.
        const CPeerList peers = world.network.Peers();
        LOCK(cs);
        // Built anew from the present peers, so the ids of closed connections drop out by
        // themselves.
        std::set<int> setNow;
        for (const CNodeHandle& peer : peers) {
            if (!peer->fHandshakeDone || peer->nPeerVersion < nMinVersion)
                continue;
            if (!setToldPeers.contains(peer->nPeerId)) {
                // Whoever is beyond the limit stays out of setNow and is still new at the next
                // call: 25 newcomers are served as 10, 10 and 5. The loop has to go on, or peers
                // further down that were told before would be forgotten and told again.
                if (newcomers.size() == MAX_AT_ONCE)
                    continue;
                newcomers.push_back(peer);
            }
            setNow.insert(peer->nPeerId);
        }
        setToldPeers = std::move(setNow);
    }
    // Listing everything is costly, so it happens only when somebody needs it, once for all
    // newcomers and after the lock is released.
    if (newcomers.empty())
        return;
    const std::vector<CInv> offers = objects.ListOffers(uint256());
    for (const CNodeHandle& peer : newcomers)
        SendOffers(*peer, Object::kKind, offers);
}

template class CNewcomerOffers<CBudgetProposal>;
template class CNewcomerOffers<CFinalizedBudget>;
template class CNewcomerOffers<CCommunityProposal>;
