/*
 * Checks CBudgetManager against a chain, masternodes and a clock that CTestGovernance simulates.
 * The fixture makes proposals and final budgets out of small numbers, lets the first so many
 * masternodes vote, and turns what ListBlockPayments answers back into a string of these numbers,
 * so that a test reads as "who may be paid at this height". Most cases put rival budgets a vote or
 * two on either side of a limit. A random model then repeats the rules for rivals by simpler means
 * and must agree block by block. The last test pins hashes and the bytes of the file. Votes have
 * to follow the budget they are for, except where a test wants early ones.
 */
#include "foundation/random.h"
#include "governance/budget_manager.h"
#include "governance/governance_for_tests.h"
#include "masternode/cache_file_for_tests.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

CScript Payee(uint64_t n)
{
    // The number itself serves as the key hash, so each number has a script of its own, and
    // Payments() can find the number again by comparing scripts.
    return BuildScriptForDestination(CKeyID(num160(n)));
}

// The first cycle that pays begins at height 288.
class Budgets : public testing::Test, protected CTestGovernance
{
protected:
    // With the usual 40 masternodes a budget needs three votes to be paid at all, and a rival is
    // out once it is four votes behind the best. Most numbers in the tests below follow from these
    // two limits.
    explicit Budgets(uint32_t nMasternodes = 40) : CTestGovernance(nMasternodes) {}

    static CBudgetProposal Proposal(uint64_t n, int nCoins = 10, int nPayments = 1)
    {
        return {.strProposalName = "p" + std::to_string(n),
                .nBlockStart = 288,
                .nBlockEnd = *ProposalBlockEnd(288, nPayments),
                .nAmount = nCoins * UNITS_PER_COIN,
                .address = Payee(n)};
    }
    uint256 Propose(const CBudgetProposal& proposal) { return Add(manager.proposals, proposal); }

    // Pays the proposals of Proposal() with these numbers.
    static CFinalizedBudget Budget(const std::vector<uint64_t>& vNumbers, int nPayments = 1)
    {
        // The proposals are built anew here, not looked up, so they need not have been proposed.
        // Where a test compares with real ones, coins and nPayments must be the same as there,
        // since nPayments moves nBlockEnd and so changes the record that is hashed.
        CFinalizedBudget budget{.strBudgetName = "main", .nBlockStart = 288};
        for (const uint64_t n : vNumbers) {
            const CBudgetProposal proposal = Proposal(n, 10, nPayments);
            budget.vecBudgetPayments.push_back({proposal.GetHash(), proposal.address, proposal.nAmount});
        }
        return budget;
    }
    // The voters are masternodes 0 to nVotes - 1, so the next new voter has the index nVotes.
    // Several budgets may have the same voters: a vote for one does not take away that for
    // another.
    uint256 Decide(const CFinalizedBudget& budget, size_t nVotes = 0)
    {
        const uint256 hash = Add(manager.finalBudgets, budget);
        for (size_t n = 0; n < nVotes; ++n)
            Approve(hash, n);
        return hash;
    }
    // Expects the vote to be counted as new, so the budget must be known already and the
    // masternode must not have voted for it before.
    void Approve(const uint256& hash, size_t nMasternode)
    {
        std::string strError;
        EXPECT_EQ(manager.finalBudgets.AddVote(
                      Signed(CFinalizedBudgetVote{.nBudgetHash = hash}, vMasternodes[nMasternode]), strError),
                  VoteVerdict::Counted)
            << strError;
    }
    void Support(const uint256& hash, size_t nVotes, VoteChoice choice = VOTE_YES)
    {
        std::string strError;
        for (size_t n = 0; n < nVotes; ++n)
            EXPECT_EQ(manager.proposals.AddVote(
                          Signed(CBudgetVote{.nProposalHash = hash, .nVote = choice}, vMasternodes[n]), strError),
                      VoteVerdict::Counted)
                << strError;
    }

