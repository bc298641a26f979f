#pragma once

#include "foundation/data_directory.h"
#include "net/address_manager.h"

// "peers.dat" keeps the address book between two runs.
class CPeersFile
{
public:
    explicit CPeersFile(boost::filesystem::path pathIn = GetDataDirectory() / "peers.dat") : path(std::move(pathIn)) {}

    // False, and logged, on failure. Reading then changes nothing, and writing leaves the file as it was.
    bool Read(CAddressManager& manager) const;
    bool Write(const CAddressManager& manager) const;

private:
    boost::filesystem::path path;
};

// Writes the file of this node, and logs how long it took.
void SavePeerAddresses(const CAddressManager& manager);
