#pragma once

#include "foundation/serialize.h"

#include <cstring>
#include <span>
#include <string>

// A byte stream in memory: written at its end, read from its front. What it held is wiped before the memory
// is freed, since secrets pass through. Reading past the end throws std::ios_base::failure and takes nothing.
class CDataStream
{
public:
    CDataStream(int nType, int nVersion) : nStreamType(nType), nStreamVersion(nVersion) {}
    CDataStream(std::span<const unsigned char> bytes, int nType, int nVersion) : CDataStream(nType, nVersion)
    {
        reserve(bytes.size());
        write(bytes.data(), bytes.size());
    }
    CDataStream(const unsigned char* begin, const unsigned char* end, int nType, int nVersion)
        : CDataStream(std::span(begin, end), nType, nVersion)
    {}

    // A copy holds the unread bytes. What was moved away leaves an empty stream.
    CDataStream(const CDataStream& other)
        : CDataStream(other.begin(), other.end(), other.nStreamType, other.nStreamVersion)
    {}
    CDataStream(CDataStream&& other) noexcept : CDataStream(other.nStreamType, other.nStreamVersion) { swap(other); }
    CDataStream& operator=(CDataStream other) noexcept
    {
        swap(other);
        return *this;
    }
    ~CDataStream() { Release(); }

    void swap(CDataStream& other) noexcept;

    void write(const void* data, size_t n)
    {
        if (n == 0)
            return;
        if (n > nCapacity - nEnd)
            Reallocate(n);
        std::memcpy(pBuffer + nEnd, data, n);
        nEnd += n;
    }

    void read(void* destination, size_t n)
    {
        if (n > size())
            ThrowStreamFailure("CDataStream::read() : end of data");
        if (n == 0)
            return;
        std::memcpy(destination, data(), n);
        Consume(n);
    }

    // Skips `n` unread bytes, under the rules of read.
    void ignore(size_t n)
    {
        if (n > size())
            ThrowStreamFailure("CDataStream::read() : end of data");
        Consume(n);
    }

    template<typename T>
    CDataStream& operator<<(const T& value)
    {
        ::Serialize(*this, value);
        return *this;
    }
    template<typename T>
    CDataStream& operator>>(T&& value)
    {
        ::Unserialize(*this, value);
        return *this;
    }

    // The unread bytes.
    size_t size() const { return nEnd - nReadCursor; }
    size_t capacity() const { return nCapacity; } // of its memory
    bool empty() const { return size() == 0; }
    const unsigned char* data() const { return pBuffer + nReadCursor; }
    unsigned char* data() { return pBuffer + nReadCursor; }
    const unsigned char* begin() const { return data(); }
    unsigned char* begin() { return data(); }
    const unsigned char* end() const { return pBuffer + nEnd; }
    unsigned char* end() { return pBuffer + nEnd; }
    std::string str() const { return {begin(), end()}; }

    // Room for `n` unread bytes in all.
    void reserve(size_t n)
    {
        if (n > nCapacity - nReadCursor)
            Reallocate(n - size());
    }
    void clear() { nReadCursor = nEnd = 0; }

    int GetStreamType() const { return nStreamType; }
    int GetVersion() const { return nStreamVersion; }
    void SetStreamType(int nType) { nStreamType = nType; }
    void SetStreamVersion(int nVersion) { nStreamVersion = nVersion; }

    // A stream written into another is copied as it stands, without a length.
    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        if (!empty())
            stream.write(data(), size());
    }

private:
    void Consume(size_t n)
    {
        nReadCursor += n;
        if (nReadCursor == nEnd)
            clear(); // read to its end, it can be written anew
    }
    // Moves the unread bytes to a larger buffer, with room for at least `nMore` behind them.
    void Reallocate(size_t nMore);
    void Release();

    // No vector: with an allocator that wipes, it appends byte by byte.
    unsigned char* pBuffer = nullptr;
    size_t nCapacity = 0;
    size_t nReadCursor = 0;
    size_t nEnd = 0;
    int nStreamType;
    int nStreamVersion;
};

// Reads records from bytes that stay where they are and outlive it. Reading past the end is as with CDataStream.
class CByteReader
{
public:
    CByteReader(std::span<const unsigned char> bytesIn, int nType, int nVersion)
        : bytes(bytesIn), nStreamType(nType), nStreamVersion(nVersion)
    {}

    void read(void* destination, size_t n)
    {
        if (n > bytes.size())
            ThrowStreamFailure("CDataStream::read() : end of data");
        if (n > 0)
            std::memcpy(destination, bytes.data(), n);
        bytes = bytes.subspan(n);
    }

    template<typename T>
    CByteReader& operator>>(T&& value)
    {
        ::Unserialize(*this, value);
        return *this;
    }

    // The unread bytes.
    size_t size() const { return bytes.size(); }
    bool empty() const { return bytes.empty(); }

    int GetStreamType() const { return nStreamType; }
    int GetVersion() const { return nStreamVersion; }

private:
    std::span<const unsigned char> bytes;
    int nStreamType;
    int nStreamVersion;
};