    // Can only add blocks: nHeight must not lie below the tip. From 270 to 287 it adds 17, and the
    // next block is then the first of the cycle.
    void GrowTo(int nHeight) { chain.AddBlocks(nHeight - chain.GetTip()->nHeight); }
    // The first letter of whom each may pay; "?" when nobody can know.
    std::string Payments(int nHeight, const CBlockIndex* pindexBelow = nullptr) const
    {
        const auto payments = manager.ListBlockPayments(nHeight, pindexBelow ? *pindexBelow : *chain.GetTip());
        if (!payments)
            return "?";
        // Stays empty when nothing may be paid, which differs from "?", when the answer itself is
        // missing. Only payees 0 to 9 are recognised; the order is that of the manager's list.
        std::string strNumbers;
        for (const CBudgetPayment& payment : payments->payments)
            for (uint64_t n = 0; n < 10; ++n)
                if (payment.txout.scriptPubKey == Payee(n))
                    strNumbers += std::to_string(n);
        return strNumbers;
    }
    // The height must be one whose payments can be known, as the optional is read without a look.
    CBlockBudget::Demand DemandAt(int nHeight) const
    {
        return manager.ListBlockPayments(nHeight, *chain.GetTip())->demand;
    }

    CBudgetManager manager{world};
};

// By votes the order is p6, p3, p2, which take 10 + 100 + 500 = 610 coins. The 4000 of p1 would
// make 4610, above the 4536 that a cycle has, so p1 is left out; the 30 of p5 still fit. p1 and p5
// have five votes each, but whichever comes first, the result is the same.
TEST_F(Budgets, PayWhatMasternodesWant)
{
    // With 40 masternodes, more than four have to be for it than against it.
    const struct
    {
        CBudgetProposal proposal;
        size_t nYeas;
        bool fPaid;
    } kCases[] = {
        {Proposal(1, 4000), 5, false}, // no place is left for it
        {Proposal(2, 500), 6, true},   {Proposal(3, 100), 7, true}, {Proposal(4, 10), 4, false},
        {Proposal(5, 30, 2), 5, true}, {Proposal(6, 10), 40, true},
    };
    std::vector<uint256> expected;
    for (const auto& [proposal, nYeas, fPaid] : kCases)
        Support(Propose(proposal), nYeas);
    // Has plenty of votes, but begins one cycle later, at 288 + 144 = 432, so the next cycle must
    // not pay it.
    CBudgetProposal later = Proposal(7);
    later.nBlockStart = 432;
    later.nBlockEnd = *ProposalBlockEnd(432, 1);
    Support(Propose(later), 30);
    EXPECT_THAT(manager.GetBudget(), IsEmpty()) << "people have not seen them yet";
    Pass(1000);
    std::vector<std::string> names;
    for (const auto& stored : manager.GetBudget())
        names.push_back(stored.object.strProposalName);
    EXPECT_EQ(names.size(), 4);
    EXPECT_EQ(std::vector<std::string>(names.begin(), names.begin() + 3), (std::vector<std::string>{"p6", "p3", "p2"}));
}

// 101 proposals of 10 coins ask for 1010, far less than a cycle has, and five votes are enough for
// each. So it is the number of payments that cuts off the last one, not the money.
TEST_F(Budgets, HaveRoomForAHundredProposals)
{
    CVotedFile<CBudgetProposal> file;
    for (uint64_t n = 0; n < 101; ++n) {
        CBudgetProposal proposal = Proposal(n);
        // Old enough to count at once, as Import brings the proposals in without waiting for
        // people to see them.
        proposal.nTime = GetTime() - 1000;
        const uint256 hash = proposal.GetHash();
        file.mapObjects[hash].object = proposal;
        for (size_t i = 0; i < 5; ++i)
            file.mapObjects[hash].mapVotes[uint256(i)] = {vMasternodes[i].vin, hash, VOTE_YES, GetTime()};
    }
    manager.proposals.Import(file);
    EXPECT_EQ(manager.GetBudget().size(), 100) << "a final budget with more is invalid";
}

TEST_F(Budgets, PayNothingWithoutTheirFee)
{
    Decide(Budget({1}), 20);
    GrowTo(287);
    EXPECT_EQ(Payments(288), "1");
    chain.Replace(40); // the fee is back in the pool
    manager.finalBudgets.CheckAndRemove();
    EXPECT_EQ(Payments(288), "");
}

