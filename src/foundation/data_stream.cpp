#include "foundation/data_stream.h"

#include "foundation/secure_memory.h"

#include <algorithm>
#include <utility>

void CDataStream::swap(CDataStream& other) noexcept
{
    std::swap(pBuffer, other.pBuffer);
    std::swap(nCapacity, other.nCapacity);
    std::swap(nReadCursor, other.nReadCursor);
    std::swap(nEnd, other.nEnd);
    std::swap(nStreamType, other.nStreamType);
    std::swap(nStreamVersion, other.nStreamVersion);
}

void CDataStream::Reallocate(size_t nMore)
{
    const size_t nUnread = size();
    const size_t nNewCapacity = std::max({nUnread + nMore, 2 * nUnread, size_t{64}});
    auto* pNew = static_cast<unsigned char*>(::operator new(nNewCapacity));
    if (nUnread > 0)
        std::memcpy(pNew, data(), nUnread);
    Release();
    pBuffer = pNew;
    nCapacity = nNewCapacity;
    nReadCursor = 0;
    nEnd = nUnread;
}

void CDataStream::Release()
{
    if (pBuffer)
        CleanseMemory(pBuffer, nCapacity);
    ::operator delete(pBuffer);
}
