/*
 * Measures how long it takes to format a log line and a single number, and to turn bytes into hex
 * digits.
 */
#include "foundation/encodings.h"
#include "foundation/format.h"

#include <benchmark/benchmark.h>

#include <string>

static void FormatLogLine(benchmark::State& state)
{
    // As long as a 256-bit hash in hex; made before the loop, so that only the formatting is
    // timed.
    const std::string hash(64, 'a');
    for (auto _ : state)
        benchmark::DoNotOptimize(
            FormatString("UpdateTip: new best=%s  height=%d  tx=%lu  progress=%f\n", hash, 1234567, 7654321U, 0.999));
}
BENCHMARK(FormatLogLine)->Name("format a log line");

static void FormatNumber(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(FormatString("%d", 1234567));
}
BENCHMARK(FormatNumber)->Name("format a number");

static void HexEncodeBytes(benchmark::State& state)
{
    const std::vector<unsigned char> bytes(state.range(0), 0x5a);
    for (auto _ : state)
        benchmark::DoNotOptimize(HexEncode(bytes));
    // Counts the bytes read, not the hex digits, which are twice as many.
    state.SetBytesProcessed(state.iterations() * state.range(0));
}
BENCHMARK(HexEncodeBytes)->Name("bytes to hex")->Arg(32)->Arg(100'000);