TEST_F(Budgets, HaveRefusedBlocksJudgedAnewWhenTheirVotesChange)
{
    FinishSync();
    const CFinalizedBudget budget = Paid(Budget({1}));
    chain.AddBlocks(3);
    // Hides the fixture's Approve, which would fail here: these votes come before their budget and
    // cannot be counted yet.
    const auto Approve = [&](const uint256& hash) {
        std::string strError;
        manager.finalBudgets.AddVote(Signed(CFinalizedBudgetVote{.nBudgetHash = hash}, vMasternodes[0]), strError,
                                     true);
    };
    const auto CountRetries = [&] {
        manager.NewBlock(chain.GetTip()->nHeight);
        // Sets the counter back to zero while reading it, so each call tells only of the retries
        // that its own NewBlock caused.
        return std::exchange(transactions.nRetries, 0);
    };
    Approve(uint256(1));
    Approve(budget.GetHash());
    EXPECT_EQ(CountRetries(), 0) << "nobody knows yet what they are for";
    std::string strError;
    ASSERT_TRUE(manager.finalBudgets.Add(budget, strError)) << strError;
    // Adding the budget gives its waiting vote a meaning, which is one change and one retry. The
    // next block brings no further change and so no retry; the vote for the unknown hash 1 never
    // causes one.
    EXPECT_EQ(CountRetries(), 1);
    EXPECT_EQ(CountRetries(), 0);
}

TEST_F(Budgets, NeedATwentiethOfTheMasternodes)
{
    GrowTo(280);
    const uint256 hash = Decide(Budget({1, 2}), 2);
    EXPECT_EQ(Payments(288), "");
    Approve(hash, 2);
    EXPECT_EQ(Payments(287), "");
    // The chain ends at 280, so nothing of the cycle is paid yet, and each height shows the
    // payment at its own place in the budget: 288 the first, 289 the second, 290 none.
    EXPECT_EQ(Payments(288), "1");
    EXPECT_EQ(Payments(289), "2");
    EXPECT_EQ(Payments(290), "");
    EXPECT_EQ(Payments(432), "");
    Unlist(vMasternodes[0]);
    Unlist(vMasternodes[1]);
    // One of the three votes is left, which is too few even for the 38 masternodes that remain.
    EXPECT_EQ(Payments(288), "") << "votes go with their masternodes";

    transactions.fTransactionIndex = false;
    EXPECT_EQ(Payments(288), "?");
    // A budget has at most 100 payments, which take the blocks 288 to 387. For 388 the answer is
    // therefore known even when the budgets themselves cannot be checked.
    EXPECT_EQ(Payments(388), "") << "no cycle pays so late";
}

// The best has 20 votes. With 17 the second is three behind and stays; with 16 the third is
// exactly four behind, a full tenth, and is out.
TEST_F(Budgets, MayHaveRivalsLessThanATenthBehind)
{
    GrowTo(270);
    Decide(Budget({1}), 20);
    Decide(Budget({2}), 17); // with 40 masternodes, four are a tenth
    Decide(Budget({3}), 16);
    EXPECT_EQ(Payments(288), "12");
}

// The third is only three votes behind the best, which would do for a rival, but its two votes are
// below the three that any budget needs. The second has just these three.
TEST_F(Budgets, HaveNoRivalsThatNobodyWants)
{
    GrowTo(270);
    Decide(Budget({1}), 5);
    Decide(Budget({2}), 3);
    Decide(Budget({3}), 2);
    EXPECT_EQ(Payments(288), "12") << "a tenth behind is not enough: it is no budget without a twentieth";
}

// Nodes do not all notice in the same block that a masternode is gone.
TEST_F(Budgets, AreNotPaidWhenOneMasternodeLessDropsThem)
{
    GrowTo(270);
    Decide(Budget({1}), 20);
    const uint256 hashLonger = Decide(Budget({1, 2}), 17);
    Approve(hashLonger, 39);
    EXPECT_EQ(Payments(289), "2");
    EXPECT_EQ(DemandAt(289), CBlockBudget::ALLOWED);
    Approve(hashLonger, 38);
    EXPECT_EQ(DemandAt(289), CBlockBudget::WANTED);
    Unlist(vMasternodes[39]);
    EXPECT_EQ(Payments(289), "2");
    // Now 17 votes stand against 20, and a tenth of 38 masternodes, rounded down, is three. Three
    // behind is no longer less than that, so the longer budget is out.
    Unlist(vMasternodes[38]);
    EXPECT_EQ(Payments(289), "");
}

struct FewMasternodes : Budgets
{
    FewMasternodes() : Budgets(7) {}
};

