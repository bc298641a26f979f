/*
 * Plays out the weeks before a superblock with many budget managers that share one chain,
 * masternode list and set of transactions. Each has a network of its own, and what it announces
 * there becomes mail for the others, sorted by the height of arrival. NextBlock() moves the clock
 * and the chain, delivers mail, lets the nodes act and delivers again. One set of tests has
 * masternodes vote at random and offer a rival budget, the other has an owner switch votes to
 * provoke more fees. Both then let nodes pick the payments of the superblock and compare them with
 * the proposals.
 */
#include "foundation/random.h"
#include "governance/budget_manager.h"
#include "governance/governance_for_tests.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <bit>
#include <functional>
#include <memory>
#include <set>

namespace {

constexpr int kSuperblock = 43'200; // the first one of the main network that pays
// The same as GetFinalizationBlocks() on the main network. The fixture asks for 43200 - 2880 - 10
// = 40310 blocks, and each proposal adds one for its fee, so even nine of them fit in before the
// window opens.
constexpr int kWindow = 2880;
constexpr size_t kProposals = 5;

struct CTestNetwork
{
    size_t nMasternodes = 20;
    size_t nHostile = 3; // of them: more than a tenth
    // Nodes without a masternode. They come first in the list of nodes, and NextBlock() has just
    // these submit final budgets.
    size_t nSuggesting = 3;
    size_t nHostileProposals = 0; // that nobody else votes for
};

// Several nodes of the main network before a superblock, each with votes of its own. Some hear late of the others, and
// hostile masternodes vote as they like.
class FinalBudgets : public testing::TestWithParam<int>, protected CTestGovernance
{
protected:
    // Burns its fees without a wallet.
    class CNodeBudgets : public CBudgetManager
    {
    public:
        CNodeBudgets(FinalBudgets& testIn, const CGovernanceWorld& worldIn, CBudgetAutomation automationIn)
            : CBudgetManager(worldIn, std::move(automationIn)), test(testIn)
        {}

    private:
        uint256 FindSentFee(const uint256&) const override { return {}; }
        // Notes height and payer, from which the tests judge how often and how late somebody paid.
        // A rival's fee goes through Burn() directly and is not counted here.
        uint256 PayFee(const uint256& hash) override
        {
            test.fees.emplace_back(test.chain.GetTip()->nHeight, this);
            return test.Burn(hash);
        }
        // The fee has no block until NextBlock() takes it out of the pool. A txid that the fixture
        // does not hold throws.
        int GetFeeDepth(const uint256& txid) const override
        {
            return GetDepth(test.chain.GetTip(), test.transactions.transactions.at(txid).pindex);
        }

        FinalBudgets& test;
    };
    struct CTestNode
    {
        // All but the network is shared with the fixture, so each node's announcements can be told
        // from those of the others.
        CTestNode(FinalBudgets& test, CBudgetAutomation automation)
            : budgets(test, {test.chain, test.transactions, test.list, test.sync, test.sporks, network},
                      std::move(automation))
        {
            wire->nPeerVersion = PROTOCOL_VERSION;
        }

        // Has to stay above the budgets, which are constructed with a reference to it.
        CPeerNetwork network;
        const CNodeHandle wire = network.AddPeer(CSocket(), {.fIncoming = true}); // where it tells its news
        CNodeBudgets budgets;
        // Heights, from the first up to but without the second; two zeros mean that the node is
        // not away at all. Being offline just delays what it hears: NextBlock() still runs the
        // node, and its own news still goes out.
        int nOfflineFrom = 0;
        int nOfflineUntil = 0;
    };

