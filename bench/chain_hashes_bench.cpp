/*
 * Measures the hash functions behind the header hash in three ways: each family on messages of
 * several sizes, each single step, and the whole header hash. The message runs hash the same input
 * again and again. The other two feed each result into the next round, so that the processor
 * cannot work on two rounds at once.
 */
#include "hashing/blake.h"
#include "hashing/bmw.h"
#include "hashing/groestl.h"
#include "hashing/jh.h"
#include "hashing/keccak.h"
#include "hashing/quark.h"
#include "hashing/skein.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace {

template<typename Family>
void HashMessage(benchmark::State& state)
{
    const std::vector<unsigned char> message(static_cast<size_t>(state.range(0)), 0x5a);
    unsigned char digest[64];
    typename Family::Context ctx;
    // Init runs once, before the loop. The rounds rely on Close to leave the context ready for the
    // next message.
    Family::Init(ctx);
    for (auto _ : state) {
        Family::Update(ctx, message.data(), message.size());
        Family::Close(ctx, digest);
        benchmark::DoNotOptimize(digest);
    }
    state.SetBytesProcessed(state.iterations() * state.range(0));
}

// As in the header hash, each step waits for the digest of the one before.
template<void (&Hash)(const unsigned char*, unsigned char*)>
void HashStep(benchmark::State& state)
{
    // Input and output share this buffer. It has room for the longest input, 80 bytes; a 64-byte
    // digest leaves the last 16 bytes zero.
    unsigned char digest[80] = {};
    for (auto _ : state)
        Hash(digest, digest);
    benchmark::DoNotOptimize(digest);
}

void HashHeader(benchmark::State& state)
{
    unsigned char header[80] = {};
    for (auto _ : state) {
        const uint256 hash = QuarkPowHash(header, header + 80);
        // The 32 bytes of the hash replace the start of the header, and the other 48 stay zero.
        // This is what makes each round wait for the one before.
        std::copy(hash.begin(), hash.end(), header);
    }
}

} // namespace

// Expands to a chain of calls, so it has to follow an arrow, as below.
#define MESSAGE_SIZES Arg(64)->Arg(80)->Arg(1024)->Arg(8192)
BENCHMARK(HashMessage<Blake<512>>)->Name("BLAKE-512")->MESSAGE_SIZES;
BENCHMARK(HashMessage<Bmw<512>>)->Name("BMW-512")->MESSAGE_SIZES;
BENCHMARK(HashMessage<Groestl<512>>)->Name("Groestl-512")->MESSAGE_SIZES;
BENCHMARK(HashMessage<Jh<512>>)->Name("JH-512")->MESSAGE_SIZES;
BENCHMARK(HashMessage<Keccak<512>>)->Name("Keccak-512")->MESSAGE_SIZES;
BENCHMARK(HashMessage<Skein<512>>)->Name("Skein-512")->MESSAGE_SIZES;

BENCHMARK(HashStep<Blake512Hash80>)->Name("header step BLAKE-512 of 80 bytes");
BENCHMARK(HashStep<Blake512Hash64>)->Name("header step BLAKE-512");
BENCHMARK(HashStep<Bmw512Hash64>)->Name("header step BMW-512");
BENCHMARK(HashStep<Groestl512Hash64>)->Name("header step Groestl-512");
BENCHMARK(HashStep<Jh512Hash64>)->Name("header step JH-512");
BENCHMARK(HashStep<Keccak512Hash64>)->Name("header step Keccak-512");
BENCHMARK(HashStep<Skein512Hash64>)->Name("header step Skein-512");
BENCHMARK(HashHeader)->Name("header hash");
