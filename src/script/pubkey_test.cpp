#include "script/pubkey.h"

#include "foundation/data_stream.h"
#include "foundation/encodings.h"

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<unsigned char>;

const std::string X = "5de6820598311c97814352fc844daf75b91fc461d66c70145f111df3fc0abec5";
const std::string Y = "52e9ab95b65a4de06f51e668b4fb12477a3213e88280f36c02484c317a50d3b7"; // odd
const std::string R = "03558738b8706a5972d167a6a2d801fa441384219c769fa59ec0ea1dc0ef4447";
const std::string S = "622b10215f865f19c98ffb39e90e1829c771004e73e06f8c00fea26ef0483f8e";
const std::string HIGH_S = "9dd4efdea079a0e6367004c616f1e7d4f33ddc983b6830afbed3bc1ddfee01b3"; // the order minus S
const std::string ORDER = "fffffffffffffffffffffffffffffffebaaedce6af48a03bbfd25e8cd0364141";

CPubKey KeyFromHex(const std::string& hex)
{
    return CPubKey(ParseHexBytes(hex));
}

// What the signature above signs.
uint256 SignedHash()
{
    return uint256(ParseHexBytes("f53c09ca39717a45c62d9aca8f8113eddbfd5f81dcab0b33b1c1834075225e68"));
}

} // namespace

// Blocks of the chain hold every one of the accepted forms, so a node that refuses one leaves the chain.
TEST(PubKey, ReadsSloppySignaturesExactlyAsFarAsTheChainDoes)
{
    const struct
    {
        const char* what;
        std::string der;
        bool fVerifies;
        bool fLowS; // also true of numbers out of range, which are read as zero
    } cases[] = {
        {"strict", "3044" "0220" + R + "0220" + S, true, true},
        {"high S", "3045" "0220" + R + "022100" + HIGH_S, true, false},
        {"high S without its zero", "3044" "0220" + R + "0220" + HIGH_S, true, false},
        {"wrong outer length", "3000" "0220" + R + "0220" + S, true, true},
        {"outer length in three bytes", "3083ffffff" "0220" + R + "0220" + S, true, true},
        {"outer length cut off", "30ff" "0220" + R + "0220" + S, false, false},
        {"zeros in front of the numbers", "3044" "0223000000" + R + "022100" + S, true, true},
        {"bytes behind S", "3044" "0220" + R + "0220" + S + "0220", true, true},
        {"length in a byte of its own", "3044" "028120" + R + "0220" + S, true, true},
        {"length with zeros in front", "3044" "02850000000020" + R + "0220" + S, true, true},
        {"length of four bytes", "3044" "028401000020" + R + "0220" + S, false, false},
        {"length bytes cut off", "3044" "0220" + R + "02ff" + S, false, false},
        {"33 digits of R", "3044" "022101" + R + "0220" + S, false, true},
        {"S not below the order", "3044" "0220" + R + "022100" + ORDER, false, true},
        {"empty numbers", "3004" "0200" "0280", false, true},
        {"no sequence", "3144" "0220" + R + "0220" + S, false, false},
        {"R is no integer", "3044" "0320" + R + "0220" + S, false, false},
        {"S is no integer", "3044" "0220" + R + "0420" + S, false, false},
        {"S is longer than the rest", "3044" "0220" + R + "0221" + S, false, false},
    };
    const CPubKey pubkey = KeyFromHex("03" + X);
    for (const auto& test : cases) {
        const Bytes der = ParseHexBytes(test.der);
        EXPECT_EQ(pubkey.VerifySig(SignedHash(), der), test.fVerifies) << test.what;
        EXPECT_EQ(CPubKey::HasLowS(der), test.fLowS) << test.what;
    }

    const Bytes der = ParseHexBytes(cases[0].der);
    for (size_t nLength = 0; nLength < der.size(); ++nLength) {
        const Bytes cutOff(der.begin(), der.begin() + nLength);
        EXPECT_FALSE(CPubKey::HasLowS(cutOff)) << nLength;
    }
    EXPECT_FALSE(pubkey.VerifySig(uint256(1), der));
    EXPECT_FALSE(KeyFromHex("02" + X).VerifySig(SignedHash(), der));
}

