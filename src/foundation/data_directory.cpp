#include "foundation/data_directory.h"

#include "foundation/base_params.h"
#include "foundation/locks.h"
#include "foundation/options.h"
#include "foundation/platform.h"

#include <boost/filesystem/operations.hpp>

#include <map>

// Nothing here may log, because the log asks for its directory.

namespace fs = boost::filesystem;

namespace {

CRecursiveMutex csDataDirCache;

// The directories worked out so far, by the sub-directory of their network.
std::map<std::string, fs::path>& KnownDirectories() REQUIRES(csDataDirCache)
{
    static auto& directories = *new std::map<std::string, fs::path>; // outlives whoever logs at exit
    return directories;
}

// fs::absolute asks for the current directory even when it needs none, and fails when that was deleted.
fs::path AbsolutePath(const fs::path& path)
{
    return path.is_absolute() ? path : fs::absolute(path);
}

// Empty when "-datadir" names no directory.
fs::path RootDirectory()
{
    if (!HasArg("-datadir"))
        return AbsolutePath(GetDefaultDataDirectory());
    const fs::path root = AbsolutePath(GetArgString("-datadir", ""));
    boost::system::error_code ignored;
    return fs::is_directory(root, ignored) ? root : fs::path();
}

} // namespace

fs::path GetDataDirectory(bool fNetSpecific)
{
    const std::string suffix = fNetSpecific ? CurrentBaseParams().strDataDirSuffix : "";
    LOCK(csDataDirCache);
    fs::path& known = KnownDirectories()[suffix];
    if (!known.empty())
        return known;

    fs::path directory = suffix.empty() ? RootDirectory() : GetDataDirectory(false);
    if (directory.empty())
        return directory;
    directory /= suffix;
    if (fs::create_directories(directory)) {
        fs::permissions(directory, fs::owner_all);
        platform::SyncDirectory(directory.parent_path().string()); // or a power cut may take it, and all in it
    }
    return known = directory;
}

fs::path GetDefaultDataDirectory()
{
    return fs::path(platform::HomeDirectory()) / ".varnex";
}

void ClearDataDirectoryCache()
{
    LOCK(csDataDirCache);
    KnownDirectories().clear();
}

fs::path PathFromOption(const std::string& option, const std::string& strDefault, bool fNetSpecific)
{
    const fs::path path = GetArgString(option, strDefault);
    return path.is_absolute() ? path : GetDataDirectory(fNetSpecific) / path;
}

fs::path GetDataDirectoryLockPath()
{
    // varnex-cli, too, asks for it: that creates no directory for a network on which no node has run.
    return GetDataDirectory(false) / CurrentBaseParams().strDataDirSuffix / ".lock";
}

fs::path GetConfigFilePath()
{
    return PathFromOption("-conf", "varnex.conf", false);
}

fs::path GetMasternodeConfigFilePath()
{
    return PathFromOption("-mnconf", "masternode.conf", true);
}