// A tenth of seven masternodes rounds down to nothing, which would leave no room for rivals. One
// vote behind still counts, so 6 stays beside 7; two behind does not, so 5 is out.
TEST_F(FewMasternodes, HaveBudgetsToo)
{
    GrowTo(270);
    Decide(Budget({1}), 7);
    Decide(Budget({2}), 6);
    Decide(Budget({3}), 5);
    EXPECT_EQ(Payments(288), "12") << "one vote alone must not decide between them";
}

// Whoever knows one vote less has dropped the rival, and takes no block with its payments.
TEST_F(FewMasternodes, MayHaveALongerRival)
{
    GrowTo(270);
    Decide(Budget({1}), 6);
    const uint256 hashRival = Decide(Budget({1, 2}), 5);
    // Both budgets pay the same at 288, so it does not matter which of them a node prefers, and
    // the payment can be required. At 289 only the rival pays.
    EXPECT_EQ(DemandAt(288), CBlockBudget::REQUIRED);
    EXPECT_EQ(Payments(289), "2");
    EXPECT_EQ(DemandAt(289), CBlockBudget::ALLOWED);
    Approve(hashRival, 5);
    EXPECT_EQ(DemandAt(289), CBlockBudget::WANTED);
    Approve(hashRival, 6);
    // The shorter budget, with six votes against seven, is still a rival and pays nothing at 289.
    // A block without a payment has to remain valid, so the demand does not rise to REQUIRED.
    EXPECT_EQ(DemandAt(289), CBlockBudget::WANTED) << "the shorter one is still there";
}

// The number of votes from which on blocks may pay a budget, new ones do, and all have to.
struct CBudgetSteps
{
    uint32_t nMasternodes;
    size_t nAllowed, nWanted, nRequired;
};

class BudgetSteps : public Budgets, public testing::WithParamInterface<CBudgetSteps>
{
protected:
    BudgetSteps() : Budgets(GetParam().nMasternodes) {}
};

TEST_P(BudgetSteps, LieBetweenNobodyAndAll)
{
    const auto [nMasternodes, nAllowed, nWanted, nRequired] = GetParam();
    GrowTo(270);
    const uint256 hash = Decide(Budget({1}));
    // Adds one vote per round and looks at the budget before each. With 40 masternodes it is paid
    // from 3 votes on, wanted from 5 to 8 and required at 9, where the loop ends; where nothing is
    // ever required, it ends when all have voted.
    for (size_t nVotes = 0;; ++nVotes) {
        SCOPED_TRACE(nVotes);
        EXPECT_EQ(Payments(288), nVotes < nAllowed ? "" : "1");
        EXPECT_EQ(DemandAt(288), nVotes < nWanted     ? CBlockBudget::ALLOWED
                                 : nVotes < nRequired ? CBlockBudget::WANTED
                                                      : CBlockBudget::REQUIRED);
        if (nVotes == std::min<size_t>(nMasternodes, nRequired))
            break;
        Approve(hash, nVotes);
    }
}

// Larger than any number of masternodes in the table, so the loop never gets there.
constexpr size_t kNever = 1000;

INSTANTIATE_TEST_SUITE_P(Networks, BudgetSteps,
                         testing::ValuesIn(std::vector<CBudgetSteps>{{1, 1, 1, kNever},
                                                                     {2, 2, 2, kNever},
                                                                     {3, 2, 3, kNever},
                                                                     {4, 2, 3, kNever},
                                                                     {5, 2, 3, 5},
                                                                     {10, 2, 3, 5},
                                                                     {19, 2, 3, 5},
                                                                     {20, 2, 3, 5},
                                                                     {21, 2, 3, 5},
                                                                     {25, 2, 3, 6},
                                                                     {30, 2, 4, 7},
                                                                     {40, 3, 5, 9},
                                                                     {100, 6, 11, 21}}));

