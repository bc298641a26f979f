#include "commands/wallet_for_tests.h"
#include "foundation/clock.h"
#include "foundation/random.h"
#include "script/address.h"
#include "support/data_directory.h"
#include "support/staking_wallet.h"
#include "wallet/wallet_ledger.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>

namespace {

// A shop whose wallet stakes. Its books are kept here as well: what somebody has paid to each of its addresses.
class Shop : public testing::Test, CTestDataDirectory, protected CTestStakingWallet
{
protected:
    Shop() : CTestStakingWallet(path())
    {
        host.opened = std::make_unique<CNodeWallet>(*wallet);
        AddNodeCommands(commands);
        SetCommandContext(&context);
        Give({NewAddress(*customer)}, 20'000 * UNITS_PER_COIN);
    }
    ~Shop() override { SetCommandContext(nullptr); }

    CTxDestination Open(const std::string& strAccount)
    {
        const CTxDestination address = NewAddress();
        EXPECT_TRUE(wallet->SetAddressBookEntry(address, strAccount, "receive"));
        books[strAccount][address] = 0;
        return address;
    }
    void Order(CWallet& payer, const std::string& strAccount, const CTxDestination& address, CAmount nAmount)
    {
        CAmount nFee = 0;
        std::string strReason;
        ASSERT_TRUE(Pay(payer, BuildScriptForDestination(address), nAmount, nFee, strReason)) << strReason;
        books[strAccount][address] += nAmount;
    }

    UniValue Ask(const std::string& strMethod, const std::string& strParams) const
    {
        UniValue answer;
        EXPECT_TRUE(answer.read('[' + RunCommand(commands, strMethod, strParams) + ']')) << strMethod;
        return answer[0];
    }
    static CAmount ToAmount(const UniValue& value) { return std::llround(value.get_real() * UNITS_PER_COIN); }
    // What the list says of the one that has `strName` under `pszKey`; 0 when it is not there.
    static CAmount FindAmount(const UniValue& list, const char* pszKey, const std::string& strName)
    {
        for (const UniValue& entry : list.getValues())
            if (entry[pszKey].get_str() == strName)
                return ToAmount(entry["amount"]);
        return 0;
    }
    void Compare() const
    {
        const UniValue addresses = Ask("listreceivedbyaddress", "[0]"), accounts = Ask("listreceivedbyaccount", "[0]");
        for (const auto& [strAccount, received] : books) {
            CAmount nSum = 0;
            for (const auto& [destination, nAmount] : received) {
                const std::string strAddress = CEncodedAddress(destination).ToBase58();
                EXPECT_EQ(ToAmount(Ask("getreceivedbyaddress", "[\"" + strAddress + "\", 0]")), nAmount) << strAccount;
                EXPECT_EQ(FindAmount(addresses, "address", strAddress), nAmount) << strAccount;
                nSum += nAmount;
            }
            EXPECT_EQ(ToAmount(Ask("getreceivedbyaccount", "[\"" + strAccount + "\", 0]")), nSum) << strAccount;
            EXPECT_EQ(FindAmount(accounts, "account", strAccount), nSum) << strAccount;
        }
        ASSERT_FALSE(HasFailure());
    }

    const std::shared_ptr<CWallet> customer = CTestWalletChain::Open("customer.dat");
    std::map<std::string, std::map<CTxDestination, CAmount>> books; // by account
    CWalletTestHost host;
    CPeerNetwork peers;
    CPeerMessages messages{*chain, peers};
    CCommandContext context{*chain, peers, messages, miner, host};
    CRPCCommandTable commands;
};

// The wallet also sends by itself: shares of its rewards, and small coins together. Both leave money where it was.
TEST_F(Shop, CountsWhatItWasPaidOnce)
{
    const CTxDestination masternode = Open("masternode"), order = Open("order"), small = Open("small orders");
    const std::string strFriend = CEncodedAddress(CKeyID(num160(uint64_t{1}))).ToBase58();
    ASSERT_TRUE(wallet->multiSend.ReplaceEntries({{strFriend, 30}}));
    ASSERT_TRUE(wallet->multiSend.Switch(true, true) && wallet->SetAutoCombine(true, 10));
    int nStaked = 0;
    for (int i = 0; i < 150; ++i) {
        if (i < 60) { // the shop tries it out itself, with so much that these coins stake soon
            ASSERT_NO_FATAL_FAILURE(Order(*wallet, "order", order, 49'000 * UNITS_PER_COIN));
        }
        switch (RandomBelow(6)) {
        case 0:
            ASSERT_NO_FATAL_FAILURE(Order(*customer, "order", order, 200 * UNITS_PER_COIN));
            break;
        case 1:
            ASSERT_NO_FATAL_FAILURE(Order(*customer, "small orders", small, 4 * UNITS_PER_COIN));
            break;
        case 2:
            ASSERT_NO_FATAL_FAILURE(Order(*wallet, "order", order, 5 * UNITS_PER_COIN));
            break;
        default:
            break;
        }
        wallet->nStakeSplitThreshold = RandomBelow(2) ? 0 : 100'000;
        // A masternode or a budget may also pay the address of the coin that is staked.
        const auto& [strEarner, earner] =
            RandomBelow(2) ? std::pair("masternode", masternode) : std::pair("order", order);
        miningHooks.masternode = RandomBelow(2) ? BuildScriptForDestination(earner) : CScript();
        const CTransaction stake = Stake();
        if (!miningHooks.masternode.empty())
            books[strEarner][earner] += CHooks::kReward;
        CTxDestination staked;
        nStaked += ExtractScriptDestination(stake.vout[1].scriptPubKey, staked) && staked == order;
        ASSERT_NO_FATAL_FAILURE(Compare()) << i;
    }
    EXPECT_GT(nStaked, 0);
}

// The shop knows the coins that it spends: they are the change of an earlier payment.
TEST_F(Shop, DoesNotLookAtAllCoinsForEachOutput)
{
    constexpr uint32_t kCount = 30'000;
    const CTxDestination order = Open("order");
    CMutableTransaction earlier, later;
    earlier.vin.emplace_back(COutPoint(uint256(1), 0));
    earlier.vout.assign(kCount, CTxOut(UNITS_PER_COIN, BuildScriptForDestination(NewAddress(*customer))));
    const uint256 txidEarlier = CTransaction(earlier).GetHash();
    for (uint32_t n = 0; n < kCount; ++n)
        later.vin.emplace_back(COutPoint(txidEarlier, n));
    later.vout.assign(kCount, CTxOut(UNITS_PER_COIN, BuildScriptForDestination(order)));
    {
        LOCK(cs_main);
        LOCK(wallet->cs_wallet);
        for (const CMutableTransaction& tx : {earlier, later})
            EXPECT_TRUE(wallet->AddToWallet(CWalletTx(CTransaction(tx))));
    }
    const int64_t nStart = GetTimeMs();
    EXPECT_EQ(FindAmount(Ask("listreceivedbyaccount", "[-1]"), "account", "order"), kCount * UNITS_PER_COIN);
    EXPECT_LT(GetTimeMs() - nStart, 30'000) << "it would be minutes";
}

} // namespace
