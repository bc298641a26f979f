/*
 * Has a memory pool learn from made-up blocks and checks the fee rates and priorities that it then
 * asks for. Confirm puts transactions into the pool as if they had come some blocks ago and takes
 * them out again for the next block, which is how samples reach the estimator. The fixture's
 * height and transaction count run on from one Confirm to the next, so the blocks of a test build
 * on each other. The last two tests send what was learned through a file.
 */
#include "foundation/files.h"
#include "mempool/fee_estimator.h"
#include "mempool/mempool.h"
#include "support/temporary_directory.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

constexpr double kFreePriority = 576'000'000;
const CFeePerKilobyte kRelayFeeRate(10'000);

// A pool that has seen blocks.
class FeeEstimates : public testing::Test
{
protected:
    struct CSample
    {
        int nBlocksWaited;
        CAmount nFeeRate;
        double dPriority = 0;
    };

    // Transactions that have waited as long, and are confirmed now.
    void Confirm(const std::vector<CSample>& vSamples)
    {
        ++nHeight;
        std::vector<CTransaction> vtx;
        for (const CSample& sample : vSamples) {
            CMutableTransaction tx;
            // Gives each transaction an id of its own. Otherwise they would be equal, and one
            // would replace the other in the pool.
            tx.nLockTime = ++nTransactions;
            // 4 bytes of version, 1 and 1 for the counts of inputs and outputs, 8 of value, 3 for
            // the script's length, 979 of script and 4 of lock time make 1000, so that a sample's
            // fee is also its rate per kilobyte.
            tx.vout = {CTxOut(0, CScript(std::vector<unsigned char>(979)))};
            CMemPoolEntry entry(CTransaction(tx), sample.nFeeRate, 0, sample.dPriority, nHeight - sample.nBlocksWaited);
            EXPECT_EQ(entry.nTxSize, 1000u);
            vtx.push_back(entry.tx);
            pool.AddEntryUnchecked(std::move(entry));
        }
        pool.RemoveForNewBlock(vtx, nHeight);
    }

    std::vector<CAmount> Rates(const CTxMemPool& of, int nBlocks = 27) const
    {
        // Index n is the estimate for n blocks. 27 of them reach past both ends of the 25 buckets:
        // 0 and 26 have no estimate.
        std::vector<CAmount> rates;
        for (int n = 0; n < nBlocks; ++n)
            rates.push_back(of.EstimateFeeRate(n).FeeFor(1000));
        return rates;
    }

    int nHeight = 100;
    uint32_t nTransactions = 0;
    CTxMemPool pool{kRelayFeeRate};
};

} // namespace

