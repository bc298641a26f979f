/*
 * Turns the command line and the user's files into a selected network, a data directory and a list
 * of masternodes, or into the first reason why that fails.
 */
#include "node/run_options.h"

#include "chaindata/chain_params.h"
#include "foundation/config_file.h"
#include "foundation/data_directory.h"
#include "foundation/format.h"
#include "foundation/options.h"
#include "masternode/masternode_config.h"

#include <boost/filesystem/exception.hpp>

#include <exception>

namespace {

std::optional<COptionsError> ReadFiles(CMasternodeConfigList& masternodes, const std::function<void()>& whenSelected)
{
    // Checked before the configuration is read and the network is known.
    if (GetDataDirectory(false).empty())
        return COptionsError{COptionsError::NoDataDirectory};
    try {
        ReadConfigFileArgs(argMap, argMultiMap);
    } catch (const std::exception& e) {
        // Takes file system errors as well, so those from reading the configuration are not
        // reported as an unwritable data directory.
        return COptionsError{COptionsError::ConfigFile, e.what()};
    }
    if (!SelectNetworkFromArgs())
        return COptionsError{COptionsError::TwoNetworks};
    if (whenSelected)
        whenSelected();
    // Called for its effect, and after whenSelected, which may still change the network and with
    // it the directory.
    GetDataDirectory();
    std::string strError;
    if (!masternodes.ReadFile(strError))
        return COptionsError{COptionsError::MasternodeFile, strError};
    return std::nullopt;
}

} // namespace

std::optional<COptionsError> ReadRunOptions(CMasternodeConfigList& masternodes,
                                            const std::function<void()>& whenSelected)
{
    try {
        return ReadFiles(masternodes, whenSelected);
    } catch (const boost::filesystem::filesystem_error& e) {
        // Gives the path and the system's reason, such as "/data/node: Permission denied".
        return COptionsError{COptionsError::UnwritableDataDirectory,
                             FormatString("%s: %s", e.path1().string(), e.code().message())};
    }
}
