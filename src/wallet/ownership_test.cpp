#include "script/keystore.h"
#include "script/standard.h"
#include "wallet/ownership.h"

#include <gtest/gtest.h>

TEST(Ownership, IsDecidedByWhatTheStoreHolds)
{
    CBasicKeyStore store;
    std::vector<CPubKey> pubkeys;
    for (int i = 0; i < 3; ++i) {
        CKey key;
        key.GenerateRandom(true);
        pubkeys.push_back(key.DerivePubKey());
        if (i < 2)
            store.AddKey(key);
    }
    const auto paysTo = [](const CTxDestination& destination) { return BuildScriptForDestination(destination); };
    const CScript toKey = paysTo(pubkeys[0].GetID());
    const CScript ownTwo = BuildMultisigScript(1, std::span(pubkeys).first(2));
    const CScript threeOfUs = BuildMultisigScript(2, pubkeys);

    EXPECT_EQ(IsMine(store, toKey), OWN_SPENDABLE);
    EXPECT_EQ(IsMine(store, CTxDestination(pubkeys[0].GetID())), OWN_SPENDABLE);
    EXPECT_EQ(IsMine(store, paysTo(pubkeys[2].GetID())), OWN_NONE);
    EXPECT_EQ(IsMine(store, ownTwo), OWN_SPENDABLE);
    EXPECT_EQ(IsMine(store, threeOfUs), OWN_NONE) << "the third key is somebody else's";
    EXPECT_EQ(IsMine(store, CTxDestination()), OWN_NONE);

    const CScript toScript = paysTo(CScriptID(toKey));
    EXPECT_EQ(IsMine(store, toScript), OWN_NONE);
    store.AddCScript(toKey);
    EXPECT_EQ(IsMine(store, toScript), OWN_SPENDABLE);

    const CScript toStrangersKey = CScript() << pubkeys[2] << OP_CHECKSIG; // as his stakes pay
    EXPECT_EQ(IsMine(store, toStrangersKey), OWN_NONE);
    store.AddWatchScript(paysTo(pubkeys[2].GetID()));
    EXPECT_EQ(IsMine(store, toStrangersKey), OWN_WATCH_ONLY);

    store.AddMultiSigScript(threeOfUs);
    EXPECT_EQ(IsMine(store, threeOfUs), OWN_MULTISIG);
    store.AddWatchScript(toKey);
    EXPECT_EQ(IsMine(store, toKey), OWN_WATCH_ONLY);
}

TEST(Ownership, IsNotGivenByAPushThatOnlyLooksLikeAKeyHash)
{
    // With OP_PUSHDATA1 in place of the length, the same bytes are a push of 19.
    CKey key;
    CPubKey pubkey;
    do {
        key.GenerateRandom(true);
        pubkey = key.DerivePubKey();
    } while (*pubkey.GetID().begin() != 19);
    CBasicKeyStore store;
    store.AddKey(key);
    CScript script = BuildScriptForDestination(pubkey.GetID());
    EXPECT_EQ(IsMine(store, script), OWN_SPENDABLE);
    *(script.begin() + 2) = OP_PUSHDATA1;
    EXPECT_EQ(IsMine(store, script), OWN_NONE);
}
