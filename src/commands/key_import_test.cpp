/*
 * Checks that importing the key of an address saved as a payee's keeps its name but turns its
 * purpose from "send" to "receive".
 */
#include "commands/wallet_for_tests.h"
#include "script/address.h"
#include "wallet/address_book.h"

#include <gtest/gtest.h>

TEST(KeyImport, TakesThePayeesAddressAmongOurOwn)
{
    CWalletTestNode test;
    test.node.commands.Add(KeyCommands());
    CKey key;
    key.GenerateRandom(true);
    const CTxDestination address = key.DerivePubKey().GetID();
    ASSERT_TRUE(test.wallet.SetAddressBookEntry(address, "Joe", "send"));
    CEncodedSecret secret;
    secret.SetFromKey(key);
    // No label is passed, so the name has to come from the address book.
    EXPECT_EQ(test.node.Run("importprivkey", "[\"" + secret.ToBase58() + "\"]"), "null");
    EXPECT_EQ(test.wallet.addressBook.GetName(address), "Joe");
    EXPECT_EQ(test.wallet.addressBook.GetEntries().at(address).purpose, "receive");
}
