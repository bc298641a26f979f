#pragma once

#include "foundation/locks.h"
#include "wallet/collateral.h"

#include <optional>
#include <set>
#include <string>
#include <vector>

class CKey;
class CMasternodeChain;
class CMasternodeMan;
class CMasternodePing;
class CMasternodeSync;
class CNetworkEndpoint;
class CPeerNetwork;
struct CMasternodeConfEntry;

// A ping of now. None when the chain has less than 13 blocks, or the key is invalid.
std::optional<CMasternodePing> MakePing(const CMasternodeChain& chain, const COutPoint& collateral,
                                        const CKey& keyMasternode);

// Starts masternodes whose collateral lies in this node's wallet, and keeps the collaterals from being spent. Any
// thread may call, without the locks of the chain and the wallet where it is not said.
class CMasternodeStarter
{
public:
    // Without a wallet (null) there are no collaterals.
    CMasternodeStarter(CWallet* pWalletIn, const CMasternodeChain& chainIn, CMasternodeMan& listIn,
                       CMasternodeSync& syncIn, CPeerNetwork& networkIn)
        : pWallet(pWalletIn), chain(chainIn), list(listIn), sync(syncIn), network(networkIn)
    {}

    CWallet* const pWallet;

    // Locks an output for a masternode, until the program ends or the user unlocks it.
    void Reserve(const COutPoint& out);
    // Whether a masternode runs on a reserved output: then nobody may unlock it. May be called with all locks of the
    // wallet held.
    bool IsInUse(const COutPoint& out) const;
    // What a masternode could be started with: no output that the user has locked for something else.
    std::vector<CCollateral> ListCollaterals() const;
    // Reserves one on which no masternode runs: the preferred one, if it is there. None when there is none.
    std::optional<CCollateral> ReserveCollateral(const COutPoint& preferred);

    // Announces a masternode to the network, and reserves its collateral. False, with the reason for the user and in
    // the log, when that fails.
    bool Start(const CNetworkEndpoint& service, const CCollateral& collateral, const CKey& keyMasternode,
               std::string& strError);
    // The same for a line of "masternode.conf", once the chain is up to date.
    bool Start(const CMasternodeConfEntry& entry, std::string& strError);

private:
    bool IsReserved(const COutPoint& out) const;

    const CMasternodeChain& chain;
    CMasternodeMan& list;
    CMasternodeSync& sync;
    CPeerNetwork& network;

    mutable CRecursiveMutex cs; // a leaf
    std::set<COutPoint> setReserved GUARDED_BY(cs);
};
