/*
 * Builds small staked blocks with random keys and checks who can sign them, which signatures pass,
 * and that known ones skip the check on the curve. Blocks are altered after signing, either in a
 * hashed field or in the signature's bytes, to tell apart what the hash covers and what the rules
 * on form must catch.
 */
#include "chaindata/block.h"
#include "foundation/encodings.h"
#include "script/block_signature.h"
#include "script/keystore.h"
#include "script/standard.h"

#include <gtest/gtest.h>

namespace {

// The first output is empty and the second holds the stake, which is where GetStakeKey looks. The
// transaction in front only takes the place before the coinstake.
CBlock StakedBlock(const CScript& stakeOutput)
{
    CMutableTransaction coinstake;
    coinstake.vin = {CTxIn(uint256(1), 0)};
    coinstake.vout = {CTxOut(0, {}), CTxOut(1, stakeOutput)};
    CBlock block;
    block.vtx = {CTransaction(), CTransaction(coinstake)};
    return block;
}

// The same signature with the order of the curve minus S.
std::vector<unsigned char> WithHighS(const std::vector<unsigned char>& signature)
{
    static const uint256 order("fffffffffffffffffffffffffffffffebaaedce6af48a03bbfd25e8cd0364141");
    // The layout is 30 LENGTH 02 LENGTH-OF-R R 02 LENGTH-OF-S S. With an R of 33 bytes, S's tag is
    // at 4 + 33 = 37 and its number begins at 39.
    const size_t nBeforeS = 4 + signature[3];
    const uint256 s(HexEncode(std::span(signature).subspan(nBeforeS + 2)));
    std::vector<unsigned char> high(signature.begin(), signature.begin() + nBeforeS);
    // An integer of 0x21 = 33 bytes: a zero, then the 32 of the number. The order minus a low S
    // has its top bit set, but for a vanishing chance, and would read as negative without that
    // zero.
    const std::vector<unsigned char> integer = ParseHexBytes("022100" + (order - s).ToHex());
    high.insert(high.end(), integer.begin(), integer.end());
    // The outer length counts what follows it: 37 + 35 = 72 bytes give 70.
    high[1] = high.size() - 2;
    return high;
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
    // The failed attempt left the signature empty, and a staked block may not go without one.
    EXPECT_FALSE(VerifyBlockSignature(block));

    store.AddKey(key);
    EXPECT_TRUE(SignWithStakeKey(block, store));
    EXPECT_TRUE(VerifyBlockSignature(block));
    // The time is part of the hash, so the signature now belongs to another digest.
    ++block.nTime;
    EXPECT_FALSE(VerifyBlockSignature(block));

    // No signature can be checked against the hash of a key.
    CBlock hashed = StakedBlock(BuildScriptForDestination(pubkey.GetID()));
    EXPECT_FALSE(SignWithStakeKey(hashed, store));
    // The signature is genuine and made by the right key, so the refusal can only come from the
    // output that hides the key.
    EXPECT_TRUE(key.SignDer(hashed.GetHash(), hashed.vchBlockSignature));
    EXPECT_FALSE(VerifyBlockSignature(hashed));
}

TEST(BlockSignature, IsNotCheckedAgainWhenItIsKnownToBeTrue)
{
    CKey key, otherKey;
    key.GenerateRandom(true);
    otherKey.GenerateRandom(true);
    CBlock block = StakedBlock(CScript() << key.DerivePubKey() << OP_CHECKSIG);
    // Well formed but by the wrong key: it gets past the checks of form and fails on the curve.
    ASSERT_TRUE(otherKey.SignDer(block.GetHash(), block.vchBlockSignature));
    EXPECT_FALSE(VerifyBlockSignature(block));
    CCheckedSignatures::Shared().Add(*GetBlockSignatureClaim(block)); // it can only pass by being known
    EXPECT_TRUE(VerifyBlockSignature(block));
    // Another hash makes another claim, which is not among the known ones.
    ++block.nTime;
    EXPECT_FALSE(VerifyBlockSignature(block));
}

// Whoever passes a block on could otherwise change its bytes and keep its hash.
TEST(BlockSignature, HasOneForm)
{
    CKey key;
    key.GenerateRandom(true);
    CBasicKeyStore store;
    store.AddKey(key);
    CBlock block = StakedBlock(CScript() << key.DerivePubKey() << OP_CHECKSIG);
    ASSERT_TRUE(SignWithStakeKey(block, store));
    const std::vector<unsigned char> signature = block.vchBlockSignature;

    block.vchBlockSignature.push_back(0);
    EXPECT_FALSE(VerifyBlockSignature(block)) << "a byte behind it";

    // 0x30 0x81 LENGTH in place of 0x30 LENGTH.
    block.vchBlockSignature = signature;
    block.vchBlockSignature.insert(block.vchBlockSignature.begin() + 1, 0x81);
    EXPECT_FALSE(VerifyBlockSignature(block)) << "a longer length";

    block.vchBlockSignature = WithHighS(signature);
    // To the curve both values of S are equally true, so it is the rule on low S that refuses the
    // block below.
    EXPECT_TRUE(key.DerivePubKey().VerifySig(block.GetHash(), block.vchBlockSignature));
    EXPECT_FALSE(VerifyBlockSignature(block)) << "the other value of S";
}

TEST(BlockSignature, IsRefusedWithoutAStake)
{
    // An empty block is no staked block, so having no signature is right for it and having one is
    // wrong.
    CBlock block;
    EXPECT_TRUE(VerifyBlockSignature(block));
    EXPECT_FALSE(SignWithStakeKey(block, CBasicKeyStore()));
    block.vchBlockSignature = {1};
    EXPECT_FALSE(VerifyBlockSignature(block));
}