// Both budgets have 20 votes, so either may be listed first. At 289 the second one wants to pay 1,
// whom the block before has paid, so only 2 is left. At 291 both want 3, who is paid as well.
TEST_F(Budgets, PayNobodyTwice)
{
    GrowTo(270);
    Decide(Budget({1, 2, 3, 3}), 20);
    Decide(Budget({2, 1, 4, 3}), 20);
    GrowTo(287);
    EXPECT_THAT(Payments(288), testing::AnyOf("12", "21"));
    AddBlock(CTxOut(10 * UNITS_PER_COIN, Payee(1)));
    const CBlockIndex* pindexFirst = chain.GetTip();
    EXPECT_EQ(Payments(289), "2");
    EXPECT_EQ(Payments(289), "2") << "to ask changes nothing";
    AddBlock(CTxOut(10 * UNITS_PER_COIN, Payee(2)));
    EXPECT_THAT(Payments(290), testing::AnyOf("34", "43"));
    AddBlock(CTxOut(10 * UNITS_PER_COIN, Payee(3)));
    EXPECT_EQ(Payments(291), "") << "it is a masternode's turn";
    // What was paid is read from the branch below the block that is asked about, not from the tip,
    // so the answers for earlier heights stay as they were.
    EXPECT_EQ(Payments(289, pindexFirst), "2");
    EXPECT_THAT(Payments(288, pindexFirst->pprev), testing::AnyOf("12", "21"));

    chain.Replace(3);
    EXPECT_EQ(chain.GetTip()->nHeight, 290);
    // Both budgets want 3 here, and none of the replaced blocks paid anybody. Two equal payments
    // are listed as one.
    EXPECT_EQ(Payments(291), "3") << "the new branch has paid nobody";
}

// Blocks show only address and amount, so payments that look alike can be told apart only by their
// count. Two proposals are due the same output: 288 and 289 pay one each. At 290 the first
// proposal comes again, but two such outputs are paid already, so nothing is due.
TEST_F(Budgets, CountEqualPaymentsToOneAddress)
{
    GrowTo(270);
    CFinalizedBudget budget = Budget({1, 1, 1, 2});
    budget.vecBudgetPayments[1].nProposalHash = uint256(77); // another proposal of the same person
    Decide(budget, 20);
    GrowTo(287);
    for (const std::string strExpected : {"1", "1", "", "2"}) {
        const std::string strPayments = Payments(chain.GetTip()->nHeight + 1);
        EXPECT_EQ(strPayments, strExpected);
        AddBlock(strPayments.empty() ? std::nullopt
                                     : std::optional(CTxOut(10 * UNITS_PER_COIN, Payee(strPayments == "1" ? 1 : 2))));
    }
}

// An independent model of a cycle with rival budgets, whose votes come while it pays: numbers instead of records.
class RivalBudgets : public Budgets, public testing::WithParamInterface<int>
{
protected:
    static constexpr int kFirst = 288;
    static constexpr size_t kProposals = 6;
    static constexpr CAmount kLimit = 4536 * UNITS_PER_COIN;
    struct CRival
    {
        uint256 hash;
        std::vector<size_t> order; // of the proposals
        std::set<size_t> voters;
    };

    // Two proposals ask for half of the money each.
    static CAmount AmountOf(size_t nProposal)
    {
        return static_cast<CAmount>(nProposal < 2 ? 2300 : 10 + nProposal) * UNITS_PER_COIN;
    }
    static size_t Random(size_t nBelow) { return RandomBelow(nBelow); }

    void AddRival()
    {
        std::vector<size_t> order;
        CFinalizedBudget budget{.strBudgetName = "main", .nBlockStart = kFirst};
        CAmount nSum = 0;
        for (size_t i = 2 + Random(8); i > 0; --i) {
            const size_t n = Random(kProposals);
            // Tries that repeat a proposal or exceed the limit are dropped, so budgets differ in
            // length. The first try always fits, so none is empty.
            if (std::ranges::find(order, n) != order.end() || nSum + AmountOf(n) > kLimit)
                continue;
            nSum += AmountOf(n);
            order.push_back(n);
            budget.vecBudgetPayments.push_back({uint256(n + 100), Payee(n), AmountOf(n)});
        }
        // The same order may be drawn twice. It would be the same budget, and a second entry would
        // split its votes in the model.
        if (std::ranges::find(rivals, budget.GetHash(), &CRival::hash) == rivals.end())
            rivals.push_back({Decide(budget), order, {}});
    }
    void MoveVotes()
    {
        for (int i = 0; i < 12; ++i) {
            CRival& rival = rivals[Random(rivals.size())];
            const size_t nVoter = Random(vMasternodes.size());
            // Approve expects a new vote, so a voter who was drawn before for this rival is passed
            // over.
            if (rival.voters.insert(nVoter).second)
                Approve(rival.hash, nVoter);
        }
    }
    std::vector<CTxOut> ExpectedAt(size_t nIndex, const std::set<size_t>& paid, CAmount nPaid) const
    {
        std::vector<std::pair<int, const CRival*>> choices; // votes below zero
        for (const CRival& rival : rivals)
            choices.emplace_back(-static_cast<int>(rival.voters.size()), &rival);
        std::ranges::stable_sort(choices, {}, &std::pair<int, const CRival*>::first);
        std::vector<CTxOut> expected;
        for (const auto& [nVotes, pRival] : choices) {
            // Also when the best one has paid all that it wanted to.
            if (nVotes >= -2 || nVotes >= choices[0].first + 4 || nIndex >= pRival->order.size())
                continue;
            const size_t n = pRival->order[nIndex];
            const CTxOut txout(AmountOf(n), Payee(n));
            if (!paid.contains(n) && nPaid + AmountOf(n) <= kLimit &&
                std::ranges::find(expected, txout) == expected.end())
                expected.push_back(txout);
        }
        return expected;
    }

