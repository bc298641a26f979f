#pragma once

#include "chaindata/script.h"
#include "chaindata/transaction.h"
#include "foundation/amount.h"
#include "foundation/uint256.h"
#include "governance/votes.h"
#include "masternode/synchronisation.h"
#include "net/message.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

// What people propose, and masternodes vote on. CVotedObjects keeps them, with their votes. Each kind has two forms:
// that of its message, and that of its file, in which the votes follow.
//
// Names, addresses and descriptions are as strangers sent them: SanitizeText when they are shown or logged.

// How a kind travels, and what it costs.
struct CVotedKind
{
    const char* strObject; // the message with one
    const char* strVote;
    const char* strRequest; // which asks a peer for one by its hash, or for all
    int nObjectType;        // of its inventory
    int nVoteType;
    MasternodeAsset asset;
    int32_t nCountedItem; // in "ssc"
    CAmount nFee;
    bool fStays; // also when it is voted away
    const char* strLogCategory;
};

// The first block above this one that can pay for what was voted on: a superblock.
int NextCycleStart(int nHeight);
// How many blocks before its cycle a final budget can be made.
int GetFinalizationBlocks();
// In one of so many blocks, by chance, a node that makes final budgets may pay for one.
int GetFinalizationTurnBlocks();
// How many blocks a new proposal needs at least until a final budget can pay it.
int64_t GetProposalLeadBlocks();

// "mprop": asks for money in one block of each budget cycle.
struct CBudgetProposal
{
    using Vote = CBudgetVote;
    static std::string UnknownText(const uint256&) { return "Proposal not found!"; }
    static constexpr CVotedKind kKind{
        .strObject = "mprop",
        .strVote = "mvote",
        .strRequest = "mnvs",
        .nObjectType = MSG_BUDGET_PROPOSAL,
        .nVoteType = MSG_BUDGET_VOTE,
        .asset = MASTERNODE_SYNC_BUDGET,
        .nCountedItem = 10,
        .nFee = 50 * UNITS_PER_COIN,
        .fStays = false,
        .strLogCategory = "mnbudget",
    };

    std::string strProposalName = "unknown";
    std::string strURL = {};
    int64_t nTime = 0; // of the block with the fee; 0 while there is none
    int32_t nBlockStart = 0;
    int32_t nBlockEnd = 0;
    CAmount nAmount = 0; // for each cycle
    CScript address = {};
    uint256 nFeeTXHash = {};

    // Only of what people vote on: neither time nor fee.
    uint256 GetHash() const;
    // What the reasons of a refusal begin with.
    std::string GetTitle() const;
    // All rules but those about fee and votes. False with the reason.
    bool IsValid(std::string& strError, const std::string& strTitle, int nTipHeight) const;

    int64_t GetStartCycleBlock() const;
    int64_t GetTotalPaymentCount() const;
    int64_t GetRemainingPaymentCount(int nTipHeight) const;
    CAmount GetTotalPayment() const; // at most what 64 bits hold
    // Paid for long enough ago for people to have seen it.
    bool IsEstablished() const;

    SERIALIZE_FIELDS(LimitedString(strProposalName, 20), LimitedString(strURL, 64), nTime, nBlockStart, nBlockEnd,
                     nAmount, address, nFeeTXHash)
    struct CFileForm
    {
        CBudgetProposal& p;
        SERIALIZE_FIELDS(LimitedString(p.strProposalName, 20), LimitedString(p.strURL, 64), p.nTime, p.nBlockStart,
                         p.nBlockEnd, p.nAmount, p.address, p.nTime, p.nFeeTXHash)
    };
};

// The end of a proposal with so many payments. None when the record cannot hold it.
std::optional<int32_t> ProposalBlockEnd(int32_t nBlockStart, int64_t nPaymentCount);

struct CBudgetPaymentItem
{
    uint256 nProposalHash;
    CScript payee;
    CAmount nAmount = 0;

    bool operator==(const CBudgetPaymentItem&) const = default;

