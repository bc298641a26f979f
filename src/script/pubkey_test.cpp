/*
 * Pins down which bytes count as a key or a signature, and what is left in a key after a failure.
 * The tests share one fixed signature (R, S), the hash it signs and the coordinates of the key
 * that made it, and vary their encoding. Tables pair each encoding with the expected outcome.
 * Records are read with a marker byte behind them, which shows whether the reader consumed exactly
 * the announced length.
 */
#include "foundation/data_stream.h"
#include "foundation/encodings.h"
#include "script/pubkey.h"

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<unsigned char>;

const std::string kX = "5de6820598311c97814352fc844daf75b91fc461d66c70145f111df3fc0abec5";
const std::string kY = "52e9ab95b65a4de06f51e668b4fb12477a3213e88280f36c02484c317a50d3b7"; // odd
const std::string kR = "03558738b8706a5972d167a6a2d801fa441384219c769fa59ec0ea1dc0ef4447";
const std::string kS = "622b10215f865f19c98ffb39e90e1829c771004e73e06f8c00fea26ef0483f8e";
const std::string kHighS = "9dd4efdea079a0e6367004c616f1e7d4f33ddc983b6830afbed3bc1ddfee01b3"; // the order minus S
const std::string kOrder = "fffffffffffffffffffffffffffffffebaaedce6af48a03bbfd25e8cd0364141";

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
    // The two outcomes are independent. A number out of range still parses, so its row has low S
    // yet fails to verify, while a signature with high S verifies after normalizing. Rows where
    // both are false are those that cannot be parsed at all.
    const struct
    {
        const char* what;
        std::string der;
        bool fVerifies;
        bool fLowS; // also true of numbers out of range, which are read as zero
    } cases[] = {
        {"strict", "30440220" + kR + "0220" + kS, true, true},
        {"high S", "30450220" + kR + "022100" + kHighS, true, false},
        {"high S without its zero", "30440220" + kR + "0220" + kHighS, true, false},
        {"wrong outer length", "30000220" + kR + "0220" + kS, true, true},
        {"outer length in three bytes", "3083ffffff0220" + kR + "0220" + kS, true, true},
        {"outer length cut off", "30ff0220" + kR + "0220" + kS, false, false},
        {"zeros in front of the numbers", "30440223000000" + kR + "022100" + kS, true, true},
        {"bytes behind S", "30440220" + kR + "0220" + kS + "0220", true, true},
        {"length in a byte of its own", "3044028120" + kR + "0220" + kS, true, true},
        {"length with zeros in front", "304402850000000020" + kR + "0220" + kS, true, true},
        {"length of four bytes", "3044028401000020" + kR + "0220" + kS, false, false},
        {"length bytes cut off", "30440220" + kR + "02ff" + kS, false, false},
        {"33 bytes of R", "3044022101" + kR + "0220" + kS, false, true},
        {"S not below the order", "30440220" + kR + "022100" + kOrder, false, true},
        {"empty numbers", "300402000280", false, true},
        {"no sequence", "31440220" + kR + "0220" + kS, false, false},
        {"R is no integer", "30440320" + kR + "0220" + kS, false, false},
        {"S is no integer", "30440220" + kR + "0420" + kS, false, false},
        {"S is longer than the rest", "30440220" + kR + "0221" + kS, false, false},
    };
    // The prefix is 03 because y is odd; 02 would name the point with the opposite y.
    const CPubKey pubkey = KeyFromHex("03" + kX);
    for (const auto& test : cases) {
        const Bytes der = ParseHexBytes(test.der);
        EXPECT_EQ(pubkey.VerifySig(SignedHash(), der), test.fVerifies) << test.what;
        EXPECT_EQ(CPubKey::HasLowS(der), test.fLowS) << test.what;
    }

    // Each proper prefix of the strict signature, from 0 bytes up to one short of the whole, must
    // fail to parse.
    const Bytes der = ParseHexBytes(cases[0].der);
    for (size_t nLength = 0; nLength < der.size(); ++nLength) {
        const Bytes cutOff(der.begin(), der.begin() + nLength);
        EXPECT_FALSE(CPubKey::HasLowS(cutOff)) << nLength;
    }
    // A good signature must fail for another hash, and for the key that has the same x but the
    // other y.
    EXPECT_FALSE(pubkey.VerifySig(uint256(1), der));
    EXPECT_FALSE(KeyFromHex("02" + kX).VerifySig(SignedHash(), der));
}