TEST_F(FeeEstimates, FallWithTheTimeThatOneWaits)
{
    Confirm({{1, 90'000}, {1, 80'000}, {1, 70'000}, {1, 60'000}});
    Confirm({{2, 50'000}, {2, 40'000}, {2, 30'000}, {40, 12'000}, {30, 11'000}});
    EXPECT_EQ(Rates(pool), std::vector<CAmount>(27)) << "from less than eleven";
    // Now eleven samples: five after one block, three after two, three in the last bucket, where
    // 25, 30 and 40 blocks meet. Highest first, one block takes index 5 / 2 = 2, which is 80'000;
    // two blocks 5 + 3 / 2 = 6, 40'000; three blocks 8, 13'000; and 25 blocks 8 + 3 / 2 = 9,
    // 12'000.
    Confirm({{1, 100'000}, {25, 13'000}});
    EXPECT_EQ(Rates(pool, 4), (std::vector<CAmount>{0, 80'000, 40'000, 13'000}));
    EXPECT_EQ(pool.EstimateFeeRate(25).FeeFor(1000), 12'000);
    EXPECT_EQ(pool.EstimateFeeRate(26).FeeFor(1000), 0);
    EXPECT_EQ(pool.EstimatePriorityFor(1), -1);
}

TEST_F(FeeEstimates, LearnOnlyFromWhatHasOneReason)
{
    for (int i = 0; i < 20; ++i)
        Confirm({{1, 10'000, kFreePriority},      // neither
                 {1, 10'001, kFreePriority + 1},  // both
                 {1, 100'000'001, kFreePriority}, // a mistake
                 {0, 20'000, 0}});                // did not wait
    EXPECT_EQ(pool.EstimateFeeRate(1), CFeePerKilobyte(0));
    EXPECT_EQ(pool.EstimatePriorityFor(1), -1);

    // Each round gives one priority sample and one fee sample, both at the edge of what counts.
    // Eleven are enough for an estimate.
    for (int i = 0; i < 11; ++i)
        Confirm({{1, 10'000, kFreePriority + 1}, {1, 100'000'000, kFreePriority}});
    EXPECT_EQ(pool.EstimateFeeRate(1), CFeePerKilobyte(100'000'000));
    EXPECT_EQ(pool.EstimatePriorityFor(1), kFreePriority + 1);
}

TEST_F(FeeEstimates, DoNotFollowOneBlockNorOldOnes)
{
    Confirm(std::vector<CSample>(1000, {1, 50'000}));
    EXPECT_EQ(pool.EstimateFeeRate(1), CFeePerKilobyte(0)) << "from a single block";
    // Confirm raises the height first, so that the next block comes at 101 again.
    nHeight -= 1; // another block at the same height
    Confirm({{1, 50'000}});
    EXPECT_EQ(pool.EstimateFeeRate(1), CFeePerKilobyte(0)) << "from a block that took the place of one";
    Confirm({{1, 50'000}});
    EXPECT_EQ(pool.EstimateFeeRate(1), CFeePerKilobyte(50'000));
}

TEST_F(FeeEstimates, SurviveARestart)
{
    const CTemporaryDirectory directory;
    const auto path = directory / "fee_estimates.dat";
    // More rounds than the hundred samples of a bucket, so that the oldest have been pushed out
    // before the file is written.
    for (int i = 0; i < 150; ++i)
        Confirm({{1, 20'000 + i}, {1, 0, kFreePriority + 1 + i}, {3, 15'000 + i}, {30, 11'000 + i}});
    ASSERT_TRUE(pool.WriteFeeEstimates(path));

    CTxMemPool restarted(kRelayFeeRate);
    EXPECT_FALSE(restarted.ReadFeeEstimates(directory / "missing"));
    ASSERT_TRUE(restarted.ReadFeeEstimates(path));
    EXPECT_EQ(Rates(restarted), Rates(pool));
    EXPECT_EQ(restarted.EstimatePriorityFor(1), pool.EstimatePriorityFor(1));
    EXPECT_GT(restarted.EstimatePriorityFor(1), kFreePriority);

    std::string bytes;
    ASSERT_TRUE(ReadWholeFile(path, bytes));
    EXPECT_EQ(bytes.substr(0, 16), std::string("\xc0\xd4\x01\0\x05\xd3\x1e\0\xfa\0\0\0\x19\0\0\0", 16));
    // Each of the 25 buckets has two lists with a length of one byte. Four lists are full, with
    // 100 numbers of 8 bytes: fees after 1, 3 and 25 or more blocks, and priorities after 1.
    EXPECT_EQ(bytes.size(), 16u + 25 * 2 + 4 * 100 * 8);
}

TEST_F(FeeEstimates, IgnoreADamagedFile)
{
    for (int i = 0; i < 20; ++i)
        Confirm({{1, 20'000}});
    struct
    {
        const char* pszFault;
        // 2020101 must be accepted and 2020102 refused, so both have to move along with
        // ClientVersionNumber.
        int32_t nVersion;
        uint32_t nBuckets;
        std::vector<int64_t> vFees;
        std::vector<double> vPriorities;
    } cases[] = {
        {"none", 2020101, 1, std::vector<int64_t>(101, 30'000), {0}},
        {"of a later version", 2020102, 1, {}, {}},
        {"no buckets", 120000, 0, {}, {}},
        {"too many buckets", 120000, 10'001, {}, {}},
        {"cut off", 120000, 2, {30'000}, {1}},
        {"negative fee", 120000, 1, {-1}, {}},
        {"insane fee", 120000, 1, {100'000'001}, {}},
        {"negative priority", 120000, 1, {}, {-1}},
        {"priority that is no number", 120000, 1, {}, {std::numeric_limits<double>::quiet_NaN()}},
    };
    const CTemporaryDirectory directory;
    // The order counts: the good file comes first and replaces 20'000 by 30'000, which each
    // damaged one after it must leave in place.
    for (const auto& [pszFault, nVersion, nBuckets, vFees, vPriorities] : cases) {
        CDataStream stream(STREAM_DISK, 0);
        stream << nVersion << int32_t{1} << int32_t{500} << nBuckets << vFees << vPriorities;
        ASSERT_TRUE(WriteWholeFile(directory / "file", {stream.data(), stream.size()}));
        const bool fGood = std::string(pszFault) == "none";
        EXPECT_EQ(pool.ReadFeeEstimates(directory / "file"), fGood) << pszFault;
        EXPECT_EQ(pool.EstimateFeeRate(1), CFeePerKilobyte(30'000)) << pszFault;
    }
}
