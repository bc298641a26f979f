#define OPENSSL_SUPPRESS_DEPRECATED // there is no newer way to stand in for the source of randomness

#include "foundation/clock.h"
#include "foundation/random.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <openssl/provider.h>
#include <openssl/rand.h>

#include <cstdlib>
#include <cstring>
#include <fstream>
#include <memory>
#include <thread>

using testing::ElementsAre;
using testing::Gt;

namespace {

// Gives out the numbers that a test prepared, and fails after them. Notes what is stirred in.
class RandomSource : public testing::Test
{
protected:
    void SetUp() override { RAND_set_rand_method(&method); }
    void TearDown() override
    {
        RAND_set_rand_method(nullptr);
        bytes.clear();
        addedSizes.clear();
    }

    template<typename T>
    static void Prepare(std::initializer_list<T> numbers)
    {
        for (const T& number : numbers)
            bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
    }

    static inline std::string bytes;
    static inline std::vector<int> addedSizes;

private:
    static int Draw(unsigned char* buffer, int n)
    {
        if (bytes.size() < static_cast<size_t>(n))
            return 0;
        std::memcpy(buffer, bytes.data(), n);
        bytes.erase(0, n);
        return 1;
    }
    static int Add(const void*, int n, double)
    {
        addedSizes.push_back(n);
        return 1;
    }

    static constexpr RAND_METHOD method{nullptr, Draw, nullptr, Add, Draw, nullptr};
};

} // namespace

TEST_F(RandomSource, SmallAnswersAreNotFavoured)
{
    constexpr uint64_t nHalf = uint64_t{1} << 63;
    Prepare<uint64_t>({UINT64_MAX, 12, UINT64_MAX, nHalf + 1, nHalf});
    EXPECT_EQ(RandomBelow(10), 2U) << "the last draws of 64 bits make no whole ten";
    EXPECT_EQ(RandomBelow(nHalf + 1), nHalf);
    EXPECT_TRUE(bytes.empty());
}

TEST_F(RandomSource, NoChoiceTakesNoRandomness)
{
    EXPECT_EQ(RandomBelow(0), 0U);
    EXPECT_EQ(RandomBelow(1), 0U);
    EXPECT_EQ(RandomIntBelow(0), 0);
    EXPECT_EQ(RandomIntBelow(-5), 0);
}

TEST_F(RandomSource, NoProgramGoesOnWithAnUnfilledKey)
{
    std::array<unsigned char, 32> key;
    EXPECT_DEATH(GetRandBytes(key), "Assertion `false' failed");
}

TEST_F(RandomSource, TheFastGeneratorNeverGetsStuck)
{
    Prepare<uint32_t>({0, 0x9068ffff, 11, 0, 0x464fffff, 11});
    SeedFastRandom(false);
    EXPECT_EQ(FastRandom(), 91632771U);
    EXPECT_TRUE(bytes.empty());
}

TEST_F(RandomSource, TheSystemIsReadOnceInTenMinutes)
{
    const int64_t nStart = GetTime() + 100'000;
    for (const int64_t nSeconds : {0, 599, 600}) {
        SetMockTime(nStart + nSeconds);
        RandAddSeedPerfmon();
    }
    SetMockTime(0);
    EXPECT_THAT(addedSizes, ElementsAre(8, Gt(8), 8, 8, Gt(8)));
}

TEST(Random, ThreadsDoNotRepeatEachOthersFastDraws)
{
    SeedFastRandom(true);
    EXPECT_EQ(FastRandom(), 91632771U);
    std::thread([] { EXPECT_EQ(FastRandom(), 1889679809U); }).join();
    EXPECT_EQ(FastRandom(), 3842137544U);
}

TEST(Random, FillsWholeBuffers)
{
    std::vector<unsigned char> buffer(100'000);
    GetRandBytes(buffer);
    std::array<int, 256> counts{};
    for (const unsigned char byte : buffer)
        ++counts[byte];
    EXPECT_THAT(counts, testing::Each(testing::AllOf(Gt(200), testing::Lt(600))));
    EXPECT_NE(RandomHash256(), RandomHash256());
    GetRandBytes({});
}

// Whoever sets the environment of a program must not choose its random generator.
TEST(Random, NoConfigurationFileReachesTheLibrary)
{
    auto directory = std::make_unique<CTemporaryDirectory>();
    const std::string path = (*directory / "library.cnf").string();
    std::ofstream(path) << "openssl_conf = start\n[start]\nproviders = all\n[all]\nbase = one\n[one]\nactivate = 1\n";
    setenv("OPENSSL_CONF", path.c_str(), 1);
    testing::FLAGS_gtest_death_test_style = "threadsafe"; // runs this program anew
    EXPECT_EXIT(
        {
            RandomHash256();
            directory.reset(); // the second run's own, which exit would leave behind
            std::exit(OSSL_PROVIDER_available(nullptr, "base"));
        },
        testing::ExitedWithCode(0), "");
    unsetenv("OPENSSL_CONF");
}
