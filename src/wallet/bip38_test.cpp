/*
 * Checks decryption against known texts and against the module's own encryption. The known ones go
 * through Bip38DecryptRecord, because Bip38DecryptKey has to refuse them under the chosen network.
 * The round trip uses the full check, and also tries a wrong passphrase and malformed texts.
 */
#include "chaindata/chain_params.h"
#include "foundation/encodings.h"
#include "wallet/bip38.h"

#include <gtest/gtest.h>

// The examples of the standard.
TEST(Bip38, ReadsWhatOthersHaveEncrypted)
{
    struct Case
    {
        const char* encrypted;
        const char* passphrase;
        const char* secret;
        bool fCompressed;
    };
    for (const Case& c : {
             Case{"6PRVWUbkzzsbcVac2qwfssoUJAN1Xhrg6bNk8J7Nzm5H7kxEbn2Nh2ZoGg", "TestingOneTwoThree",
                  "cbf4b9f70470856bb4f40f80b87edb90865997ffee6df315ab166d713af433a5", false},
             Case{"6PYNKZ1EAgYgmQfmNVamxyXVWHzK5s6DGhwP4J5o44cvXdoY7sRzhtpUeo", "TestingOneTwoThree",
                  "cbf4b9f70470856bb4f40f80b87edb90865997ffee6df315ab166d713af433a5", true},
             Case{"6PfQu77ygVyJLZjfvMLyhLMQbYnu5uguoJJ4kMCLqWwPEdfpwANVS76gTX", "TestingOneTwoThree",
                  "a43a940577f4e97f5c4d39eb14ff083a98187c64ea7c99ef7ce460833959a519", false},
             Case{"6PgNBNNzDkKdhkT6uJntUXwwzQV8Rr2tZcbkDcuC9DZRsS6AtHts4Ypo1j", "MOLON LABE",
                  "44ea95afbf138356a05ea32110dfd627232d0f2991ad221187be356f19fa8190", false},
         }) {
        CKey key;
        std::vector<unsigned char> addressHash;
        ASSERT_TRUE(Bip38DecryptRecord(c.encrypted, c.passphrase, key, addressHash));
        EXPECT_EQ(HexEncode(key.begin(), key.end()), c.secret);
        EXPECT_EQ(key.IsCompressed(), c.fCompressed);

        // Needed only from here on: Bip38DecryptRecord makes no address, while Bip38DecryptKey
        // makes one to compare its hash.
        SelectNetworkParams(NET_MAIN);
        EXPECT_FALSE(Bip38DecryptKey(c.encrypted, c.passphrase, key)) << "that key is another network's";
    }
}

TEST(Bip38, GivesTheKeyBackForItsPassphraseOnly)
{
    SelectNetworkParams(NET_REGTEST);
    for (const bool fCompressed : {false, true}) {
        CKey key, found;
        key.GenerateRandom(fCompressed);
        const std::string strEncrypted = Bip38EncryptKey(key, "open sesame");
        // Prefix, type and flags lead a record of fixed size, so the length stays the same and the
        // third letter tells of compression.
        EXPECT_EQ(strEncrypted.size(), 58U);
        EXPECT_EQ(strEncrypted.substr(0, 3), fCompressed ? "6PY" : "6PR");

        ASSERT_TRUE(Bip38DecryptKey(strEncrypted, "open sesame", found));
        EXPECT_TRUE(std::equal(key.begin(), key.end(), found.begin(), found.end()));
        EXPECT_EQ(found.IsCompressed(), fCompressed);
        // One letter's case is enough: the secret comes out different, and its address hash does
        // not match.
        EXPECT_FALSE(Bip38DecryptKey(strEncrypted, "open Sesame", found));
    }
    CKey key;
    // Nothing, a bare beginning, characters that Base58 leaves out, and a good text short of its
    // last letter.
    for (const char* text : {"", "6P", "0OIl", "6PRVWUbkzzsbcVac2qwfssoUJAN1Xhrg6bNk8J7Nzm5H7kxEbn2Nh2ZoG"})
        EXPECT_FALSE(Bip38DecryptKey(text, "", key)) << text;
}
