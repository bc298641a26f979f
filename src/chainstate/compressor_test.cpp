/*
 * Pins the stored form of amounts and scripts to literal values, so that a change of format shows
 * even when writing and reading still agree. Each script goes through a disk stream and back, and
 * the bytes, the result and the end of the stream are checked. The last test feeds in a key that
 * PackScript would not have packed, and expects the read to fail.
 */
#include "chainstate/compressor.h"
#include "script/pubkey.h"
#include "support/record_hex.h"

#include <gtest/gtest.h>

TEST(Compressor, AmountsKeepTheirStoredForm)
{
    // Nine zeros are reached at 1'000'000'000. 123'456'789 has none: 1 + (12'345'678 * 9 + 9 - 1)
    // * 10.
    const std::pair<uint64_t, uint64_t> cases[] = {
        {0, 0},
        {1, 1},
        {10, 2},
        {50, 42},
        {100'000'000, 9},
        {1'000'000'000, 10},
        {10'000'000'000, 100},
        {123'456'789, 1'111'111'101},
    };
    for (const auto& [nAmount, nPacked] : cases) {
        EXPECT_EQ(PackAmount(nAmount), nPacked) << nAmount;
        EXPECT_EQ(UnpackAmount(nPacked), nAmount) << nPacked;
    }
    // Whatever the last digits are, and up to the largest sum of money.
    for (uint64_t n = 1; n < uint64_t{1} << 56; n = n * 3 / 2 + 1)
        for (uint64_t nAmount : {n, n * 10, n / 100 * 100})
            EXPECT_EQ(UnpackAmount(PackAmount(nAmount)), nAmount);
}

// The generator of the curve, and what is none of its points.
static const std::string strX = "79be667ef9dcbbac55a06295ce870b07029bfcdb2dce28d959f2815b16f81798";
static const std::string strY = "483ada7726a3c4655da4fbfc0e1108a8fd17b448a68554199c47d08ffb10d4b8";
// The other y for the same x. It is odd, as its last byte 77 shows, while strY ends in b8.
static const std::string strNegativeY = "b7c52588d95c3b9aa25b0403f1eef75702e84bb7597aabe663b82f6f04ef2777";
static const std::string str20 = "00112233445566778899aabbccddeeff00112233";

TEST(Compressor, ScriptsKeepTheirStoredForm)
{
    // Scripts that fit no frame follow their length plus 6: 67 bytes give 73, which is 49 in hex,
    // and 200 give 206, which takes the two bytes 804e.
    const struct
    {
        const char* pszWhat;
        std::string strScript, strPacked;
    } cases[] = {
        {"pays to a key hash", "76a914" + str20 + "88ac", "00" + str20},
        {"pays to a script hash", "a914" + str20 + "87", "01" + str20},
        {"pays to a key with even y", "2102" + strX + "ac", "02" + strX},
        {"pays to a key with odd y", "2103" + strX + "ac", "03" + strX},
        {"pays to a compressed key that is not on the curve", "2102" + std::string(64, 'f') + "ac",
         "02" + std::string(64, 'f')},
        {"pays to a full key with even y", "4104" + strX + strY + "ac", "04" + strX},
        {"pays to a full key with odd y", "4104" + strX + strNegativeY + "ac", "05" + strX},
        {"pays to a full key that is not on the curve", "4104" + strX + strX + "ac", "494104" + strX + strX + "ac"},
        {"pays to a full key of the hybrid form", "4106" + strX + strY + "ac", "494106" + strX + strY + "ac"},
        {"empty", "", "06"},
        {"almost pays to a key hash", "76a914" + str20 + "88ad", "1f76a914" + str20 + "88ad"},
        {"long", std::string(2 * 200, '5'), "804e" + std::string(2 * 200, '5')},
    };
    for (const auto& test : cases) {
        CTxOut txout(0, CScript(ParseHexBytes(test.strScript)));
        CDataStream stream(STREAM_DISK, ClientVersionNumber);
        stream << CCompressedTxOut(txout);
        // The 00 in front is the packed amount of zero.
        EXPECT_EQ(HexEncode(stream.begin(), stream.end()), "00" + test.strPacked) << test.pszWhat;

        // Starts with another value and script, so that anything left of them fails the
        // comparison.
        CTxOut read(7, CScript{1, 2, 3});
        stream >> CCompressedTxOut(read);
        EXPECT_EQ(read, txout) << test.pszWhat;
        EXPECT_TRUE(stream.empty()) << test.pszWhat;
    }
}

// Read as an empty script, anybody could spend the output.
TEST(Compressor, RefusesAFullKeyThatIsNotOnTheCurve)
{
    // Amount 0, kind 4, then an x that no point has. With kind 2 the same x is accepted, as a case
    // above shows.
    CDataStream stream(ParseHexBytes("0004" + std::string(64, 'f')), STREAM_DISK, ClientVersionNumber);
    CTxOut txout;
    EXPECT_THROW(stream >> CCompressedTxOut(txout), std::ios_base::failure);
}
