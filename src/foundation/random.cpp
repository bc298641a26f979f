#include "foundation/random.h"

#include "foundation/assertion.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/platform.h"
#include "foundation/secure_memory.h"

#include <openssl/crypto.h>
#include <openssl/err.h>
#include <openssl/rand.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>

namespace {

// Before any other static object can use the library: its configuration file, which the environment may name, could
// replace the random generator. And it must not end at exit, where threads may still draw from it.
[[gnu::constructor(101)]] void PrepareOpenSsl()
{
    OPENSSL_init_crypto(OPENSSL_INIT_NO_LOAD_CONFIG | OPENSSL_INIT_NO_ATEXIT, nullptr);
}

[[noreturn]] void ReportRandBytesFailure()
{
    std::array<char, 256> text;
    ERR_error_string_n(ERR_get_error(), text.data(), text.size());
    LogFormat("%s: OpenSSL RAND_bytes() failed with error: %s\n", "GetRandBytes", text.data());
    AssertionFailed("false", __FILE__, __LINE__);
}

template<typename T>
T RandomValue()
{
    T value;
    GetRandBytes({reinterpret_cast<unsigned char*>(&value), sizeof value});
    return value;
}

// One of the two words of the fast generator. From a value that its step maps to itself it would never move.
struct FastWord
{
    uint32_t nFactor;
    uint32_t nFixedPoint;

    uint32_t After(uint32_t n) const { return nFactor * (n & 0xffff) + (n >> 16); }
    uint32_t Seed() const
    {
        for (;;)
            if (const auto n = RandomValue<uint32_t>(); n != 0 && n != nFixedPoint)
                return n;
    }
};

constexpr FastWord kFastZ{36969, 0x9068ffff};
constexpr FastWord kFastW{18000, 0x464fffff};

// Aligned like one number, or clang would leave its atomic steps to a library.
struct alignas(uint64_t) FastState
{
    uint32_t z = 11;
    uint32_t w = 11;
};

constinit std::atomic<FastState> fastState{FastState()};
static_assert(std::atomic<FastState>::is_always_lock_free);

} // namespace

void GetRandBytes(std::span<unsigned char> buffer)
{
    if (RAND_bytes_ex(nullptr, buffer.data(), buffer.size(), 0) != 1)
        ReportRandBytesFailure();
}

uint64_t RandomBelow(uint64_t n)
{
    if (n < 2)
        return 0;
    // Draws beyond the last whole multiple of n would favour small answers.
    const uint64_t nRange = UINT64_MAX / n * n;
    for (;;)
        if (const auto nDrawn = RandomValue<uint64_t>(); nDrawn < nRange)
            return nDrawn % n;
}

int RandomIntBelow(int n)
{
    return static_cast<int>(RandomBelow(std::max(n, 0)));
}

uint256 RandomHash256()
{
    return RandomValue<uint256>();
}

void RandAddSeed()
{
    uint64_t nCounter = platform::PerformanceCounter();
    RAND_add(&nCounter, sizeof nCounter, 1.5);
    CleanseMemory(&nCounter, sizeof nCounter);
}

void RandAddSeedPerfmon()
{
    RandAddSeed();

    static std::atomic<int64_t> nLastPerfmonTime{0};
    int64_t nLast = nLastPerfmonTime;
    const int64_t nNow = GetTime();
    if (nNow <= nLast + 599 || !nLastPerfmonTime.compare_exchange_strong(nLast, nNow))
        return;

    std::vector<unsigned char> sample = platform::SystemStateSample(10'000'000);
    if (sample.empty()) {
        // The text by which this failure is known, whatever the system calls its counters.
        static std::atomic<bool> fPerfmonWarned{false};
        if (!fPerfmonWarned.exchange(true))
            LogFormat("%s: Warning: RegQueryValueExA(HKEY_PERFORMANCE_DATA) failed with code %i\n",
                      "RandAddSeedPerfmon", errno);
        return;
    }
    RAND_add(sample.data(), static_cast<int>(sample.size()), sample.size() / 100.0);
    CleanseMemory(sample.data(), sample.size());
    LogFormatCategory("rand", "%s: %lu bytes\n", "RandAddSeedPerfmon", sample.size());
}

void SeedFastRandom(bool fDeterministic)
{
    FastState seeded;
    if (!fDeterministic)
        seeded = {kFastZ.Seed(), kFastW.Seed()};
    fastState = seeded;
}

uint32_t FastRandom()
{
    // Two draws at the very same moment may coincide. That is cheaper than an exchange, and does no harm.
    const FastState old = fastState.load(std::memory_order_relaxed);
    const FastState next{kFastZ.After(old.z), kFastW.After(old.w)};
    fastState.store(next, std::memory_order_relaxed);
    return (next.w << 16) + next.z;
}
