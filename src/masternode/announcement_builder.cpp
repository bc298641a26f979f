/*
 * Turns a collateral output in the wallet into an announced masternode. The Start that takes a
 * config entry checks that the node can announce at all, finds the key and the collateral, and
 * hands over to the Start that takes an endpoint. That one signs a ping and an announcement,
 * reserves the output, lists the masternode and relays it. ListCollaterals, ReserveCollateral and
 * IsInUse share the set of reserved outputs, which tells a lock made here from one the user made.
 */
#include "masternode/announcement_builder.h"

#include "chainstate/block_index.h"
#include "foundation/log.h"
#include "foundation/settings.h"
#include "foundation/translate.h"
#include "masternode/chain_view.h"
#include "masternode/masternode_config.h"
#include "masternode/masternode_list.h"
#include "masternode/message_signer.h"
#include "masternode/synchronisation.h"
#include "net/peer_network.h"
#include "validation/chain_state.h"
#include "wallet/wallet.h"

#include <algorithm>

namespace {

// A ping names the block this far below the tip: with the tip at 100 it is block 88. A tip at 12
// gives block 0, the lowest that works.
constexpr int kPingBlockDepth = 12;

// Returns false in each case, so that a caller can set the reason, log it and leave in one
// statement.
bool Fail(std::string& strError, const std::string& strReason)
{
    strError = strReason;
    LogFormat("CActiveMasternode::CreateBroadcast() - %s\n", strError);
    return false;
}

} // namespace

std::optional<CMasternodePing> MakePing(const CMasternodeChain& chain, const COutPoint& collateral,
                                        const CKey& keyMasternode)
{
    const CBlockIndex* pindexTip = chain.GetTip();
    if (!keyMasternode.IsValid() || pindexTip == nullptr || pindexTip->nHeight < kPingBlockDepth)
        return std::nullopt;
    CMasternodePing ping(CTxIn(collateral),
                         pindexTip->AncestorAt(pindexTip->nHeight - kPingBlockDepth)->GetBlockHash());
    return ping.Sign(keyMasternode, keyMasternode.DerivePubKey()) ? std::optional(ping) : std::nullopt;
}

// The scope ends before the wallet is locked, because `cs` is a leaf: IsInUse takes it while the
// wallet's locks are held, and the opposite order here could deadlock. Reserving twice is harmless
// to the set. Without a wallet the output is still recorded.
void CMasternodeStarter::Reserve(const COutPoint& out)
{
    {
        LOCK(cs);
        setReserved.insert(out);
    }
    if (pWallet == nullptr)
        return;
    LOCK(pWallet->cs_wallet);
    pWallet->LockCoin(out);
}

bool CMasternodeStarter::IsReserved(const COutPoint& out) const
{
    LOCK(cs);
    return setReserved.contains(out);
}

// An output that was not reserved here counts as free, even if the list has a living masternode on
// it. IsReserved has let go of `cs` before the list is asked.
bool CMasternodeStarter::IsInUse(const COutPoint& out) const
{
    const std::optional<CMasternode> entry = IsReserved(out) ? list.FindByVin(out) : std::nullopt;
    return entry && entry->IsAlive();
}

std::vector<CCollateral> CMasternodeStarter::ListCollaterals() const
{
    if (pWallet == nullptr || chain.IsImporting())
        return {};
    std::vector<CCollateral> collaterals = ::ListCollaterals(*pWallet);
    // Outputs that are locked and also reserved stay in, so that a masternode can be started again
    // on its own collateral.
    std::erase_if(collaterals,
                  [this](const CCollateral& collateral) { return collateral.fLocked && !IsReserved(collateral.out); });
    return collaterals;
}

std::optional<CCollateral> CMasternodeStarter::ReserveCollateral(const COutPoint& preferred)
{
    if (pWallet == nullptr)
        return std::nullopt;
    // Both locks are held until the output is reserved. Reserve locks cs_wallet a second time, so
    // that lock has to be recursive.
    LOCK(cs_main);
    LOCK(pWallet->cs_wallet); // so that no stake takes it in between
    std::vector<CCollateral> collaterals = ListCollaterals();
    // The lowest rank wins, and the first in the list among equals. With a locked A and an
    // unlocked B, B is taken, unless A is the preferred one.
    const auto rank = [&](const CCollateral& collateral) {
        return collateral.out == preferred ? 0 : collateral.fLocked ? 2 : 1; // others may wait for the locked ones
    };
    // The preferred output stays even when its masternode is alive, so this can return a
    // collateral in use, but only that one.
    std::erase_if(collaterals, [&](const CCollateral& collateral) {
        return collateral.out != preferred && IsInUse(collateral.out);
    });
    const auto best = std::ranges::min_element(collaterals, {}, rank);
    if (best == collaterals.end())
        return std::nullopt;
    // The returned copy was listed before this lock, so its fLocked may still be false.
    Reserve(best->out);
    return *best;
}

