/*
 * Measures how fast values go into a CDataStream and come out again. Write and Read are templates
 * over the value, and the registrations at the end give both the same three values, so that the
 * two directions can be compared. Their speed is in bytes of the serialized form, while
 * CompactSizes counts items.
 */
#include "foundation/data_stream.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

namespace {

// Otherwise the figures tell how fast the system takes freed memory back and hands it out again.
[[maybe_unused]] const bool fKeepFreedMemory = mallopt(M_TRIM_THRESHOLD, 1 << 30) && mallopt(M_MMAP_THRESHOLD, 1 << 30);

// As many small fields and byte vectors as a common payment has.
struct Payment
{
    struct Input
    {
        uint256 hash;
        uint32_t n = 0;
        std::vector<unsigned char> script = std::vector<unsigned char>(107);
        uint32_t nSequence = 0;
        SERIALIZE_FIELDS(hash, n, script, nSequence)
    };
    struct Output
    {
        int64_t nValue = 0;
        std::vector<unsigned char> script = std::vector<unsigned char>(25);
        SERIALIZE_FIELDS(nValue, script)
    };

    int32_t nVersion = 1;
    std::vector<Input> inputs = std::vector<Input>(2);
    std::vector<Output> outputs = std::vector<Output>(2);
    uint32_t nLockTime = 0;
    // Serialized, an object with these defaults takes 374 bytes: 4 for the version, 1 + 2 * 148
    // for the inputs, 1 + 2 * 34 for the outputs and 4 for the lock time.
    SERIALIZE_FIELDS(nVersion, inputs, outputs, nLockTime)
};

template<typename T>
void Write(benchmark::State& state, const T& value)
{
    for (auto _ : state) {
        CDataStream stream(STREAM_NETWORK, 0);
        stream << value;
        benchmark::DoNotOptimize(stream.data());
    }
    state.SetBytesProcessed(state.iterations() * SerialSizeOf(value, STREAM_NETWORK, 0));
}

template<typename T>
void Read(benchmark::State& state, const T& value)
{
    CDataStream bytes(STREAM_NETWORK, 0);
    bytes << value;
    for (auto _ : state) {
        // Reading uses up a stream, so each round gets its own copy of the bytes. The copying is
        // part of the time.
        CDataStream stream(bytes);
        T copy;
        stream >> copy;
        benchmark::DoNotOptimize(copy);
    }
    state.SetBytesProcessed(state.iterations() * bytes.size());
}

void CompactSizes(benchmark::State& state)
{
    CDataStream stream(STREAM_NETWORK, 0);
    for (auto _ : state) {
        // The numbers lie on both sides of 253, where a compact size grows from one byte to three.
        // Each round reads back all that it wrote, so no unread bytes pile up. An item is one
        // write and one read.
        for (uint64_t n = 0; n < 512; ++n)
            PutCompactSize(stream, n);
        for (uint64_t n = 0; n < 512; ++n)
            benchmark::DoNotOptimize(ReadCompactSize(stream));
    }
    state.SetItemsProcessed(state.iterations() * 512);
}

} // namespace

BENCHMARK_CAPTURE(Write, payment, Payment())->Name("stream: write a payment");
BENCHMARK_CAPTURE(Read, payment, Payment())->Name("stream: read a payment");
BENCHMARK_CAPTURE(Write, bytes, std::vector<unsigned char>(100'000))->Name("stream: write 100,000 bytes");
BENCHMARK_CAPTURE(Read, bytes, std::vector<unsigned char>(100'000))->Name("stream: read 100,000 bytes");
BENCHMARK_CAPTURE(Write, hashes, std::vector<uint256>(10'000))->Name("stream: write 10,000 hashes");
BENCHMARK_CAPTURE(Read, hashes, std::vector<uint256>(10'000))->Name("stream: read 10,000 hashes");
BENCHMARK(CompactSizes)->Name("stream: compact sizes");
