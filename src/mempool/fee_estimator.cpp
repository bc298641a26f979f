/*
 * Learns from confirmed transactions which fee rate or priority gets one into a block within a
 * given number of blocks. SeenBlock groups the entries of a new block by how long they waited, and
 * AddSample puts a fee rate or a priority into the bucket for that wait. Estimate picks a value
 * from all samples in falling order, on the assumption that higher ones are confirmed sooner.
 * Write and Read take the samples to a stream and back.
 */
#include "mempool/fee_estimator.h"

#include "foundation/log.h"
#include "foundation/random.h"
#include "mempool/mempool_entry.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <map>
#include <numeric>
#include <stdexcept>
#include <utility>

namespace {

// No block may teach more than this about one bucket.
constexpr size_t kSamplesFromBlock = 10;

// Estimates need the samples of at least two blocks.
constexpr size_t kMinSamples = kSamplesFromBlock + 1;

// Leaves at most `nCount` elements, any of them with the same chance.
template<typename T>
void KeepRandom(std::vector<T>& vElements, size_t nCount)
{
    if (vElements.size() <= nCount)
        return;
    // Only the first places are shuffled, each with an element from its own place on. There are
    // more elements than places, so the divisor stays above zero.
    for (size_t i = 0; i < nCount; ++i)
        std::swap(vElements[i], vElements[i + FastRandom() % (vElements.size() - i)]);
    vElements.resize(nCount);
}

} // namespace

template<typename Sample>
void CConfirmSamples<Sample>::Add(size_t nBucket, const Sample& sample)
{
    // A full circular buffer drops its oldest sample here. The sorted copy is then out of date,
    // and Estimate builds it anew when it finds it empty.
    buckets[nBucket].push_back(sample);
    vSorted.clear();
}

template<typename Sample>
std::optional<Sample> CConfirmSamples<Sample>::Estimate(int nBlocks) const
{
    if (nBlocks < 1 || static_cast<size_t>(nBlocks) > buckets.size())
        return {};
    if (vSorted.empty()) {
        for (const Bucket& bucket : buckets)
            vSorted.insert(vSorted.end(), bucket.begin(), bucket.end());
        std::sort(vSorted.begin(), vSorted.end(), std::greater<>());
    }
    if (vSorted.size() < kMinSamples)
        return {};
    const auto own = buckets.begin() + (nBlocks - 1);
    const size_t nFaster = std::accumulate(buckets.begin(), own, size_t{0},
                                           [](size_t n, const Bucket& bucket) { return n + bucket.size(); });
    // With 10 and 6 samples in the first buckets, two blocks give place 10 + 6 / 2 = 13, counted
    // from the highest at 0. With 12 and 0 and no others it would be 12, past the end, so the
    // lowest one at 11 is taken.
    return vSorted[std::min(nFaster + own->size() / 2, vSorted.size() - 1)];
}

