#pragma once

#include "foundation/locks.h"

#include <boost/filesystem/path.hpp>

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <string>

class Db;
class DbEnv;

// A folder with wallet files, and the log in its sub-folder "database" that brings them back after a crash. Handles
// (CDB) open it when they need it. Any thread may use it.
class CWalletDBEnvironment
{
public:
    explicit CWalletDBEnvironment(const boost::filesystem::path& directoryIn);
    // No handle is open any more.
    ~CWalletDBEnvironment();

    const boost::filesystem::path directory;

    // Closes all files that no handle uses, so that each is whole without the log. When the program ends, it then also
    // closes the environment and removes the log, unless a file is in use.
    void Flush(bool fShutdown);

    // How often records were written or erased.
    std::atomic<uint64_t> nUpdates{0};
};
