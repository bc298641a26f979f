/*
 * Checks that a signature holds for a single text and key form, and that secrets are read under
 * the network they were written for. Encoding follows the selected network, so the order of the
 * SelectNetworkParams calls matters.
 */
#include "chaindata/chain_params.h"
#include "masternode/message_signer.h"
#include "script/address.h"

#include <gtest/gtest.h>

namespace {

// Both forms share one secret, so the tests differ in the form alone.
CKey KeyOf(bool fCompressed)
{
    CKey key;
    key.AssignSecret(uint256(7), fCompressed);
    return key;
}

std::string TextOf(const CKey& key)
{
    CEncodedSecret secret;
    secret.SetFromKey(key);
    return secret.ToBase58();
}

} // namespace

TEST(MessageSigner, SignaturesCountForOneTextAndOneFormOfTheKey)
{
    const CKey key = KeyOf(true);
    std::vector<unsigned char> vchSig;
    ASSERT_TRUE(SignMessage("yes", key, vchSig));
    EXPECT_TRUE(VerifyMessage(key.DerivePubKey(), vchSig, "yes"));
    EXPECT_FALSE(VerifyMessage(key.DerivePubKey(), vchSig, "no"));
    EXPECT_FALSE(VerifyMessage(KeyOf(false).DerivePubKey(), vchSig, "yes"));
    vchSig.push_back(0);
    EXPECT_FALSE(VerifyMessage(key.DerivePubKey(), vchSig, "yes"));
    EXPECT_FALSE(VerifyMessage(CPubKey(), {}, "yes")) << "no key has signed for nobody";
    EXPECT_FALSE(SignMessage("yes", CKey(), vchSig));
}

TEST(MessageSigner, ReadsKeysOfItsNetworkAlone)
{
    SelectNetworkParams(NET_MAIN);
    const std::string strMain = TextOf(KeyOf(true));
    SelectNetworkParams(NET_TESTNET);
    CKey key;
    CPubKey pubkey;
    // A secret of the other network, an empty text, and one of this network with a character too
    // many.
    for (const std::string& text : {strMain, std::string(), TextOf(KeyOf(true)) + "1"})
        EXPECT_FALSE(KeysFromSecret(text, key, pubkey)) << text;
    // The refused texts have left the key unset.
    EXPECT_FALSE(key.IsValid());
    ASSERT_TRUE(KeysFromSecret(TextOf(KeyOf(false)), key, pubkey));
    EXPECT_EQ(pubkey, KeyOf(false).DerivePubKey());
}