    SERIALIZE_FIELDS(payee, nAmount, nProposalHash)
};

// "fbs": says which proposal each block of a cycle pays, from the cycle's first block on.
struct CFinalizedBudget
{
    using Vote = CFinalizedBudgetVote;
    static std::string UnknownText(const uint256& hash) { return "Finalized Budget " + hash.ToText() + " not found!"; }
    static constexpr CVotedKind kKind{
        .strObject = "fbs",
        .strVote = "fbvote",
        .strRequest = "mnvs",
        .nObjectType = MSG_BUDGET_FINALIZED,
        .nVoteType = MSG_BUDGET_FINALIZED_VOTE,
        .asset = MASTERNODE_SYNC_BUDGET,
        .nCountedItem = 11,
        .nFee = 50 * UNITS_PER_COIN,
        .fStays = false,
        .strLogCategory = "mnbudget",
    };
    static constexpr size_t MAX_PAYMENTS = 100;

    std::string strBudgetName = {};
    int32_t nBlockStart = 0;
    std::vector<CBudgetPaymentItem> vecBudgetPayments = {};
    uint256 nFeeTXHash = {};
    int64_t nTime = 0; // of the block with the fee; 0 while there is none

    uint256 GetHash() const;
    bool IsValid(std::string& strError, const std::string& strTitle, int nTipHeight) const;

    int64_t GetBlockStart() const { return nBlockStart; }
    int64_t GetBlockEnd() const { return GetBlockStart() + static_cast<int64_t>(vecBudgetPayments.size()) - 1; }
    // None when the block is not one of this budget.
    std::optional<CBudgetPaymentItem> GetPaymentByBlock(int64_t nBlockHeight) const;
    // Whether it is for the same cycle and makes these payments, in whatever order.
    bool PaysTheSame(const CFinalizedBudget& other) const;

    SERIALIZE_FIELDS(LimitedString(strBudgetName, 20), nBlockStart, vecBudgetPayments, nFeeTXHash)
    struct CFileForm
    {
        CFinalizedBudget& b;
        bool fAutoChecked = false; // nobody needs it any more
        SERIALIZE_FIELDS(LimitedString(b.strBudgetName, 20), b.nFeeTXHash, b.nTime, b.nBlockStart, b.vecBudgetPayments,
                         fAutoChecked)
    };
};

// "mcprop": asks for an opinion.
struct CCommunityProposal
{
    using Vote = CCommunityVote;
    static std::string UnknownText(const uint256&) { return "Proposal not found!"; }
    static constexpr CVotedKind kKind{
        .strObject = "mcprop",
        .strVote = "mcvote",
        .strRequest = "mncvs",
        .nObjectType = MSG_COMMUNITY_PROPOSAL,
        .nVoteType = MSG_COMMUNITY_VOTE,
        .asset = MASTERNODE_SYNC_COMMUNITY,
        .nCountedItem = 20,
        .nFee = 25 * UNITS_PER_COIN,
        .fStays = true,
        .strLogCategory = "mncommunityvote",
    };

    std::string strProposalName = "unknown";
    std::string strDescription = "unknown";
    int64_t nTime = 0; // of the block with the fee; 0 while there is none
    int32_t nBlockEnd = 0;
    uint256 nFeeTXHash = {};

    uint256 GetHash() const;
    std::string GetTitle() const;
    bool IsEstablished() const; // as that of a budget proposal
    // Whatever it says.
    bool IsValid(std::string&, const std::string&, int) const { return true; }

    SERIALIZE_FIELDS(LimitedString(strProposalName, 20), LimitedString(strDescription, 160), nTime, nBlockEnd,
                     nFeeTXHash)
    struct CFileForm
    {
        CCommunityProposal& p;
        SERIALIZE_FIELDS(LimitedString(p.strProposalName, 20), LimitedString(p.strDescription, 160), p.nBlockEnd,
                         p.nTime, p.nFeeTXHash)
    };
};
