/*
 * Moves bytes between memory and the owned file, and throws when fewer than asked for went
 * through.
 */
#include "foundation/auto_file.h"

#include <utility>

// Records come in small fields: the file's own lock would take longer than copying them.

bool CAutoFile::Close()
{
    if (!pFile)
        return true;
    // Has to be asked before fclose, after which the stream is gone. An earlier failed write would
    // otherwise be missed when the closing itself succeeds.
    const bool fFailedBefore = ferror_unlocked(pFile);
    return std::fclose(std::exchange(pFile, nullptr)) == 0 && !fFailedBefore;
}

void CAutoFile::read(void* destination, size_t n)
{
    RequireFile("CAutoFile::read : file handle is NULL");
    if (fread_unlocked(destination, 1, n, pFile) != n)
        ThrowStreamFailure(feof_unlocked(pFile) ? "CAutoFile::read : end of file" : "CAutoFile::read : fread failed");
}

void CAutoFile::write(const void* data, size_t n)
{
    RequireFile("CAutoFile::write : file handle is NULL");
    if (fwrite_unlocked(data, 1, n, pFile) != n)
        ThrowStreamFailure("CAutoFile::write : write failed");
}

void CAutoFile::RequireFile(const char* failure) const
{
    if (!pFile)
        ThrowStreamFailure(failure);
}
