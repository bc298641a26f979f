#pragma once

#include "foundation/serialize.h"
#include "hashing/double_sha256.h"

// A stream that hashes what is written instead of keeping it. It owns no memory.
class CHashingStream
{
public:
    CHashingStream(int nType, int nVersion) : nStreamType(nType), nStreamVersion(nVersion) {}

    CHashingStream& write(const void* data, size_t n)
    {
        hasher.Write(static_cast<const unsigned char*>(data), n);
        return *this;
    }

    template<typename T>
    CHashingStream& operator<<(const T& value)
    {
        ::Serialize(*this, value);
        return *this;
    }

    // The double SHA-256 of everything written. Ends the stream.
    uint256 GetHash() { return FinishTwice(hasher); }

    int GetStreamType() const { return nStreamType; }
    int GetVersion() const { return nStreamVersion; }

private:
    CSha256Hasher hasher;
    int nStreamType;
    int nStreamVersion;
};

// The hash that names a record: the double SHA-256 of its bytes.
template<typename T>
uint256 SerializedHash(const T& value, int nType, int nVersion)
{
    return (CHashingStream(nType, nVersion) << value).GetHash();
}
