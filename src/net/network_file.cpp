/*
 * Wraps what a caller writes or reads in a frame of message start and checksum. Writing builds the
 * whole file in memory before the disk is touched. Reading goes the other way round: checksum
 * first, then the network, and only then the caller's function.
 */
#include "net/network_file.h"

#include "chaindata/chain_params.h"
#include "foundation/files.h"
#include "foundation/format.h"
#include "foundation/version.h"
#include "hashing/double_sha256.h"

#include <cerrno>
#include <cstring>
#include <stdexcept>

void WriteNetworkFile(const boost::filesystem::path& path, const std::function<void(CDataStream&)>& write)
{
    CDataStream stream(STREAM_DISK, ClientVersionNumber);
    stream << Params().GetMessageStart();
    write(stream);
    // The hash is taken before it is appended, so it covers the message start and the contents but
    // not itself.
    stream << DoubleSha256(stream.begin(), stream.end());
    if (!WriteWholeFile(path, {stream.begin(), stream.end()}))
        throw std::runtime_error(FormatString("Serialize or I/O error - %s: %s", path, std::strerror(errno)));
}

void ReadNetworkFile(const boost::filesystem::path& path, const std::function<void(CDataStream&)>& read)
{
    std::string strBytes;
    if (!ReadWholeFile(path, strBytes))
        throw std::runtime_error(FormatString("Failed to open file %s", path));
    // Without this check the subtraction below would wrap around for a file shorter than a hash.
    if (strBytes.size() < uint256::SIZE)
        throw std::runtime_error("Deserialize or I/O error - end of file");

    const std::span bytes(reinterpret_cast<const unsigned char*>(strBytes.data()), strBytes.size());
    const std::span data = bytes.first(bytes.size() - uint256::SIZE);
    if (DoubleSha256(data) != uint256(bytes.last(uint256::SIZE)))
        throw std::runtime_error("Checksum mismatch, data corrupted");
    try {
        CDataStream stream(data, STREAM_DISK, ClientVersionNumber);
        CChainParams::MessageStart messageStart;
        stream >> messageStart;
        // This error passes the handler below unchanged, as that one catches only stream failures,
        // such as contents that end too early.
        if (messageStart != Params().GetMessageStart())
            throw std::runtime_error("Invalid network magic number");
        read(stream);
    } catch (const std::ios_base::failure& e) {
        throw std::runtime_error(FormatString("Deserialize or I/O error - %s", e.what()));
    }
}
