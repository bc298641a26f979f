/*
 * Loads and saves the address book through callbacks that get the stream of the opened network
 * file. A std::runtime_error from the file or from the address manager ends in a logged line and
 * false, so it does not reach the caller.
 */
#include "net/peers_file.h"

#include "foundation/clock.h"
#include "foundation/log.h"
#include "net/network_file.h"

#include <stdexcept>

bool CPeersFile::Read(CAddressManager& manager) const
try {
    ReadNetworkFile(path, [&](CDataStream& stream) { manager.ReadFrom(stream); });
    return true;
} catch (const std::runtime_error& e) {
    return ReportError("Read : %s", e.what());
}

bool CPeersFile::Write(const CAddressManager& manager) const
try {
    WriteNetworkFile(path, [&](CDataStream& stream) { manager.WriteTo(stream); });
    return true;
} catch (const std::runtime_error& e) {
    return ReportError("Write : %s", e.what());
}

void SavePeerAddresses(const CAddressManager& manager)
{
    const int64_t nStart = GetTimeMs();
    // A failure has been logged by Write already.
    if (CPeersFile().Write(manager))
        LogFormatCategory("net", "Flushed %d addresses to peers.dat  %dms\n", manager.size(), GetTimeMs() - nStart);
}
