#include "chaindata/block.h"
#include "script/block_signature.h"
#include "script/keystore.h"
#include "script/standard.h"

#include <gtest/gtest.h>

namespace {

CBlock StakedBlock(const CScript& stakeOutput)
{
    CMutableTransaction coinstake;
    coinstake.vin = {CTxIn(uint256(1), 0)};
    coinstake.vout = {CTxOut(0, {}), CTxOut(1, stakeOutput)};
    CBlock block;
    block.vtx = {CTransaction(), CTransaction(coinstake)};
    return block;
}

} // namespace

TEST(BlockSignature, IsMadeByTheKeyOfTheStake)
{
    CKey key;
    key.GenerateRandom(true);
    const CPubKey pubkey = key.DerivePubKey();
    CBasicKeyStore store;
    CBlock block = StakedBlock(CScript() << pubkey << OP_CHECKSIG);
    EXPECT_FALSE(SignWithStakeKey(block, store));
    EXPECT_FALSE(VerifyBlockSignature(block));

    store.AddKey(key);
    EXPECT_TRUE(SignWithStakeKey(block, store));
    EXPECT_TRUE(VerifyBlockSignature(block));
    ++block.nTime;
    EXPECT_FALSE(VerifyBlockSignature(block));

    // No signature can be checked against the hash of a key.
    CBlock hashed = StakedBlock(BuildScriptForDestination(pubkey.GetID()));
    EXPECT_FALSE(SignWithStakeKey(hashed, store));
    EXPECT_TRUE(key.SignDer(hashed.GetHash(), hashed.vchBlockSignature));
    EXPECT_FALSE(VerifyBlockSignature(hashed));
}

TEST(BlockSignature, IsRefusedWithoutAStake)
{
    CBlock block;
    EXPECT_TRUE(VerifyBlockSignature(block));
    EXPECT_FALSE(SignWithStakeKey(block, CBasicKeyStore()));
    block.vchBlockSignature = {1};
    EXPECT_FALSE(VerifyBlockSignature(block));
}
