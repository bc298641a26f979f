/*
 * Gives masternode tests a chain held in memory and masternodes with fixed keys.
 * CTestMasternodeChain answers questions about blocks from its own map and those about collaterals
 * from `outputs`, which a test fills itself. CTestMasternode makes signed pings, announcements and
 * votes, and takes the block for a ping from the chain it is given. Block times come from the
 * clock, so a test sets that before it builds a chain.
 */
#pragma once

#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "foundation/clock.h"
#include "masternode/chain_view.h"
#include "masternode/masternode_list.h"
#include "masternode/payment_vote.h"
#include "masternode/sporks.h"
#include "net/peer_network.h"
#include "script/key.h"
#include "script/standard.h"
#include "wallet/collateral.h"

#include <map>
#include <optional>

// A chain as a test wants it, with a block every minute until now. The hash of a block is its height, plus a
// million after each reorganisation.
class CTestMasternodeChain : public CMasternodeChain
{
public:
    explicit CTestMasternodeChain(int nBlocks) { AddBlocks(nBlocks); }

    void AddBlocks(int nBlocks)
    {
        while (nBlocks-- > 0) {
            CBlockIndex entry;
            entry.pprev = pindexTip;
            // The first block has height 0, so a chain of 300 blocks has its tip at 299.
            entry.nHeight = pindexTip ? pindexTip->nHeight + 1 : 0;
            // The counter has already gone down here and tells how many blocks still follow: three
            // blocks get times 120, 60 and 0 seconds ago.
            entry.nTime = static_cast<uint32_t>(GetTime() - 60 * nBlocks);
            entry.BuildSkipLink();
            pindexTip = blocks.Insert(uint256(nBranch + static_cast<uint64_t>(entry.nHeight)), entry).first;
        }
    }
    void Replace(int nBlocks)
    {
        // With the tip at 299, Replace(10) goes back to 289 and adds 290 to 299 again under new
        // hashes. The old blocks stay in the map, so FindBlockHeight still knows them.
        pindexTip = pindexTip->AncestorAt(pindexTip->nHeight - nBlocks);
        nBranch += 1'000'000;
        AddBlocks(nBlocks);
    }

    const uint256& HashAt(int nHeight) const { return pindexTip->AncestorAt(nHeight)->GetBlockHash(); }

    const CBlockIndex* GetTip() const override { return pindexTip; }
    bool IsImporting() const override { return fImporting; }
    std::optional<int> FindBlockHeight(const uint256& hash) const override
    {
        const CBlockIndex* pindex = blocks.Find(hash);
        return pindex ? std::optional(pindex->nHeight) : std::nullopt;
    }
    std::optional<CChainOutput> FindUnspentOutput(const COutPoint& out) const override
    {
        const auto it = outputs.find(out);
        return it == outputs.end() ? std::nullopt : std::optional(it->second);
    }
    bool IsSpendable(const COutPoint& collateral) const override { return outputs.contains(collateral); }

    std::map<COutPoint, CChainOutput> outputs; // those that are unspent
    bool fImporting = false;

private:
    BlockHashMap blocks;
    CBlockIndex* pindexTip = nullptr;
    uint64_t nBranch = 0;
};

// A masternode and its owner.
struct CTestMasternode
{
    explicit CTestMasternode(uint32_t nNumber) : vin(uint256(nNumber), 1)
    {
        // Number 1 gets the secrets 3 and 4, number 2 gets 5 and 6, so masternodes with different
        // small numbers share no key.
        keyCollateral.AssignSecret(uint256(2 * nNumber + 1), true);
        keyMasternode.AssignSecret(uint256(2 * nNumber + 2), false);
    }

    CTxOut Collateral() const
    {
        return {MASTERNODE_COLLATERAL, BuildScriptForDestination(keyCollateral.DerivePubKey().GetID())};
    }
    CMasternodePing Ping(const CMasternodeChain& chain) const
    {
        // The tip is used unchecked, so the chain needs at least one block.
        CMasternodePing ping(vin, chain.GetTip()->GetBlockHash());
        ASSERT(ping.Sign(keyMasternode, keyMasternode.DerivePubKey()));
        return ping;
    }
    CMasternodeBroadcast Announcement(const CMasternodeChain& chain) const
    {
        CMasternodeBroadcast mnb(addr, vin, keyCollateral.DerivePubKey(), keyMasternode.DerivePubKey());
        mnb.latestPing = Ping(chain);
        // Signed at the current time: two announcements within one second have the same hash.
        ASSERT(mnb.Sign(keyCollateral));
        return mnb;
    }
    CMasternodePaymentWinner VoteFor(const CTestMasternode& payee, int nHeight) const
    {
        CMasternodePaymentWinner vote;
        vote.vin = vin;
        vote.nBlockHeight = nHeight;
        vote.payee = payee.Collateral().scriptPubKey;
        ASSERT(vote.Sign(keyMasternode));
        return vote;
    }

    CTxIn vin;
    CKey keyCollateral;
    CKey keyMasternode;
    CNetworkEndpoint addr{"1.2.3.4:15003"};
};
