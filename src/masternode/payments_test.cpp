#include "masternode/budget_questions.h"
#include "masternode/masternode_scores.h"
#include "masternode/masternodes_for_tests.h"
#include "masternode/payments.h"
#include "masternode/spork_key_for_tests.h"

#include <gtest/gtest.h>

#include <set>

namespace {

constexpr int64_t kNow = 1'800'000'000;

struct CTestBudgets : CMasternodeBudgets
{
    std::optional<std::vector<CBudgetPayment>> ListBlockPayments(int nHeight, const CBlockIndex&) const override
    {
        return nHeight == 288 ? std::vector<CBudgetPayment>{{uint256(1), {}}, {uint256(2), {}}}
                              : std::vector<CBudgetPayment>();
    }
};

class MasternodePayments : public testing::Test
{
protected:
    MasternodePayments()
    {
        SelectNetworkParams(NET_TESTNET);
        SetMockTime(kNow);
        chain.AddBlocks(300);
    }
    ~MasternodePayments() { SetMockTime(0); }

    void Announce(uint32_t nNumber, int nCollateralHeight)
    {
        const CTestMasternode mn(nNumber);
        chain.outputs[mn.vin.prevout] = {mn.Collateral(), nCollateralHeight};
        list.UpdateMasternodeList(mn.Announcement(chain));
    }
    // All masternodes up to this number, after so much time.
    void PingLater(uint32_t nLast, int64_t nSeconds)
    {
        SetMockTime(GetTime() + nSeconds);
        for (uint32_t nNumber = 1; nNumber <= nLast; ++nNumber)
            EXPECT_TRUE(list.TakePing(CTestMasternode(nNumber).Ping(chain)).fAccepted);
    }

    CTestMasternodeChain chain{0};
    CPeerNetwork network;
    CSporkManager sporks{network};
    CMasternodeMan list{chain, sporks, network};
    CTestBudgets budgets;
    CMasternodePayments payments{chain, list, budgets, sporks};
};

} // namespace

TEST_F(MasternodePayments, LetNewMasternodesWaitForARound)
{
    EXPECT_EQ(payments.GetNextMasternodeInQueueForPayment(300).nWaiting, 0U);
    for (uint32_t nNumber = 1; nNumber <= 19; ++nNumber)
        Announce(nNumber, 100);
    Announce(20, 290); // its coins are younger than a round has blocks
    PingLater(20, 20 * 156);
    EXPECT_EQ(payments.GetNextMasternodeInQueueForPayment(300).nWaiting, 19U);

    for (uint32_t nNumber = 21; nNumber <= 30; ++nNumber)
        Announce(nNumber, 100);
    PingLater(30, 600);
    ASSERT_EQ(list.CountEnabledMasternodes(), 30U);
    EXPECT_EQ(payments.GetNextMasternodeInQueueForPayment(300).nWaiting, 29U) << "nobody has waited for 30 payments";
    PingLater(30, 30 * 156 - 20 * 156 - 600);
    EXPECT_EQ(payments.GetNextMasternodeInQueueForPayment(300).nWaiting, 19U);
}

TEST_F(MasternodePayments, ChooseByTheBlockAmongThoseThatHaveWaitedLongest)
{
    for (uint32_t nNumber = 1; nNumber <= 30; ++nNumber)
        Announce(nNumber, 100);
    PingLater(30, 30 * 156);

    std::vector<CMasternode> entries = list.ListMasternodes();
    std::ranges::sort(entries, std::greater(), [&](const auto& mn) { return payments.GetSecondsSincePayment(mn); });
    std::set<COutPoint> chosen;
    for (int nHeight = 200; nHeight < 300; ++nHeight) {
        const std::optional<CMasternode> next = payments.GetNextMasternodeInQueueForPayment(nHeight).next;
        ASSERT_TRUE(next);
        const std::vector<COutPoint> tenth{entries[0].vin.prevout, entries[1].vin.prevout, entries[2].vin.prevout};
        const std::vector<uint256> scores = CalculateScores(chain.HashAt(nHeight - 101), tenth);
        EXPECT_EQ(next->vin.prevout, tenth[static_cast<size_t>(std::ranges::max_element(scores) - scores.begin())]);
        chosen.insert(next->vin.prevout);
    }
    EXPECT_EQ(chosen.size(), 3U);
    EXPECT_FALSE(payments.GetNextMasternodeInQueueForPayment(101).next) << "no block decides";
}

TEST_F(MasternodePayments, NameWhatABlockMayPayForTheCommunity)
{
    EXPECT_EQ(payments.GetRequiredPaymentsString(288), "Unknown");
    ASSERT_TRUE(sporks.SetPrivKey(SecretText(TestSporkKey())));
    ASSERT_TRUE(sporks.SignAndRelaySpork(SPORK_13_ENABLE_SUPERBLOCKS, 0));
    EXPECT_EQ(payments.GetRequiredPaymentsString(288), uint256(1).ToText() + "," + uint256(2).ToText());
    EXPECT_EQ(payments.GetRequiredPaymentsString(289), "Unknown");
}