    explicit FinalBudgets(const CTestNetwork& testNetworkIn = {})
        : CTestGovernance(static_cast<uint32_t>(testNetworkIn.nMasternodes), kSuperblock - kWindow - 10),
          testNetwork(testNetworkIn)
    {
        // The base class has set up the regression-test network. Cycle lengths and fees are read
        // from the chosen network, so the switch comes before any proposal is made.
        SelectNetworkParams(NET_MAIN);
        for (size_t n = 0; n < testNetwork.nSuggesting; ++n)
            nodes.push_back(std::make_unique<CTestNode>(*this, CBudgetAutomation{.strBudgetVoteMode = "suggest"}));
        // Hostile masternodes are the first in the list and get no node, just keys to sign with.
        // By default that makes 3 suggesting nodes and 17 voting ones.
        for (size_t n = testNetwork.nHostile; n < testNetwork.nMasternodes; ++n) {
            const CMasternodeVoter voter{vMasternodes[n].vin.prevout, vMasternodes[n].keyMasternode};
            nodes.push_back(std::make_unique<CTestNode>(
                *this, CBudgetAutomation{.GetVoter = [voter] { return std::optional(voter); }}));
            // About one voter in four is away for 200 blocks. The latest absence starts at 40320 +
            // 2379 = 42699 and ends at 42899, which leaves 301 blocks to catch up before the
            // superblock.
            if (RandomIntBelow(4) == 0) {
                nodes.back()->nOfflineFrom = kSuperblock - kWindow + RandomIntBelow(kWindow - 500);
                nodes.back()->nOfflineUntil = nodes.back()->nOfflineFrom + 200;
            }
        }

        CVotedFile<CBudgetProposal> file;
        for (uint64_t n = 0; n < kProposals + testNetwork.nHostileProposals; ++n) {
            const bool fHostile = n >= kProposals;
            // Amounts run from 10 coins, the least that IsValid() accepts, to 14, so the payments
            // can be told apart. The hostile ones ask for 200 each.
            CBudgetProposal proposal{.strProposalName = std::to_string(n),
                                     .nBlockStart = kSuperblock,
                                     .nBlockEnd = *ProposalBlockEnd(kSuperblock, 1),
                                     .nAmount = static_cast<CAmount>(fHostile ? 200 : 10 + n) * UNITS_PER_COIN,
                                     .address = BuildScriptForDestination(CKeyID(num160(n)))};
            proposal = Paid(proposal);
            const uint256 hash = proposal.GetHash();
            file.mapObjects[hash].object = proposal;
            // Everybody starts with a yea for the ordinary proposals, the hostile masternodes
            // included. The hostile proposals get 3 yeas out of 20.
            for (size_t i = 0; i < (fHostile ? testNetwork.nHostile : testNetwork.nMasternodes); ++i)
                file.mapObjects[hash].mapVotes[vMasternodes[i].vin.prevout.HashKey()] = {vMasternodes[i].vin, hash,
                                                                                         VOTE_YES, GetTime()};
            // Goes in step with the hashes: expected[n] pays the proposal hashes[n], on which
            // OfferRival() relies.
            if (!fHostile)
                expected.emplace_back(proposal.nAmount, proposal.address);
            (fHostile ? hostileHashes : hashes).push_back(hash);
        }
        // An hour more than the 24 that a proposal needs on the main network. Without the hourly
        // pings the masternodes would drop off the list meanwhile, as Unlist() shows.
        for (int nHour = 0; nHour < 25; ++nHour) { // until people have seen them
            Pass(60 * 60);
            PingAll();
        }
        for (const auto& node : nodes)
            node->budgets.proposals.Import(file);
    }

    void PingAll()
    {
        for (const CTestMasternode& mn : vMasternodes)
            Ping(mn);
    }
    // Unlike Paid() this adds no block. The transaction stays pooled, without a block index, until
    // NextBlock() confirms it. The count of transactions serves as input, so that burning for the
    // same hash twice gives two different ids.
    uint256 Burn(const uint256& hash)
    {
        CMutableTransaction tx;
        tx.vin.emplace_back(uint256(transactions.transactions.size()), 0);
        tx.vout.emplace_back(CFinalizedBudget::kKind.nFee, CScript()
                                                               << OP_RETURN << std::span(hash.begin(), hash.size()));
        const uint256 txid = tx.GetHash();
        transactions.transactions[txid] = {CTransaction(tx)};
        pooled.push_back(txid);
        return txid;
    }

