#pragma once

#include "foundation/locks.h"
#include "foundation/text.h"
#include "foundation/uint256.h"
#include "governance/ballots.h"
#include "governance/budget_chain.h"
#include "governance/proposals.h"
#include "net/bounded_set.h"
#include "net/message.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

class CMasternodeChain;
class CMasternodeMan;
class CPeerNetwork;
class CSporkManager;

// What proposals and votes need of the node. All of it outlives them.
struct CGovernanceWorld
{
    const CMasternodeChain& chain;
    const CBudgetChain& transactions;
    CMasternodeMan& list;
    CMasternodeSync& sync;
    const CSporkManager& sporks;
    CPeerNetwork& network;
};

template<typename Object>
struct CVotedObject
{
    uint256 hash;
    Object object;
    bool fValid = true; // when it was last checked
    CVoteTally votes;
    CFee fee;
};

template<typename Vote>
struct CCastVote
{
    uint256 key; // of the masternode: COutPoint::HashKey
    Vote vote;
    bool fValid = false; // its masternode is listed now
};

enum class VoteVerdict
{
    Counted,
    Early, // nobody knows yet what it is about
    UnknownMasternode,
    BadSignature,
    Refused,
};

// How "budget.dat" and "communityvote.dat" keep them.
template<typename Object>
struct CObjectWithVotes
{
    Object object;
    std::map<uint256, typename Object::Vote> mapVotes; // by the keys of the masternodes

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        Object copy = object;
        SerializeMany(stream, typename Object::CFileForm{copy}, mapVotes);
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        UnserializeMany(stream, typename Object::CFileForm{object}, mapVotes);
    }
};
template<typename Object>
struct CVotedFile
{
    std::map<uint256, typename Object::Vote> mapEarlyVotes; // by their own hashes
    std::map<uint256, CObjectWithVotes<Object>> mapObjects;
};

// All objects of one kind that this node knows, and the votes on them: CBudgetProposal, CFinalizedBudget or
// CCommunityProposal. vote_messages.h has the talk of peers about them.
//
// Any thread may call. Its lock comes after cs_main and the pool's, and before that of the masternode list: so no
// function asks chain, disk or wallet while it holds the lock, and everything handed out is a copy. Functions that ask
// the chain say so; nobody calls them with a lock that comes after cs_main.
template<typename Object>
class CVotedObjects
{
public:
    using Vote = typename Object::Vote;
    using Stored = CVotedObject<Object>;

    static constexpr size_t MAX_WAITING = 1000;       // objects, for the confirmations of their fee
    static constexpr size_t MAX_EARLY_VOTES = 100;    // of one masternode
    static constexpr size_t MAX_REFUSED = 10'000;     // hashes
    static constexpr int64_t BETWEEN_VOTES = 60 * 60; // seconds, of one masternode; and how far one may be ahead of us

    // `TitleIn` makes the beginning of the reasons for the user.
    explicit CVotedObjects(const CGovernanceWorld& world,
                           std::function<std::string(const Object&)> TitleIn = &Object::GetTitle);

    // Looking up.
    std::vector<Stored> List() const; // by hash
    std::optional<Stored> Find(const uint256& hash) const;
    std::optional<Object> FindObject(const uint256& hash) const;       // without a look at the votes
    std::vector<CCastVote<Vote>> ListVotes(const uint256& hash) const; // on one object, by their keys
    size_t size() const;
    size_t CountVotes() const; // the early ones too

    // Nobody needs to be asked for it: it is there, or waits for its fee, or was refused.
    bool IsKnown(const uint256& hash) const;
    bool IsVoteKnown(const uint256& hash) const;
    // An object that is there, or a vote on one. Nobody can make up any number of these.
    bool IsKept(const uint256& hash) const;
    // None when the listed key of its masternode has not signed it.
    std::optional<Vote> FindVoteToServe(const uint256& hash);

    // Checks. False with the reason for the user.
    bool CheckRules(const Object& object, std::string& strError) const; // all but fee and votes
    bool CheckFee(const Object& object, std::string& strError) const;   // asks the chain
    bool Check(const Stored& stored, std::string& strError) const;      // everything; asks the chain

    // Keeps what is valid and paid for, and tells the peers. True also when it is there already. What only lacks
    // confirmations comes in by itself once it has them. Asks the chain.
    bool Add(const Object& object, std::string& strError);
    // Keeps a signed vote, and tells the peers. Only votes from peers may be early: whoever adds the object has them
    // counted.
    VoteVerdict AddVote(const Vote& vote, std::string& strError, bool fMayBeEarly = false);

    // What peers may have: one object, or for the hash 0 all, with the votes.
    std::vector<CInv> ListOffers(const uint256& hash) const;
    // All objects, and the votes that came since the last call, or with `fAll` all votes.
    std::vector<CInv> TakeNews(bool fAll);

    // Upkeep. These ask the chain.

    // Takes in the objects whose fee has its confirmations now.
    void CheckWaiting();
    // Finds out anew what is valid, and forgets the rest, but for kinds that stay.
    void CheckAndRemove();
    // Forgets the votes of some masternodes whose collateral is spent. The next call looks at the next ones.
    void ForgetSpentVoters();

    // Everything, to be written to the file, and what was read from there, in place of all that is here. CheckAndRemove
    // finds out what of it still holds.
    CVotedFile<Object> Export() const;
    void Import(const CVotedFile<Object>& file);

private:
    struct CEntry
    {
        Object object;
        CFee fee;
        bool fValid = true;

        void SetFee(const CFee& feeIn);
    };

    int GetTenthOfMasternodes() const;
    bool CheckVotesAndRules(const Object& object, const CVoteTally& votes, int nTenth, std::string& strError) const;
    CFee LookForFee(const uint256& hash, const Object& object, std::string& strError) const;
    void LookForLostFees();
    void Keep(const uint256& hash, const Object& object, const CFee& fee);
    VoteVerdict KeepVote(const Vote& vote, const CPubKey& signer, bool fMayBeEarly, std::string& strError);
    void LimitEarlyVotes(const COutPoint& voter) REQUIRES(cs);
    Stored StoredOf(const uint256& hash, const CEntry& entry) const REQUIRES(cs);
    void LookAtMasternodes() const REQUIRES(cs);

    const CGovernanceWorld world;
    const std::function<std::string(const Object&)> Title;

    mutable CRecursiveMutex cs;
    std::map<uint256, CEntry> entries GUARDED_BY(cs);
    std::map<uint256, CEntry> waiting GUARDED_BY(cs);
    mutable CBallots<Vote> ballots GUARDED_BY(cs); // also on objects that are not there yet
    std::set<uint256> setNews GUARDED_BY(cs);      // votes that were not offered to all peers, as far as they are there
    // Strangers can fill the first one, so that it forgets. The others have cost a fee each.
    CBoundedSet<uint256> refused GUARDED_BY(cs){MAX_REFUSED}; // objects and votes
    CBoundedSet<uint256> removed GUARDED_BY(cs){MAX_REFUSED}; // objects that were voted away, or whose time is over
    COutPoint lastSpentCheck GUARDED_BY(cs);
};

// By the name as users see it. Of several, the one with the most votes for it.
template<typename Object>
std::optional<CVotedObject<Object>> FindProposalByName(const CVotedObjects<Object>& proposals,
                                                       const std::string& strName)
{
    std::optional<CVotedObject<Object>> best;
    for (const CVotedObject<Object>& stored : proposals.List())
        if (SanitizeText(stored.object.strProposalName) == strName &&
            (!best || stored.votes.listed.nYeas > best->votes.listed.nYeas))
            best = stored;
    return best;
}
