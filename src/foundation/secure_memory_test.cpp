#include "foundation/data_stream.h"
#include "foundation/platform.h"
#include "foundation/secure_memory.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <new>

namespace {

// A block of the heap that a test looks at when it is given back.
struct
{
    const void* p = nullptr;
    size_t nSize = 0;
    bool fFreed = false;
    bool fWiped = false;
} watched;

void Watch(const void* p, size_t nSize)
{
    watched = {p, nSize};
}

size_t LockedKilobytes()
{
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word;)
        if (word == "VmLck:") {
            size_t n = 0;
            status >> n;
            return n;
        }
    return 0;
}

} // namespace

// Not inlined: the compiler would see malloc meet delete.
[[gnu::noinline]] void* operator new(size_t nSize, const std::nothrow_t&) noexcept
{
    return std::malloc(std::max<size_t>(nSize, 1));
}

[[gnu::noinline]] void* operator new(size_t nSize)
{
    if (void* p = operator new(nSize, std::nothrow))
        return p;
    throw std::bad_alloc();
}

[[gnu::noinline]] void operator delete(void* p) noexcept
{
    if (p && p == watched.p) {
        const auto* bytes = static_cast<const unsigned char*>(p);
        watched.p = nullptr;
        watched.fFreed = true;
        watched.fWiped = std::all_of(bytes, bytes + watched.nSize, [](unsigned char byte) { return byte == 0; });
    }
    std::free(p);
}

void operator delete(void* p, size_t) noexcept
{
    operator delete(p);
}

TEST(SecureMemory, NoSecretIsLeftInFreedMemory)
{
    {
        SecureBytes key(32, 0xaa);
        key.reserve(64);
        std::fill_n(key.data(), 32, 0xaa);
        Watch(key.data(), 64);
    }
    EXPECT_TRUE(watched.fFreed && watched.fWiped) << "bytes";
    {
        SecureString pin = "1234";
        Watch(pin.c_str(), 5);
        pin.append("5678901234567890");
        EXPECT_TRUE(watched.fFreed && watched.fWiped) << "a text that grows";
        Watch(pin.c_str(), pin.size() + 1);
        pin = SecureString("0");
    }
    EXPECT_TRUE(watched.fFreed && watched.fWiped) << "text";
    {
        std::vector<uint64_t, CleansingAllocator<uint64_t>> numbers(4, 0xaa);
        Watch(numbers.data(), 32);
    }
    EXPECT_TRUE(watched.fFreed && watched.fWiped) << "temporary numbers";
    {
        CDataStream stream(STREAM_DISK, 0);
        stream << SecureBytes(40, 0xaa);
        Watch(stream.data(), 41);
        stream << SecureBytes(400, 0xaa);
    }
    EXPECT_TRUE(watched.fFreed && watched.fWiped) << "a stream that grows";
}

TEST(SecureMemory, APageStaysLockedWhileAnySecretIsOnIt)
{
    const size_t nPage = platform::PageSize();
    const std::unique_ptr<char, decltype(&std::free)> memory(static_cast<char*>(std::aligned_alloc(nPage, 3 * nPage)),
                                                             std::free);
    char* const p = memory.get();

    CLockedPageRegistry& registry = CLockedPageRegistry::Instance();
    const size_t nPagesBefore = registry.LockedPageCount();
    const auto NewPages = [&] { return registry.LockedPageCount() - nPagesBefore; };
    const size_t nLockedBefore = LockedKilobytes();
    CPageLocker().Lock(p, nPage);
    const size_t nPageKilobytes = LockedKilobytes() - nLockedBefore; // 0 where the system or a sanitizer forbids it
    CPageLocker().Unlock(p, nPage);

    registry.LockRange(p, 0);
    EXPECT_EQ(NewPages(), 0U);
    registry.LockRange(p, 32);
    registry.LockRange(p + nPage - 1, 1);
    EXPECT_EQ(NewPages(), 1U);
    registry.LockRange(p + nPage - 1, nPage + 2);
    EXPECT_EQ(NewPages(), 3U);
    EXPECT_EQ(LockedKilobytes(), nLockedBefore + 3 * nPageKilobytes);

    registry.UnlockRange(p, 32);
    registry.UnlockRange(p + nPage - 1, nPage + 2);
    EXPECT_EQ(NewPages(), 1U);
    registry.UnlockRange(p + nPage - 1, 1);
    registry.UnlockRange(p, 0);
    EXPECT_EQ(NewPages(), 0U);
    EXPECT_EQ(LockedKilobytes(), nLockedBefore);

    EXPECT_DEATH(registry.UnlockRange(p, 1), "it != histogram.end\\(\\)");
}

TEST(SecureMemory, AStringKeepsItsTextThroughEveryChange)
{
    SecureString str;
    EXPECT_STREQ(str.data(), "");
    EXPECT_EQ(str.size(), 0U);
    std::string expected;
    for (int i = 0; i < 100; ++i) {
        str.push_back(static_cast<char>('a' + i % 26));
        expected.push_back(static_cast<char>('a' + i % 26));
        ASSERT_STREQ(str.c_str(), expected.c_str());
    }
    str.append(str);
    EXPECT_EQ(std::string_view(str), expected + expected);
    str.assign(std::string_view(str).substr(1, 3));
    EXPECT_EQ(str, "bcd");
    str.resize(5);
    EXPECT_EQ(std::string_view(str), std::string_view("bcd\0\0", 5));
    str.resize(2);
    EXPECT_STREQ(str.c_str(), "bc");
    const char* const p = str.c_str();
    str.clear();
    EXPECT_TRUE(str.empty());
    EXPECT_STREQ(str.c_str(), "");
    EXPECT_EQ(std::string_view(p, 5), std::string_view("\0\0\0\0", 5)) << "what was cut off can still be read";
}
