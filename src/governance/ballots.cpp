/*
 * Keeps votes in three maps that must change together: boxes hold the ballots and tallies of each
 * object, voters the key and objects of each masternode, and places leads from a vote's hash to
 * both. Insert and Erase keep them in step, and the other two removals go through Erase. When the
 * list of masternodes changes, SetKey corrects the listed tallies of the voters affected.
 */
#include "governance/ballots.h"

#include <utility>

namespace {

// A choice other than these three changes no count.
void Count(CVoteCounts& counts, int32_t nChoice, int nChange)
{
    if (nChoice == VOTE_YES)
        counts.nYeas += nChange;
    else if (nChoice == VOTE_NO)
        counts.nNays += nChange;
    else if (nChoice == VOTE_ABSTAIN)
        counts.nAbstains += nChange;
}

} // namespace

double CVoteTally::GetRatio() const
{
    // Abstentions are left out: 3 yes, 1 no and 5 abstentions give 0.75.
    const int nDecided = all.nYeas + all.nNays;
    return nDecided == 0 ? 0 : static_cast<double>(all.nYeas) / nDecided;
}

template<typename Vote>
void CBallots<Vote>::SetMasternodes(const std::vector<std::pair<COutPoint, CPubKey>>& listed)
{
    // Both sequences are walked once, side by side, so `listed` must be sorted by outpoint as the
    // map is. A voter missing from it gets an invalid key.
    auto next = listed.begin();
    for (auto& [out, voter] : voters) {
        while (next != listed.end() && next->first < out)
            ++next;
        SetKey(voter, next != listed.end() && next->first == out ? next->second : CPubKey());
    }
}

template<typename Vote>
void CBallots<Vote>::SetKey(CVoter& voter, const CPubKey& pubKey)
{
    // 1 when the voter becomes listed, -1 when it ceases to be, and 0 when one valid key replaces
    // another, which leaves the tallies alone.
    const int nChange = int{pubKey.IsValid()} - int{voter.pubKey.IsValid()};
    voter.pubKey = pubKey;
    if (nChange == 0)
        return;
    for (const uint256& hash : voter.setObjects) {
        CBox& box = boxes.at(hash);
        Count(box.tally.listed, box.mapBallots.at(voter.key).vote.GetChoice(), nChange);
    }
}

template<typename Vote>
auto CBallots<Vote>::On(const uint256& hashObject) const -> const CBox&
{
    static const CBox emptyBox;
    const auto it = boxes.find(hashObject);
    return it == boxes.end() ? emptyBox : it->second;
}

template<typename Vote>
auto CBallots<Vote>::Find(const uint256& hash) const -> const CBallot*
{
    const auto place = places.find(hash);
    return place == places.end() ? nullptr : &boxes.at(place->second.first).mapBallots.at(place->second.second);
}

template<typename Vote>
auto CBallots<Vote>::Find(const uint256& hash) -> CBallot*
{
    return const_cast<CBallot*>(std::as_const(*this).Find(hash));
}

template<typename Vote>
void CBallots<Vote>::Insert(const Vote& vote, const uint256& hash, const CPubKey& signer)
{
    const uint256& hashObject = vote.GetObjectHash();
    CVoter& voter = voters[vote.vin.prevout];
    voter.key = vote.vin.prevout.HashKey();
    // Must come before the new object joins setObjects: SetKey looks up a ballot for every object
    // there, and this one has none yet.
    if (signer.IsValid())
        SetKey(voter, signer);
    voter.setObjects.insert(hashObject);
    places.emplace(hash, std::pair(hashObject, voter.key));

    CBox& box = boxes[hashObject];
    // The ballot may keep a pointer to its voter, since entries of a std::map stay in place until
    // erased, and the voter outlasts its ballots.
    const CBallot& ballot = box.mapBallots.insert({voter.key, {vote, hash, signer, &voter}}).first->second;
    Count(box.tally.all, vote.GetChoice(), 1);
    if (ballot.IsListed())
        Count(box.tally.listed, vote.GetChoice(), 1);
}

template<typename Vote>
void CBallots<Vote>::Erase(const uint256& hash)
{
    // The hash must belong to a vote that is held, as the result is used without a check.
    const auto place = places.find(hash);
    // A copy, because the entry is erased next.
    const auto [hashObject, key] = place->second;
    places.erase(place);

    const auto box = boxes.find(hashObject);
    CVoteTally& tally = box->second.tally;
    const auto ballot = box->second.mapBallots.find(key);
    const Vote& vote = ballot->second.vote;
    Count(tally.all, vote.GetChoice(), -1);
    if (ballot->second.IsListed())
        Count(tally.listed, vote.GetChoice(), -1);
    const auto voter = voters.find(vote.vin.prevout);
    voter->second.setObjects.erase(hashObject);
    if (voter->second.setObjects.empty())
        voters.erase(voter);
    // The ballot goes last, as `vote` refers into it and is needed to find the voter.
    box->second.mapBallots.erase(ballot);
    if (box->second.mapBallots.empty())
        boxes.erase(box);
}

template<typename Vote>
void CBallots<Vote>::EraseVotesOn(const uint256& hashObject)
{
    // Looked up anew each round, because Erase removes the box with its last ballot. The hash is
    // copied, since it lies in the ballot that Erase frees.
    for (auto box = boxes.find(hashObject); box != boxes.end(); box = boxes.find(hashObject))
        Erase(uint256(box->second.mapBallots.begin()->second.hash));
}

template<typename Vote>
void CBallots<Vote>::EraseVotesOf(const COutPoint& out)
{
    for (auto voter = voters.find(out); voter != voters.end(); voter = voters.find(out)) {
        const uint256& hashObject = *voter->second.setObjects.begin();
        Erase(uint256(boxes.at(hashObject).mapBallots.at(voter->second.key).hash));
    }
}

template class CBallots<CBudgetVote>;
template class CBallots<CFinalizedBudgetVote>;
