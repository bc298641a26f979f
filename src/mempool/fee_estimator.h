#pragma once

#include "chaindata/fee_rate.h"
#include "foundation/data_stream.h"

#include <boost/circular_buffer.hpp>

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

struct CMemPoolEntry;

// What transactions had, fee rate or priority, that were confirmed after one block, after two, and so on. The last
// bucket is for all slower ones. Each keeps its latest hundred samples.
template<typename Sample>
class CConfirmSamples
{
public:
    using Bucket = boost::circular_buffer<Sample>;
    static constexpr size_t kSamplesInBucket = 100;

    explicit CConfirmSamples(size_t nBuckets) : buckets(nBuckets, Bucket(kSamplesInBucket)) {}

    void Add(size_t nBucket, const Sample& sample);

    // What it takes to be confirmed within so many blocks: of all samples, the highest first, the one that comes after
    // those of all faster buckets and half of the bucket's own. Nothing while there are too few, or no such bucket.
    std::optional<Sample> Estimate(int nBlocks) const;

    const std::vector<Bucket>& GetBuckets() const { return buckets; }

private:
    std::vector<Bucket> buckets;
    mutable std::vector<Sample> vSorted; // all samples, the highest first; empty when out of date
};

// Learns from the transactions that leave the memory pool for a block what it takes to be confirmed soon. The pool owns
// it and guards it with its lock.
class CFeeEstimator
{
public:
    explicit CFeeEstimator(const CFeePerKilobyte& minRelayFeeRateIn);

    // A block has confirmed these. Only blocks that are higher than all before teach something.
    void SeenBlock(const std::vector<const CMemPoolEntry*>& vEntries, int32_t nBlockHeight);

    // 0 and -1 when there is no estimate.
    CFeePerKilobyte EstimateFee(int nBlocks) const;
    double EstimatePriority(int nBlocks) const;

    // The content of the fee estimates file, behind its versions.
    void Write(CDataStream& stream) const;
    // Throws std::exception, with nothing changed, when the content makes no sense.
    void Read(CByteReader& stream);

private:
    static constexpr size_t kBuckets = 25;

    void AddSample(const CMemPoolEntry& entry, size_t nBucket);
    void LogEstimates() const;

    const CFeePerKilobyte minRelayFeeRate;
    const CFeePerKilobyte maxSaneFeeRate; // more is a mistake of its sender
    CConfirmSamples<CFeePerKilobyte> fees{kBuckets};
    CConfirmSamples<double> priorities{kBuckets};
    int32_t nBestSeenHeight = 0;
};
