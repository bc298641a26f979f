/*
 * Exercises CBasicKeyStore through its public calls: lookup of keys by id, the size limit of
 * redeem scripts and the separation of watched from shared scripts. A small derived store shows
 * that the base class reaches keys only through the virtual calls. Several checks reuse an output
 * variable, to prove that a failed lookup leaves it alone.
 */
#include "script/keystore.h"

#include <gtest/gtest.h>

namespace {

CKey NewKey()
{
    CKey key;
    key.GenerateRandom(true);
    return key;
}

} // namespace

TEST(KeyStore, FindsKeysByTheIdOfTheirPublicKey)
{
    CBasicKeyStore store;
    const CKey key = NewKey();
    const CPubKey pubkey = key.DerivePubKey();
    const CKeyID id = pubkey.GetID();
    // Starts with an entry, so that the empty result proves that ListKeyIds clears the set first.
    std::set<CKeyID> ids{CKeyID()};
    store.ListKeyIds(ids);
    EXPECT_TRUE(ids.empty());

    EXPECT_TRUE(store.AddKey(key));
    // Adding the key again must succeed and still leave a single id.
    EXPECT_TRUE(store.AddKey(key));
    EXPECT_TRUE(store.ContainsKey(id));
    store.ListKeyIds(ids);
    EXPECT_EQ(ids, std::set<CKeyID>{id});
    CKey keyOut;
    CPubKey pubkeyOut;
    EXPECT_TRUE(store.FindKey(id, keyOut));
    EXPECT_EQ(keyOut.SecretAsNumber(), key.SecretAsNumber());
    EXPECT_TRUE(store.FindPubKey(id, pubkeyOut));
    EXPECT_EQ(pubkeyOut, pubkey);

    EXPECT_FALSE(store.ContainsKey(CKeyID()));
    EXPECT_FALSE(store.FindKey(CKeyID(), keyOut));
    EXPECT_FALSE(store.FindPubKey(CKeyID(), pubkeyOut));
    // Still the public key from the successful lookup above.
    EXPECT_EQ(pubkeyOut, pubkey);
}

// A wallet that encrypts its keys overrides these and must see every key that goes in or out.
TEST(KeyStore, ReachesDerivedStoresThroughEveryDoor)
{
    // Ignores ids and keeps one key outside the base's map, so a base method that read the map
    // directly would find nothing.
    struct CForwardingStore : CBasicKeyStore
    {
        bool AddKeyWithPubKey(const CKey& key, const CPubKey&) override
        {
            hidden = key;
            return true;
        }
        bool FindKey(const CKeyID&, CKey& keyOut) const override
        {
            keyOut = hidden;
            return true;
        }
        CKey hidden;
    } store;
    const CKey key = NewKey();
    CPubKey pubkey;
    EXPECT_TRUE(store.AddKey(key));
    // An empty id does, since the overridden FindKey answers to any.
    EXPECT_TRUE(store.FindPubKey(CKeyID(), pubkey));
    EXPECT_EQ(pubkey, key.DerivePubKey());
}

TEST(KeyStore, RefusesRedeemScriptsThatNobodyCouldSpend)
{
    CBasicKeyStore store;
    CScript script;
    // Each opcode is one byte, so this is exactly the limit of 520 bytes, and the push_back below
    // makes it 521.
    script.assign(520, OP_1);
    EXPECT_TRUE(store.AddCScript(script));
    CScript scriptOut;
    EXPECT_TRUE(store.GetRedeemScript(CScriptID(script), scriptOut));
    EXPECT_EQ(scriptOut, script);

    script.push_back(OP_1);
    EXPECT_FALSE(store.AddCScript(script));
    EXPECT_FALSE(store.HaveRedeemScript(CScriptID(script)));
    EXPECT_FALSE(store.GetRedeemScript(CScriptID(script), scriptOut));
    // The refused script has not overwritten the one fetched before.
    EXPECT_EQ(scriptOut.size(), 520U);
}

TEST(KeyStore, KeepsWatchedAndSharedScriptsApart)
{
    CBasicKeyStore store;
    const CScript watched{OP_1}, shared{OP_2};
    EXPECT_FALSE(store.HasWatchOnly() || store.HasMultiSig());
    EXPECT_TRUE(store.AddWatchScript(watched));
    EXPECT_FALSE(store.HasMultiSig());
    EXPECT_TRUE(store.AddMultiSigScript(shared));
    EXPECT_TRUE(store.IsWatchOnlyScript(watched) && !store.IsWatchOnlyScript(shared));
    EXPECT_TRUE(store.IsMultiSigScript(shared) && !store.IsMultiSigScript(watched));

    // `shared` is not in the watched set, so this removal must leave `watched` there.
    EXPECT_TRUE(store.RemoveWatchScript(shared)) << "absent is as good as removed";
    EXPECT_TRUE(store.HasWatchOnly());
    EXPECT_TRUE(store.RemoveWatchScript(watched));
    EXPECT_FALSE(store.HasWatchOnly());
    EXPECT_TRUE(store.HasMultiSig());
    EXPECT_TRUE(store.RemoveMultiSigScript(shared));
    EXPECT_FALSE(store.HasMultiSig());
}
