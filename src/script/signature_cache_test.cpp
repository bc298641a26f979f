/*
 * Checks a cache of verified signatures and the transaction checker that uses it. The first tests
 * fill caches of their own, while the later ones go through the cache that `Shared` returns and
 * the global option "-maxsigcachesize". What one test leaves in these two is seen by the next, so
 * entries there need keys or signatures of their own.
 */
#include "foundation/options.h"
#include "script/key.h"
#include "script/signature_cache.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <thread>

using Entry = CSignatureCache::Entry;

TEST(SignatureCache, DoesNotTakeOneSignatureForAnother)
{
    CPubKey pubkey(std::vector<unsigned char>(33, 2)), otherKey(std::vector<unsigned char>(33, 3));
    CSignatureCache cache;
    cache.Add({uint256(1), {1, 2}, pubkey}, 10);
    EXPECT_TRUE(cache.Contains({uint256(1), {1, 2}, pubkey}));
    EXPECT_FALSE(cache.Contains({uint256(2), {1, 2}, pubkey}));
    EXPECT_FALSE(cache.Contains({uint256(1), {1}, pubkey}));
    EXPECT_FALSE(cache.Contains({uint256(1), {1, 2}, otherKey}));
}

TEST(SignatureCache, ForgetsAtRandomWhatIsTooMuch)
{
    const auto kept = [](const CSignatureCache& cache) {
        std::vector<int> numbers;
        // Below 1000 a number fits in ten bits, and 246 + 10 = 256, so the shift loses nothing and
        // all digests differ.
        for (int i = 0; i < 1000; ++i)
            if (cache.Contains({uint256(i) << 246, {1}, {}}))
                numbers.push_back(i);
        return numbers;
    };
    CSignatureCache cache, otherCache;
    for (int i = 0; i < 1000; ++i) {
        cache.Add({uint256(i) << 246, {1}, {}}, 100);
        otherCache.Add({uint256(i) << 246, {1}, {}}, 100);
    }
    // The newest entry comes on top of the maximum: 100 older ones and the one just added.
    EXPECT_EQ(kept(cache).size(), 101U);
    EXPECT_NE(kept(cache), kept(otherCache));

    // Again ten older entries stay besides the new one, which `kept` does not count because its
    // signature is {2}.
    cache.Add({uint256(1), {2}, {}}, 10);
    EXPECT_EQ(kept(cache).size(), 10U) << "a lower maximum holds at once";
    EXPECT_TRUE(cache.Contains({uint256(1), {2}, {}}));
}

TEST(SignatureCache, ServesManyThreads)
{
    CSignatureCache cache;
    std::vector<std::thread> threads;
    for (uint64_t nThread = 0; nThread < 4; ++nThread)
        threads.emplace_back([&cache, nThread] {
            for (uint64_t i = 0; i < 500; ++i) {
                cache.Contains({uint256(i), {1}, {}});
                // The threads' numbers overlap, so equal entries are added at the same time. What
                // is left depends on timing, hence no result is checked.
                cache.Add({uint256(i * (nThread + 1)), {1}, {}}, 50);
            }
        });
    for (std::thread& thread : threads)
        thread.join();
}

// Whether the checker remembers a new signature, when "-maxsigcachesize" has this value.
static bool Remembers(const std::string& maximum, bool fStore)
{
    SetArg("-maxsigcachesize", maximum);
    CKey key;
    // A fresh key for each call, so that an entry from an earlier call cannot be mistaken for this
    // one.
    key.GenerateRandom(true);
    const CTransaction tx(CMutableTransaction{});
    std::vector<unsigned char> signature;
    EXPECT_TRUE(key.SignDer(uint256(1), signature)); // the transaction has no input to sign
    // The cache knows signatures without their hash type, so the entry is made before that byte is
    // appended.
    const Entry entry{uint256(1), signature, key.DerivePubKey()};
    signature.push_back(SIGHASH_ALL);

    const CachingTransactionSignatureChecker checker(tx, 0, fStore);
    EXPECT_TRUE(checker.CheckScriptSignature(signature, entry.pubkey, {}));
    EXPECT_TRUE(checker.CheckScriptSignature(signature, entry.pubkey, {}));
    return CSignatureCache::Shared().Contains(entry);
}

TEST(CachingTransactionSignatureChecker, RemembersOnlyWhenAsked)
{
    EXPECT_TRUE(Remembers("10", true));
    EXPECT_FALSE(Remembers("10", false));
    EXPECT_FALSE(Remembers("0", true));
    EXPECT_FALSE(Remembers("-1", true));
    // Later tests must not inherit the last maximum.
    argMap.erase("-maxsigcachesize");
}

TEST(CachingTransactionSignatureChecker, VerifiesNothingTwiceAndTrustsNothingElse)
{
    const CPubKey pubkey(std::vector<unsigned char>(33, 2));
    const CTransaction tx(CMutableTransaction{});
    const CachingTransactionSignatureChecker checker(tx, 0, true);
    const std::vector<unsigned char> forged{7, 7, SIGHASH_ALL};
    EXPECT_FALSE(checker.CheckScriptSignature(forged, pubkey, {}));
    EXPECT_FALSE(checker.CheckScriptSignature(forged, pubkey, {})) << "a failure was remembered";
    // A signature that can only pass by being known.
    CSignatureCache::Shared().Add({uint256(1), {7, 7}, pubkey}, 10);
    EXPECT_TRUE(checker.CheckScriptSignature(forged, pubkey, {}));
}
