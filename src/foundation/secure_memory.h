#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string_view>
#include <vector>

// Memory for secrets: private keys, passphrases, the wallet's master key. Its pages are locked, so that
// they are never written to a swap device, and it is wiped before it is given back.

// Pins whole pages into physical memory. Both calls may fail (there is a limit on locked pages); the
// secret is then used as usual in a page that is not locked.
class CPageLocker
{
public:
    bool Lock(const void* address, size_t length);
    bool Unlock(const void* address, size_t length);
};

// Counts, for every memory page, the registered ranges that touch it: the first one locks the page, the
// last one unlocks it. One for the process; any thread may use it.
class CLockedPageRegistry
{
public:
    static CLockedPageRegistry& Instance();

    void LockRange(const void* p, size_t size);
    // Exactly a range that was locked before.
    void UnlockRange(const void* p, size_t size);

    // The number of pages that hold at least one registered range.
    size_t LockedPageCount() const;

private:
    CLockedPageRegistry();

    template<typename Visit>
    void ForEachPage(const void* p, size_t size, Visit visit) const;

    CPageLocker locker;
    mutable std::mutex mutex;
    uintptr_t page_size;
    uintptr_t page_mask;
    std::map<uintptr_t, int> histogram; // page address to number of ranges
};

// Overwrites memory with zeros in a way that the compiler does not remove.
void CleanseMemory(void* p, size_t size);

// `size` bytes of the heap, registered with the locked pages; and their release: wiped, unregistered, freed.
void* AllocateLockedMemory(size_t size);
void CleanseAndUnlockMemory(void* p, size_t size);

template<typename T>
struct SecureAllocator
{
    using value_type = T;

    SecureAllocator() = default;
    template<typename U>
    SecureAllocator(const SecureAllocator<U>&)
    {}

    T* allocate(size_t n)
    {
        if (n > SIZE_MAX / sizeof(T))
            throw std::bad_array_new_length();
        return static_cast<T*>(AllocateLockedMemory(n * sizeof(T)));
    }
    void deallocate(T* p, size_t n) { CleanseAndUnlockMemory(p, n * sizeof(T)); }

    friend bool operator==(const SecureAllocator&, const SecureAllocator&) { return true; }
};

// For buffers that may hold a secret in passing, such as streams: wiped on release, but not locked.
template<typename T>
struct CleansingAllocator : std::allocator<T>
{
    template<typename U>
    struct rebind
    {
        using other = CleansingAllocator<U>;
    };

    CleansingAllocator() = default;
    template<typename U>
    CleansingAllocator(const CleansingAllocator<U>&)
    {}

    void deallocate(T* p, size_t n)
    {
        CleanseMemory(p, n * sizeof(T));
        std::allocator<T>::deallocate(p, n);
    }
};

using SecureBytes = std::vector<unsigned char, SecureAllocator<unsigned char>>;

// Text whose every character, however short the text, lies in locked memory.
class SecureString
{
public:
    SecureString() = default;
    SecureString(std::string_view text) { assign(text); }
    SecureString(const char* text) { assign(text); }

    void assign(std::string_view text);
    void append(std::string_view text);
    void push_back(char c) { append({&c, 1}); }
    void reserve(size_t n) { storage.reserve(n + 1); }
    // New characters are zero; those cut off are wiped.
    void resize(size_t n);
    void clear()
    {
        if (!empty())
            resize(0);
    }

    size_t size() const { return storage.empty() ? 0 : storage.size() - 1; }
    bool empty() const { return size() == 0; }
    // Always ended by a zero.
    const char* c_str() const { return storage.empty() ? "" : storage.data(); }
    const char* data() const { return c_str(); }
    // Writable, size() characters.
    char* data()
    {
        if (storage.empty())
            resize(0);
        return storage.data();
    }
    const char* begin() const { return c_str(); }
    const char* end() const { return c_str() + size(); }

    operator std::string_view() const { return {c_str(), size()}; }
    friend bool operator==(const SecureString& a, const SecureString& b)
    {
        return std::string_view(a) == std::string_view(b);
    }

private:
    std::vector<char, SecureAllocator<char>> storage; // the characters and a zero, or nothing
};
