#pragma once

#include "foundation/serialize.h"

#include <cstdint>
#include <cstdio>
#include <span>
#include <vector>

// Reads a file strictly forward through a ring buffer, and can always go back over the last `nKeepBack` bytes that
// it handed out. For files that may hold anything: reading can be limited to where a record must end. Throws
// std::ios_base::failure.
class CBufferedFile
{
public:
    // Owns and closes the file, which must be open. One read takes at most nWindowSize - nKeepBack bytes.
    CBufferedFile(FILE* file, size_t nWindowSize, size_t nKeepBackIn, int nType, int nVersion);
    ~CBufferedFile() { std::fclose(pFile); }
    CBufferedFile(const CBufferedFile&) = delete;
    CBufferedFile& operator=(const CBufferedFile&) = delete;

    void read(void* destination, size_t n);

    // Stops before the next such byte, wherever the limit is. Throws when the file holds none.
    void SkipToByte(unsigned char byte);

    // The position of the next byte to read, from the start of the file.
    uint64_t Position() const { return nReadCursor; }
    // False when it could not go so far back or forward; it then went as far as it could.
    bool MoveTo(uint64_t nPosition);
    // No read may go beyond the position. False, and no change, when reading is there already.
    bool LimitTo(uint64_t nPosition = UINT64_MAX);
    bool AtEnd() const { return nReadCursor == nFilePos && std::feof(pFile); }

    template<typename T>
    CBufferedFile& operator>>(T&& value)
    {
        ::Unserialize(*this, value);
        return *this;
    }

    int GetStreamType() const { return nStreamType; }
    int GetVersion() const { return nStreamVersion; }

private:
    // The next bytes, as far as they lie together in the window; at least one.
    std::span<const unsigned char> NextBytes();
    void Fill();

    int nStreamType;
    int nStreamVersion;
    FILE* pFile;
    uint64_t nFilePos = 0; // bytes taken from the file
    uint64_t nReadCursor = 0;
    uint64_t nReadCeiling = UINT64_MAX;
    uint64_t nKeepBack;
    std::vector<unsigned char> vchWindow; // byte p of the file lies at p modulo its size
};
