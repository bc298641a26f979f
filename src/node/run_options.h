#pragma once

#include <functional>
#include <optional>
#include <string>

class CMasternodeConfigList;

// Why a node cannot run with its options. Each program has its own words for it.
struct COptionsError
{
    enum Kind
    {
        NoDataDirectory, // the one that the user named
        ConfigFile,
        TwoNetworks,
        UnwritableDataDirectory,
        MasternodeFile,
    };
    Kind kind;
    std::string strReason = {}; // of ConfigFile, UnwritableDataDirectory (after its path) and MasternodeFile
};

// For programs that run a node, when they have read their command line: reads the other options, selects the network,
// makes its data directory, and reads the user's masternodes. `whenSelected` may select another network.
std::optional<COptionsError> ReadRunOptions(CMasternodeConfigList& masternodes,
                                            const std::function<void()>& whenSelected = {});
