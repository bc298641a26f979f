/*
 * Holds the same votes in three maps: by hash, tallied by height, and counted for each voter and
 * height. Adding a vote and removing old heights touch all three under one lock. The file has only
 * the first two, and reading it rebuilds the third. Questions are answered with copies, so no
 * caller keeps a pointer into the maps after the lock is gone.
 */
#include "masternode/payment_votes.h"

#include "foundation/format.h"

#include <algorithm>

void CBlockPayeeTally::AddPayee(const CScript& payee)
{
    const auto it = std::ranges::find(vecPayments, payee, &CPayeeVotes::payeeScript);
    if (it == vecPayments.end())
        vecPayments.push_back({payee, 1});
    else
        ++it->nVotes;
}

const CPayeeVotes* CBlockPayeeTally::GetPayee() const
{
    // max_element returns the first of equal maxima: counts of 2, 3 and 3 give the second entry. A
    // new payee goes to the end, so that is the one voted for earlier.
    const auto it = std::ranges::max_element(vecPayments, {}, &CPayeeVotes::nVotes);
    return it == vecPayments.end() ? nullptr : &*it;
}

bool CPaymentVotes::Add(const CMasternodePaymentWinner& vote)
{
    LOCK(cs);
    // The limit has to be asked first, because emplace already stores the vote. CanVote locks
    // again, which the recursive mutex allows.
    if (!CanVote(vote.vin.prevout, vote.nBlockHeight) || !mapMasternodePayeeVotes.emplace(vote.GetHash(), vote).second)
        return false;
    ++mapVotesOfVoters[{vote.nBlockHeight, vote.vin.prevout}];
    CBlockPayeeTally& tally = mapMasternodeBlocks[vote.nBlockHeight];
    tally.nBlockHeight = vote.nBlockHeight;
    tally.AddPayee(vote.payee);
    return true;
}

bool CPaymentVotes::CanVote(const COutPoint& voter, int nBlockHeight) const
{
    LOCK(cs);
    const auto it = mapVotesOfVoters.find({nBlockHeight, voter});
    return it == mapVotesOfVoters.end() || it->second < MAX_PAYEES_OF_VOTER;
}

std::optional<CMasternodePaymentWinner> CPaymentVotes::Find(const uint256& hash) const
{
    LOCK(cs);
    const auto it = mapMasternodePayeeVotes.find(hash);
    return it == mapMasternodePayeeVotes.end() ? std::nullopt : std::optional(it->second);
}

std::vector<uint256> CPaymentVotes::ListVotes(int nFirstHeight, int nLastHeight) const
{
    std::vector<std::pair<int, uint256>> votes;
    {
        LOCK(cs);
        for (const auto& [hash, vote] : mapMasternodePayeeVotes)
            if (vote.nBlockHeight >= nFirstHeight && vote.nBlockHeight <= nLastHeight)
                votes.emplace_back(vote.nBlockHeight, hash);
    }
    // The map goes by hash, so only this puts heights in order; within one height the hashes
    // decide. It works on a local list and needs no lock.
    std::ranges::sort(votes);
    std::vector<uint256> hashes;
    for (const auto& [nHeight, hash] : votes)
        hashes.push_back(hash);
    return hashes;
}

void CPaymentVotes::RemoveBelow(int nBlockHeight)
{
    LOCK(cs);
    std::erase_if(mapMasternodePayeeVotes, [&](const auto& item) { return item.second.nBlockHeight < nBlockHeight; });
    std::erase_if(mapMasternodeBlocks, [&](const auto& item) { return item.first < nBlockHeight; });
    std::erase_if(mapVotesOfVoters, [&](const auto& item) { return item.first.first < nBlockHeight; });
}

CBlockPayeeTally CPaymentVotes::GetTally(int nBlockHeight) const
{
    LOCK(cs);
    const auto it = mapMasternodeBlocks.find(nBlockHeight);
    return it == mapMasternodeBlocks.end() ? CBlockPayeeTally{} : it->second;
}

void CPaymentVotes::WriteTo(CDataStream& stream) const
{
    LOCK(cs);
    SerializeMany(stream, mapMasternodePayeeVotes, mapMasternodeBlocks);
}

void CPaymentVotes::ReadFrom(CDataStream& stream)
{
    // All is read and checked in a second object. When the stream ends early or a count is
    // impossible, such as 3 votes for a payee where the file has 2 in all, the exception leaves
    // this object's votes as they were.
    CPaymentVotes read;
    LOCK(read.cs);
    UnserializeMany(stream, read.mapMasternodePayeeVotes, read.mapMasternodeBlocks);
    for (const auto& [hash, vote] : read.mapMasternodePayeeVotes)
        ++read.mapVotesOfVoters[{vote.nBlockHeight, vote.vin.prevout}];
    // The counts go on from here.
    for (const auto& [nHeight, tally] : read.mapMasternodeBlocks)
        for (const CPayeeVotes& payee : tally.vecPayments)
            if (payee.nVotes < 1 || static_cast<size_t>(payee.nVotes) > read.mapMasternodePayeeVotes.size())
                ThrowStreamFailure("CPaymentVotes : more votes counted than there are");

    LOCK(cs);
    mapMasternodePayeeVotes = std::move(read.mapMasternodePayeeVotes);
    mapMasternodeBlocks = std::move(read.mapMasternodeBlocks);
    mapVotesOfVoters = std::move(read.mapVotesOfVoters);
}

std::string CPaymentVotes::ToString() const
{
    LOCK(cs);
    return FormatString("Votes: %d, Blocks: %d", mapMasternodePayeeVotes.size(), mapMasternodeBlocks.size());
}
