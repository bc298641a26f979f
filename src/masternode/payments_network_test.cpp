/*
 * Runs a whole network in one process: one chain and one masternode list, but a separate set of
 * votes for each masternode. Blocks go through the validity hooks of the test node, which ask the
 * parties whether value and payee are right. After each block that Grow adds, the parties vote for
 * a height further up and pass their votes on. The tests then count who was paid and try blocks
 * that pay wrongly.
 */
#include "masternode/budget_questions.h"
#include "masternode/message_signer.h"
#include "masternode/node_for_tests.h"
#include "masternode/payments.h"
#include "script/signature_checker.h"
#include "script/signing.h"

#include <gtest/gtest.h>

#include <deque>

namespace {

constexpr int kVotesAhead = 10;

struct CParty
{
    // payments keeps a reference to budgets, and blocks is built from payments, so the members
    // have to be declared in this order.
    CParty(const CMasternodeChain& chain, const CMasternodeMan& list, const CSporkManager& sporks,
           CPeerNetwork& network)
        : payments(chain, list, budgets, sporks, network), blocks(payments, list, sporks)
    {}

    CMasternodeBudgets budgets;
    CMasternodePayments payments;
    CBlockPayments blocks;
};

// A regression-test network of so many masternodes. Each hears of all votes and counts them by itself, and all have to
// agree about every block of the one chain.
class PaymentsNetwork : public testing::Test, protected CTestMasternodeNode
{
protected:
    explicit PaymentsNetwork(uint32_t nMasternodes = 11)
    {
        for (uint32_t n = 1; n <= nMasternodes; ++n) {
            masternodes.emplace_back(n);
            parties.emplace_back(view, list, sporks, network);
        }
    }

    bool IsBlockValueValid(const CBlock& block, const CBlockIndex& indexPrev, CAmount nExpected,
                           CAmount nMinted) const override
    {
        return parties.front().blocks.IsBlockValueValid(block, indexPrev, nExpected, nMinted);
    }
    bool IsBlockPayeeValid(const CBlock& block, const CBlockIndex& indexPrev) const override
    {
        // The first party's answer decides about the block, and any party that sees it differently
        // fails the test.
        const bool fValid = parties.front().blocks.IsBlockPayeeValid(block, indexPrev);
        for (const CParty& party : parties)
            EXPECT_EQ(party.blocks.IsBlockPayeeValid(block, indexPrev), fValid);
        return fValid;
    }

    void Grow(int nBlocks)
    {
        for (; nBlocks > 0; --nBlocks) {
            // The count runs down, so over a longer stretch the parties take turns in making
            // blocks. Grow(1) leaves it to the second one each time.
            ASSERT_TRUE(Add(Make(parties[static_cast<size_t>(nBlocks) % parties.size()].blocks)))
                << chain.GetChainHeight();
            if (chain.GetChainHeight() % 10 == 0)
                for (const CTestMasternode& mn : masternodes)
                    list.TakePing(mn.Ping(view));
            Vote(chain.GetChainHeight() + kVotesAhead);
        }
    }
    // All of them, and everybody hears of it.
    void Vote(int nHeight)
    {
        for (size_t i = 0; i < parties.size(); ++i) {
            // False is normal here: only ten can vote for a height, so with 11 masternodes at
            // least one is left out.
            if (!parties[i].payments.ProcessBlock(nHeight, {masternodes[i].vin.prevout, masternodes[i].keyMasternode}))
                continue;
            // By now this party also holds the votes of those before it, so the loop below picks
            // out its own. It skips the party itself, which has stored the vote already and would
            // refuse it.
            for (const uint256& hash : parties[i].payments.votes.ListVotes(nHeight, nHeight)) {
                const CMasternodePaymentWinner vote = *parties[i].payments.votes.Find(hash);
                for (CParty& party : parties)
                    if (vote.vin == masternodes[i].vin && &party != &parties[i]) {
                        EXPECT_EQ(party.payments.TakeVote(vote), PaymentVoteResult::Accepted);
                    }
            }
        }
    }

    // For a masternode's payment, where nobody votes any more.
    void InventVotes(int nHeight)
    {
        CMasternodePaymentWinner vote;
        vote.nBlockHeight = nHeight;
        vote.payee = masternodes[0].Collateral().scriptPubKey;
        for (CParty& party : parties)
            for (size_t n = 0; n < 6; ++n) {
                // These votes have no signature. They go straight into the store, past the checks
                // of TakeVote, and are the same for all parties, so that these still agree.
                vote.vin = masternodes[n].vin;
                EXPECT_TRUE(party.payments.votes.Add(vote));
            }
    }

    void MakeCollaterals()
    {
        CMutableTransaction tx;
        std::vector<CTxOut> spent;
        for (const CTestMasternode& mn : masternodes)
            tx.vout.push_back(mn.Collateral());
        const uint256 hashTip = chain.GetTip()->GetBlockHash();
        for (size_t n = 0; n <= masternodes.size(); ++n) {
            const auto [prevout, coin] = maker.MatureCoin(hashTip, n);
            tx.vin.emplace_back(prevout);
            // Signing an input needs the script of the output that it spends, so these are kept in
            // the order of the inputs.
            spent.push_back(coin.txout);
        }
        // SIGHASH_ALL covers all inputs and outputs. Signing has to wait until the last of them is
        // in, or the earlier signatures would be void.
        for (uint32_t n = 0; n < tx.vin.size(); ++n)
            ASSERT_TRUE(SignTxInput(maker.Keys(), spent[n].scriptPubKey, tx, n, SIGHASH_ALL));
        const CTransaction collaterals(tx);
        ASSERT_TRUE(Add(maker.Make(hashTip, {collaterals}, Spacing())));
        // The hash is known only once the transaction is signed. Outputs were added in the order
        // of the masternodes, so the index is the same.
        for (uint32_t n = 0; n < masternodes.size(); ++n)
            masternodes[n].vin = CTxIn(collaterals.GetHash(), n);
    }

