/*
 * Measures the hash functions on messages of several lengths, and then merkle steps, a transaction
 * id and a key derivation. MeasureHash holds the loop and takes the hash as a callable, so the
 * project's hashers and those of libcrypto run under the same conditions and differ in that
 * callable alone. Sizes gives them all the same lengths, which arrive as state.range(0).
 */
#include "hashing/double_sha256.h"
#include "hashing/hashing_stream.h"
#include "hashing/ripemd160.h"
#include "hashing/scrypt.h"
#include "hashing/sha1.h"
#include "hashing/sha256.h"
#include "hashing/sha512.h"

#include <benchmark/benchmark.h>
#define OPENSSL_SUPPRESS_DEPRECATED
#include <openssl/sha.h>

#include <vector>

namespace {

template<typename Hash>
void MeasureHash(benchmark::State& state, Hash hash)
{
    const std::vector<unsigned char> message(state.range(0), 1);
    // Room for the longest digest here, the 64 bytes of SHA-512. Shorter ones fill only the front.
    unsigned char digest[64];
    for (auto _ : state) {
        hash(message, digest);
        benchmark::DoNotOptimize(digest);
    }
    state.SetBytesProcessed(state.iterations() * state.range(0));
}

template<typename Hasher>
void Ours(benchmark::State& state)
{
    // A new hasher for each message, so that setting it up and padding the end count too, as they
    // do in LibCryptoSha256 and LibCryptoSha512.
    MeasureHash(state, [](const auto& message, unsigned char* out) { Hasher().Write(message).Finish(out); });
}

// Its functions for whole messages look up the algorithm first, which takes longer than a short message.
void LibCryptoSha256(benchmark::State& state)
{
    MeasureHash(state, [](const auto& message, unsigned char* out) {
        SHA256_CTX ctx;
        SHA256_Init(&ctx);
        SHA256_Update(&ctx, message.data(), message.size());
        SHA256_Final(out, &ctx);
    });
}

void LibCryptoSha512(benchmark::State& state)
{
    MeasureHash(state, [](const auto& message, unsigned char* out) {
        SHA512_CTX ctx;
        SHA512_Init(&ctx);
        SHA512_Update(&ctx, message.data(), message.size());
        SHA512_Final(out, &ctx);
    });
}

void Sizes(benchmark::internal::Benchmark* benchmark)
{
    // Padding weighs most on the short ones: 64 bytes fill a block of SHA-256, and the padding
    // takes a second one, while SHA-512 with its blocks of 128 bytes still needs just one.
    for (const int nSize : {64, 80, 1024, 8192})
        benchmark->Arg(nSize);
}

BENCHMARK(Ours<CSha256Hasher>)->Name("SHA-256")->Apply(Sizes);
BENCHMARK(LibCryptoSha256)->Name("SHA-256 of libcrypto")->Apply(Sizes);
BENCHMARK(Ours<CSha512Hasher>)->Name("SHA-512")->Apply(Sizes);
BENCHMARK(LibCryptoSha512)->Name("SHA-512 of libcrypto")->Apply(Sizes);
BENCHMARK(Ours<CSha1Hasher>)->Name("SHA-1")->Apply(Sizes);
BENCHMARK(Ours<CRipemd160Hasher>)->Name("RIPEMD-160")->Apply(Sizes);

// The figure "pairs" is the number of merkle steps in a second.
void MerkleStep(benchmark::State& state)
{
    const size_t nPairs = state.range(0);
    // A pair is two hashes of 32 bytes and becomes one: 8 pairs are 512 bytes in and 256 bytes
    // out.
    const std::vector<unsigned char> level(64 * nPairs, 1);
    std::vector<unsigned char> next(32 * nPairs);
    for (auto _ : state) {
        DoubleSha256Pairs(next.data(), level.data(), nPairs);
        benchmark::DoNotOptimize(next.data());
    }
    state.counters["pairs"] = benchmark::Counter(nPairs, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(MerkleStep)->Name("merkle step")->Arg(1)->Arg(2)->Arg(8)->Arg(1024);

// A transaction with one input and two outputs, written field by field.
void TransactionId(benchmark::State& state)
{
    const uint256 hashPrevious = 1;
    const std::vector<unsigned char> scriptSig(107), scriptPubKey(25);
    for (auto _ : state) {
        // The fields come to 226 bytes. The numbers of inputs and outputs are written by hand,
        // since there is no vector of them here that would bring its own length.
        CHashingStream stream(STREAM_HASH, 0);
        stream << uint32_t{1};
        PutCompactSize(stream, 1);
        stream << hashPrevious << uint32_t{0} << scriptSig << uint32_t{0xffffffff};
        PutCompactSize(stream, 2);
        stream << uint64_t{5000} << scriptPubKey << uint64_t{6000} << scriptPubKey << uint32_t{0};
        benchmark::DoNotOptimize(stream.GetHash());
    }
}
BENCHMARK(TransactionId)->Name("transaction id");

// As for a private key with a passphrase.
void Scrypt(benchmark::State& state)
{
    const unsigned char password[16] = {}, salt[4] = {};
    unsigned char key[64];
    // With these parameters scrypt fills 128 * 16384 * 8 bytes, which is 16 MiB, for each of its 8
    // lanes.
    for (auto _ : state)
        ScryptDeriveKey(password, salt, key, 16384, 8, 8);
}
BENCHMARK(Scrypt)->Name("scrypt of an encrypted key")->Unit(benchmark::kMillisecond);

} // namespace
