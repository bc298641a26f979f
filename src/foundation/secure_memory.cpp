#include "foundation/secure_memory.h"

#include "foundation/assertion.h"
#include "foundation/platform.h"

#include <openssl/crypto.h>

#include <algorithm>

bool CPageLocker::Lock(const void* address, size_t length)
{
    return platform::LockPages(address, length);
}

bool CPageLocker::Unlock(const void* address, size_t length)
{
    return platform::UnlockPages(address, length);
}

CLockedPageRegistry::CLockedPageRegistry() : page_size(platform::PageSize()), page_mask(~(page_size - 1))
{
    ASSERT(!(page_size & (page_size - 1)));
}

CLockedPageRegistry& CLockedPageRegistry::Instance()
{
    // Never destroyed: static objects may release their secrets after every other destructor has run.
    static CLockedPageRegistry& registry = *new CLockedPageRegistry;
    return registry;
}

// Every page that the range touches, by its address.
template<typename Visit>
void CLockedPageRegistry::ForEachPage(const void* p, size_t size, Visit visit) const
{
    if (size == 0)
        return;
    const auto address = reinterpret_cast<uintptr_t>(p);
    const uintptr_t end = (address + size - 1) & page_mask;
    for (uintptr_t page = address & page_mask; page <= end; page += page_size)
        visit(page);
}

void CLockedPageRegistry::LockRange(const void* p, size_t size)
{
    const std::lock_guard lock(mutex);
    ForEachPage(p, size, [this](uintptr_t page) {
        const auto [entry, fInserted] = histogram.try_emplace(page, 0);
        if (fInserted)
            locker.Lock(reinterpret_cast<void*>(page), page_size);
        ++entry->second;
    });
}

void CLockedPageRegistry::UnlockRange(const void* p, size_t size)
{
    const std::lock_guard lock(mutex);
    ForEachPage(p, size, [this](uintptr_t page) {
        const auto it = histogram.find(page);
        ASSERT(it != histogram.end());
        if (--it->second == 0) {
            locker.Unlock(reinterpret_cast<void*>(page), page_size);
            histogram.erase(it);
        }
    });
}

size_t CLockedPageRegistry::LockedPageCount() const
{
    const std::lock_guard lock(mutex);
    return histogram.size();
}

void CleanseMemory(void* p, size_t size)
{
    OPENSSL_cleanse(p, size);
}

void* AllocateLockedMemory(size_t size)
{
    void* p = ::operator new(size);
    try {
        CLockedPageRegistry::Instance().LockRange(p, size);
    } catch (...) {
        ::operator delete(p);
        throw;
    }
    return p;
}

void CleanseAndUnlockMemory(void* p, size_t size)
{
    if (p) {
        CleanseMemory(p, size);
        CLockedPageRegistry::Instance().UnlockRange(p, size);
    }
    ::operator delete(p);
}

void SecureString::assign(std::string_view text)
{
    std::vector<char, SecureAllocator<char>> fresh; // `text` may lie in this string
    fresh.reserve(text.size() + 1);
    fresh.assign(text.begin(), text.end());
    fresh.push_back('\0');
    storage.swap(fresh);
}

void SecureString::append(std::string_view text)
{
    const size_t nOldSize = size();
    if (text.size() + 1 > storage.capacity() - nOldSize) {
        std::vector<char, SecureAllocator<char>> larger;
        larger.reserve(std::max(nOldSize + text.size() + 1, 2 * storage.capacity()));
        larger.assign(begin(), end());
        larger.insert(larger.end(), text.begin(), text.end());
        larger.push_back('\0');
        storage.swap(larger);
        return;
    }
    resize(nOldSize + text.size());
    std::copy(text.begin(), text.end(), storage.begin() + nOldSize);
}

void SecureString::resize(size_t n)
{
    if (n < size())
        CleanseMemory(storage.data() + n, size() - n);
    if (!storage.empty())
        storage.pop_back();
    storage.resize(n + 1, '\0');
    storage.back() = '\0';
}