    void StartMasternodes()
    {
        for (int n = 0; n < 60; ++n)
            ASSERT_TRUE(Add(maker.Make(chain.GetTip()->GetBlockHash(), {}, Spacing())));
        // An announcement names its collateral, so the collaterals have to be in the chain first,
        // and fifteen blocks follow before anyone is announced.
        MakeCollaterals();
        Grow(15);
        for (const CTestMasternode& mn : masternodes)
            ASSERT_TRUE(list.TakeAnnouncement(mn.Announcement(view)).fAccepted);
        ASSERT_TRUE(sporks.SignAndRelaySpork(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT, 0));
        // Goes up to the last proof-of-work height, so that the blocks counted afterwards are
        // staked ones.
        Grow(Params().GetLastPowHeight() - chain.GetChainHeight());
    }

    // Each in turn, over so many blocks.
    void ExpectEqualPayments(int nStaked)
    {
        std::map<CScript, int> mapPaid;
        for (int n = 0; n < nStaked; ++n) {
            Grow(1);
            const std::shared_ptr<const CBlock> pblock = chain.ReadBlock(*chain.GetTip());
            // In a staked block the second transaction is the coinstake, and its last output pays
            // the masternode.
            ++mapPaid[pblock->vtx[1].vout.back().scriptPubKey];
        }
        // This has to come before the loop below, where the [] operator would add an entry for
        // whoever was never paid.
        EXPECT_EQ(mapPaid.size(), masternodes.size());
        for (const CTestMasternode& mn : masternodes)
            EXPECT_NEAR(mapPaid[mn.Collateral().scriptPubKey], nStaked / static_cast<int>(masternodes.size()), 2);
    }

    std::vector<CTestMasternode> masternodes;
    std::deque<CParty> parties;
};

class LargerPaymentsNetwork : public PaymentsNetwork
{
protected:
    // Nineteen is the largest number for which GetSchedule still doubles the round. If it forgot
    // payments too early, the same ones would be paid again.
    LargerPaymentsNetwork() : PaymentsNetwork(19) {}
};

TEST_F(LargerPaymentsNetwork, LeavesNobodyOut)
{
    StartMasternodes();
    ExpectEqualPayments(200);
}

TEST_F(PaymentsNetwork, PaysAllEquallyOftenAndNobodyElse)
{
    StartMasternodes();
    // 200 / 11 is 18 in whole numbers, so each may have from 16 to 20 payments. For the 19 of the
    // larger network it is 10, so from 8 to 12.
    ExpectEqualPayments(200);

    const CParty& party = parties.front();
    const std::vector<std::pair<const char*, std::function<void(CMutableTransaction&)>>> refused{
        {"pays nobody",
         [](CMutableTransaction& tx) {
             // The masternode's share goes to the staker, so the block creates no more than before
             // and only the missing payment can be the reason to refuse it.
             tx.vout[1].nValue += tx.vout.back().nValue;
             tx.vout.pop_back();
         }},
        {"pays another masternode",
         [&](CMutableTransaction& tx) {
             CScript& payee = tx.vout.back().scriptPubKey;
             // The comparison serves as the index: the first masternode is replaced by the second,
             // and any other by the first.
             payee = masternodes[payee == masternodes[0].Collateral().scriptPubKey].Collateral().scriptPubKey;
         }},
        {"pays too little",
         [](CMutableTransaction& tx) {
             // A single unit moves from the masternode to the staker, and the sum stays the same.
             ++tx.vout[1].nValue;
             --tx.vout.back().nValue;
         }},
        {"creates too much", [](CMutableTransaction& tx) { ++tx.vout[1].nValue; }},
    };
    for (const auto& [name, change] : refused)
        EXPECT_FALSE(Add(Make(party.blocks, change))) << name;
    // The same block without a change is accepted, so each refusal above was due to its change.
    EXPECT_TRUE(Add(Make(party.blocks)));

    // Where the reward rises, a block has to pay a share of more than it gets.
    for (const int nRise : {5001, 25'001}) {
        SetMockTime(GetTime() + 100 * 24 * 60 * 60); // old blocks cost less, and may pay anybody
        // For 5001 this stops at 4999. The loop below then adds 5000, 5001 and 5002, on both sides
        // of the rise.
        while (chain.GetChainHeight() < nRise - 2)
            ASSERT_TRUE(Add(maker.Make(chain.GetTip()->GetBlockHash())));
        // The clock returns to the tip's time, so that the next blocks count as recent and their
        // payees are checked again.
        SetMockTime(chain.GetTip()->nTime);
        for (int nHeight = nRise - 1; nHeight <= nRise + 1; ++nHeight) {
            // The blocks up to here were made without any votes, so the parties need some for each
            // height that is to pay a masternode.
            InventVotes(nHeight);
            ASSERT_TRUE(Add(Make(party.blocks))) << nHeight;
        }
    }
}

} // namespace
