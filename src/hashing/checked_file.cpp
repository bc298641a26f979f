/*
 * Appends a double SHA-256 to a stream before it goes to disk, and hands out what it reads only
 * once that digest matches.
 */
#include "hashing/checked_file.h"

#include "foundation/files.h"
#include "hashing/double_sha256.h"

bool WriteCheckedFile(const boost::filesystem::path& path, CDataStream data)
{
    // `data` is this function's own copy, so the caller's stream does not grow by the digest.
    data << DoubleSha256(data);
    return WriteWholeFile(path, data);
}

CheckedFileResult ReadCheckedFile(const boost::filesystem::path& path, CDataStream& data)
{
    const FileHandle file(OpenFile(path, "rb"));
    if (!file)
        return CheckedFileResult::OpenFailed;
    std::string text;
    // The size check keeps the subtraction below from wrapping around.
    if (!ReadToEnd(file.get(), text) || text.size() < uint256::SIZE)
        return CheckedFileResult::ReadFailed;

    const std::span bytes(reinterpret_cast<const unsigned char*>(text.data()), text.size());
    const auto content = bytes.first(bytes.size() - uint256::SIZE);
    if (DoubleSha256(content) != uint256(bytes.last(uint256::SIZE)))
        return CheckedFileResult::ChecksumMismatch;
    data.clear();
    data.write(content.data(), content.size());
    return CheckedFileResult::Ok;
}
