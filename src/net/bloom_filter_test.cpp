/*
 * Checks CPeerBloomFilter from outside: by what it finds, and by the bytes it writes. Filters come
 * from the sizing constructor or, through Loaded, from a stream, which allows bytes and hash
 * counts that the constructor would not produce. Small transactions built by Paying are then
 * matched against them. Tweaks and keys are fixed, so a lookup that misses does so in every run,
 * although a Bloom filter may find things by chance.
 */
#include "foundation/data_stream.h"
#include "foundation/encodings.h"
#include "net/bloom_filter.h"
#include "script/standard.h"

#include <gtest/gtest.h>

#include <numeric>

namespace {

using Bytes = std::vector<unsigned char>;

Bytes BytesOf(std::string_view text)
{
    return Bytes(text.begin(), text.end());
}

const Bytes kKey(20, 7); // the hash of a public key

CTransaction Paying(CScript script, CTxIn input = CTxIn(uint256(1), 0))
{
    CMutableTransaction tx;
    tx.vin.push_back(std::move(input));
    tx.vout.emplace_back(1, std::move(script));
    return CTransaction(tx);
}

CScript KeyHashScript()
{
    return CScript() << OP_DUP << OP_HASH160 << kKey << OP_EQUALVERIFY << OP_CHECKSIG;
}

CPeerBloomFilter FilterOf(const Bytes& key, uint8_t nFlags)
{
    // Room for 10 elements at this rate makes 35 bytes and 19 hash functions.
    CPeerBloomFilter filter(10, 0.000001, 5, nFlags);
    filter.InsertKey(key);
    return filter;
}

CPeerBloomFilter Loaded(const Bytes& data, uint32_t nHashFuncs)
{
    // Writes the fields in the order in which Unserialize reads them; reading also recomputes the
    // full and empty flags.
    CDataStream stream(STREAM_NETWORK, 0);
    stream << data << nHashFuncs << uint32_t{0} << uint8_t{0};
    CPeerBloomFilter filter;
    stream >> filter;
    return filter;
}

TEST(BloomFilter, SetsTheBitsThatOtherProgramsLookFor)
{
    // 5 elements at 0.001 need 71 bits, cut to 8 bytes; 64 / 5 = 12, times ln 2, gives 8 hash
    // functions.
    CPeerBloomFilter filter(5, 0.001, 3'000'000'019, CPeerBloomFilter::UPDATE_ALL);
    Bytes third(20);
    std::iota(third.begin(), third.end(), 0);
    for (const Bytes& key : {BytesOf("first key"), BytesOf("second"), third}) {
        EXPECT_FALSE(filter.ContainsKey(key));
        filter.InsertKey(key);
        EXPECT_TRUE(filter.ContainsKey(key));
    }
    CDataStream stream(STREAM_NETWORK, 0);
    stream << filter;
    // The length and the bytes of the vector, then hash functions, tweak and flags, integers with
    // the low byte first: 1 + 8 + 4 + 4 + 1 = 18 bytes. A change of hash, seed or layout shows
    // here.
    EXPECT_EQ(HexEncode(stream.begin(), stream.end()), "08a11c28880932120808000000135ed0b201");
}

TEST(BloomFilter, IsSizedByItsElementsAndBounded)
{
    CDataStream stream(STREAM_NETWORK, 0);
    stream << CPeerBloomFilter(1000, 0.0001, 0, 0);
    // A length above 252 takes 3 bytes; the 9 at the end are hash functions, tweak and flags, 4 +
    // 4 + 1.
    EXPECT_EQ(stream.size(), 3U + 2396 + 9);
    EXPECT_EQ(stream.data()[3 + 2396], 13); // hash functions

    // Would need over 4 billion bits and is cut to MAX_BYTES. The limits themselves are still
    // allowed, one more is not.
    EXPECT_TRUE(CPeerBloomFilter(100'000'000, 1e-9, 0, 0).IsWithinSizeLimits());
    EXPECT_TRUE(Loaded(Bytes(36000), 50).IsWithinSizeLimits());
    EXPECT_FALSE(Loaded(Bytes(36001), 50).IsWithinSizeLimits());
    EXPECT_FALSE(Loaded(Bytes(36000), 51).IsWithinSizeLimits());
}

TEST(BloomFilter, MatchesEverythingWithoutBitsOrWithAllOfThem)
{
    const CTransaction tx = Paying(KeyHashScript());
    EXPECT_TRUE(CPeerBloomFilter().MatchesTransaction(tx));
    EXPECT_TRUE(Loaded({}, 3).MatchesTransaction(tx));
    EXPECT_TRUE(Loaded(Bytes(5, 0xff), 3).MatchesTransaction(tx));
    EXPECT_FALSE(Loaded(Bytes(5), 3).MatchesTransaction(tx));

    // 0.02 bits round down to none. InsertKey then has to return before it computes a place among
    // zero bits.
    CPeerBloomFilter tiny(1, 0.99, 0, 0); // so small that it has no byte
    tiny.InsertKey(kKey);
    EXPECT_TRUE(tiny.ContainsKey(kKey));
}

TEST(BloomFilter, FindsTransactionsByWhateverWasInserted)
{
    const CTxIn input(uint256(77), 3, CScript() << BytesOf("signature"));
    const CTransaction tx = Paying(KeyHashScript(), input);
    // Each call starts with an empty filter, so that a match can come only from the one thing
    // inserted.
    const auto IsFoundBy = [&](auto insert) {
        CPeerBloomFilter filter(10, 0.000001, 5, 0);
        insert(filter);
        return filter.MatchesTransaction(tx);
    };
    EXPECT_TRUE(IsFoundBy([&](auto& filter) { filter.InsertHash(tx.GetHash()); }));
    EXPECT_TRUE(IsFoundBy([&](auto& filter) { filter.InsertKey(kKey); }));
    EXPECT_TRUE(IsFoundBy([&](auto& filter) { filter.InsertOutPoint(COutPoint(uint256(77), 3)); }));
    EXPECT_TRUE(IsFoundBy([&](auto& filter) { filter.InsertKey(BytesOf("signature")); }));
    // The same transaction but another output: the index is part of the key.
    EXPECT_FALSE(IsFoundBy([&](auto& filter) { filter.InsertOutPoint(COutPoint(uint256(77), 4)); }));
}

TEST(BloomFilter, FollowsCoinsAsItsFlagsSay)
{
    const Bytes pubkey(33, 2);
    const CScript keyScript = CScript() << pubkey << OP_CHECKSIG;
    const struct
    {
        CScript script;
        const Bytes& key;
        uint8_t nFlags;
        bool fFollows;
    } cases[] = {
        {KeyHashScript(), kKey, CPeerBloomFilter::UPDATE_NONE, false},
        {KeyHashScript(), kKey, CPeerBloomFilter::UPDATE_ALL, true},
        {KeyHashScript(), kKey, CPeerBloomFilter::UPDATE_PUBKEY_ONLY, false},
        {keyScript, pubkey, CPeerBloomFilter::UPDATE_PUBKEY_ONLY, true},
        {keyScript, pubkey, 3, false},
    };
    for (const auto& [script, key, nFlags, fFollows] : cases) {
        // Not const and new for each case: matching the first transaction may insert its output.
        // The second has an empty script, so only that outpoint can make it match.
        CPeerBloomFilter filter = FilterOf(key, nFlags);
        const CTransaction tx = Paying(script);
        EXPECT_TRUE(filter.MatchesTransaction(tx));
        EXPECT_EQ(filter.MatchesTransaction(Paying(CScript(), CTxIn(tx.GetHash(), 0))), fFollows) << int{nFlags};
    }
}

TEST(BloomFilter, ReadsAScriptUpToItsBrokenEnd)
{
    CScript script = CScript() << kKey;
    script.push_back(0x30); // 48 bytes are to follow
    // The push before the broken one is compared before reading fails; without a match there, the
    // failure just ends the search.
    EXPECT_TRUE(FilterOf(kKey, 0).MatchesTransaction(Paying(script)));
    EXPECT_FALSE(FilterOf({9}, 0).MatchesTransaction(Paying(script)));
}

} // namespace
