/*
 * Checks addresses and exported keys against fixed texts for the main and the test network, in
 * both directions, and then with texts that must be refused. The selected network is state shared
 * by the whole process, and the loops leave the test network selected, so each test selects its
 * own before it builds anything.
 */
#include "chaindata/chain_params.h"
#include "foundation/encodings.h"
#include "script/address.h"

#include <gtest/gtest.h>

namespace {

const char* const kSecret = "cbda7d9a85eb9cc3c0b0585024a54d81458276e932acd55f44825a7574bf7dbb";

const CKeyID kKeyID(num160(ParseHexBytes("0bea16a99246f27ef735b332c41fd817eb7efe73")));
const CScriptID kScriptID(num160(ParseHexBytes("da1745e9b549bd0bfa1a569971c77eba30cd5a4b")));

// The same key and script hashes and the same secret are expected under each network, so the texts
// of the two rows differ through the prefixes alone.
const struct
{
    NetworkId network;
    const char* keyAddress;
    const char* scriptAddress;
    const char* secret;
    const char* secretInFull; // its public key is not compressed
} kNetworks[] = {
    {NET_MAIN, "EJEuMT4hEECdDyCSnhFWpQwV3tJcQmStTN", "3kun6Wo7kvXhEPBGjJFYeLxn3K3HCrmU5i",
     "7vWEshhzfDzCwGebASWoEPFW2ofh9toDwetXkjBPu5NHMkvjJqDV", "2Zy1suiuwRh9bVvNne3g2DkAJB7xKKz9NSoZoA6yqxN8nWBg5pi"},
    {NET_TESTNET, "2LgKQtpknq6Lp5KWJhpYWQUVMkbXYCoTkq5", "6AwQ1Aar21Jx8z1nspFTZ6bVpLawTAxR76",
     "H6TLKi3mWknjMMUDT8zAbB7hTk88uqcJ33WcStfGLk6QpHHXoo2D", "4eVApHYtmodBxMx6zaXdA6vB5FJUczESA5CEvSkZUanBP9nTiyr"},
};

} // namespace

TEST(Address, NamesDestinationsOfItsOwnNetworkOnly)
{
    for (const auto& network : kNetworks) {
        // This has to come before the addresses are built, because their constructors take the
        // prefix from the selected network.
        SelectNetworkParams(network.network);
        const CEncodedAddress keyAddress{CTxDestination(kKeyID)}, scriptAddress{CTxDestination(kScriptID)};
        EXPECT_EQ(keyAddress.ToBase58(), network.keyAddress);
        EXPECT_EQ(scriptAddress.ToBase58(), network.scriptAddress);
        EXPECT_EQ(CEncodedAddress(network.keyAddress).GetDestination(), CTxDestination(kKeyID));
        EXPECT_EQ(CEncodedAddress(network.scriptAddress).GetDestination(), CTxDestination(kScriptID));
        EXPECT_TRUE(!keyAddress.IsScriptAddress() && scriptAddress.IsScriptAddress());
        CKeyID id;
        EXPECT_FALSE(scriptAddress.ToKeyID(id));
        // The failed call must have left the fresh id as it was; the next call then fills the same
        // variable.
        EXPECT_EQ(id, CKeyID());
        EXPECT_TRUE(keyAddress.ToKeyID(id));
        EXPECT_EQ(id, kKeyID);

        // The text of the other network still decodes with a true checksum, and it is the prefix
        // that makes it invalid.
        for (const auto& other : kNetworks)
            EXPECT_EQ(CEncodedAddress(other.keyAddress).IsValid(), other.network == network.network);
    }
}

TEST(Address, IsInvalidWhenItIsSomethingElse)
{
    SelectNetworkParams(NET_MAIN);
    // The empty text fails for lack of a checksum. The other two decode well but carry data of the
    // wrong size: 21 bytes, and 33 for the secret with its mark, where an address has 20.
    for (const char* text : {"", "22vchEfdGs7yP3MrXHG8PfdwDGOi23VbLt64" /* 21 bytes */, kNetworks[0].secret}) {
        const CEncodedAddress address(text);
        EXPECT_FALSE(address.IsValid()) << text;
        // A default CTxDestination holds CNoDestination, which is what an invalid address gives.
        EXPECT_EQ(address.GetDestination(), CTxDestination()) << text;
    }
    EXPECT_FALSE(CEncodedAddress().SetDestination(CNoDestination()));
}

TEST(EncodedSecret, CarriesAKeyAndItsForm)
{
    for (const auto& network : kNetworks) {
        SelectNetworkParams(network.network);
        for (const bool fCompressed : {true, false}) {
            const char* const text = fCompressed ? network.secret : network.secretInFull;
            CKey key;
            key.AssignSecret(ParseHexBytes(kSecret), fCompressed);
            CEncodedSecret written, read;
            written.SetFromKey(key);
            EXPECT_EQ(written.ToBase58(), text);
            EXPECT_EQ(written.ToSecureBase58(), SecureString(text));
            EXPECT_TRUE(read.SetBase58Text(text));
            // Comparing public keys covers the secret and its form at once, since the compressed
            // and the full key are different bytes.
            EXPECT_EQ(read.ToKey().DerivePubKey(), key.DerivePubKey());
        }
    }
}

TEST(EncodedSecret, GivesNoValidKeyAfterAFailure)
{
    SelectNetworkParams(NET_MAIN);
    const struct
    {
        const char* what;
        const char* text;
        // Such a text is accepted by SetBase58Text, which looks at checksum, length and prefix;
        // the range is left to ToKey.
        bool fSecret; // a secret by its form, but out of range
    } cases[] = {
        {"mistyped", "7vWEshhzfDzCwGebASWoEPFW2ofh9toDwetXkjBPu5NHMkvjJqDW", false},
        {"33 bytes that end in 2", "7vWEshhzfDzCwGebASWoEPFW2ofh9toDwetXkjBPu5NHMm2Ri1hY", false},
        {"31 bytes", "McM8uj81YsnSwaqtaKH6G84U12aNpoUj1ryNLHJs4UtzgeNqZ", false},
        {"an address", kNetworks[0].keyAddress, false},
        {"another network", kNetworks[1].secret, false},
        {"zero", "2YRF7feUCa7RCjjShfYxskad8FL2uPmHCQFxDteEj9Jqhf62PpV", true},
        {"the order of the curve", "7xFdsawHEE4ToKd6zZYyRBSYhBAPMkCuzsAyams4ZeHPAh7RwEmC", true},
    };
    for (const auto& test : cases) {
        CEncodedSecret secret;
        EXPECT_EQ(secret.SetBase58Text(test.text), test.fSecret) << test.what;
        // Some refused texts, such as the one of 31 bytes, pass the checksum and leave their
        // payload in the object. ToKey must therefore check validity again and not rely on the
        // caller having heeded the result above.
        EXPECT_FALSE(secret.ToKey().IsValid()) << test.what;
    }
    EXPECT_FALSE(CEncodedSecret().ToKey().IsValid());
}