// Whatever can fail comes before Reserve. A failed start therefore leaves no reserved output and
// no entry in the list.
bool CMasternodeStarter::Start(const CNetworkEndpoint& service, const CCollateral& collateral,
                               const CKey& keyMasternode, std::string& strError)
{
    const std::string strCollateral = CTxIn(collateral.out).ToText();
    if (collateral.nDepth < CMasternodeMan::COLLATERAL_DEPTH)
        return Fail(strError, FormatString("Masternode input must have at least %d confirmations - %d confirmations",
                                           CMasternodeMan::COLLATERAL_DEPTH, collateral.nDepth));
    CKey keyCollateral;
    if (pWallet == nullptr || !pWallet->FindKey(collateral.owner, keyCollateral))
        return Fail(strError, "Private key for address is not known");
    // An invalid key, a chain that is too short and a failed signature all end in the same
    // message.
    const std::optional<CMasternodePing> ping = MakePing(chain, collateral.out, keyMasternode);
    if (!ping)
        return Fail(strError, "Failed to sign ping, vin: " + strCollateral);

    // Two keys take part: the collateral's key signs this announcement, the masternode's key signs
    // the pings.
    CMasternodeBroadcast mnb(service, ping->vin, keyCollateral.DerivePubKey(), keyMasternode.DerivePubKey());
    if (std::string strReason; !CheckServicePort(service, strReason))
        return Fail(strError, strReason);
    if (!service.IsValid() || !mnb.HasValidServiceAddress(network.localAddresses))
        return Fail(strError, FormatString("Invalid IP address %s, masternode=%s", service.ToString(),
                                           collateral.out.hash.ToText()));
    mnb.latestPing = *ping;
    // Later than the last one, and not before the blocks that confirm the collateral, whose times may be minutes ahead.
    const std::optional<CMasternode> known = list.FindByVin(collateral.out);
    const CBlockIndex* pindexTip = chain.GetTip();
    // The block that holds the collateral counts as the first confirmation: tip 100 and depth 15
    // give height 86. When no block is found, 0 drops out of the maximum.
    const CBlockIndex* pindexConfirmed = list.FindConfirmingBlock(pindexTip->nHeight + 1 - collateral.nDepth);
    mnb.sigTime = std::max<int64_t>({GetNetworkAdjustedTime(), known ? known->sigTime + 1 : 0, pindexTip->nTime,
                                     pindexConfirmed ? pindexConfirmed->nTime : 0});
    // Peers take two announcements of one owner and one second for the same.
    while (list.FindSeenAnnouncement(mnb.GetHash()))
        ++mnb.sigTime;
    // The time has to be final by now, since the signature is made for it.
    if (!mnb.Sign(keyCollateral, mnb.sigTime))
        return Fail(strError, "Failed to sign broadcast, vin: " + strCollateral);

    // Reserved before it is listed, so that IsInUse recognises the masternode as soon as the list
    // has it.
    Reserve(collateral.out);
    list.UpdateMasternodeList(mnb); // first: peers will ask for it
    mnb.RelayAnnouncement(network);
    return true;
}

bool CMasternodeStarter::Start(const CMasternodeConfEntry& entry, std::string& strError)
{
    // They would ask for the announcement in vain.
    if (fLiteMode)
        return Fail(strError, "Peers do not hear of masternodes from a node with -litemode.");
    if (!sync.IsBlockchainSynced())
        return Fail(strError, "Sync in progress. Must wait until sync is complete to start Masternode");
    // Its ping is good for an hour. This node may be off before anybody has heard of it.
    if (std::ranges::none_of(network.Peers(), [](const CNodeHandle& peer) { return peer->fHandshakeDone.load(); }))
        return Fail(strError, "No peer is connected that could hear of it. Try again in a minute or so.");
    CKey keyMasternode;
    CPubKey pubKeyMasternode;
    if (!KeysFromSecret(entry.privKey, keyMasternode, pubKeyMasternode))
        return Fail(strError, FormatString("Can't find keys for masternode %s - %s", entry.ip,
                                           TranslateText("Invalid private key.")));
    const std::vector<CCollateral> collaterals = ListCollaterals();
    // An output that the user has locked is not in the list, so it fails here just like one that
    // does not exist. So does every output while the chain is importing.
    const auto collateral = std::ranges::find(collaterals, entry.GetCollateral(), &CCollateral::out);
    if (collateral == collaterals.end())
        return Fail(strError, FormatString("Could not allocate vin %s:%s for masternode %s", entry.txHash,
                                           entry.outputIndex, entry.ip));
    // A server serves for one masternode, which it knows by this key: it would leave the other one alone.
    const std::optional<CMasternode> other = list.FindByPubKey(pubKeyMasternode);
    // The same key on the same collateral is a restart and may go on. So may a key whose other
    // masternode is no longer alive, or was not reserved by this node.
    if (other && other->vin.prevout != collateral->out && IsInUse(other->vin.prevout))
        return Fail(strError, FormatString("Your masternode with the collateral %s has this key. Each needs its own.",
                                           other->vin.prevout.ToShortText()));
    const CNetworkEndpoint service(entry.ip);
    if (!service.IsValid()) // the name of a host, perhaps
        return Fail(strError, FormatString("Invalid IP address %s, masternode=%s", entry.ip, entry.txHash));
    if (!Start(service, *collateral, keyMasternode, strError))
        return false;
    // Reached only after a successful start. The result is not looked at, so the masternode counts
    // as started either way.
    network.addressManager.AddAddress(CPeerAddress(service), CNetworkAddress("127.0.0.1"),
                                      CAddressManager::HEARSAY_PENALTY);
    return true;
}