    // The talk of the nodes. Who is offline hears the same when he is back.
    using Message = std::function<void(CBudgetManager&)>;
    // Each chosen node gets its own delay: at height 41000 the mail is due at 41000 or 41001, or
    // at 41150 for a node that is away until then. Mail of the same height keeps the order in
    // which it was sent. The closure holds a copy of the message, since the caller's is gone by
    // then.
    void Send(const Message& message, const std::function<bool(size_t)>& To = [](size_t) { return true; })
    {
        const int nNow = chain.GetTip()->nHeight;
        for (size_t n = 0; n < nodes.size(); ++n) {
            const bool fOffline = nodes[n]->nOfflineFrom <= nNow && nNow < nodes[n]->nOfflineUntil;
            if (To(n))
                mail.emplace(fOffline ? nodes[n]->nOfflineUntil : nNow + RandomIntBelow(2),
                             [message, &budgets = nodes[n]->budgets] { message(budgets); });
        }
    }
    // The pointer to a member picks the proposals or the final budgets, so one function serves
    // both kinds of vote. Whether the receiver accepts the vote is not looked at.
    template<typename Object>
    static Message VoteMessage(CVotedObjects<Object> CBudgetManager::* objects, const typename Object::Vote& vote)
    {
        return [objects, vote](CBudgetManager& budgets) {
            std::string strError;
            (budgets.*objects).AddVote(vote, strError, true);
        };
    }
    static Message BudgetMessage(const CFinalizedBudget& budget)
    {
        return [budget](CBudgetManager& budgets) {
            std::string strError;
            budgets.finalBudgets.Add(budget, strError);
        };
    }
    // The set of told hashes belongs to all nodes together: the first to announce something has it
    // mailed to everybody, and repeats are dropped, which keeps the talk from going round forever.
    // The object is fetched from the node that announced it, which must still have it.
    void PassOnNews(CTestNode& node)
    {
        for (const CInv& inv : std::exchange(node.wire->vInventoryQueue, {})) {
            if (!setTold.insert(inv.hash).second)
                continue;
            if (inv.type == MSG_BUDGET_VOTE)
                Send(VoteMessage(&CBudgetManager::proposals, *node.budgets.proposals.FindVoteToServe(inv.hash)));
            else if (inv.type == MSG_BUDGET_FINALIZED_VOTE)
                Send(VoteMessage(&CBudgetManager::finalBudgets, *node.budgets.finalBudgets.FindVoteToServe(inv.hash)));
            else if (inv.type == MSG_BUDGET_FINALIZED)
                Send(BudgetMessage(*node.budgets.finalBudgets.FindObject(inv.hash)));
        }
    }
    void Deliver()
    {
        // Fixed before the loop, and the messages themselves add no mail. News is gathered
        // afterwards, so even what is due at this height waits for the next call.
        const auto end = mail.upper_bound(chain.GetTip()->nHeight);
        for (auto it = mail.begin(); it != end; it = mail.erase(it))
            it->second();
        for (const auto& node : nodes)
            PassOnNews(*node);
    }

    // Each hostile one tells the two halves of the network different things.
    void MoveVotes()
    {
        for (size_t n = 0; n < testNetwork.nHostile; ++n)
            for (const uint256& hash : hashes)
                for (const size_t nHalf : {0, 1}) {
                    // Drawn anew for each half, so the halves may hear a yea and a nay from the
                    // same masternode. The 17 honest yeas stay, so three changed votes leave a
                    // lead of at least 14.
                    const CBudgetVote vote{.nProposalHash = hash, .nVote = RandomIntBelow(2) ? VOTE_YES : VOTE_NO};
                    Send(VoteMessage(&CBudgetManager::proposals, Signed(vote, vMasternodes[n])),
                         [nHalf](size_t nNode) { return nNode % 2 == nHalf; });
                }
    }
    // A final budget of their own, with the payments in another order.
    void OfferRival()
    {
        CFinalizedBudget budget{.strBudgetName = "rival", .nBlockStart = kSuperblock};
        for (size_t n = 0; n < kProposals; ++n)
            budget.vecBudgetPayments.push_back({hashes[n], expected[n].scriptPubKey, expected[n].nValue});
        // Payments 0 1 2 3 4 become 1 2 3 4 0. That gives another hash, though PaysTheSame() sees
        // no difference.
        std::rotate(budget.vecBudgetPayments.begin(), budget.vecBudgetPayments.begin() + 1,
                    budget.vecBudgetPayments.end());
        budget.nFeeTXHash = Burn(budget.GetHash());
        // The next block takes the fee in, so by then it has been in seven blocks. This goes past
        // Send(), so nodes that are offline get it at the same height.
        const int nConfirmed = chain.GetTip()->nHeight + 7;
        for (const auto& node : nodes)
            mail.emplace(nConfirmed, [budget, &budgets = node->budgets] { BudgetMessage(budget)(budgets); });
    }
    // With all hostile masternodes at once, so that blocks follow another budget than before if they can.
    void ApproveLeastWanted()
    {
        auto known = nodes.front()->budgets.finalBudgets.List();
        // Most yeas first, which puts the least approved budget last. What the first node knows
        // stands for all; if it knows none, nobody votes.
        std::ranges::stable_sort(known, std::greater(), [](const auto& stored) { return stored.votes.listed.nYeas; });
        for (size_t n = 0; n < testNetwork.nHostile && !known.empty(); ++n)
            Send(VoteMessage(&CBudgetManager::finalBudgets,
                             Signed(CFinalizedBudgetVote{.nBudgetHash = known.back().hash}, vMasternodes[n])));
    }

