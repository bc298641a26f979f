/*
 * Tests the check of a staked block on one that passes and on variants that are each spoiled in
 * one respect. The fixture makes a chain, a key, an output paid to that key and a block whose
 * coinstake spends it. Tests change that block and call Check again.
 */
#include "chaindata/block.h"
#include "chaindata/chain_params.h"
#include "script/keystore.h"
#include "script/signature_checker.h"
#include "script/signing.h"
#include "script/standard.h"
#include "staking/proof_of_stake.h"
#include "support/stake_chain.h"

#include <gtest/gtest.h>

namespace {

class ProofOfStake : public testing::Test
{
protected:
    ProofOfStake()
    {
        SelectNetworkParams(NET_MAIN);
        pTip = tree.AddChainAfter(nullptr, 300, 60);
        CKey key;
        key.GenerateRandom(true);
        store.AddKey(key);
        // Its block lies about 200 minutes below the tip, well beyond the 2087 seconds that its
        // modifier needs.
        staked = {COutPoint(uint256(7), 1),
                  CTxOut(1'677'000'000, BuildScriptForDestination(key.DerivePubKey().GetID())), pTip->AncestorAt(100)};
        block.nTime = pTip->nTime + 60;
        block.nBits = 0x1e00ffff; // so much money meets it at nearly any time
        // Comes last, as it signs for the output above with the stored key.
        SetCoinstake(CTxOut(0, {}));
    }

    void SetCoinstake(const CTxOut& first)
    {
        CMutableTransaction coinstake;
        coinstake.vin = {CTxIn(staked.prevout)};
        coinstake.vout = {first, staked.txout};
        EXPECT_TRUE(SignTxInput(store, staked.txout.scriptPubKey, coinstake, 0, SIGHASH_ALL));
        // The empty transaction only fills the first place, since the coinstake is looked for in
        // the second.
        block.vtx = {CTransaction(), CTransaction(coinstake)};
    }

    bool Check()
    {
        // Otherwise the hash of an earlier call could pass for this one's.
        hashProofOfStake.SetNull();
        return CheckProofOfStake(block, staked, *pTip, hashProofOfStake);
    }

    CTestStakeTree tree;
    CBlockIndex* pTip;
    CBasicKeyStore store;
    CStakedOutput staked;
    CBlock block;
    uint256 hashProofOfStake;
};

} // namespace

TEST_F(ProofOfStake, IsTheKernelHashAtTheBlocksTime)
{
    ASSERT_TRUE(Check());
    const uint256 hashFirst = hashProofOfStake;
    ++block.nTime;
    ASSERT_TRUE(Check());
    EXPECT_NE(hashProofOfStake, hashFirst);
}

TEST_F(ProofOfStake, IsRefused)
{
    block.nBits = 0x1800ffff;
    EXPECT_FALSE(Check()) << "although the kernel misses the target";
    block.nBits = 0x1e00ffff;
    ASSERT_TRUE(Check());

    CMutableTransaction changed(block.vtx[1]);
    // The first output stays empty, so this is still a coinstake, but SIGHASH_ALL covers the value
    // that changes.
    ++changed.vout[1].nValue;
    block.vtx[1] = CTransaction(changed);
    EXPECT_FALSE(Check()) << "although the signature is for another coinstake";

    // Signed anew, so only the first output, which is no longer empty, can be the reason.
    SetCoinstake(CTxOut(1, {}));
    EXPECT_FALSE(Check()) << "although the transaction is no coinstake";
}
