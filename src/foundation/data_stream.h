#pragma once

#include "foundation/secure_memory.h"
#include "foundation/serialize.h"

#include <cstring>
#include <span>
#include <string>

// A byte stream in memory: written at its end, read from its front. What it held is wiped before the memory
// is freed, since secrets pass through. Reading past the end throws std::ios_base::failure and takes nothing.
class CDataStream
{
public:
    using Buffer = std::vector<unsigned char, CleansingAllocator<unsigned char>>;

    CDataStream(int nType, int nVersion) : nStreamType(nType), nStreamVersion(nVersion) {}
    CDataStream(std::span<const unsigned char> bytes, int nType, int nVersion)
        : vchData(bytes.begin(), bytes.end()), nStreamType(nType), nStreamVersion(nVersion)
    {}
    CDataStream(const unsigned char* begin, const unsigned char* end, int nType, int nVersion)
        : CDataStream(std::span(begin, end), nType, nVersion)
    {}

    void write(const void* data, size_t n)
    {
        const auto* bytes = static_cast<const unsigned char*>(data);
        vchData.insert(vchData.end(), bytes, bytes + n);
    }

    void read(void* destination, size_t n)
    {
        const size_t nLeft = size();
        if (n > nLeft)
            ThrowStreamFailure("CDataStream::read() : end of data");
        if (n == 0)
            return;
        std::memcpy(destination, vchData.data() + nReadCursor, n);
        nReadCursor += n;
        if (n == nLeft)
            clear(); // read to its end, it can be written anew
    }

    // Skips `n` unread bytes, under the rules of read.
    void ignore(size_t n);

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
    size_t size() const { return vchData.size() - nReadCursor; }
    bool empty() const { return size() == 0; }
    const unsigned char* data() const { return vchData.data() + nReadCursor; }
    unsigned char* data() { return vchData.data() + nReadCursor; }
    const unsigned char* begin() const { return data(); }
    const unsigned char* end() const { return vchData.data() + vchData.size(); }
    std::string str() const { return {begin(), end()}; }

    void reserve(size_t n) { vchData.reserve(n); }
    void clear()
    {
        vchData.clear();
        nReadCursor = 0;
    }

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
    Buffer vchData;
    size_t nReadCursor = 0;
    int nStreamType;
    int nStreamVersion;
};
