#pragma once

#include "foundation/locks.h"
#include "masternode/ask_times.h"
#include "masternode/cache_file.h"
#include "masternode/lock_vote.h"
#include "masternode/masternode_entry.h"

#include <cstddef>
#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

class CBlockIndex;
class CMasternodeChain;
class CNode;
class CPeerNetwork;
class CSporkManager;

// What became of a message.
struct CMasternodeVerdict
{
    bool fAccepted = false;
    int nPenalty = 0; // what the sender earns
    // For the masternode's entry: it is missing, or has a key that does not fit. That is no fault of the sender. Who
    // owns a masternode decides which nodes hear of which key.
    bool fAskSender = false;
};

// How many masternodes listen in which network.
struct CMasternodeNetworkCounts
{
    int ipv4 = 0;
    int ipv6 = 0;
    int onion = 0;
};

// The masternodes that this node knows, by the outpoints of their collaterals. Any thread may use it, block checks
// included: only the functions that say so ask the chain for more than its tip, and nobody calls them with a lock that
// comes after cs_main. All others take the list's own lock alone.
class CMasternodeMan : public CCachedState
{
public:
    // Peers and masternodes whose last request is remembered.
    static constexpr size_t MAX_ASKED = 10'000;
    // Blocks on a collateral, with its own, before its owner may announce a masternode.
    static constexpr int COLLATERAL_DEPTH = 15;

    CMasternodeMan(const CMasternodeChain& chain, const CSporkManager& sporks, CPeerNetwork& network);

    // Looking up. Everything is a copy.
    size_t size() const;
    std::vector<CMasternode> ListMasternodes() const;            // by outpoint
    std::vector<std::pair<COutPoint, CPubKey>> ListKeys() const; // of all masternodes, by outpoint
    std::optional<CMasternode> FindByVin(const COutPoint& out) const;
    std::optional<CMasternode> FindByPubKey(const CPubKey& pubKeyMasternode) const; // alive

    // Counting.
    size_t CountEnabledMasternodes() const; // that are paid
    size_t CountEnabledMasternodes(int nMinProtocol) const;
    // That speak the protocol of now, and were announced long enough ago to vote.
    size_t CountStableMasternodes() const { return ListStableMasternodes().size(); }
    std::vector<COutPoint> ListStableMasternodes() const;
    CMasternodeNetworkCounts CountNetworks() const;

    // Ranking by the scores for a height (masternode_scores.h). Equal ones go by outpoint.

    // From 1, among the enabled ones that were announced long enough ago. -1 when it is none of them.
    int GetMasternodeRank(const COutPoint& out, int nHeight, int nMinProtocol) const;
    // Those with the best ranks, at most so many. Only masternodes whose collateral is older than the block that
    // decides: else an owner could make new ones until he has the ranks that he wants.
    CLockVoters ListLockVoters(int nLockHeight, int nMinProtocol, size_t nMax) const;
    // The best of all enabled ones.
    std::optional<CMasternode> GetCurrentMasternode(int nHeight, int nMinProtocol) const;
    // All with their ranks. Those that are not enabled come last.
    std::vector<std::pair<int, CMasternode>> GetMasternodeRanks(int nHeight, int nMinProtocol) const;

    // The one that brings a collateral from the block at this height to that depth. Nobody takes an announcement that
    // is older. Null while it is still to come.
    const CBlockIndex* FindConfirmingBlock(int nCollateralHeight) const;

    // What peers tell. Accepted records are relayed. These ask the chain.
    CMasternodeVerdict TakeAnnouncement(const CMasternodeBroadcast& mnb);
    CMasternodeVerdict TakePing(const CMasternodePing& ping);
    // Accepted ones, by their hash: to serve them, and not to ask for them again.
    std::optional<CMasternodeBroadcast> FindSeenAnnouncement(const uint256& hash) const;
    std::optional<CMasternodePing> FindSeenPing(const uint256& hash) const;

    // The same for what this node itself announces: it is not checked, and the caller relays it.
    void UpdateMasternodeList(const CMasternodeBroadcast& mnb); // asks the chain
    // False unless the masternode is listed with this key, which has signed the ping, and alive.
    bool UpdateMasternodePing(const CMasternodePing& ping, const CPubKey& pubKeyMasternode);

    // Requests for the list. They are made, and on the main network answered, once in three hours for each address.
    void DsegUpdate(CNode& peer);
    bool MayAnswerDseg(const CNode& peer); // notes the answer
    // Asks for one masternode, each peer once in ten minutes: if it were once for all of them, a liar could see to it
    // that nobody else is ever asked.
    void AskForMN(CNode& peer, const CTxIn& vin);

    // For the pool thread, once the chain is up to date: finds the collaterals that were spent, and forgets who was
    // announced too early for the block in which his collateral stands now. Asks the chain for one after the other.
    void CheckAll();
    // Tells the peers that have not heard of them of all that are not enabled yet: the masternode itself may be among
    // those that were not there when it was announced.
    void OfferPreEnabled() const;
    // Forgets who has gone and what is old. After a start, expired ones have gone too.
    void CheckAndRemove(bool fForceExpired);

    // The form of "mncache.dat".
    void WriteTo(CDataStream& stream) const override;
    void ReadFrom(CDataStream& stream) override;
    std::string ToString() const override;

private:
    struct CRanked
    {
        uint32_t nScore = 0; // in its compact form, which alone counts
        const CMasternode* pEntry = nullptr;
    };
    using Ranking = std::vector<CRanked>; // the best first
    using Entries = std::map<COutPoint, CMasternode>;

    // Who was announced later is not ranked yet. That goes for new ones once their payments are enforced.
    int64_t LastSigTimeOfRanked() const;
    // The height of the collateral's block. None when it is not good enough for a masternode.
    std::optional<int> CheckCollateral(const CMasternodeBroadcast& mnb, int& nPenalty) const;
    bool IsBlockRecent(const uint256& hashBlock) const;
    // Whether a new announcement of a known masternode may be taken, by its age: old ones not all the time.
    bool MayComeLate(const CMasternodeBroadcast& mnb);

    const Ranking& GetRanking(int nHeight) const REQUIRES(cs); // empty when no block decides for the height
    const CMasternode* FindEntry(const COutPoint& out) const REQUIRES(cs);

    // False when the list has as new an announcement of this masternode.
    bool StoreEntry(const CMasternode& entry);
    // Returns the next one.
    Entries::iterator Forget(Entries::iterator it) REQUIRES(cs);

    const CMasternodeChain& chain;
    const CSporkManager& sporks;
    CPeerNetwork& network;

    mutable CRecursiveMutex cs;
    Entries mapMasternodes GUARDED_BY(cs);
    std::map<uint256, CMasternodeBroadcast> mapSeenBroadcasts GUARDED_BY(cs);
    std::map<uint256, CMasternodePing> mapSeenPings GUARDED_BY(cs);
    CAskTimes<CNetworkAddress> mapPeersAskedUsForList GUARDED_BY(cs){MAX_ASKED};
    CAskTimes<CNetworkAddress> mapPeersWeAskedForList GUARDED_BY(cs){MAX_ASKED};
    CAskTimes<std::pair<int, COutPoint>> mapEntriesWeAskedFor GUARDED_BY(cs){MAX_ASKED}; // by the id of the peer
    CAskTimes<COutPoint> mapLateAnnouncements GUARDED_BY(cs){MAX_ASKED};
    // By the block that decides, for as long as the list has the same masternodes.
    mutable std::deque<std::pair<uint256, Ranking>> rankings GUARDED_BY(cs);
};
