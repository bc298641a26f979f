#pragma once

#include <boost/filesystem/path.hpp>

#include <string>

// Where the program keeps its files: "-datadir", or ".varnex" in the user's home. With `fNetSpecific`, the
// sub-directory of the selected network. It is created when missing, except for a "-datadir" that is no
// directory: the result is then empty, and the caller says so.
boost::filesystem::path GetDataDirectory(bool fNetSpecific = true);
boost::filesystem::path GetDefaultDataDirectory();
// A node has the lock of this file (OpenLockFile) for as long as it uses the directory of the selected network.
boost::filesystem::path GetDataDirectoryLockPath();
// Options have changed: work the paths out again.
void ClearDataDirectoryCache();

// The file that an option names. A relative path lies in the data directory.
boost::filesystem::path PathFromOption(const std::string& option, const std::string& strDefault,
                                       bool fNetSpecific = true);
boost::filesystem::path GetConfigFilePath();
boost::filesystem::path GetMasternodeConfigFilePath();
