#include "foundation/clock.h"
#include "foundation/random.h"
#include "mining/miner.h"
#include "mining/mining_hooks.h"
#include "support/data_directory.h"
#include "support/full_disk.h"
#include "support/wallet_chain.h"
#include "wallet/key_pool.h"
#include "wallet/staking.h"
#include "wallet/wallet_ledger.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <memory>

namespace {

// A node of a small network, whose only peers are the others in the test.
struct CModelNode : CTestWalletChain
{
    explicit CModelNode(const boost::filesystem::path& directory) : CTestWalletChain(directory) { Start(); }

    void Start()
    {
        wallet->settings.fSpendZeroConfChange = true;
        wallet->nStakeSplitThreshold = 1;
        staker = std::make_unique<CWalletStaker>(*wallet);
    }
    void Restart()
    {
        staker.reset();
        chain->mempool.Clear();
        Reopen();
        Start();
        signals.Notify(&CValidationInterface::BlocksImported);
    }
    std::vector<const CBlockIndex*> Branch(const CModelNode& knownTo) const
    {
        std::vector<const CBlockIndex*> blocks; // the newest first
        const CBlockIndex* pindex = chain->GetTip();
        for (; !knownTo.chain->mapBlockIndex.Find(pindex->GetBlockHash()); pindex = pindex->pprev)
            blocks.push_back(pindex);
        return blocks;
    }
    void Hear(const CModelNode& other)
    {
        const std::vector<const CBlockIndex*> blocks = other.Branch(*this);
        for (auto it = blocks.rbegin(); it != blocks.rend(); ++it)
            Add(other.chain->ReadBlock(**it));
        for (const CTransaction& tx : other.Pooled()) {
            CValidationState state;
            LOCK(cs_main);
            chain->AcceptToMemoryPool(state, tx, {.fLimitFree = false});
        }
    }

    CMiningHooks miningHooks;
    CBlockAssembler assembler{*chain, miningHooks};
    std::unique_ptr<CWalletStaker> staker;
};

struct CModelPayment
{
    CTransaction tx;
    size_t nFrom;
};

// Wallets that pay each other and stake, while blocks and payments reach the other nodes late, nodes start anew, and
// the disk is full at times. The test keeps its own books.
class WalletNetwork : public testing::Test, CTestDataDirectory
{
protected:
    static constexpr size_t kPayers = 3;
    static constexpr size_t kMiner = 3; // owns most of the money, and only stakes: a chain whose coins all move stops
    static constexpr size_t kNodes = 4;

