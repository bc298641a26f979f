/*
 * Builds a whole governance world in memory for tests: chain, transactions, masternode list,
 * synchronisation and peers, driven by a mock clock. CTestGovernance owns the parts and bundles
 * them as a world, which the objects under test are constructed with. Helpers move time and chain
 * together with what depends on them, such as pings, fees and payments. Clock and chosen network
 * are global, so two such worlds cannot be used side by side.
 */
#pragma once

#include "chainstate/block_index.h"
#include "foundation/clock.h"
#include "governance/voted_objects.h"
#include "masternode/budget_questions.h"
#include "masternode/masternodes_for_tests.h"
#include "masternode/synchronisation.h"
#include "messages/layer_messages.h"
#include "validation/reward.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

// Transactions and payments as a test wants them.
class CTestBudgetChain : public CBudgetChain
{
public:
    std::optional<CFoundTransaction> FindTransaction(const uint256& txid) const override
    {
        const auto it = transactions.find(txid);
        return it == transactions.end() ? std::nullopt : std::optional(it->second);
    }
    bool HasTransactionIndex() const override { return fTransactionIndex; }
    // A block without an entry counts as read and paying nobody. Having no value would mean that
    // it could not be read.
    std::optional<std::vector<CTxOut>> ReadPayments(const CBlockIndex& index) const override
    {
        const auto it = payments.find(index.GetBlockHash());
        return it == payments.end() ? std::vector<CTxOut>() : it->second;
    }
    void RetryWaitingBlocks() const override { ++nRetries; }

    std::map<uint256, CFoundTransaction> transactions;
    std::map<uint256, std::vector<CTxOut>> payments; // by block
    bool fTransactionIndex = true;
    mutable int nRetries = 0;
};

// A node of the regression-test network that knows some masternodes.
struct CTestGovernance
{
    explicit CTestGovernance(uint32_t nMasternodes, int nBlocks = 250)
    {
        SelectNetworkParams(NET_REGTEST);
        SetMockTime(1'800'000'000);
        chain.AddBlocks(nBlocks);
        for (uint32_t n = 1; n <= nMasternodes; ++n)
            List(vMasternodes.emplace_back(n));
        // Puts ten minutes between the announcements and the first pings, which must all be
        // accepted.
        Pass(600);
        for (const CTestMasternode& mn : vMasternodes)
            Ping(mn);
    }
    ~CTestGovernance()
    {
        network.Stop();
        // The mock clock would otherwise stay on for the tests that follow.
        SetMockTime(0);
    }

    void Pass(int64_t nSeconds) { SetMockTime(GetTime() + nSeconds); }
    void List(const CTestMasternode& mn)
    {
        // The collateral has to be in the chain before the list is handed the announcement that
        // refers to it.
        chain.outputs[mn.vin.prevout] = {mn.Collateral(), 10};
        list.UpdateMasternodeList(mn.Announcement(chain));
    }
    void Ping(const CTestMasternode& mn)
    {
        ASSERT(list.UpdateMasternodePing(mn.Ping(chain), mn.keyMasternode.DerivePubKey()));
    }
    // Only their silence makes them go.
    void Unlist(const CTestMasternode& gone)
    {
        for (int i = 0; i < 3; ++i) {
            Pass(60 * 60);
            for (const CTestMasternode& mn : vMasternodes)
                if (mn.vin != gone.vin)
                    list.UpdateMasternodePing(mn.Ping(chain), mn.keyMasternode.DerivePubKey());
        }
        list.CheckAndRemove(true);
    }
    // No handshake takes place, so its results are filled in by hand. Tests that need a peer in
    // the midst of it reset the flag.
    CNodeHandle Connect()
    {
        CNodeHandle peer = network.AddPeer(CSocket(), {.fIncoming = true});
        peer->nPeerVersion = PROTOCOL_VERSION;
        peer->fHandshakeDone = true;
        return peer;
    }
    void FinishSync()
    {
        const CNodeHandle peer = Connect(); // somebody to ask
        for (int i = 0; i < 10; ++i)
            sync.Process();
        ASSERT(sync.IsSyncFinished());
        // Drops what was sent on the way, so that tests see just what comes later.
        for (const CNodeHandle& asked : network.Peers())
            asked->TakeUnsentBytes();
    }

    // With the money that a block of this height creates, and a payment beside it.
    void AddBlock(const std::optional<CTxOut>& payment)
    {
        chain.AddBlocks(1);
        auto& index = const_cast<CBlockIndex&>(*chain.GetTip());
        index.nMoneyTotal = index.pprev->nMoneyTotal + GetBlockRewardAt(index.pprev->nHeight, index.pprev->nMoneyTotal);
        if (payment) {
            index.nMoneyTotal += payment->nValue;
            transactions.payments[index.GetBlockHash()] = {CTxOut(), *payment};
        }
    }

    // Burns the fee in a new block.
    template<typename Object>
    Object Paid(Object object, CAmount nFee = Object::kKind.nFee)
    {
        // Taken before the fee's id is filled in, which works because the id is no part of the
        // hash. The transaction burns the fee for exactly this hash.
        const uint256 hash = object.GetHash();
        CMutableTransaction tx;
        tx.vin.emplace_back(uint256(transactions.transactions.size()), 0);
        tx.vout.emplace_back(nFee, CScript() << OP_RETURN << std::span(hash.begin(), hash.size()));
        object.nFeeTXHash = tx.GetHash();
        chain.AddBlocks(1);
        transactions.transactions[object.nFeeTXHash] = {CTransaction(tx), chain.GetTip()};
        return object;
    }
    // The same, and keeps it. Returns its hash.
    template<typename Object>
    uint256 Add(CVotedObjects<Object>& objects, const Object& object)
    {
        const Object paid = Paid(object);
        chain.AddBlocks(3);
        std::string strError;
        ASSERT(objects.Add(paid, strError));
        return paid.GetHash();
    }

    template<typename Vote>
    static Vote Signed(Vote vote, const CTestMasternode& mn)
    {
        vote.vin = mn.vin;
        if (vote.nTime == 0)
            vote.nTime = GetTime();
        ASSERT(SignVote(vote, mn.keyMasternode));
        return vote;
    }

    // The order matters: each member is constructed with references to ones above it, and fixtures
    // build their own members from the world.
    CTestMasternodeChain chain{0};
    CTestBudgetChain transactions;
    CPeerNetwork network;
    CSporkManager sporks{network};
    CMasternodeMan list{chain, sporks, network};
    CMasternodeBudgets budgets;
    CMasternodeSync sync{chain, list, budgets, sporks, network};
    const CGovernanceWorld world{chain, transactions, list, sync, sporks, network};
    std::vector<CTestMasternode> vMasternodes;
};
