#include "net/network_file.h"

#include "chaindata/chain_params.h"
#include "foundation/format.h"
#include "foundation/version.h"
#include "hashing/checked_file.h"

#include <cerrno>
#include <cstring>
#include <stdexcept>
#include <utility>

void WriteNetworkFile(const boost::filesystem::path& path, const std::function<void(CDataStream&)>& write)
{
    CDataStream stream(STREAM_DISK, ClientVersionNumber);
    stream << Params().GetMessageStart();
    write(stream);
    if (!WriteCheckedFile(path, std::move(stream)))
        throw std::runtime_error(FormatString("Serialize or I/O error - %s: %s", path, std::strerror(errno)));
}

void ReadNetworkFile(const boost::filesystem::path& path, const std::function<void(CDataStream&)>& read)
{
    CDataStream stream(STREAM_DISK, ClientVersionNumber);
    switch (ReadCheckedFile(path, stream)) {
    case CheckedFileResult::OpenFailed:
        throw std::runtime_error(FormatString("Failed to open file %s", path));
    case CheckedFileResult::ReadFailed:
        throw std::runtime_error("Deserialize or I/O error - end of file");
    case CheckedFileResult::ChecksumMismatch:
        throw std::runtime_error("Checksum mismatch, data corrupted");
    case CheckedFileResult::Ok:
        break;
    }
    try {
        CChainParams::MessageStart messageStart;
        stream >> messageStart;
        if (messageStart != Params().GetMessageStart())
            throw std::runtime_error("Invalid network magic number");
        read(stream);
    } catch (const std::ios_base::failure& e) {
        throw std::runtime_error(FormatString("Deserialize or I/O error - %s", e.what()));
    }
}
