/*
 * Keeps the state of the masternode that this node runs, and decides on each pass whether to ping
 * for it or to announce it. ManageStatus waits for the sync, looks for the key in the list, and
 * then goes to SendMasternodePing or to Announce. Another thread may start the masternode through
 * EnableHotColdMasterNode at any moment, so a pass works on a copy of the state and does its slow
 * work without cs. ChangeStatus then writes only if the status is still the expected one.
 */
#include "masternode/local_masternode.h"

#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "foundation/log.h"
#include "masternode/announcement_builder.h"
#include "masternode/chain_view.h"
#include "masternode/masternode_list.h"
#include "masternode/synchronisation.h"
#include "net/peer_network.h"
#include "sockets/outbound_socket.h"
#include "wallet/wallet.h"

namespace {

// In seconds, between the signature times of two pings: 299 is too early, 300 is enough.
constexpr int64_t kBetweenPings = 5 * 60;
constexpr int64_t kMaxBehindTip = 60 * 60;

} // namespace

std::string CActiveMasternodeState::GetStatus() const
{
    switch (status) {
    case ACTIVE_INITIAL:
        return "Node just started, not yet activated";
    case ACTIVE_SYNC_IN_PROCESS:
        return "Sync in progress. Must wait until sync is complete to start Masternode";
    case ACTIVE_INPUT_TOO_NEW:
        return FormatString("Masternode input must have at least %d confirmations", CMasternodeMan::COLLATERAL_DEPTH);
    case ACTIVE_NOT_CAPABLE:
        return "Not capable masternode: " + notCapableReason;
    case ACTIVE_STARTED:
        return "Masternode successfully started";
    }
    return "unknown";
}

// Without a valid key there is nothing to derive, and the public key stays a default one. IsOn is
// false then, which makes ManageStatus and EnableHotColdMasterNode return at once.
CActiveMasternode::CActiveMasternode(const CKey& keyIn, const std::optional<CNetworkEndpoint>& addrIn,
                                     CMasternodeStarter& starterIn, const CMasternodeChain& chainIn,
                                     CMasternodeMan& listIn, CMasternodeSync& syncIn, CPeerNetwork& networkIn)
    : key(keyIn),
      pubKeyMasternode(keyIn.IsValid() ? keyIn.DerivePubKey() : CPubKey()),
      addr(addrIn),
      starter(starterIn),
      chain(chainIn),
      list(listIn),
      sync(syncIn),
      network(networkIn)
{}

CActiveMasternodeState CActiveMasternode::GetState() const
{
    LOCK(cs);
    return state;
}

std::optional<CMasternodeVoter> CActiveMasternode::GetVoter() const
{
    // One copy for both uses, so that the status and the collateral belong to the same moment.
    const CActiveMasternodeState now = GetState();
    return now.status == ACTIVE_STARTED ? std::optional<CMasternodeVoter>({now.collateral, key}) : std::nullopt;
}

void CActiveMasternode::ChangeStatus(ActiveMasternodeStatus previous, ActiveMasternodeStatus status,
                                     const std::string& strReason)
{
    LOCK(cs);
    // Say a pass began at ACTIVE_INITIAL, and the owner's announcement has set ACTIVE_STARTED
    // meanwhile: a late failure of that pass is dropped here instead of undoing the start.
    if (state.status != previous)
        return;
    state.status = status;
    state.notCapableReason = strReason;
    LogFormat("CActiveMasternode::ManageStatus() - %s\n", state.GetStatus());
}

void CActiveMasternode::SetStarted(const COutPoint& collateral, const CNetworkEndpoint& service)
{
    // Before cs is taken: cs is a leaf, and reserving takes the lock of the wallet. No earlier
    // status is asked for, so a start replaces whatever was there, the reason included.
    starter.Reserve(collateral);
    LOCK(cs);
    state = {.status = ACTIVE_STARTED, .notCapableReason = "", .collateral = collateral, .service = service};
}

void CActiveMasternode::EnableHotColdMasterNode(const CMasternodeBroadcast& mnb)
{
    // Announcements of other keys come here, too, and are passed over. For a matching one, the
    // collateral and the address are taken from the announcement, not from the settings of this
    // node.
    if (!IsOn() || mnb.pubKeyMasternode != pubKeyMasternode || mnb.nProtocolVersion != PROTOCOL_VERSION)
        return;
    SetStarted(mnb.vin.prevout, mnb.addr);
    LogFormat("CActiveMasternode::EnableHotColdMasterNode() - Enabled! You may shut down the cold daemon.\n");
}

void CActiveMasternode::FindInList()
{
    if (const std::optional<CMasternode> entry = list.FindByPubKey(pubKeyMasternode))
        EnableHotColdMasterNode(*entry);
}

