/*
 * Checks CKey against fixed vectors and against its own results. One secret with its public key in
 * both forms serves most tests, and the helpers turn hex into keys, public keys and DER. The tests
 * cover signatures, the match of public keys, the range of secrets, the wallet format, copies and
 * the contexts of the process. Several tests start from a valid key on purpose, to show that a
 * failure leaves nothing of it usable.
 */
#include "foundation/encodings.h"
#include "script/curve.h"
#include "script/key.h"

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<unsigned char>;

const std::string kSecret = "cbda7d9a85eb9cc3c0b0585024a54d81458276e932acd55f44825a7574bf7dbb";
const std::string kPubKey = "035de6820598311c97814352fc844daf75b91fc461d66c70145f111df3fc0abec5";
// The same point as kPubKey, with Y written out. Y ends in b7 and is odd, which is what the prefix
// 03 of the short form says.
const std::string kPubKeyInFull = "045de6820598311c97814352fc844daf75b91fc461d66c70145f111df3fc0abec5"
                                  "52e9ab95b65a4de06f51e668b4fb12477a3213e88280f36c02484c317a50d3b7";
// The order of the curve, the smallest number above zero that is no valid secret.
const std::string kOrder = "fffffffffffffffffffffffffffffffebaaedce6af48a03bbfd25e8cd0364141";

CKey KeyFromHex(const std::string& hex, bool fCompressed = true)
{
    CKey key;
    key.AssignSecret(ParseHexBytes(hex), fCompressed);
    return key;
}

CPubKey PubKeyFromHex(const std::string& hex)
{
    return CPubKey(ParseHexBytes(hex));
}

CPrivKey DerFromHex(const std::string& hex)
{
    const Bytes bytes = ParseHexBytes(hex);
    return CPrivKey(bytes.begin(), bytes.end());
}

} // namespace

TEST(Key, SignsAsTheStandardSays)
{
    const uint256 hash(ParseHexBytes("f53c09ca39717a45c62d9aca8f8113eddbfd5f81dcab0b33b1c1834075225e68"));
    const CKey key = KeyFromHex(kSecret);
    Bytes signature;
    EXPECT_TRUE(key.SignDer(hash, signature));
    // The length 44 is 68 bytes, twice 2 + 32: neither R nor S has its top bit set, so DER adds no
    // zero byte. The buffer of 72 bytes must have been cut to 70.
    EXPECT_EQ(HexEncode(signature), "3044022003558738b8706a5972d167a6a2d801fa441384219c769fa59ec0ea1dc0ef4447"
                                    "0220622b10215f865f19c98ffb39e90e1829c771004e73e06f8c00fea26ef0483f8e");
    EXPECT_TRUE(key.SignDer(hash, signature, 1));
    EXPECT_EQ(HexEncode(signature), "304402203c615cc984419be023d2d2b00363928951190084069688eab8ace12361d0fe3f"
                                    "0220187507f0fada8f0e34da39a8892789601a1d8ab483ba7447fe38a7489e954bf1");

    // R and S are those of the first DER signature, since both ways of signing use the same nonce
    // when there is no test case.
    const std::string strCompact = "03558738b8706a5972d167a6a2d801fa441384219c769fa59ec0ea1dc0ef4447"
                                   "622b10215f865f19c98ffb39e90e1829c771004e73e06f8c00fea26ef0483f8e";
    EXPECT_TRUE(key.SignRecoverable(hash, signature));
    // 1f is 31, that is 27 + recovery number 0 + 4 for the compressed form; 1b below is 27,
    // without the 4.
    EXPECT_EQ(HexEncode(signature), "1f" + strCompact);
    EXPECT_TRUE(KeyFromHex(kSecret, false).SignRecoverable(hash, signature));
    EXPECT_EQ(HexEncode(signature), "1b" + strCompact);
}

TEST(Key, KnowsItsPublicKeyInTheFormThatItUses)
{
    const CKey key = KeyFromHex(kSecret), keyInFull = KeyFromHex(kSecret, false);
    EXPECT_EQ(key.DerivePubKey(), PubKeyFromHex(kPubKey));
    EXPECT_EQ(keyInFull.DerivePubKey(), PubKeyFromHex(kPubKeyInFull));
    EXPECT_TRUE(key.VerifyPubKey(PubKeyFromHex(kPubKey)));
    EXPECT_TRUE(keyInFull.VerifyPubKey(PubKeyFromHex(kPubKeyInFull)));
    // The right point in the wrong form fails as well, in both directions.
    EXPECT_FALSE(key.VerifyPubKey(PubKeyFromHex(kPubKeyInFull)));
    EXPECT_FALSE(keyInFull.VerifyPubKey(PubKeyFromHex(kPubKey)));
    EXPECT_FALSE(key.VerifyPubKey(KeyFromHex(std::string(64, '1')).DerivePubKey()));
    EXPECT_FALSE(key.VerifyPubKey(CPubKey()));
}

TEST(Key, IsInvalidWithoutASecretInRange)
{
    // Zero, the order itself, a number above it, then 33, 31 and no bytes.
    for (const std::string& secret :
         {std::string(64, '0'), kOrder, std::string(64, 'f'), kSecret + "01", kSecret.substr(2), std::string()}) {
        // Begins valid, so the checks below show that the old secret no longer signs.
        CKey key = KeyFromHex(kSecret);
        key.AssignSecret(ParseHexBytes(secret), true);
        EXPECT_FALSE(key.IsValid()) << secret;
        EXPECT_EQ(key.size(), 0U);
        Bytes signature;
        EXPECT_FALSE(key.SignDer(uint256(1), signature));
        EXPECT_FALSE(key.SignRecoverable(uint256(1), signature));
        EXPECT_FALSE(key.VerifyPubKey(PubKeyFromHex(kPubKey)));
    }
}

