/*
 * Builds the hash that identifies a vote and the text its masternode signs. The hash covers all of
 * `vin`, the text only its outpoint.
 */
#include "governance/votes.h"

#include "foundation/version.h"
#include "hashing/hashing_stream.h"

std::string VoteChoiceText(int32_t nVote)
{
    return nVote == VOTE_YES ? "YES" : nVote == VOTE_NO ? "NO" : "ABSTAIN";
}

uint256 CBudgetVote::GetHash() const
{
    return (CHashingStream(STREAM_HASH, PROTOCOL_VERSION) << vin << nProposalHash << nVote << nTime).GetHash();
}

std::string CBudgetVote::SignedText() const
{
    // The numbers follow each other without a separator: choice 1 at time 1500 ends in "11500".
    return vin.prevout.ToShortText() + nProposalHash.ToText() + std::to_string(nVote) + std::to_string(nTime);
}

uint256 CFinalizedBudgetVote::GetHash() const
{
    return (CHashingStream(STREAM_HASH, PROTOCOL_VERSION) << vin << nBudgetHash << nTime).GetHash();
}

std::string CFinalizedBudgetVote::SignedText() const
{
    return vin.prevout.ToShortText() + nBudgetHash.ToText() + std::to_string(nTime);
}
