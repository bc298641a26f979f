/*
 * Greets a peer, tests the connection with pings and passes on the addresses of nodes.
 * HandleVersion fills the peer's fields from its version message, enters it in the sync state and
 * in turns, and answers with a verack; HandleVerack then settles the version for reading.
 * HandleVersion also sets fAddressesRequested when it sends a getaddr, and HandleAddr reads that
 * flag to tell an answer from news worth relaying. HandlePong clears nPendingPingNonce, which the
 * block sync takes as a sign that the peer has answered.
 */
#include "chainstate/validation_state.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/settings.h"
#include "foundation/text.h"
#include "foundation/version.h"
#include "hashing/double_sha256.h"
#include "messages/chain_talk.h"
#include "messages/peer_messages.h"
#include "net/peer_network.h"
#include "net/settings.h"
#include "validation/alerts.h"
#include "validation/chain_state.h"

#include <boost/thread/thread.hpp>

#include <algorithm>
#include <limits>

// How nodes greet each other, test the connection and tell each other where more nodes are.

namespace {

// The defaults stand for what the sender leaves out: a nonce of 1 is not compared with our own, a
// height of -1 says that none was named, and fRelay stays true unless the peer declines.
struct CVersionMessage
{
    int32_t nVersion;
    uint64_t nServices;
    int64_t nTime;
    CPeerAddress addrYou; // where the sender sees the receiver
    CPeerAddress addrMe;
    uint64_t nNonce = 1;
    std::string strSubVersion;
    int32_t nHeight = -1;
    bool fRelay = true;

    // Whatever follows the address of the receiver may be left out.
    explicit CVersionMessage(CDataStream& stream)
    {
        // These four must be there, or the read throws. Each later group is tried only while bytes
        // remain, so the order here has to be that of the message.
        UnserializeMany(stream, nVersion, nServices, nTime, addrYou);
        if (!stream.empty())
            UnserializeMany(stream, addrMe, nNonce);
        if (!stream.empty())
            ::Unserialize(stream, LimitedString(strSubVersion, 256));
        if (!stream.empty())
            ::Unserialize(stream, nHeight);
        if (!stream.empty())
            ::Unserialize(stream, fRelay);
    }
};

} // namespace