    // Pooled fees get the new tip as their block before any node looks at their depth. With 60
    // seconds a block, the pings every 60 blocks come once an hour. The second delivery hands out
    // mail that was written in the first and is due already, and gathers what the nodes have just
    // announced.
    void NextBlock(const std::optional<CTxOut>& payment = {})
    {
        Pass(60);
        AddBlock(payment);
        for (const uint256& txid : std::exchange(pooled, {}))
            transactions.transactions.at(txid).pindex = chain.GetTip();
        const int nHeight = chain.GetTip()->nHeight;
        if (nHeight % 60 == 0)
            PingAll();
        Deliver();
        for (size_t n = 0; n < nodes.size(); ++n) {
            nodes[n]->budgets.RememberBudget(nHeight);
            if (n < testNetwork.nSuggesting)
                nodes[n]->budgets.SubmitFinalBudget(nHeight);
            if (nHeight % 14 == 0)
                nodes[n]->budgets.CheckAndRemove();
        }
        Deliver();
    }

    const CTestNetwork testNetwork;
    std::vector<std::unique_ptr<CTestNode>> nodes;
    std::vector<uint256> hashes, hostileHashes; // of the proposals
    std::vector<CTxOut> expected;
    std::vector<std::pair<int, const CBudgetManager*>> fees; // for final budgets: when, and by whom
    std::vector<uint256> pooled;
    std::multimap<int, std::function<void()>> mail; // by the height at which it arrives
    std::set<uint256> setTold;
};

TEST_P(FinalBudgets, PayEachProposalOnceForOneFee)
{
    // The first run has no rival, as the loop below stops one block short of the superblock. In
    // the others he comes between 40321 and 42700.
    const int nRival = GetParam() == 0 ? kSuperblock : kSuperblock - 500 - RandomIntBelow(kWindow - 500);
    while (chain.GetTip()->nHeight < kSuperblock - 1) {
        NextBlock();
        const int nHeight = chain.GetTip()->nHeight;
        if (nHeight % 240 == 0)
            MoveVotes();
        if (nHeight == nRival)
            OfferRival();
        // One chance in 5760 for each of almost 2880 blocks, so this happens in some runs and not
        // in others.
        if (RandomIntBelow(2 * kWindow) == 0)
            ApproveLeastWanted();
    }

    // Only those pay who cannot have heard of the first budget.
    int nFirst = nRival;
    std::set<const CBudgetManager*> payers;
    for (const auto& [nHeight, pPayer] : fees) {
        // Fees are in order of height, so just the first can lower this. If the first budget came
        // at 40400, whether by a fee or from the rival, nobody may pay after 40408. The insertion
        // below fails when one manager pays twice.
        nFirst = std::min(nFirst, nHeight);
        EXPECT_LE(nHeight, nFirst + 8);
        EXPECT_TRUE(payers.insert(pPayer).second);
    }

    std::vector<CTxOut> paid;
    // From 1 to 4, so at least one payment has been made when the votes move. They are still in
    // the mail while this block is chosen, and can change the following ones.
    const size_t nAttacked = 1 + RandomBelow(kProposals - 1);
    for (size_t i = 0; i < kProposals; ++i) {
        if (i == nAttacked)
            ApproveLeastWanted();
        const int nHeight = chain.GetTip()->nHeight + 1;
        const auto Payments = [&](const auto& node) {
            return node->budgets.ListBlockPayments(nHeight, *chain.GetTip())->payments;
        };
        const auto chosen = Payments(nodes[RandomBelow(nodes.size())]);
        ASSERT_FALSE(chosen.empty()) << i;
        // A random node makes the block, and all others must accept its payment. They may list
        // more than one, as budgets can differ in order, so it need just be among them.
        for (const auto& node : nodes)
            EXPECT_THAT(Payments(node),
                        testing::Contains(testing::Field(&CBudgetPayment::txout, chosen.front().txout)));
        paid.push_back(chosen.front().txout);
        NextBlock(paid.back());
    }
    // Five blocks for five proposals: a double payment would push another one out and show here.
    EXPECT_THAT(paid, testing::UnorderedElementsAreArray(expected));
}

INSTANTIATE_TEST_SUITE_P(Cycles, FinalBudgets, testing::Range(0, 5));

// Its owner has four proposals that pass with his votes alone.
struct AnOwner : FinalBudgets
{
    AnOwner() : FinalBudgets({.nSuggesting = 1, .nHostileProposals = 4})
    {
        SelectNetworkParams(NET_REGTEST); // where that takes no time
        FinishSync();
        SelectNetworkParams(NET_MAIN);
    }

