#pragma once

#include "foundation/serialize.h"

#include <cstdio>

// A stream over a file, which it owns and closes; the file may be null. Reading and writing throw
// std::ios_base::failure. One thread uses it at a time.
class CAutoFile
{
public:
    CAutoFile(FILE* file, int nType, int nVersion) : nStreamType(nType), nStreamVersion(nVersion), pFile(file) {}
    ~CAutoFile() { Close(); }
    CAutoFile(const CAutoFile&) = delete;
    CAutoFile& operator=(const CAutoFile&) = delete;

    // Still owned by the stream.
    FILE* Get() const { return pFile; }
    bool IsNull() const { return pFile == nullptr; }
    // True when everything written has reached the system. Nothing to close counts as success. Whoever writes
    // calls it: the destructor cannot tell of a failure.
    bool Close();

    void read(void* destination, size_t n);
    void write(const void* data, size_t n);

    template<typename T>
    CAutoFile& operator<<(const T& value)
    {
        RequireFile("CAutoFile::operator<< : file handle is NULL");
        ::Serialize(*this, value);
        return *this;
    }
    template<typename T>
    CAutoFile& operator>>(T&& value)
    {
        RequireFile("CAutoFile::operator>> : file handle is NULL");
        ::Unserialize(*this, value);
        return *this;
    }

    int GetStreamType() const { return nStreamType; }
    int GetVersion() const { return nStreamVersion; }

private:
    void RequireFile(const char* failure) const;

    int nStreamType;
    int nStreamVersion;
    FILE* pFile;
};