bool CPeerMessages::HandleVersion(CNode& peer, CReceivedMessage& message)
{
    // nPeerVersion is 0 until a version message has been read, so another value means a repeat. To
    // go on would add the peer to turns a second time.
    if (peer.nPeerVersion != 0) {
        peer.PushMessage("reject", std::string("version"), REJECT_DUPLICATE, std::string("Duplicate version message"));
        return Punish(peer, 1);
    }
    // Parsed as a whole before the peer is touched: a payload that ends too early throws here and
    // leaves its fields as they were.
    const CVersionMessage version(message.vPayload);

    peer.nServices = version.nServices;
    peer.nAnnouncedHeight = version.nHeight;
    peer.fAcceptsTxRelay = version.fRelay;
    peer.fLightClient = !(version.nServices & NODE_NETWORK);
    peer.SetSubVersion(version.strSubVersion);
    peer.SetAddressSeenByPeer(version.addrYou);
    peer.nPeerVersion = version.nVersion;
    if (peer.DisconnectOldProtocol(GetMinPeerProtocolVersion(chain.hooks), "version"))
        return false;
    // Our own nonce coming back means that we have called ourselves. That has to be found before
    // the peer enters turns or the address manager. 0 and 1 are passed over, as 1 is what a
    // missing nonce becomes.
    if (version.nNonce > 1 && network.IsOwnVersionNonce(version.nNonce)) {
        LogLimited("connected to self at %s, disconnecting\n", peer.peerAddress.ToString());
        peer.CloseSocketAndDisconnect();
        return true;
    }

    if (peer.fIncoming) {
        if (version.addrYou.IsPubliclyRoutable())
            network.localAddresses.NoteLocalAddressSeen(version.addrYou);
        // Whoever called us gets our version here, ahead of the verack below.
        peer.SendVersionMessage();
    }
    {
        LOCK(cs_main);
        CPeerSyncState& state = States().Get(peer.nPeerId);
        state.nAnnouncedHeight = version.nHeight;
        const bool fHasChain = !peer.fLightClient && !peer.fOneShotConnection;
        const bool fTrusted = !peer.fIncoming || peer.fWhitelistedPeer;
        // A stranger that calls us and has the chain still joins turns, but as not trusted and
        // without fPreferred. A light client or a one-shot connection gets neither.
        state.fPreferred = fHasChain && fTrusted;
        if (fHasChain)
            turns.Add(peer.nPeerId, fTrusted);
    }
    peer.PushMessage("verack");
    // The lower of the two versions is the one that both sides know. HandleVerack applies the same
    // rule to what we receive.
    peer.SetSendVersion(std::min(version.nVersion, PROTOCOL_VERSION));

    if (!peer.fIncoming) {
        AdvertiseTo(peer);
        peer.PushMessage("getaddr");
        TalkWith(peer).fAddressesRequested = true;
        network.addressManager.MarkGood(peer.peerAddress);
    } else if (CNetworkAddress(peer.peerAddress) == CNetworkAddress(version.addrMe)) {
        // What a caller says of its own address is stored only if the connection comes from there,
        // so it cannot have us mark some other node as good.
        network.addressManager.AddAddress(version.addrMe, version.addrMe);
        network.addressManager.MarkGood(version.addrMe);
    }
    for (const CAlert& alert : networkAlerts.ListAlerts())
        RelayAlertTo(peer, alert);
    peer.fHandshakeDone = true;

    LogLimited("receive version message: %s: version %d, blocks=%d, us=%s, peer=%d%s\n", peer.GetSubVersion(),
               version.nVersion, version.nHeight, version.addrYou.ToString(), peer.nPeerId,
               fLogPeerIPs ? ", peeraddr=" + peer.peerAddress.ToString() : "");

    // Its clock may say anything.
    constexpr int64_t kFarthest = std::numeric_limits<int64_t>::max() / 2;
    // Half the range leaves room for the subtraction. The lowest possible nTime minus the current
    // time would overflow; clamped to about -4.6e18 first, the difference still fits.
    const int64_t nOffset = std::clamp(version.nTime, -kFarthest, kFarthest) - GetTime();
    peer.nClockOffset = nOffset;
    network.peerClocks.AddPeerTimeSample(peer.peerAddress, nOffset);
    return true;
}

// Our own address, for the peer to spread: the one that we know, else the one under which it sees us.
void CPeerMessages::AdvertiseTo(CNode& peer)
{
    if (!fListen || chain.IsInitialSync())
        return;
    CPeerAddress address = network.localAddresses.GetLocalAddressForPeer(peer.peerAddress);
    if (!address.IsPubliclyRoutable()) {
        if (!network.localAddresses.IsPeerLocalAddressUsable(peer))
            return;
        // Replaces the network address alone; whatever CPeerAddress adds to it stays as
        // GetLocalAddressForPeer gave it.
        static_cast<CNetworkAddress&>(address) = peer.GetAddressSeenByPeer();
    }
    LogFormat("ProcessMessages: advertizing address %s\n", address.ToString());
    peer.QueueAddress(address);
}

bool CPeerMessages::HandleVerack(CNode& peer, CReceivedMessage&)
{
    peer.SetReceiveVersion(std::min<int>(peer.nPeerVersion, PROTOCOL_VERSION));
    // The flag belongs to this object and not to the peer, so while it is set, later veracks from
    // other peers ask for nothing.
    if (!fSporksRequested) {
        fSporksRequested = true;
        LogFormat("asking peer for sporks\n");
        peer.PushMessage("getsporks");
    }
    if (peer.fOutboundNetworkPeer) {
        LOCK(cs_main);
        States().Get(peer.nPeerId).fCurrentlyConnected = true;
    }
    return true;
}