    WalletNetwork()
    {
        for (size_t i = 0; i < kNodes; ++i) {
            const boost::filesystem::path folder = path() / std::to_string(i);
            boost::filesystem::create_directory(folder);
            nodes.push_back(std::make_unique<CModelNode>(folder));
        }
        CModelNode& miner = *nodes[kMiner];
        std::set<CKeyID> ids;
        miner.maker.Keys().ListKeyIds(ids);
        CKey key;
        EXPECT_TRUE(miner.maker.Keys().FindKey(*ids.begin(), key) && miner.wallet->AddKey(key));
        miner.Grow(25);
        for (size_t i = 0; i < kPayers * 4; ++i) {
            CWallet& wallet = *nodes[i % kPayers]->wallet;
            miner.Give({CTestWalletChain::NewAddress(wallet), CTestWalletChain::NewAddress(wallet)},
                       10'000 * UNITS_PER_COIN);
        }
        miner.Grow(static_cast<size_t>(Params().GetLastPowHeight() - miner.chain->GetChainHeight()));
        SetMockTime(miner.chain->GetTip()->nTime + 3'600);
        for (size_t i = 0; i < kPayers; ++i)
            nodes[i]->Hear(miner);
    }

    void Pay(size_t nFrom, bool fWritable)
    {
        CWallet& wallet = *nodes[nFrom]->wallet;
        const CScript script =
            BuildScriptForDestination(CTestWalletChain::NewAddress(*nodes[RandomBelow(kPayers)]->wallet));
        const CAmount nAmount = UNITS_PER_COIN * static_cast<CAmount>(1 + RandomBelow(12'000));
        CWalletTx wtx;
        CPoolKeyReservation changeKey(wallet);
        CAmount nFee = 0;
        std::string strReason;
        if (!wallet.CreateTransaction({{script, nAmount}}, wtx, changeKey, nFee, strReason)) {
            ASSERT_TRUE(strReason.starts_with("Insufficient funds.")) << strReason;
            return;
        }
        bool fSent;
        if (fWritable) {
            fSent = wallet.CommitTransaction(wtx, changeKey, strReason);
        } else {
            const CFullDisk disk(0);
            fSent = wallet.CommitTransaction(wtx, changeKey, strReason);
        }
        ASSERT_EQ(fSent, fWritable) << strReason;
        if (!fSent)
            return;
        // No payment takes back another one.
        for (const CTxIn& txin : wtx.vin)
            ASSERT_TRUE(spent.emplace(txin.prevout, wtx.GetHash()).second || IsExcused(spent[txin.prevout]))
                << txin.prevout.hash.ToText();
        payments.push_back({wtx, nFrom});
    }

    void Stake(size_t nNode)
    {
        CModelNode& node = *nodes[nNode];
        std::unique_ptr<CBlockCandidate> candidate;
        for (int nTries = 0; !candidate && nTries < 20; ++nTries, SetMockTime(GetTime() + 45))
            candidate = node.assembler.CreateStakedBlock(*node.staker);
        if (!candidate)
            return;
        const COutPoint coin = candidate->block.vtx[1].vin[0].prevout;
        if (nNode != kMiner && RandomBelow(2) == 0)
            Pay(nNode, true);
        ASSERT_FALSE(spent.contains(coin) && !IsExcused(spent[coin])) << "a stake takes back a payment";
        ASSERT_TRUE(node.staker->SignBlock(candidate->block));
        node.Add(std::make_shared<CBlock>(candidate->block));
        staked.insert(coin);
    }

    // It was built on a reward that the chain has left, or a stake of the same coin has come back with its branch.
    bool IsExcused(const uint256& txid) const
    {
        const auto payment = std::ranges::find(payments, txid, [](const auto& item) { return item.tx.GetHash(); });
        return payment != payments.end() && std::ranges::any_of(payment->tx.vin, [this](const CTxIn& txin) {
                   return staked.contains(txin.prevout) || lostRewards.contains(txin.prevout.hash) ||
                          IsExcused(txin.prevout.hash);
               });
    }

    void NoteLostRewards()
    {
        LOCK(cs_main);
        for (const auto& node : nodes)
            for (const auto& [txid, wtx] : node->wallet->ledger.GetTransactions())
                if (wtx.IsStakeTx() && wtx.GetBlockDepth() == 0)
                    lostRewards.insert(txid);
    }

    void CheckOpenTransactions()
    {
        LOCK(cs_main);
        for (const auto& node : nodes) {
            const CWallet& wallet = *node->wallet;
            LOCK(wallet.cs_wallet);
            std::map<uint256, const CWalletTx*> open;
            for (const auto& [txid, wtx] : wallet.ledger.GetTransactions())
                if (wtx.GetBlockDepth() == 0)
                    open.emplace(txid, &wtx);
            ASSERT_TRUE(wallet.ledger.GetOpenTransactions() == open);
        }
    }

    std::vector<std::unique_ptr<CModelNode>> nodes;
    std::vector<CModelPayment> payments;
    std::map<COutPoint, uint256> spent;
    std::set<COutPoint> staked;
    std::set<uint256> lostRewards;
};

TEST_F(WalletNetwork, TakesBackNoPaymentAndLocksNoCoin)
{
    const char* pszSteps = std::getenv("VARNEX_PAYMENTS");
    const int nSteps = pszSteps ? std::atoi(pszSteps) : 40;
    for (int n = 0; n < nSteps; ++n) {
        const size_t nNode = RandomBelow(kNodes), nPayer = RandomBelow(kPayers);
        const uint64_t nWhat = RandomBelow(20);
        if (nWhat < 7)
            Pay(nPayer, true);
        else if (nWhat < 8)
            Pay(nPayer, false);
        else if (nWhat < 13)
            Stake(nNode);
        else if (nWhat < 15)
            nodes[nNode]->Restart();
        else
            nodes[nNode]->Hear(*nodes[(nNode + 1 + RandomBelow(kNodes - 1)) % kNodes]);
        SetMockTime(GetTime() + static_cast<int64_t>(RandomBelow(200)));
        NoteLostRewards();
        CheckOpenTransactions();
        ASSERT_FALSE(HasFatalFailure()) << n;
    }

    // Everybody hears of everything, and blocks come.
    for (int nRound = 0; nRound < 15; ++nRound) {
        for (size_t i = 0; i < kNodes * 2; ++i)
            nodes[(i + 1) % kNodes]->Hear(*nodes[i % kNodes]);
        SetMockTime(GetTime() + 400);
        Stake(kMiner);
        NoteLostRewards();
        CheckOpenTransactions();
        ASSERT_FALSE(HasFatalFailure());
    }
    for (size_t i = 0; i < kNodes * 2; ++i)
        nodes[(i + 1) % kNodes]->Hear(*nodes[i % kNodes]);

    std::map<COutPoint, CTxOut> coins;
    std::set<uint256> inChain;
    for (const CBlockIndex* pindex = nodes[0]->chain->chainActive.Genesis(); pindex;
         pindex = nodes[0]->chain->chainActive.Next(pindex)) {
        const std::shared_ptr<const CBlock> pblock = nodes[0]->chain->ReadBlock(*pindex);
        for (const CTransaction& tx : pblock->vtx) {
            inChain.insert(tx.GetHash());
            for (const CTxIn& txin : tx.vin)
                coins.erase(txin.prevout);
            for (uint32_t i = 0; i < tx.vout.size(); ++i)
                coins[{tx.GetHash(), i}] = tx.vout[i];
        }
    }
    for (const CModelPayment& payment : payments)
        EXPECT_TRUE(inChain.contains(payment.tx.GetHash()) || IsExcused(payment.tx.GetHash()))
            << payment.tx.GetHash().ToText() << " of " << payment.nFrom;
    for (const auto& node : nodes) {
        ASSERT_EQ(node->Tip(), nodes[0]->Tip());
        CWallet& wallet = *node->wallet;
        CAmount nOwned = 0;
        for (const auto& [out, txout] : coins)
            nOwned += IsMine(wallet, txout.scriptPubKey) ? txout.nValue : 0;
        EXPECT_EQ(wallet.GetBalance() + wallet.GetUnconfirmedBalance(), nOwned);

        LOCK(cs_main);
        LOCK(wallet.cs_wallet);
        for (const COutput& output : wallet.ledger.ListAvailableOutputs()) {
            CCoinSelectionControl control;
            control.setChosenOutputs = {output.GetOutPoint()};
            CWalletTx wtx;
            CPoolKeyReservation changeKey(wallet);
            CAmount nFee = 0;
            std::string strReason;
            EXPECT_TRUE(output.GetValue() < UNITS_PER_COIN ||
                        wallet.CreateTransaction({{node->maker.Script(), output.GetValue() / 2}}, wtx, changeKey, nFee,
                                                 strReason, {.pControl = &control}))
                << strReason;
        }
    }
}

} // namespace
