#pragma once

#include "chaindata/transaction.h"
#include "foundation/uint256.h"
#include "masternode/message_signer.h"

#include <cstdint>
#include <string>
#include <vector>

enum VoteChoice : int32_t
{
    VOTE_ABSTAIN = 0, // as is any other number
    VOTE_YES = 1,
    VOTE_NO = 2,
};

// "YES", "NO" or "ABSTAIN".
std::string VoteChoiceText(int32_t nVote);

// "mvote" and "mcvote": what a masternode says about a proposal, signed with its key.
struct CBudgetVote
{
    CTxIn vin = {}; // the collateral
    uint256 nProposalHash = {};
    int32_t nVote = VOTE_ABSTAIN;
    int64_t nTime = 0; // seconds since 1970
    std::vector<unsigned char> vchSig = {};

    const uint256& GetObjectHash() const { return nProposalHash; }
    int32_t GetChoice() const { return nVote; }
    uint256 GetHash() const; // the signature is no part of it
    std::string SignedText() const;

    SERIALIZE_FIELDS(vin, nProposalHash, nVote, nTime, vchSig)
};

using CCommunityVote = CBudgetVote;

// "fbvote": a masternode agrees with a final budget.
struct CFinalizedBudgetVote
{
    CTxIn vin = {};
    uint256 nBudgetHash = {};
    int64_t nTime = 0;
    std::vector<unsigned char> vchSig = {};

    const uint256& GetObjectHash() const { return nBudgetHash; }
    int32_t GetChoice() const { return VOTE_YES; }
    uint256 GetHash() const;
    std::string SignedText() const;

    SERIALIZE_FIELDS(vin, nBudgetHash, nTime, vchSig)
};

// False when the key is invalid.
template<typename Vote>
bool SignVote(Vote& vote, const CKey& key)
{
    return SignMessage(vote.SignedText(), key, vote.vchSig);
}