bool CPeerMessages::HandleAddr(CNode& peer, CReceivedMessage& message)
{
    constexpr size_t kMaxAddresses = 1000;
    constexpr size_t kMaxRelayed = 10; // more are an answer to somebody's question
    constexpr uint32_t kOldestTime = 100'000'000;
    constexpr int64_t kFresh = 10 * 60, kLongAgo = 5 * 24 * 60 * 60;

    std::vector<CPeerAddress> vAddresses;
    message.vPayload >> vAddresses;
    if (vAddresses.size() > kMaxAddresses) {
        Punish(peer, 20);
        return ReportError("message addr size() = %u", vAddresses.size());
    }

    CChainTalk& talk = TalkWith(peer);
    const int64_t nNow = GetNetworkAdjustedTime();
    std::vector<CPeerAddress> vReachable;
    for (CPeerAddress& address : vAddresses) {
        boost::this_thread::interruption_point();
        // A time that cannot be right becomes five days ago, which also keeps the address from
        // being relayed as fresh. With nNow at 1,700,000,000, a time 700 seconds ahead turns into
        // 1,699,568,000, while one 500 seconds ahead is kept.
        if (address.nTime <= kOldestTime || address.nTime > nNow + kFresh)
            address.nTime = static_cast<uint32_t>(nNow - kLongAgo);
        peer.setKnownAddresses.Insert(address);
        const bool fReachable = network.localAddresses.IsAddressReachable(address);
        // Addresses that we cannot reach ourselves are relayed too, though to fewer peers; they
        // are just not stored.
        if (address.nTime > nNow - kFresh && !talk.fAddressesRequested && vAddresses.size() <= kMaxRelayed &&
            address.IsPubliclyRoutable())
            RelayAddress(address, fReachable);
        if (fReachable)
            vReachable.push_back(address);
    }
    network.addressManager.AddAddresses(vReachable, peer.peerAddress, CAddressManager::HEARSAY_PENALTY);
    // A list of exactly 1000 may have a sequel, so the flag stays up until a shorter one comes.
    // Otherwise the rest of the answer could pass for news.
    if (vAddresses.size() < kMaxAddresses)
        talk.fAddressesRequested = false;
    if (peer.fOneShotConnection)
        peer.CloseSocketAndDisconnect();
    return true;
}

// To two peers, the same ones for a day: so an address spreads, but nobody can flood the network with it.
void CPeerMessages::RelayAddress(const CPeerAddress& address, bool fReachable)
{
    constexpr uint64_t kDay = 24 * 60 * 60;
    const uint64_t nAddress = address.GetHash64();
    // Adding nAddress to the time lets each address change its peers at its own hour. If nAddress
    // were 43,200, the quotient would step at noon UTC instead of midnight.
    const uint256 seed =
        hashAddressSalt ^ uint256(nAddress << 32) ^ uint256((static_cast<uint64_t>(GetTime()) + nAddress) / kDay);
    const uint256 hashOfDay = DoubleSha256({seed.data(), seed.size()});

    std::vector<std::pair<uint256, CNode*>> vRanking;
    const CPeerList peers = network.Peers();
    // Each peer's rank is a hash of the day's value and its id, so the choice holds however the
    // list is ordered. The handles in peers must outlive the raw pointers in vRanking.
    for (const CNodeHandle& peer : peers) {
        const uint256 key = hashOfDay ^ uint256(static_cast<uint32_t>(peer->nPeerId));
        if (peer->nPeerVersion != 0)
            vRanking.emplace_back(DoubleSha256({key.data(), key.size()}), peer.get());
    }
    const size_t nChosen = std::min<size_t>(vRanking.size(), fReachable ? 2 : 1);
    std::ranges::partial_sort(vRanking, vRanking.begin() + static_cast<ptrdiff_t>(nChosen));
    for (size_t i = 0; i < nChosen; ++i)
        vRanking[i].second->QueueAddress(address);
}

