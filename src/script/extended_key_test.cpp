/*
 * Checks key derivation against fixed encodings, against itself by way of the public parent, and
 * for what happens with bad input. All tests start from one master key with a constant seed, so
 * their results are the same in every run. Comparing the encoded form covers depth, fingerprint,
 * index, chain code and key at once.
 */
#include "foundation/encodings.h"
#include "script/extended_key.h"

#include <gtest/gtest.h>

namespace {

// Bit 31 of the index. In the table below, kHardened + 44 shows up as 8000002c, behind the depth
// 01 and the four bytes of the fingerprint.
constexpr uint32_t kHardened = 0x80000000;

CBip32PrivKey MasterKey()
{
    CBip32PrivKey master;
    master.SetFromSeed(ParseHexBytes("000102030405060708090a0b0c0d0e0f"));
    return master;
}

} // namespace

TEST(ExtendedKey, DerivesThePublishedTree)
{
    const struct
    {
        // The index of the step that leads here from the row before; 0 stands for no step.
        uint32_t nChild;
        const char* privKey;
        const char* pubKey;
    } path[] = {
        {0,
         "0000000000000000008b19f15ecf5f2b690e569cdaaee59278025f4f7ebe74363e7fd94d063ec1cde5"
         "00d867b5997e4a4ca2e8dce78195dd9f11c6ebb1a60d9ea965831b7b4fb3e4f728",
         "0000000000000000008b19f15ecf5f2b690e569cdaaee59278025f4f7ebe74363e7fd94d063ec1cde5"
         "029ca13c2a08458073fd00458ab12d8b4cbc90db5e5ab7fb3949a1a5ccac6703d7"},
        {kHardened + 44,
         "01d040915d8000002cc3d8264e63915c3be65ab65a5ede9268476e55c8d5830a3b66b06cb0a6878c1a"
         "00efc7f5f5a7589fa52b20a8c80b44150ab73ad1bca304a490301e6c957d0e5f3d",
         "01d040915d8000002cc3d8264e63915c3be65ab65a5ede9268476e55c8d5830a3b66b06cb0a6878c1a"
         "0288ceebeda571d91fd1a3f0477133de36c51337990fab9ee9d7c3ad066ee0e40b"},
        {7,
         "023ff5db20000000077bc776aa0b6a0bad7507567f4ba178077c6ea8b76e6f05889f0139764449354a"
         "002903ec456c34f3137d226375236dfc4775a08829919c9ebc9b2a295b80de8124",
         "023ff5db20000000077bc776aa0b6a0bad7507567f4ba178077c6ea8b76e6f05889f0139764449354a"
         "0318de2a919ea7f0ab76c06e4c40dcbc3a70eb632f0bad3522fc9567a47fe5358b"},
    };
    CBip32PrivKey key = MasterKey();
    for (const auto& step : path) {
        // The first row has index 0 and so checks the master key itself. A real child 0 could not
        // be written in this table.
        if (step.nChild) {
            // Parent and child are the same object, which also tests that the parent is not
            // overwritten too early.
            EXPECT_TRUE(key.DeriveExtended(key, step.nChild));
        }
        EXPECT_EQ(HexEncode(key.EncodeBip32()), step.privKey);
        EXPECT_EQ(HexEncode(key.ToPublic().EncodeBip32()), step.pubKey);
    }
}

TEST(ExtendedKey, PublicAndPrivateParentsHaveTheSameChildren)
{
    const CBip32PrivKey parent = MasterKey();
    CBip32PrivKey child;
    // 0x7fffffff is the last index that is not hardened, and so the last that a public parent can
    // derive.
    ASSERT_TRUE(parent.DeriveExtended(child, kHardened - 1));

    CPubKey pubkey = parent.ToPublic().pubkey;
    uint256 chainCode = parent.chainCode;
    // Key and chain code are both source and target here, so this too derives in place.
    EXPECT_TRUE(pubkey.DeriveChild(pubkey, chainCode, kHardened - 1, chainCode));
    EXPECT_EQ(pubkey, child.ToPublic().pubkey);
    EXPECT_EQ(chainCode, child.chainCode);

    // A hardened child needs the parent's secret. The failure must also leave the key invalid,
    // although it held a valid one.
    EXPECT_FALSE(pubkey.DeriveChild(pubkey, chainCode, kHardened, chainCode)) << "hardened";
    EXPECT_FALSE(pubkey.IsValid());
    // The same point in its 65-byte form; derivation is defined on the compressed bytes.
    CPubKey inFull = parent.ToPublic().pubkey;
    inFull.ToUncompressed();
    EXPECT_FALSE(inFull.DeriveChild(pubkey, chainCode, 0, chainCode)) << "not compressed";
}

TEST(ExtendedKey, ReadsBackWhatItWroteAndNothingWorse)
{
    CBip32PrivKey key;
    // A child and not the master key, whose depth, fingerprint and index are all zero and would
    // hide a field that got lost.
    ASSERT_TRUE(MasterKey().DeriveExtended(key, kHardened + 1));
    SecureBytes encoded = key.EncodeBip32();
    CBip32PrivKey read;
    read.DecodeBip32(std::span(encoded).first<CBip32PrivKey::ENCODED_SIZE>());
    EXPECT_EQ(read.EncodeBip32(), encoded);
    // Overwrites the secret with 0, which is outside the valid range of 1 to the order of the
    // curve minus 1.
    std::fill(encoded.end() - 32, encoded.end(), 0);
    read.DecodeBip32(std::span(encoded).first<CBip32PrivKey::ENCODED_SIZE>());
    EXPECT_FALSE(read.key.IsValid());
    EXPECT_FALSE(read.DeriveExtended(key, 0));
    // The key was valid before, so the failed derivation must have replaced it.
    EXPECT_FALSE(key.key.IsValid());

    auto encodedPublic = MasterKey().ToPublic().EncodeBip32();
    CBip32PubKey readPublic;
    readPublic.DecodeBip32(encodedPublic);
    EXPECT_EQ(readPublic.EncodeBip32(), encodedPublic);
    // Byte 41 is the first of the public key. A 4 announces an uncompressed key of 65 bytes, which
    // 33 bytes cannot hold.
    encodedPublic[41] = 4;
    readPublic.DecodeBip32(encodedPublic);
    EXPECT_FALSE(readPublic.pubkey.IsValid());
}
