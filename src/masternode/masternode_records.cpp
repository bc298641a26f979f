/*
 * Hashes, signs and checks the announcements and pings of masternodes, and offers them to peers.
 * Signing and verifying build the same SignedText from the fields, so a field in it cannot change
 * without a new signature. CheckAlone judges an announcement by itself, from the clock and the
 * form to the owner's signature and the ping inside. It does not look at the chain, so whether the
 * collateral exists and belongs to the owner is left to the caller.
 */
#include "masternode/masternode_records.h"

#include "chaindata/chain_params.h"
#include "foundation/log.h"
#include "hashing/hashing_stream.h"
#include "masternode/message_signer.h"
#include "net/peer_network.h"
#include "script/standard.h"

namespace {

constexpr int64_t kTolerance = 60 * 60; // between clocks
constexpr int kBadPingPenalty = 33;

// The values are hashed in the order of the arguments, so another order gives another hash.
template<typename... Values>
uint256 HashOf(const Values&... values)
{
    CHashingStream hasher(STREAM_HASH, PROTOCOL_VERSION);
    (hasher << ... << values);
    return hasher.GetHash();
}

// The bytes go into the signed text as they are, zeros included; the string keeps its length by
// the iterators.
std::string RawBytes(const CPubKey& pubkey)
{
    return {pubkey.begin(), pubkey.end()};
}

} // namespace

// True when all but the outpoint has its default value. An input with a script, or with sequence
// 0, is not bare.
bool IsBareInput(const CTxIn& vin)
{
    return vin == CTxIn(vin.prevout);
}

// Block and signature are left out: two pings for one input with the same second share a hash,
// whether or not both are genuine.
uint256 CMasternodePing::GetHash() const
{
    return HashOf(vin, sigTime);
}

std::string CMasternodePing::SignedText() const
{
    return vin.ToText() + blockHash.ToText() + std::to_string(sigTime);
}

// The time is set first because the signed text contains it. Verifying at once finds a key pair
// that does not match; the time stays changed even then.
bool CMasternodePing::Sign(const CKey& key, const CPubKey& pubkey)
{
    sigTime = GetNetworkAdjustedTime();
    return (SignMessage(SignedText(), key, vchSig) && VerifyMessage(pubkey, vchSig, SignedText())) ||
           ReportError("CMasternodePing::Sign() - the keys do not sign for each other");
}

bool CMasternodePing::VerifySignature(const CPubKey& pubkey) const
{
    return VerifyMessage(pubkey, vchSig, SignedText()) ||
           ReportError("CMasternodePing::VerifySignature - Got bad Masternode ping signature %s", vin.ToText());
}

bool CMasternodePing::IsFromFuture() const
{
    return sigTime > GetNetworkAdjustedTime() + kTolerance;
}

// The limits differ by their edge: exactly 3600 seconds behind is already past, while exactly 3600
// ahead is not yet future.
bool CMasternodePing::IsFromPast() const
{
    return sigTime <= GetNetworkAdjustedTime() - kTolerance;
}

void CMasternodePing::RelayPing(CPeerNetwork& network) const
{
    network.RelayInventoryToPeers(CInv(MSG_MASTERNODE_PING, GetHash()));
}

// Leaving out the ping lets an announcement keep its hash when a newer ping is put into it.
uint256 CMasternodeBroadcast::GetHash() const
{
    return HashOf(sigTime, pubKeyCollateralAddress);
}

std::string CMasternodeBroadcast::SignedText() const
{
    return addr.ToString() + std::to_string(sigTime) + RawBytes(pubKeyCollateralAddress) + RawBytes(pubKeyMasternode) +
           std::to_string(nProtocolVersion);
}

// Address, keys and protocol must be final before this call, since the signature covers them.
bool CMasternodeBroadcast::Sign(const CKey& keyCollateralAddress, int64_t nTime)
{
    sigTime = nTime;
    return (SignMessage(SignedText(), keyCollateralAddress, vchSig) &&
            VerifyMessage(pubKeyCollateralAddress, vchSig, SignedText())) ||
           ReportError("CMasternodeBroadcast::Sign() - the keys do not sign for each other");
}