bool CPeerMessages::HandleGetAddr(CNode& peer, CReceivedMessage&)
{
    // One answer is enough: whoever asks again and again would have us draw addresses all the time.
    if (peer.HasFulfilledRequest("getaddr"))
        return true;
    peer.FulfilledRequest("getaddr");
    // Drops what was still waiting to be announced, so the answer starts with the sample.
    peer.vAddressesToAnnounce.clear();
    for (const CPeerAddress& address : network.addressManager.SampleForGetAddr())
        peer.QueueAddress(address);
    return true;
}

bool CPeerMessages::HandlePing(CNode& peer, CReceivedMessage& message)
{
    uint64_t nNonce;
    message.vPayload >> nNonce;
    peer.PushMessage("pong", nNonce);
    return true;
}

// A ping is over when its nonce comes back, but also on a short payload or a nonce of zero. With 7
// expected, a 5 is logged and the ping stays open, as the right answer may still come; a 0 closes
// it.
bool CPeerMessages::HandlePong(CNode& peer, CReceivedMessage& message)
{
    const size_t nBytes = message.vPayload.size();
    const uint64_t nExpected = peer.nPendingPingNonce;
    uint64_t nNonce = 0;
    bool fFinished = false;
    std::string strProblem;

    if (nBytes < sizeof nNonce) {
        strProblem = "Short payload";
        fFinished = true;
    } else {
        message.vPayload >> nNonce;
        if (nExpected == 0) {
            strProblem = "Unsolicited pong without ping";
        } else if (nNonce == nExpected) {
            fFinished = true;
            // Measured to the moment of arrival, so the time that the message waited for us does
            // not count. A result of zero or less is logged and the earlier round trip kept, yet
            // the ping is over.
            const int64_t nRoundTrip = message.nReceivedMicros - peer.nPingStartMicros;
            if (nRoundTrip > 0)
                peer.nPingRoundTripMicros = nRoundTrip;
            else
                strProblem = "Timing mishap";
        } else {
            strProblem = nNonce == 0 ? "Nonce zero" : "Nonce mismatch";
            fFinished = nNonce == 0;
        }
    }
    if (!strProblem.empty())
        LogFormatCategory("net", "pong peer=%d %s: %s, %x expected, %x received, %u bytes\n", peer.nPeerId,
                          peer.GetSubVersion(), strProblem, nExpected, nNonce, nBytes);
    if (fFinished) {
        peer.nPendingPingNonce = 0;
        // The peer has caught up with what we sent before the ping, so the count of payment bytes
        // starts again.
        TalkWith(peer).nPaymentBytesNamed = 0;
    }
    return true;
}

bool CPeerMessages::HandleReject(CNode&, CReceivedMessage& message)
{
    if (!fDebugEnabled)
        return true;
    // A reject serves the log alone. One that cannot be read is caught here, so the connection
    // goes on as if nothing had come.
    try {
        std::string strCommand, strReason;
        uint8_t nCode;
        message.vPayload >> LimitedString(strCommand, 12) >> nCode >> LimitedString(strReason, 111);
        std::string text = FormatString("%s code %d: %s", strCommand, nCode, strReason);
        // For these two commands a hash must follow; if it is missing, the read throws and the
        // whole message is logged as unparseable.
        if (strCommand == "block" || strCommand == "tx") {
            uint256 hash;
            message.vPayload >> hash;
            text += ": hash " + hash.ToText();
        }
        LogFormatCategory("net", "Reject %s\n", SanitizeText(text));
    } catch (const std::ios_base::failure&) {
        LogFormatCategory("net", "Unparseable reject message received\n");
    }
    return true;
}