CFeeEstimator::CFeeEstimator(const CFeePerKilobyte& minRelayFeeRateIn)
    : minRelayFeeRate(minRelayFeeRateIn), maxSaneFeeRate(minRelayFeeRateIn.FeeFor(1000 * 10'000))
{}

void CFeeEstimator::SeenBlock(const std::vector<const CMemPoolEntry*>& vEntries, int32_t nBlockHeight)
{
    // A height that was seen before, as after a reorganisation, teaches nothing again.
    if (nBlockHeight <= nBestSeenHeight)
        return;
    nBestSeenHeight = nBlockHeight;

    std::map<size_t, std::vector<const CMemPoolEntry*>> mapByBucket;
    // The last bucket also takes all longer waits: of 25 buckets, a wait of 1 goes to index 0 and
    // one of 40 to index 24. Entries that came at the height of the block or above are left out.
    for (const CMemPoolEntry* pEntry : vEntries)
        if (const int64_t nWaited = int64_t{nBlockHeight} - pEntry->nHeight; nWaited > 0)
            mapByBucket[std::min<size_t>(nWaited, fees.GetBuckets().size()) - 1].push_back(pEntry);

    for (auto& [nBucket, vBucketEntries] : mapByBucket) {
        KeepRandom(vBucketEntries, kSamplesFromBlock);
        for (const CMemPoolEntry* pEntry : vBucketEntries)
            AddSample(*pEntry, nBucket);
    }
    if (LogCategoryEnabled("estimatefee"))
        LogEstimates();
}

// Only what explains alone why the transaction was confirmed: its fee or its priority, not both.
void CFeeEstimator::AddSample(const CMemPoolEntry& entry, size_t nBucket)
{
    const CFeePerKilobyte feeRate(entry.nFee, entry.nTxSize);
    const bool fSufficientFee = feeRate > minRelayFeeRate;
    const bool fSufficientPriority = entry.dPriority > FREE_PRIORITY;

    const char* pszAssigned = "unassigned";
    // A fee rate above maxSaneFeeRate goes nowhere, so that a slip of one sender does not raise
    // the estimates.
    if (fSufficientFee && !fSufficientPriority && feeRate <= maxSaneFeeRate) {
        fees.Add(nBucket, feeRate);
        pszAssigned = "fee";
    } else if (fSufficientPriority && !fSufficientFee) {
        priorities.Add(nBucket, entry.dPriority);
        pszAssigned = "priority";
    }
    LogFormatCategory("estimatefee", "Seen TX confirm: %s : %s fee/%g priority, took %d blocks\n", pszAssigned,
                      feeRate.ToText(), entry.dPriority, nBestSeenHeight - int64_t{entry.nHeight} - 1);
}

void CFeeEstimator::LogEstimates() const
{
    for (size_t i = 0; i < fees.GetBuckets().size(); ++i) {
        const size_t nFees = fees.GetBuckets()[i].size();
        const size_t nPriorities = priorities.GetBuckets()[i].size();
        const int nBlocks = static_cast<int>(i) + 1;
        if (nFees + nPriorities > 0)
            LogFormat("estimates: for confirming within %d blocks based on %d/%d samples, fee=%s, prio=%g\n", i, nFees,
                      nPriorities, EstimateFee(nBlocks).ToText(), EstimatePriority(nBlocks));
    }
}

CFeePerKilobyte CFeeEstimator::EstimateFee(int nBlocks) const
{
    return fees.Estimate(nBlocks).value_or(CFeePerKilobyte());
}

// -1 stands for no estimate. Read refuses samples below 0, so none from there can be mistaken for
// it.
double CFeeEstimator::EstimatePriority(int nBlocks) const
{
    return priorities.Estimate(nBlocks).value_or(-1);
}

template<typename Sample>
static void WriteSamples(CDataStream& stream, const boost::circular_buffer<Sample>& bucket)
{
    stream << std::vector<Sample>(bucket.begin(), bucket.end());
}

// Read relies on this order: height, number of buckets, then fees before priorities for each
// bucket. One index serves both, so they must have equally many buckets.
void CFeeEstimator::Write(CDataStream& stream) const
{
    stream << nBestSeenHeight << static_cast<uint32_t>(fees.GetBuckets().size());
    for (size_t i = 0; i < fees.GetBuckets().size(); ++i) {
        WriteSamples(stream, fees.GetBuckets()[i]);
        WriteSamples(stream, priorities.GetBuckets()[i]);
    }
}

// Returns how many there were.
template<typename Sample>
static size_t ReadSamples(CByteReader& stream, CConfirmSamples<Sample>& samples, size_t nBucket, const Sample& minimum,
                          const Sample& maximum, const char* pszFailure)
{
    std::vector<Sample> vSamples;
    stream >> vSamples;
    for (const Sample& sample : vSamples) {
        // Comparisons with NaN are false, so it is refused only because the test for being inside
        // is negated. A test for being outside would let it through.
        if (!(sample >= minimum && sample <= maximum)) // nor is it a number at all
            throw std::runtime_error(pszFailure);
        samples.Add(nBucket, sample);
    }
    return vSamples.size();
}

// When it throws, the estimator stays as it was, since all is read into new sets that replace the
// old ones only after the last bucket. The number of buckets then is the one from the stream.
void CFeeEstimator::Read(CByteReader& stream)
{
    int32_t nHeight;
    uint32_t nBuckets;
    stream >> nHeight >> nBuckets;
    // Comes before the sets are made, so that a damaged number cannot demand a huge amount of
    // memory.
    if (nBuckets == 0 || nBuckets > 10'000)
        throw std::runtime_error("Corrupt estimates file. Must have between 1 and 10k entries.");

    CConfirmSamples<CFeePerKilobyte> newFees(nBuckets);
    CConfirmSamples<double> newPriorities(nBuckets);
    for (uint32_t i = 0; i < nBuckets; ++i) {
        const size_t nFees =
            ReadSamples(stream, newFees, i, CFeePerKilobyte(0), maxSaneFeeRate, "Corrupt fee value in estimates file.");
        const size_t nPriorities = ReadSamples(stream, newPriorities, i, 0.0, std::numeric_limits<double>::infinity(),
                                               "Corrupt priority value in estimates file.");
        if (nFees + nPriorities > 0)
            LogFormatCategory("estimatefee", "Read %d fee samples and %d priority samples\n", nFees, nPriorities);
    }
    nBestSeenHeight = nHeight;
    fees = std::move(newFees);
    priorities = std::move(newPriorities);
}