// Writes nMisbehaviour only where the sender is to be charged, so the caller has to set it to 0
// before.
bool CMasternodeBroadcast::CheckAlone(int& nMisbehaviour) const
{
    const std::string txid = vin.prevout.hash.ToText();
    // No fault of the sender: with a clock a little ahead of ours he may take it. An owner who signs one after the
    // other at the limit would have honest peers banned.
    if (sigTime > GetNetworkAdjustedTime() + kTolerance || latestPing.IsFromFuture()) {
        LogFormatCategory("masternode", "mnb - Signature rejected, too far into the future %s\n", txid);
        return false;
    }
    // No fault of the sender, either: he lists a masternode for two hours after its last ping.
    if (latestPing.IsFromPast())
        return false;
    if (!pubKeyCollateralAddress.IsValid() || !pubKeyMasternode.IsValid()) {
        LogFormatCategory("masternode", "mnb - pubkey the wrong size\n");
        nMisbehaviour = 100;
        return false;
    }
    // No penalty, because the owner's signature does not cover the input: anybody on the way could
    // have added the script.
    if (!vin.scriptSig.empty()) {
        LogFormatCategory("masternode", "mnb - Ignore Not Empty ScriptSig %s\n", txid);
        return false;
    }
    if (std::string strError; !CheckServicePort(addr, strError))
        return false;
    if (!VerifyMessage(pubKeyCollateralAddress, vchSig, SignedText())) {
        nMisbehaviour = 100;
        return ReportError("CMasternodeBroadcast::CheckAndUpdate - Got bad Masternode address signature : %s", txid);
    }
    // Only the ping says that the masternode serves for this collateral: the announcement's own signature does not
    // cover the collateral, and anybody can name a masternode's key.
    if (latestPing.vin == vin && latestPing.VerifySignature(pubKeyMasternode))
        return true;
    nMisbehaviour = kBadPingPenalty;
    return ReportError("CMasternodeBroadcast::CheckAndUpdate - The ping is not for this collateral : %s", txid);
}

CScript CMasternodeBroadcast::GetPayee() const
{
    return BuildScriptForDestination(pubKeyCollateralAddress.GetID());
}

bool CMasternodeBroadcast::HasValidServiceAddress(const CLocalAddresses& localAddresses) const
{
    return Params().GetNetworkId() == NET_REGTEST ||
           (localAddresses.IsAddressReachable(addr) && addr.IsPubliclyRoutable());
}

// Asks less than HasValidServiceAddress: the address need not be reachable from here, just not
// private or local.
bool CMasternodeBroadcast::HasAddressForOthers() const
{
    return Params().GetNetworkId() == NET_REGTEST || (!addr.IsPrivateRange() && !addr.IsLocalHost());
}

void CMasternodeBroadcast::RelayAnnouncement(CPeerNetwork& network) const
{
    if (HasAddressForOthers())
        network.RelayInventoryToPeers(CInv(MSG_MASTERNODE_ANNOUNCE, GetHash()));
}

bool CheckServicePort(const CNetworkEndpoint& addr, std::string& strError)
{
    const int nMainPort = ParamsFor(NET_MAIN).GetDefaultListenPort();
    const bool fMain = Params().GetNetworkId() == NET_MAIN;
    // Both must hold or neither: on the test network 15003 gives false == false and passes, 5003
    // gives true == false and fails. The error text is written only on failure.
    if ((addr.GetPort() == nMainPort) == fMain)
        return true;
    strError = fMain ? FormatString("Invalid port %d: masternodes must listen on port %d", addr.GetPort(), nMainPort)
                     : FormatString("Invalid port %d: only masternodes of the main network listen there", nMainPort);
    return false;
}
