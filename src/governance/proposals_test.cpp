/*
 * Checks what IsValid accepts and refuses for budget proposals and final budgets, how payments are
 * counted, and which text a vote signs. Proposal and Budget build objects that pass on the
 * regression-test network, where a cycle has 144 blocks. Each case changes a new copy, and
 * ReasonAgainst turns the verdict into a text to compare. The network has to be selected before
 * the rules are asked, as cycles and limits depend on it.
 */
#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/data_stream.h"
#include "foundation/encodings.h"
#include "governance/governance_for_tests.h"
#include "governance/proposals.h"
#include "script/standard.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <limits>

namespace {

const CScript kPayee = BuildScriptForDestination(CKeyID(num160(7)));

// One payment: 288 starts a cycle, and 433 = 288 + 145 is the end that ProposalBlockEnd gives for
// a count of one.
CBudgetProposal Proposal()
{
    return {.strProposalName = "tea",
            .strURL = "tea.example",
            .nTime = 1'799'999'000,
            .nBlockStart = 288,
            .nBlockEnd = 433,
            .nAmount = 10 * UNITS_PER_COIN,
            .address = kPayee,
            .nFeeTXHash = uint256(5)};
}

// The same payment in nPayments successive blocks: 101 of them run from block 288 to 388.
CFinalizedBudget Budget(size_t nPayments = 1)
{
    const CBudgetPaymentItem payment{.nProposalHash = uint256(3), .payee = kPayee, .nAmount = 10 * UNITS_PER_COIN};
    return {.strBudgetName = "main",
            .nBlockStart = 288,
            .vecBudgetPayments = std::vector<CBudgetPaymentItem>(nPayments, payment),
            .nFeeTXHash = uint256(6),
            .nTime = 1'799'999'500};
}

// The verdict decides, so text that an accepted object leaves in strReason is dropped. The title
// "It " shows which reasons carry a prefix.
template<typename Object>
std::string ReasonAgainst(const Object& object, int nTipHeight = 290)
{
    std::string strReason = "none";
    return object.IsValid(strReason, "It ", nTipHeight) ? "none" : strReason;
}

TEST(Proposals, KeepTheRules)
{
    SelectNetworkParams(NET_REGTEST);
    // Limits are tried from both sides: 10 coins pass and a unit less fails; 4536 coins pass and a
    // unit more fails. The upper limit depends on the start, so the same 10 coins are too much at
    // 144.
    const struct
    {
        std::function<void(CBudgetProposal&)> Change;
        std::string strReason;
    } kCases[] = {
        {[](CBudgetProposal&) {}, "none"},
        {[](CBudgetProposal& p) { p.nBlockStart = -1; }, "Invalid Proposal"},
        {[](CBudgetProposal& p) { p.nBlockEnd = 287; }, "It Invalid nBlockEnd (end before start)"},
        {[](CBudgetProposal& p) { --p.nAmount; }, "It Invalid nAmount"},
        {[](CBudgetProposal& p) { p.nAmount = std::numeric_limits<CAmount>::max(); }, "It Payment more than max"},
        {[](CBudgetProposal& p) { p.nAmount = 4536 * UNITS_PER_COIN; }, "none"},
        {[](CBudgetProposal& p) { p.nAmount = 4536 * UNITS_PER_COIN + 1; }, "It Payment more than max"},
        {[](CBudgetProposal& p) { p.nBlockStart = 144; }, "It Payment more than max"},
        {[](CBudgetProposal& p) { p.address.clear(); }, "It Invalid Payment Address"},
        {[](CBudgetProposal& p) { p.address << OP_CHECKSIG; }, "It Invalid Payment Address"},
        {[](CBudgetProposal& p) { p.address = BuildScriptForDestination(CScriptID(num160(7))); },
         "It Multisig is not currently supported."},
        {[](CBudgetProposal& p) { p.nBlockStart = p.nBlockEnd = std::numeric_limits<int32_t>::max(); }, "none"},
    };
    for (const auto& [Change, strReason] : kCases) {
        CBudgetProposal proposal = Proposal();
        Change(proposal);
        EXPECT_EQ(ReasonAgainst(proposal), strReason);
    }
    // The proposal ends at 433, and a tip at that very height is already too late.
    EXPECT_EQ(ReasonAgainst(Proposal(), 432), "none");
    EXPECT_EQ(ReasonAgainst(Proposal(), 433), "It Invalid nBlockEnd (433) < current height (433)");
}

TEST(Proposals, CountTheirPayments)
{
    SelectNetworkParams(NET_MAIN);
    // Each payment adds a cycle and one block: 86,400 + 43,201 = 129,601.
    EXPECT_EQ(ProposalBlockEnd(86'400, 1), 129'601) << "a block more than a cycle: all nodes hash it so";
    EXPECT_EQ(ProposalBlockEnd(86'400, 0), std::nullopt);
    // 49,708 * 43,201 = 2,147,435,308 still fits in 32 bits. With a start of 86,400 the sum passes
    // 2,147,483,647, so there is no end.
    EXPECT_EQ(ProposalBlockEnd(0, 49'708), 2'147'435'308);
    EXPECT_EQ(ProposalBlockEnd(86'400, 49'708), std::nullopt);
    // Multiplied by a cycle, this count would not even fit in 64 bits.
    EXPECT_EQ(ProposalBlockEnd(0, std::numeric_limits<int64_t>::max()), std::nullopt);

    SelectNetworkParams(NET_REGTEST);
    CBudgetProposal proposal = Proposal();
    // The end is 288 + 3 * 145 = 723. The extra blocks do not make a fourth payment, as 435 / 144
    // is still 3.
    proposal.nBlockEnd = *ProposalBlockEnd(288, 3);
    EXPECT_EQ(proposal.GetTotalPaymentCount(), 3);
    EXPECT_EQ(proposal.GetTotalPayment(), 30 * UNITS_PER_COIN);
    // Payments fall at 288, 432 and 576. A tip at such a height has that payment behind it.
    const std::pair<int, int> kRemaining[] = {{100, 3}, {287, 3}, {288, 2}, {432, 1}, {576, 0}, {9999, 0}};
    for (const auto& [nHeight, nCount] : kRemaining)
        EXPECT_EQ(proposal.GetRemainingPaymentCount(nHeight), nCount) << nHeight;
}

TEST(FinalBudgets, KeepTheRules)
{
    SelectNetworkParams(NET_REGTEST);
    // The end is judged before the count: 101 payments end 100 blocks after the start and fail by
    // their count, 102 fail by their end.
    const struct
    {
        std::function<void(CFinalizedBudget&)> Change;
        std::string strReason;
    } kCases[] = {
        {[](CFinalizedBudget&) {}, "none"},
        {[](CFinalizedBudget& b) { b = Budget(0); }, "none"},
        {[](CFinalizedBudget& b) { b = Budget(100); }, "none"},
        {[](CFinalizedBudget& b) { b = Budget(101); }, "Invalid budget payments count (too many)"},
        {[](CFinalizedBudget& b) { b = Budget(102); }, "Invalid BlockEnd"},
        {[](CFinalizedBudget& b) { ++b.nBlockStart; }, "Invalid BlockStart"},
        {[](CFinalizedBudget& b) { b.strBudgetName.clear(); }, "Invalid Budget Name"},
        {[](CFinalizedBudget& b) { b.nBlockStart = 0; }, "It Invalid BlockStart == 0"},
        {[](CFinalizedBudget& b) { b.nBlockStart = -144; }, "It Invalid BlockStart == 0"},
        {[](CFinalizedBudget& b) { b.vecBudgetPayments[0].nAmount = 4536 * UNITS_PER_COIN + 1; },
         "It Invalid Payout (more than max)"},
        // Every block at such a height would be invalid, and the chain would stop.
        {[](CFinalizedBudget& b) { b.vecBudgetPayments[0].nAmount = 0; }, "It Invalid Payout (more than max)"},
        {[](CFinalizedBudget& b) {
             b = Budget(2);
             // Both amounts add up to zero, so a look at the total alone would miss the negative
             // one.
             b.vecBudgetPayments[0].nAmount = -b.vecBudgetPayments[1].nAmount;
         },
         "It Invalid Payout (more than max)"},
        {[](CFinalizedBudget& b) {
             b = Budget(3);
             // Wrapped to 64 bits, twice the maximum is -2. The third payment would bring the sum
             // to 10 coins less 2 units, which is below the limit.
             b.vecBudgetPayments[0].nAmount = b.vecBudgetPayments[1].nAmount = std::numeric_limits<CAmount>::max();
         },
         "It Invalid Payout (more than max)"},
        {[](CFinalizedBudget& b) { b.vecBudgetPayments[0].payee << OP_CHECKMULTISIG; },
         "It Invalid Payout (no address)"},
    };
    for (const auto& [Change, strReason] : kCases) {
        CFinalizedBudget budget = Budget();
        Change(budget);
        EXPECT_EQ(ReasonAgainst(budget), strReason);
    }
    EXPECT_EQ(ReasonAgainst(Budget(), 575), "none");
    // Two cycles after its only payment, 288 + 2 * 144 = 576, the budget is obsolete.
    EXPECT_EQ(ReasonAgainst(Budget(), 576), "It (ends at block 288) too old and obsolete");
}

TEST(Votes, AreSignedTexts)
{
    const CBudgetVote vote{.vin = CTxIn(uint256(1), 0), .nProposalHash = uint256(2), .nVote = -7, .nTime = -5};
    // Hash, vote and time follow each other without separators: the hyphens before 7 and 5 are
    // minus signs.
    EXPECT_EQ(vote.SignedText(), std::string(63, '0') + "1-0" + std::string(63, '0') + "2-7-5");
    const CFinalizedBudgetVote approval{.vin = vote.vin, .nBudgetHash = uint256(2), .nTime = 5};
    EXPECT_EQ(approval.SignedText(), std::string(63, '0') + "1-0" + std::string(63, '0') + "25");
}

} // namespace
