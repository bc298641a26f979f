#pragma once

#include "chaindata/transaction.h"
#include "foundation/locks.h"
#include "masternode/message_signer.h"
#include "script/key.h"
#include "sockets/network_endpoint.h"

#include <cstdint>
#include <optional>
#include <string>

class CMasternodeBroadcast;
class CMasternodeChain;
class CMasternodeMan;
class CMasternodeStarter;
class CMasternodeSync;
class CPeerNetwork;

enum ActiveMasternodeStatus : int32_t
{
    ACTIVE_INITIAL = 0,
    ACTIVE_SYNC_IN_PROCESS = 1,
    ACTIVE_INPUT_TOO_NEW = 2,
    ACTIVE_NOT_CAPABLE = 3,
    ACTIVE_STARTED = 4,
};

struct CActiveMasternodeState
{
    ActiveMasternodeStatus status = ACTIVE_INITIAL;
    std::string notCapableReason;
    COutPoint collateral; // null before there is one
    CNetworkEndpoint service;

    std::string GetStatus() const; // for the user
};

// The masternode that this node runs ("-masternode"). It is announced by itself, when the wallet of this node has a
// collateral, or from the wallet of somebody else; then it pings. Any thread may call.
class CActiveMasternode
{
public:
    // The key is invalid when the node runs none. Without an address the node finds out its own.
    CActiveMasternode(const CKey& keyIn, const std::optional<CNetworkEndpoint>& addrIn, CMasternodeStarter& starterIn,
                      const CMasternodeChain& chainIn, CMasternodeMan& listIn, CMasternodeSync& syncIn,
                      CPeerNetwork& networkIn);

    bool IsOn() const { return key.IsValid(); }
    CActiveMasternodeState GetState() const;
    // None while the masternode has not started.
    std::optional<CMasternodeVoter> GetVoter() const;

    // Announces the masternode, or pings for it. Call it every five minutes, without locks: it connects to itself.
    void ManageStatus();
    // Goes on with a masternode that the list has, and locks its collateral.
    void FindInList();
    // Somebody has announced a masternode: maybe this one.
    void EnableHotColdMasterNode(const CMasternodeBroadcast& mnb);

private:
    void SendMasternodePing(const COutPoint& collateral);
    void Announce(const CActiveMasternodeState& previous);
    // Unless it has changed since it was `previous`: others may start the masternode at any time.
    void ChangeStatus(ActiveMasternodeStatus previous, ActiveMasternodeStatus status,
                      const std::string& strReason = "");
    void SetStarted(const COutPoint& collateral, const CNetworkEndpoint& service);

    const CKey key;
    const CPubKey pubKeyMasternode;
    const std::optional<CNetworkEndpoint> addr;
    CMasternodeStarter& starter;
    const CMasternodeChain& chain;
    CMasternodeMan& list;
    CMasternodeSync& sync;
    CPeerNetwork& network;

    CRecursiveMutex csPass; // one at a time manages the status. Before all other locks

    mutable CRecursiveMutex cs; // a leaf
    CActiveMasternodeState state GUARDED_BY(cs);
};