TEST(PubKey, TakesOnlyTheLengthThatItsFirstByteCallsFor)
{
    const struct
    {
        std::string hex;
        size_t nSize;
        bool fPoint;
        const char* id; // of the bytes, or of none
    } cases[] = {
        {"03" + X, 33, true, "0bea16a99246f27ef735b332c41fd817eb7efe73"},
        {"04" + X + Y, 65, true, "17df5289f2ddff032f8d261d0df564a5249f3942"},
        {"07" + X + Y, 65, true, nullptr},
        {"06" + X + Y, 65, false, nullptr}, // y is odd
        {"04" + X + X, 65, false, nullptr},
        {"", 0, false, "b472a266d0bd89c13706a4132ccfb16f7c3b9fcb"},
        {"03" + X + "00", 0, false, "b472a266d0bd89c13706a4132ccfb16f7c3b9fcb"},
        {"04" + X, 0, false, nullptr},
        {"02" + X + Y, 0, false, nullptr},
        {"05" + X + Y, 0, false, nullptr},
        {"00", 0, false, nullptr},
        {"03", 0, false, nullptr},
    };
    for (const auto& test : cases) {
        const CPubKey pubkey = KeyFromHex(test.hex);
        EXPECT_EQ(pubkey.size(), test.nSize) << test.hex;
        EXPECT_EQ(pubkey.IsValidPoint(), test.fPoint) << test.hex;
        if (test.id)
            EXPECT_EQ(pubkey.GetID().ToHexInMemoryOrder(), test.id) << test.hex;

        // The same from a record, whose other fields must stay in step.
        CDataStream stream(STREAM_NETWORK, 0);
        stream << ParseHexBytes(test.hex) << 'x';
        CPubKey read = KeyFromHex("03" + X);
        char next = 0;
        stream >> read >> next;
        EXPECT_EQ(read, pubkey) << test.hex;
        EXPECT_EQ(next, 'x') << test.hex;
    }
}

TEST(PubKey, ReadsRecordsOfStrangersWithoutTrustingTheirLength)
{
    CDataStream stream(STREAM_NETWORK, 0);
    stream << Bytes(1000, 3) << 'x';
    CPubKey pubkey;
    char next = 0;
    stream >> pubkey >> next;
    EXPECT_FALSE(pubkey.IsValid());
    EXPECT_EQ(next, 'x');

    for (const uint64_t nAnnounced : {uint64_t{33}, uint64_t{65}, MAX_SIZE}) {
        pubkey = KeyFromHex("03" + X);
        CDataStream cutOff(STREAM_NETWORK, 0);
        PutCompactSize(cutOff, nAnnounced);
        cutOff << 'x';
        EXPECT_THROW(cutOff >> pubkey, std::ios_base::failure);
        EXPECT_FALSE(pubkey.IsValid()) << "half a key was kept";
    }
}

TEST(PubKey, IsRecoveredFromACompactSignature)
{
    const struct
    {
        std::string signature;
        std::string pubkey; // empty when there is none
    } cases[] = {
        {"1f" + R + S, "03" + X},
        {"1b" + R + S, "04" + X + Y},
        {"1f" + R + S + "00", ""},
        {R + S, ""},
        {"1f" + ORDER + S, ""},
        {"21" + R + S, ""}, // R would lie beyond the field
    };
    const CPubKey before = KeyFromHex("02" + Y);
    for (const auto& test : cases) {
        CPubKey pubkey = before;
        EXPECT_EQ(pubkey.RecoverFromCompact(SignedHash(), ParseHexBytes(test.signature)), !test.pubkey.empty());
        EXPECT_EQ(pubkey, test.pubkey.empty() ? before : KeyFromHex(test.pubkey)) << test.signature;
    }
}

TEST(PubKey, IsWrittenInFullWhateverItsForm)
{
    for (const std::string& form : {"03" + X, "04" + X + Y, "07" + X + Y}) {
        CPubKey pubkey = KeyFromHex(form);
        EXPECT_TRUE(pubkey.ToUncompressed());
        EXPECT_EQ(pubkey, KeyFromHex("04" + X + Y));
    }
    CPubKey offCurve = KeyFromHex("04" + X + X);
    EXPECT_FALSE(offCurve.ToUncompressed());
    EXPECT_EQ(offCurve, KeyFromHex("04" + X + X));
    EXPECT_FALSE(CPubKey().ToUncompressed());
}