    // Takes masternodes from the front of the list, where the hostile ones are: up to three are
    // the owner's alone.
    void VoteOn(const uint256& hash, size_t nMasternodes, VoteChoice choice)
    {
        for (size_t n = 0; n < nMasternodes; ++n)
            Send(VoteMessage(&CBudgetManager::proposals,
                             Signed(CBudgetVote{.nProposalHash = hash, .nVote = choice}, vMasternodes[n])));
    }
    void VoteDown(size_t nMasternodes)
    {
        for (const uint256& hash : hostileHashes)
            VoteOn(hash, nMasternodes, VOTE_NO);
    }
};

// Each time that somebody has paid for a final budget, he has all masternodes expect another one.
TEST_P(AnOwner, KeepsNobodyFromHisMoney)
{
    // In the end he may have his proposals fail, or have them removed. Or others do that in time.
    const int nHisEnd = kSuperblock - 60 * RandomIntBelow(8);
    // A single nay leaves two yeas against it, while three nays turn all his votes. When the
    // others vote the proposals down, this number is not used.
    const size_t nHisNays = GetParam() % 3 == 0 ? 1 : testNetwork.nHostile;
    const bool fOthersToo = GetParam() % 3 == 2;
    size_t nTurn = 0;
    while (chain.GetTip()->nHeight < kSuperblock - 1) {
        NextBlock();
        if (fees.size() > nTurn) {
            // Changes one vote a turn in the order of a Gray code, so that each turn leaves a set
            // of proposals not seen before, 16 in all. Turn 1 takes proposal 0 and votes nay, turn
            // 2 takes 1 with a nay, turn 3 takes 0 again with a yea, turn 4 takes 2 with a nay.
            const auto nChanged = static_cast<size_t>(std::countr_zero(++nTurn)) % hostileHashes.size();
            VoteOn(hostileHashes[nChanged], 1, nTurn >> (nChanged + 1) & 1 ? VOTE_YES : VOTE_NO);
        }
        if (fOthersToo && chain.GetTip()->nHeight == kSuperblock - 1000)
            VoteDown(testNetwork.nMasternodes);
        else if (!fOthersToo && chain.GetTip()->nHeight == nHisEnd)
            VoteDown(nHisNays);
    }
    // One node suggests here, so all these fees are its own.
    EXPECT_LE(fees.size(), 3);

    std::vector<CTxOut> paid;
    // Enough blocks for all nine proposals. Where fewer passed, the later blocks have nothing due
    // and go without a payment.
    for (size_t i = 0; i < kProposals + hostileHashes.size(); ++i) {
        const auto budget =
            nodes[RandomBelow(nodes.size())]->budgets.ListBlockPayments(chain.GetTip()->nHeight + 1, *chain.GetTip());
        std::optional<CTxOut> payment;
        if (budget->IsDue())
            payment = paid.emplace_back(budget->payments.front().txout);
        NextBlock(payment);
    }
    // Once all masternodes have voted his proposals down, nothing but the others may be paid.
    // Otherwise his may be paid as well, but not in place of somebody else's.
    if (fOthersToo)
        EXPECT_THAT(paid, testing::UnorderedElementsAreArray(expected));
    else
        EXPECT_THAT(paid, testing::IsSupersetOf(expected));
}

// Two runs for each of the three ways in which it can end.
INSTANTIATE_TEST_SUITE_P(Cycles, AnOwner, testing::Range(0, 6));

} // namespace
