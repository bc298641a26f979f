#pragma once

#include "chaindata/transaction.h"
#include "foundation/uint256.h"
#include "governance/votes.h"
#include "script/pubkey.h"

#include <cstddef>
#include <map>
#include <set>
#include <utility>
#include <vector>

struct CVoteCounts
{
    int nYeas = 0;
    int nNays = 0;
    int nAbstains = 0;
};

struct CVoteTally
{
    CVoteCounts listed; // by masternodes that are listed now: only these decide
    CVoteCounts all;

    double GetRatio() const; // of yes to yes and no, over all votes; 0 without any
};

// Votes by what they are about and by who cast them, one for each pair: CBudgetVote or CFinalizedBudgetVote. The
// tallies follow the list of masternodes without a look at every vote. The owner has a lock for it.
template<typename Vote>
class CBallots
{
public:
    struct CVoter
    {
        uint256 key;    // COutPoint::HashKey of the collateral
        CPubKey pubKey; // of the masternode that is listed now; invalid without one
        std::set<uint256> setObjects;
    };
    struct CBallot
    {
        Vote vote;
        uint256 hash;
        CPubKey signer; // invalid for votes from a file, until somebody asks who signed
        const CVoter* pVoter;

        bool IsListed() const { return pVoter->pubKey.IsValid(); }
        // Who knows the listed key does not count a vote with another signature.
        bool MayBeOffered() const { return IsListed() && (!signer.IsValid() || signer == pVoter->pubKey); }
    };
    struct CBox
    {
        std::map<uint256, CBallot> mapBallots; // by the voters' keys
        CVoteTally tally;
    };

    // Tells who is listed now, by outpoint.
    void SetMasternodes(const std::vector<std::pair<COutPoint, CPubKey>>& listed);

    const CBox& On(const uint256& hashObject) const; // empty when there are no votes
    const std::map<uint256, CBox>& GetBoxes() const { return boxes; }
    const std::map<COutPoint, CVoter>& GetVoters() const { return voters; }
    // By the hash of the vote. Null when it is not there.
    CBallot* Find(const uint256& hash);
    const CBallot* Find(const uint256& hash) const;
    size_t size() const { return places.size(); }

    // The masternode has no other vote on this object. `signer` is its listed key, or invalid for a vote from a file.
    void Insert(const Vote& vote, const uint256& hash, const CPubKey& signer);
    void Erase(const uint256& hash);
    void EraseVotesOn(const uint256& hashObject);
    void EraseVotesOf(const COutPoint& out);

private:
    void SetKey(CVoter& voter, const CPubKey& pubKey);

    std::map<uint256, CBox> boxes; // by object. None is empty
    std::map<COutPoint, CVoter> voters;
    std::map<uint256, std::pair<uint256, uint256>> places; // by vote: the object, and the voter's key
};