    std::vector<CRival> rivals;
};

TEST_P(RivalBudgets, FollowTheModel)
{
    for (int i = 0; i < 3; ++i)
        AddRival();
    // The model sorts by votes with a stable sort, so rivals with equal votes stay in the order of
    // their hashes. Without this the lists could differ in order and the comparison would fail.
    std::ranges::sort(rivals, {}, &CRival::hash);
    GrowTo(kFirst - 1);
    std::set<size_t> paid;
    CAmount nPaid = 0;
    for (size_t nIndex = 0; nIndex < kProposals; ++nIndex) {
        SCOPED_TRACE(nIndex);
        MoveVotes();
        const auto payments = manager.ListBlockPayments(kFirst + static_cast<int>(nIndex), *chain.GetTip());
        ASSERT_TRUE(payments);
        std::vector<CTxOut> listed;
        for (const CBudgetPayment& payment : payments->payments)
            listed.push_back(payment.txout);
        ASSERT_EQ(listed, ExpectedAt(nIndex, paid, nPaid));
        if (listed.empty()) {
            AddBlock(std::nullopt);
            continue;
        }
        // Any of the listed payments may go into the block, so the cycle can switch between rivals
        // on its way, and what is paid may match none of them as a whole.
        const CBudgetPayment& chosen = payments->payments[Random(payments->payments.size())];
        nPaid += chosen.txout.nValue;
        // Turns the hash back into the number of the proposal, 103 into 3. A proposal that is
        // already in the set would have been paid twice.
        EXPECT_TRUE(paid.insert(chosen.hashProposal.Low64() - 100).second);
        AddBlock(chosen.txout);
    }
    EXPECT_LE(nPaid, kLimit);
}

// The number only repeats the test: each run draws its own budgets, votes and blocks.
INSTANTIATE_TEST_SUITE_P(Cycles, RivalBudgets, testing::Range(0, 30));

TEST_F(Budgets, GetTheVoteOfWhoeverExpectsThem)
{
    // With two payments each, the proposals belong to the cycles of 288 and of 432. More votes put
    // the first one ahead, so {1, 2} is the budget that a node would make itself; {2, 1} has the
    // same payments in another order and must get no vote.
    std::vector<uint256> proposals{Propose(Proposal(1, 10, 2)), Propose(Proposal(2, 10, 2))};
    Support(proposals[0], 20);
    Support(proposals[1], 10);
    Pass(1000);
    const uint256 hashOther = Decide(Budget({2, 1}, 2));
    const uint256 hash = Decide(Budget({1, 2}, 2));
    CFinalizedBudget late = Budget({1, 2}, 2);
    late.nBlockStart = 432;
    const uint256 hashLate = Decide(late);

    const auto VotesOf = [&](const std::string& strMode, const uint256& hashWanted) {
        // A new manager for each call, with copies of what is known, so that no vote or memory of
        // one call reaches the next.
        CBudgetManager node(world, {.strBudgetVoteMode = strMode, .GetVoter = [this] {
                                        return std::optional<CMasternodeVoter>(
                                            {vMasternodes[0].vin.prevout, vMasternodes[0].keyMasternode});
                                    }});
        node.proposals.Import(manager.proposals.Export());
        node.finalBudgets.Import(manager.finalBudgets.Export());
        std::vector<size_t> counts;
        int64_t nFirstVote = 0;
        // A hundred rounds of ten seconds give the vote time to come, and the time of the vote
        // shows whether a later round cast it again.
        for (int i = 0; i < 100; ++i) {
            node.CheckAndRemove();
            Pass(10);
            const auto votes = node.finalBudgets.ListVotes(hashWanted);
            if (!votes.empty() && nFirstVote == 0)
                nFirstVote = votes[0].vote.nTime;
            EXPECT_TRUE(votes.empty() || votes[0].vote.nTime == nFirstVote) << "once is enough";
        }
        for (const uint256& budget : {hash, hashOther, hashLate})
            counts.push_back(node.finalBudgets.ListVotes(budget).size());
        return counts;
    };
    GrowTo(279);
    EXPECT_THAT(VotesOf("auto", hash), ElementsAre(0, 0, 0)) << "people may change their minds";
    GrowTo(280);
    // From eight blocks before the cycle on, 288 - 8 = 280, the vote is cast; the same distance
    // makes it 424 for the cycle of 432.
    EXPECT_THAT(VotesOf("auto", hash), ElementsAre(1, 0, 0));
    EXPECT_THAT(VotesOf("suggest", hash), ElementsAre(0, 0, 0));
    GrowTo(424);
    EXPECT_THAT(VotesOf("auto", hashLate), ElementsAre(0, 0, 1)) << "what the last cycle should have paid is over";
}

