#include "hashing/groestl.h"
#include "hashing/jh.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace {

template<typename Hash, typename Context>
void HashMessage(benchmark::State& state)
{
    std::vector<unsigned char> message(static_cast<size_t>(state.range(0)));
    unsigned char digest[64];
    Context ctx;
    Hash::Init(ctx);
    for (auto _ : state) {
        Hash::Update(ctx, message.data(), message.size());
        Hash::Close(ctx, digest);
        message[0] = digest[0];
    }
    state.SetBytesProcessed(state.iterations() * state.range(0));
}

// Each message is the digest before it, as in the header hash: this measures how long one takes, not how many overlap.
template<void Hash64(const unsigned char*, unsigned char*)>
void HashDigest(benchmark::State& state)
{
    unsigned char digest[64] = {};
    for (auto _ : state)
        Hash64(digest, digest);
    benchmark::DoNotOptimize(digest);
}

} // namespace

BENCHMARK(HashMessage<Groestl<512>, GroestlBigContext>)->Name("Groestl-512")->Arg(64)->Arg(80)->Arg(1024)->Arg(8192);
BENCHMARK(HashMessage<Jh<512>, JhContext>)->Name("JH-512")->Arg(64)->Arg(80)->Arg(1024)->Arg(8192);
BENCHMARK(HashDigest<Groestl512Hash64>)->Name("Groestl512Hash64");
BENCHMARK(HashDigest<Jh512Hash64>)->Name("Jh512Hash64");
