#pragma once

#include "foundation/locks.h"
#include "foundation/uint256.h"
#include "net/peer.h"

#include <cstdint>
#include <map>
#include <vector>

class CLayerMessages;
class CMasternodeBudgets;
class CMasternodeChain;
class CMasternodeMan;
class CPeerNetwork;
class CSporkManager;

// What is asked for, one after the other.
enum MasternodeAsset : int32_t
{
    MASTERNODE_SYNC_INITIAL = 0,
    MASTERNODE_SYNC_SPORKS = 1,
    MASTERNODE_SYNC_LIST = 2,
    MASTERNODE_SYNC_WINNERS = 3, // votes for whom blocks pay
    MASTERNODE_SYNC_BUDGET = 4,
    MASTERNODE_SYNC_COMMUNITY = 5,
    MASTERNODE_SYNC_FAILED = 998,
    MASTERNODE_SYNC_FINISHED = 999,
};

// How far it has come. Times are seconds since 1970, 0 for never.
struct CMasternodeSyncStatus
{
    int32_t RequestedMasternodeAssets = MASTERNODE_SYNC_INITIAL;
    int32_t RequestedMasternodeAttempt = 0; // requests for this asset

    // When the last news came.
    int64_t lastMasternodeList = 0;
    int64_t lastMasternodeWinner = 0;
    int64_t lastBudgetItem = 0;
    int64_t lastCommunityItem = 0;

    int64_t lastFailure = 0;
    int32_t nCountFailures = 0;

    // How many items peers say that they have announced, and how many have said so.
    int32_t sumMasternodeList = 0;
    int32_t sumMasternodeWinner = 0;
    int32_t sumBudgetItemProp = 0;
    int32_t sumBudgetItemFin = 0;
    int32_t sumCommunityItemProp = 0;
    int32_t countMasternodeList = 0;
    int32_t countMasternodeWinner = 0;
    int32_t countBudgetItemProp = 0;
    int32_t countBudgetItemFin = 0;
    int32_t countCommunityItemProp = 0;
};

// Brings what a node knows of masternodes up to date: it asks some peers for one asset after the other, and goes on
// when no more news come, or after five minutes. Without an enabled masternode it soon starts over. Any thread may
// call.
class CMasternodeSync
{
public:
    CMasternodeSync(const CMasternodeChain& chain, CMasternodeMan& list, CMasternodeBudgets& budgets,
                    const CSporkManager& sporks, CPeerNetwork& network);

    // Whether the chain is up to date, as far as one can tell. When the clock has jumped by an hour since the last
    // call, all starts anew.
    bool IsBlockchainSynced();
    bool IsSyncFinished() const;
    // Whether enough is known to make blocks and to judge them: true also while it starts over by itself.
    bool HasFinishedOnce() const;
    CMasternodeSyncStatus GetStatus() const;

    void Reset();
    // Takes the next step. Call it every five seconds.
    void Process();

    // News from a peer. The same can prolong the synchronisation twice at most.
    void NoteItemSeen(MasternodeAsset asset, const uint256& hash);
    void NoteMasternodeListItemSeen(const uint256& hash);
    void NoteWinnerItemSeen(const uint256& hash);

    // "ssc", in which peers tell how many items they have announced.
    void AddMessages(CLayerMessages& messages);

private:
    struct CRequest
    {
        CNodeHandle peer; // null when nobody is to be asked
        std::vector<MasternodeAsset> vAssets;
    };

    std::vector<CNodeHandle> ListPeersToAsk() const;
    void ClearFulfilledRequests();
    void Send(const CRequest& request);
    void HandleCount(int nItem, int nCount);

    void StartOver() REQUIRES(cs);
    void Enter(MasternodeAsset asset) REQUIRES(cs);
    void GetNextAsset() REQUIRES(cs);
    void Fail() REQUIRES(cs);
    // Moves on when nobody has more to tell. Fails when nobody answers for an essential asset.
    CRequest ChooseRequest(const std::vector<CNodeHandle>& vPeers, bool fEssential) REQUIRES(cs);
    CRequest ChooseRegtestRequest(const CNodeHandle& peer) REQUIRES(cs);

    const CMasternodeChain& chain;
    CMasternodeMan& list;
    CMasternodeBudgets& budgets;
    const CSporkManager& sporks;
    CPeerNetwork& network;

    mutable CRecursiveMutex cs;
    CMasternodeSyncStatus status GUARDED_BY(cs);
    bool fFinishedOnce GUARDED_BY(cs) = false;

    // Of the present asset.
    int64_t nAssetSyncStarted GUARDED_BY(cs) = 0;
    int64_t nLastEvent GUARDED_BY(cs) = 0; // a request, or an answer
    bool fAnswered GUARDED_BY(cs) = false;
    std::map<uint256, int> mapSeen GUARDED_BY(cs); // how often an item was counted

    bool fChainSynced GUARDED_BY(cs) = false;
    int64_t nLastChainQuestion GUARDED_BY(cs) = 0;
};