// All times, signatures and fee hashes are fixed, so the hashes and the file come out the same in
// each run. A change to the fields that are hashed, or to their order, shows up here before it
// separates this node from others.
TEST_F(Budgets, KeepTheirFileAsAllNodesDo)
{
    const std::string strSignature = "signed", strEarly = "early", strApproved = "approved";
    const auto Bytes = [](const std::string& str) { return std::vector<unsigned char>(str.begin(), str.end()); };
    const CTxIn first(uint256(1), 1), second(uint256(2), 1);
    const CBudgetProposal proposal{.strProposalName = "tea",
                                   .strURL = "tea.example",
                                   .nTime = 1'799'999'000,
                                   .nBlockStart = 288,
                                   .nBlockEnd = 433,
                                   .nAmount = 10 * UNITS_PER_COIN,
                                   .address = Payee(7),
                                   .nFeeTXHash = uint256(5)};
    const uint256 hash = proposal.GetHash();
    EXPECT_EQ(hash.ToText(), "feeb861560676294cf6ce995294630ff377d6d401af10e6f3fc1f316c6d394f1");
    const CFinalizedBudget budget{.strBudgetName = "main",
                                  .nBlockStart = 288,
                                  .vecBudgetPayments = {{hash, Payee(7), 10 * UNITS_PER_COIN}},
                                  .nFeeTXHash = uint256(6),
                                  .nTime = 1'799'999'500};
    const uint256 hashBudget = budget.GetHash();
    EXPECT_EQ(hashBudget.ToText(), "f2413eae9bb2bdd71f6fc28588bc5bdc9e87f245e8dd6b8a858f082d872d2758");
    const CBudgetVote vote{first, hash, VOTE_YES, 1'799'999'600, Bytes(strSignature)};
    EXPECT_EQ(vote.GetHash().ToText(), "aa92ad20187654f64aa80cce8f5bbb3bffbd302d4104ea38e45ee68f1c34c93f");
    // Its proposal is unknown, so it goes among the early votes, and that part of the file is not
    // empty either.
    const CBudgetVote early{second, uint256(99), VOTE_NO, 1'799'999'700, Bytes(strEarly)};
    const CFinalizedBudgetVote approval{first, hashBudget, 1'799'999'800, Bytes(strApproved)};
    EXPECT_EQ(approval.GetHash().ToText(), "866de42b78f5152e24d1388d6c44be11efd937198ad6e1e6960c4fcbfc307a01");

    const uint256 key = first.prevout.HashKey();
    manager.proposals.Import(
        {.mapEarlyVotes = {{early.GetHash(), early}}, .mapObjects = {{hash, {proposal, {{key, vote}}}}}});
    manager.finalBudgets.Import({.mapEarlyVotes = {}, .mapObjects = {{hashBudget, {budget, {{key, approval}}}}}});
    CBudgetManager read(world);
    ExpectFileOfModel("budget.dat", "MasternodeBudget", manager, read, 719,
                      "6d2a9fca5785950edb778813947e1911d6bc2a15da84ea8a47d3e88df4f4f31c");
}

} // namespace