TEST(Key, IsExportedInTheFormOfExistingWallets)
{
    // The outer length d3 is 211, and with its 3 bytes of header that makes 214. The last literal
    // already ends with the prefix 03 of the public key, hence substr(2).
    const std::string der =
        "3081d30201010420" + kSecret +
        "a08185308182020101302c06072a8648ce3d0101022100fffffffffffffffffffffffffffffffffffffffffffffffffffffffefffffc2f"
        "300604010004010704210279be667ef9dcbbac55a06295ce870b07029bfcdb2dce28d959f2815b16f81798022100" +
        kOrder + "020101a12403220003" + kPubKey.substr(2);
    EXPECT_EQ(HexEncode(KeyFromHex(kSecret).ExportDer()), der);
    // A key in the long form exports the same bytes, because the DER does not tell which form is
    // in use.
    EXPECT_EQ(HexEncode(KeyFromHex(kSecret, false).ExportDer()), der);
    EXPECT_EQ(der.size(), 2 * CKey::COMPRESSED_PRIVATE_KEY_SIZE);

    // One DER loads in either form: the public key given beside it decides.
    for (const std::string& pubkey : {kPubKey, kPubKeyInFull}) {
        CKey key;
        EXPECT_TRUE(key.LoadFromDer(DerFromHex(der), PubKeyFromHex(pubkey), false));
        EXPECT_EQ(key.DerivePubKey(), PubKeyFromHex(pubkey));
    }
}

TEST(Key, IsInvalidAfterALoadThatFailed)
{
    // In the first case 30 is the sequence and 81 25 its length of 37: 3 bytes for the version, 2
    // for the header of the secret and 32 for the secret. The reader wants the length behind 81 or
    // 82, so 3025 is refused although it is shorter. A secret of fewer than 32 bytes is filled up
    // with zeros in front.
    const struct
    {
        const char* what;
        std::string der;
        const char* secret; // null when the load must fail
    } cases[] = {
        {"nothing behind the secret", "3081250201010420" + kSecret, kSecret.c_str()},
        {"length in two bytes", "308200250201010420" + kSecret, kSecret.c_str()},
        {"a short secret", "30810602010104017f", "000000000000000000000000000000000000000000000000000000000000007f"},
        {"empty", "", nullptr},
        {"no sequence", "3181250201010420" + kSecret, nullptr},
        {"short length", "30250201010420" + kSecret, nullptr},
        {"length in no byte", "30800201010420" + kSecret, nullptr},
        {"length in three bytes", "30830000250201010420" + kSecret, nullptr},
        {"length beyond the end", "3081260201010420" + kSecret, nullptr},
        {"length cut off", "3082", nullptr},
        {"another version", "3081250201020420" + kSecret, nullptr},
        {"secret of another type", "3081250201010320" + kSecret, nullptr},
        {"secret of 33 bytes", "308126020101042100" + kSecret, nullptr},
        {"secret cut off", "3081050201010420", nullptr},
        {"secret zero", "308106020101040100", nullptr},
        {"secret out of range", "3081250201010420" + kOrder, nullptr},
    };
    // The key holds kSecret beforehand, so the zeros expected after a failure prove that the old
    // bytes were cleared.
    for (const auto& test : cases) {
        CKey key = KeyFromHex(kSecret);
        EXPECT_EQ(key.SetFromDer(DerFromHex(test.der), true), test.secret != nullptr) << test.what;
        EXPECT_EQ(key.IsValid(), test.secret != nullptr) << test.what;
        EXPECT_EQ(key.SecretAsNumber().ToHexInMemoryOrder(), test.secret ? test.secret : std::string(64, '0'))
            << test.what;
    }

    const CPrivKey der = KeyFromHex(kSecret).ExportDer();
    const CPubKey stranger = KeyFromHex(std::string(64, '1')).DerivePubKey();
    CKey key;
    EXPECT_FALSE(key.LoadFromDer(der, stranger, false));
    EXPECT_FALSE(key.IsValid());
    // With the check skipped, the foreign public key only supplies the form. The same object can
    // be loaded again after a failure.
    EXPECT_TRUE(key.LoadFromDer(der, stranger, true));
    EXPECT_TRUE(key.IsValid());
}

TEST(Key, CopiesHaveASecretOfTheirOwn)
{
    CKey key = KeyFromHex(kSecret);
    // CKey declares copies but no moves, so std::move copies here and `key` keeps its 32 bytes for
    // the next line.
    const CKey copy = std::move(key);
    key.AssignSecret(ParseHexBytes(std::string(64, '1')), false);
    EXPECT_EQ(copy.DerivePubKey(), PubKeyFromHex(kPubKey));
}

TEST(Key, WorksBeforeAndAfterTheContextsOfTheProcess)
{
    EXPECT_TRUE(EccSelfTest());
    CreateSigningContext();
    {
        const CSecpVerifyHandle handle;
        {
            // The inner handle ends first and must not take the verifying context away from the
            // outer one.
            const CSecpVerifyHandle second;
        }
        EXPECT_TRUE(secp256k1_context_sign && secp256k1_context_verify);
        EXPECT_TRUE(EccSelfTest());
    }
    ReleaseSigningContext();
    // Both contexts are gone now, yet the last self-test has to pass without them.
    EXPECT_FALSE(secp256k1_context_sign || secp256k1_context_verify);
    EXPECT_TRUE(EccSelfTest());
}
