#include "foundation/buffered_file.h"

#include "foundation/assertion.h"

#include <algorithm>

CBufferedFile::CBufferedFile(FILE* file, size_t nWindowSize, size_t nKeepBackIn, int nType, int nVersion)
    : nStreamType(nType), nStreamVersion(nVersion), pFile(file), nKeepBack(nKeepBackIn), vchWindow(nWindowSize)
{
    ASSERT(pFile);
    ASSERT(nKeepBack < nWindowSize);
}

void CBufferedFile::read(void* destination, size_t n)
{
    if (nReadCursor + n > nReadCeiling)
        ThrowStreamFailure("Read attempted past buffer limit");
    if (n + nKeepBack > vchWindow.size())
        ThrowStreamFailure("Read larger than buffer size");
    auto* out = static_cast<unsigned char*>(destination);
    while (n > 0) {
        auto bytes = NextBytes();
        bytes = bytes.first(std::min(n, bytes.size()));
        out = std::copy(bytes.begin(), bytes.end(), out);
        nReadCursor += bytes.size();
        n -= bytes.size();
    }
}

void CBufferedFile::SkipToByte(unsigned char byte)
{
    for (;;) {
        const auto bytes = NextBytes();
        const auto found = std::find(bytes.begin(), bytes.end(), byte);
        nReadCursor += found - bytes.begin();
        if (found != bytes.end())
            return;
    }
}

bool CBufferedFile::MoveTo(uint64_t nPosition)
{
    const uint64_t nOldest = nFilePos - std::min<uint64_t>(nFilePos, vchWindow.size());
    nReadCursor = std::clamp(nPosition, nOldest, nFilePos);
    return nReadCursor == nPosition;
}

bool CBufferedFile::LimitTo(uint64_t nPosition)
{
    if (nPosition < nReadCursor)
        return false;
    nReadCeiling = nPosition;
    return true;
}

std::span<const unsigned char> CBufferedFile::NextBytes()
{
    if (nReadCursor == nFilePos)
        Fill();
    const size_t nStart = nReadCursor % vchWindow.size();
    return {vchWindow.data() + nStart, std::min<uint64_t>(vchWindow.size() - nStart, nFilePos - nReadCursor)};
}

void CBufferedFile::Fill()
{
    const size_t nStart = nFilePos % vchWindow.size();
    const size_t nRoom = std::min(vchWindow.size() - nStart, vchWindow.size() - nKeepBack);
    const size_t nRead = std::fread(vchWindow.data() + nStart, 1, nRoom, pFile);
    if (nRead == 0)
        ThrowStreamFailure(std::feof(pFile) ? "CBufferedFile::Fill : end of file"
                                            : "CBufferedFile::Fill : fread failed");
    nFilePos += nRead;
}
