#pragma once

#include "foundation/data_stream.h"

#include <boost/filesystem/path.hpp>

// State files whose last 32 bytes are the double SHA-256 of everything before them.

enum class CheckedFileResult
{
    Ok,
    OpenFailed, // errno tells why; ENOENT for a file that is missing
    ReadFailed, // also when it is too short for a checksum
    ChecksumMismatch,
};

// Writes the stream and its checksum as WriteWholeFile does. False on failure, with errno set.
bool WriteCheckedFile(const boost::filesystem::path& path, CDataStream data);

// `data` receives the bytes without the checksum; it changes only on success.
CheckedFileResult ReadCheckedFile(const boost::filesystem::path& path, CDataStream& data);