void CActiveMasternode::ManageStatus()
{
    if (!IsOn())
        return;
    // Held for the whole pass, the connection to itself included, so that a second thread waits
    // and does not announce at the same time.
    LOCK(csPass);
    // The status is read on the spot as the expected one, so even a started masternode falls back
    // to waiting. A later pass finds it through FindInList if the list still has it. Regtest goes
    // on without the sync.
    if (Params().GetNetworkId() != NET_REGTEST && !sync.IsBlockchainSynced())
        return ChangeStatus(GetState().status, ACTIVE_SYNC_IN_PROCESS);
    if (GetState().status != ACTIVE_STARTED)
        FindInList();
    // Read again, since FindInList may have started the masternode. Announce also needs this copy
    // as the status that its failures are compared with.
    const CActiveMasternodeState now = GetState();
    if (now.status == ACTIVE_STARTED)
        SendMasternodePing(now.collateral);
    else
        Announce(now);
}

void CActiveMasternode::SendMasternodePing(const COutPoint& collateral)
{
    const auto LogError = [](const char* pszReason) {
        LogFormat("CActiveMasternode::ManageStatus() - Error on Ping: %s\n", pszReason);
    };
    const std::optional<CMasternodePing> ping = MakePing(chain, collateral, key);
    if (!ping)
        return LogError("Couldn't sign Masternode Ping");
    // Others would refuse it. In our own list it would count as the last one, and once the clock is right, that is too
    // old for the next one to be taken.
    if (ping->sigTime < chain.GetTip()->nTime - kMaxBehindTip)
        return LogError("Our clock is more than an hour behind the newest block");
    // Without an entry there is no last ping to compare with, and UpdateMasternodePing below
    // decides.
    const std::optional<CMasternode> entry = list.FindByVin(collateral);
    // One from the future was signed before somebody set our clock back. The others have not taken it.
    if (entry && !entry->latestPing.IsFromFuture() && ping->sigTime - entry->latestPing.sigTime < kBetweenPings)
        return LogError("Too early to send Masternode Ping");
    // Our own list must take the ping before it is relayed. A refusal ends ACTIVE_STARTED, so the
    // next pass searches the list and may announce instead of pinging again.
    if (!list.UpdateMasternodePing(*ping, pubKeyMasternode))
        return ChangeStatus(ACTIVE_STARTED, ACTIVE_NOT_CAPABLE,
                            "Masternode List doesn't include our Masternode, shutting down Masternode pinging "
                            "service! " +
                                ping->vin.ToText());
    LogFormat("CActiveMasternode::SendMasternodePing() - Relay Masternode Ping vin = %s\n", ping->vin.ToText());
    ping->RelayPing(network);
}

void CActiveMasternode::Announce(const CActiveMasternodeState& previous)
{
    const auto Fail = [&](const std::string& strReason) {
        ChangeStatus(previous.status, ACTIVE_NOT_CAPABLE, strReason);
    };
    if (starter.pWallet && starter.pWallet->IsLocked())
        return Fail("Wallet is locked.");
    // The usual state of a node whose owner keeps the coins elsewhere: it stays here until
    // EnableHotColdMasterNode gets the owner's announcement.
    if (starter.pWallet == nullptr || starter.pWallet->GetBalance() == 0)
        return Fail("Hot node, waiting for remote activation.");

    const std::optional<CNetworkEndpoint> service =
        addr ? addr : network.localAddresses.FindBestLocalAddress(CNetworkAddress());
    if (!service)
        return Fail("Can't detect external address. Please use the masternodeaddr configuration option.");
    LogFormat("CActiveMasternode::ManageStatus() - Checking inbound connection to '%s'\n", service->ToString());
    // Only whether the connection comes about matters; nothing is sent over it.
    if (CSocket socket; !ConnectToEndpoint(*service, socket, connectTimeoutMs))
        return Fail("Could not connect to " + service->ToString());

    const std::optional<CCollateral> collateral = starter.ReserveCollateral(previous.collateral);
    if (!collateral)
        return Fail("Could not find suitable coins!");
    {
        // Connecting and reserving took their time without cs. The check and the write share one
        // lock, or a start in between could get its collateral overwritten.
        LOCK(cs);
        if (state.status == ACTIVE_STARTED)
            return;                         // by its owner, meanwhile
        state.collateral = collateral->out; // the next pass takes the same
    }
    // Not a failure that needs a reason: the collateral is remembered by now, and later passes try
    // it again until it is deep enough.
    if (collateral->nDepth < CMasternodeMan::COLLATERAL_DEPTH)
        return ChangeStatus(previous.status, ACTIVE_INPUT_TOO_NEW);
    if (std::string strError; !starter.Start(*service, *collateral, key, strError))
        return Fail("Error on Register: " + strError);
    SetStarted(collateral->out, *service);
    LogFormat("CActiveMasternode::ManageStatus() - Is capable master node!\n");
}
