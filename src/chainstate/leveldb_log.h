#pragma once

#include <leveldb/env.h>

#include <string>

// LevelDB writes every commit to a log, as one record, and begins a new log now and then. With the files that this
// environment gives it, a power cut costs the latest commits at most, and never the database:
//
// - An old log is on the disk before a new one begins. LevelDB would leave it to the system's write cache, so that an
//   older commit could be lost and a newer one spared. So is the name of the new one, before anything is synced there.
// - The newest log ends behind its last whole record. What follows may be cut off, or zeros: a file can reach the disk
//   with its new length, but without its bytes. LevelDB would refuse to open the database.
class CSafeLogEnv : public leveldb::EnvWrapper
{
public:
    using EnvWrapper::EnvWrapper;

    leveldb::Status NewWritableFile(const std::string& strPath, leveldb::WritableFile** ppFile) override;
    leveldb::Status NewSequentialFile(const std::string& strPath, leveldb::SequentialFile** ppFile) override;

    // The log that is being written. Only commits begin new ones, so their lock guards it.
    const std::string& GetLog() const { return strLog; }

private:
    leveldb::Status SyncLog();
    bool IsNewestLog(const std::string& strPath);

    std::string strLog;
};