TEST(PubKey, TakesOnlyTheLengthThatItsFirstByteCallsFor)
{
    // The length is judged by the first byte alone and the curve only by IsValidPoint. So 04 with
    // x in the place of y has a size of 65 but is no point, and 06 claims an even y, which
    // contradicts this one. A size of 0 marks an invalid key, and the two such rows with an id
    // expect the same one.
    const struct
    {
        std::string hex;
        size_t nSize;
        bool fPoint;
        const char* id; // of the bytes, or of none
    } cases[] = {
        {"03" + kX, 33, true, "0bea16a99246f27ef735b332c41fd817eb7efe73"},
        {"04" + kX + kY, 65, true, "17df5289f2ddff032f8d261d0df564a5249f3942"},
        {"07" + kX + kY, 65, true, nullptr},
        {"06" + kX + kY, 65, false, nullptr}, // y is odd
        {"04" + kX + kX, 65, false, nullptr},
        {"", 0, false, "b472a266d0bd89c13706a4132ccfb16f7c3b9fcb"},
        {"03" + kX + "00", 0, false, "b472a266d0bd89c13706a4132ccfb16f7c3b9fcb"},
        {"04" + kX, 0, false, nullptr},
        {"02" + kX + kY, 0, false, nullptr},
        {"05" + kX + kY, 0, false, nullptr},
        {"00", 0, false, nullptr},
        {"03", 0, false, nullptr},
    };
    for (const auto& test : cases) {
        const CPubKey pubkey = KeyFromHex(test.hex);
        EXPECT_EQ(pubkey.size(), test.nSize) << test.hex;
        EXPECT_EQ(pubkey.IsValidPoint(), test.fPoint) << test.hex;
        if (test.id) {
            EXPECT_EQ(pubkey.GetID().ToHexInMemoryOrder(), test.id) << test.hex;
        }

        // The same from a record, whose other fields must stay in step.
        CDataStream stream(STREAM_NETWORK, 0);
        // The vector is written with its length in front, just as a key is, so this record can
        // also carry bytes that no valid key would write.
        stream << ParseHexBytes(test.hex) << 'x';
        // Starts out valid, so that a read which failed to reset the old key would show up in the
        // rows that expect an invalid one.
        CPubKey read = KeyFromHex("03" + kX);
        char next = 0;
        stream >> read >> next;
        EXPECT_EQ(read, pubkey) << test.hex;
        EXPECT_EQ(next, 'x') << test.hex;
    }
}

TEST(PubKey, ReadsRecordsOfStrangersWithoutTrustingTheirLength)
{
    CDataStream stream(STREAM_NETWORK, 0);
    // A first byte of 3 could begin a compressed key, so only the length of 1000 rules it out. The
    // reader discards the record in pieces of at most 65 bytes, 15 full ones and one of 25, and
    // must then stand right before the marker.
    stream << Bytes(1000, 3) << 'x';
    CPubKey pubkey;
    char next = 0;
    stream >> pubkey >> next;
    EXPECT_FALSE(pubkey.IsValid());
    EXPECT_EQ(next, 'x');

    // One byte follows, whatever length is announced, so the first piece read already runs out of
    // data. The key was valid before and must be invalid after the exception, since reading resets
    // it before it touches the stream.
    for (const uint64_t nAnnounced : {uint64_t{33}, uint64_t{65}, MAX_SIZE}) {
        pubkey = KeyFromHex("03" + kX);
        CDataStream cutOff(STREAM_NETWORK, 0);
        PutCompactSize(cutOff, nAnnounced);
        cutOff << 'x';
        EXPECT_THROW(cutOff >> pubkey, std::ios_base::failure);
        EXPECT_FALSE(pubkey.IsValid()) << "half a key was kept";
    }
}

TEST(PubKey, IsRecoveredFromACompactSignature)
{
    // The first byte picks the recovery id and the form of the key: 1f gives id 0 and 33 bytes, 1b
    // gives id 0 and 65 bytes. 21 is 33, which leaves 6: id 2, for an x of R plus the order. The
    // other failures are a signature of 66 bytes, one of 64, and an R that equals the order.
    const struct
    {
        std::string signature;
        std::string pubkey; // empty when there is none
    } cases[] = {
        {"1f" + kR + kS, "03" + kX}, {"1b" + kR + kS, "04" + kX + kY},
        {"1f" + kR + kS + "00", ""}, {kR + kS, ""},
        {"1f" + kOrder + kS, ""},    {"21" + kR + kS, ""}, // R would lie beyond the field
    };
    // Differs from the keys that the rows recover, so a failed call that wrote to the key would be
    // noticed.
    const CPubKey before = KeyFromHex("02" + kY);
    for (const auto& test : cases) {
        CPubKey pubkey = before;
        EXPECT_EQ(pubkey.RecoverFromCompact(SignedHash(), ParseHexBytes(test.signature)), !test.pubkey.empty());
        EXPECT_EQ(pubkey, test.pubkey.empty() ? before : KeyFromHex(test.pubkey)) << test.signature;
    }
}

TEST(PubKey, IsWrittenInFullWhateverItsForm)
{
    // The hybrid form 07 already has 65 bytes, yet it too must come out with the prefix 04.
    for (const std::string& form : {"03" + kX, "04" + kX + kY, "07" + kX + kY}) {
        CPubKey pubkey = KeyFromHex(form);
        EXPECT_TRUE(pubkey.ToUncompressed());
        EXPECT_EQ(pubkey, KeyFromHex("04" + kX + kY));
    }
    // Valid by its length but no point of the curve, so the conversion has to fail and leave the
    // bytes alone.
    CPubKey offCurve = KeyFromHex("04" + kX + kX);
    EXPECT_FALSE(offCurve.ToUncompressed());
    EXPECT_EQ(offCurve, KeyFromHex("04" + kX + kX));
    EXPECT_FALSE(CPubKey().ToUncompressed());
}
