/*
 * Registers handlers for three peer commands and two object kinds, which move masternode
 * announcements and pings between peers and the list. An announcement or ping is decoded, its hash
 * is noted as arrived from the sender, and it is dropped while the chain is not synced or when the
 * list has seen it already; otherwise the list judges it. Requests are answered with hashes, and
 * peers fetch the objects behind them through the Serve callbacks. The handlers keep references to
 * the list and the network, so both must outlive the registrations.
 */
#include "masternode/list_messages.h"

#include "foundation/log.h"
#include "masternode/masternode_list.h"
#include "messages/layer_messages.h"
#include "net/peer_network.h"

#include <memory>
#include <utility>
#include <vector>

namespace {

constexpr int kTooManyListRequests = 34;

class CListMessages
{
public:
    using PunishSender = CLayerMessages::PunishSender;

    CListMessages(CMasternodeMan& listIn, CPeerNetwork& networkIn, CListMessageEvents eventsIn)
        : list(listIn), network(networkIn), events(std::move(eventsIn))
    {}

    void HandleAnnouncement(CNode& sender, CDataStream& payload, const PunishSender& Punish) const;
    void HandlePing(CNode& sender, CDataStream& payload, const PunishSender&) const;
    void HandleRequest(CNode& sender, CDataStream& payload, const PunishSender& Punish) const;

    // Not a plain lookup: a hit also fires OnAnnouncementSeen. It serves as the IsKnown callback
    // of the announcement kind, too, so a mere query by hash can fire the event without a payload.
    bool IsAnnouncementKnown(const uint256& hash) const
    {
        const bool fKnown = list.FindSeenAnnouncement(hash).has_value();
        if (fKnown)
            events.OnAnnouncementSeen(hash);
        return fKnown;
    }

private:
    CMasternodeMan& list;
    CPeerNetwork& network;
    const CListMessageEvents events;
};

void CListMessages::HandleAnnouncement(CNode& sender, CDataStream& payload, const PunishSender& Punish) const
{
    CMasternodeBroadcast mnb;
    payload >> mnb;
    const uint256 hash = mnb.GetHash();
    NoteArrival(sender, {MSG_MASTERNODE_ANNOUNCE, hash});
    // The sync check stands first, so that while it fails the short circuit skips the lookup and
    // OnAnnouncementSeen stays silent.
    if (!events.IsBlockchainSynced() || IsAnnouncementKnown(hash))
        return;

    const CMasternodeVerdict verdict = list.TakeAnnouncement(mnb);
    // Penalty and acceptance are separate answers: an entry may be refused without a penalty, and
    // a penalty alone does not end the method.
    if (verdict.nPenalty > 0)
        Punish(verdict.nPenalty);
    if (!verdict.fAccepted) {
        LogFormatCategory("masternode", "mnb - Rejected Masternode entry %s\n", mnb.vin.prevout.ToText());
        return;
    }
    CPeerAddress address(mnb.addr);
    address.nTime = static_cast<uint32_t>(mnb.latestPing.sigTime);
    network.addressManager.AddAddress(address, sender.peerAddress, CAddressManager::HEARSAY_PENALTY);
    // The lookup above missed, so this message has not fired the event yet. A first copy reports
    // itself here, a repeated one in IsAnnouncementKnown.
    events.OnAnnouncementSeen(hash);
    events.OnMasternodeListed(mnb);
}

// The penalty callback has no name because pings are not punished here, whatever the list says of
// them.
void CListMessages::HandlePing(CNode& sender, CDataStream& payload, const PunishSender&) const
{
    CMasternodePing ping;
    payload >> ping;
    const uint256 hash = ping.GetHash();
    NoteArrival(sender, {MSG_MASTERNODE_PING, hash});
    if (!events.IsBlockchainSynced() || list.FindSeenPing(hash))
        return;

    LogFormatCategory("masternode", "mnp - Masternode ping, vin: %s\n", ping.vin.prevout.ToText());
    if (list.TakePing(ping).fAskSender)
        list.AskForMN(sender, ping.vin);
}

// An empty CTxIn asks for the whole list, another vin for the entry at its prevout. MayAnswerDseg
// limits the first kind only; a question about one entry costs the peer nothing.
void CListMessages::HandleRequest(CNode& sender, CDataStream& payload, const PunishSender& Punish) const
{
    CTxIn vin;
    payload >> vin;
    if (!events.IsBlockchainSynced())
        return;
    const bool fWholeList = vin == CTxIn();
    if (fWholeList && !list.MayAnswerDseg(sender)) {
        LogLimited("CMasternodeMan::ProcessMessage() : dseg - peer already asked me for the list\n");
        return Punish(kTooManyListRequests);
    }

    std::vector<CMasternode> entries;
    if (fWholeList)
        entries = list.ListMasternodes();
    else if (const std::optional<CMasternode> entry = list.FindByVin(vin.prevout))
        entries.push_back(*entry);
    std::vector<CInv> vInv;
    // Entries that are not alive or have no address for others are left out, so a listed
    // masternode can still yield no answer.
    for (const CMasternode& entry : entries)
        if (entry.IsAlive() && entry.HasAddressForOthers())
            vInv.emplace_back(MSG_MASTERNODE_ANNOUNCE, entry.GetHash());

    // At once, and also what we have told it before: it asks because it has missed that.
    if (!vInv.empty())
        sender.PushMessage("inv", vInv);
    // Sent with a count of 0, too: for an empty list this is the whole answer. The explicit
    // int32_t types fix the width on the wire.
    if (fWholeList)
        sender.PushMessage("ssc", int32_t{2}, static_cast<int32_t>(vInv.size()));
    LogFormatCategory("masternode", "dseg - Sent %d Masternode entries to peer %i\n", vInv.size(), sender.nPeerId);
}

} // namespace

void AddMasternodeListMessages(CLayerMessages& messages, CMasternodeMan& list, CPeerNetwork& network,
                               CListMessageEvents events)
{
    // Each registered command gets a copy of this pointer, and so does IsKnown of the
    // announcements. The handlers thus live as long as one of these callbacks does.
    const auto handlers = std::make_shared<const CListMessages>(list, network, std::move(events));
    const auto Add = [&](const char* command,
                         void (CListMessages::*Handle)(CNode&, CDataStream&, const CLayerMessages::PunishSender&)
                             const) { messages.AddMessage(command, std::bind_front(Handle, handlers)); };
    Add("mnb", &CListMessages::HandleAnnouncement);
    Add("mnp", &CListMessages::HandlePing);
    Add("dseg", &CListMessages::HandleRequest);

    messages.AddObjectKind(MSG_MASTERNODE_ANNOUNCE,
                           {.IsKnown = [handlers](const uint256& hash) { return handlers->IsAnnouncementKnown(hash); },
                            .Serve =
                                [&list](CNode& peer, const uint256& hash) {
                                    const auto mnb = list.FindSeenAnnouncement(hash);
                                    if (mnb)
                                        peer.PushMessage("mnb", *mnb);
                                    return mnb.has_value();
                                }});
    // Asking for a ping goes straight to the list and fires no event, unlike asking for an
    // announcement.
    messages.AddObjectKind(MSG_MASTERNODE_PING,
                           {.IsKnown = [&list](const uint256& hash) { return list.FindSeenPing(hash).has_value(); },
                            .Serve =
                                [&list](CNode& peer, const uint256& hash) {
                                    const auto ping = list.FindSeenPing(hash);
                                    if (ping)
                                        peer.PushMessage("mnp", *ping);
                                    return ping.has_value();
                                }});
}
