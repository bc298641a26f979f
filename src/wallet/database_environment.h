#pragma once

#include "foundation/files.h"
#include "foundation/locks.h"

#include <boost/filesystem/path.hpp>
#include <boost/thread/condition_variable.hpp>

#include <atomic>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

class Db;
class DbEnv;
class DbTxn;

// Closes what the library opened.
struct DatabaseCloser
{
    void operator()(Db* db) const;
    void operator()(DbEnv* env) const;
};
using DatabaseHandle = std::unique_ptr<Db, DatabaseCloser>;
using EnvironmentHandle = std::unique_ptr<DbEnv, DatabaseCloser>;

// A key and its value, as they stand in the file.
using SalvagedRecord = std::pair<std::vector<unsigned char>, std::vector<unsigned char>>;

// A folder with wallet files, and their log in its sub-folder "database", which brings back after a crash what was not
// in the files yet. Any thread may use it. Functions return false when something fails, and log the reason.
class CWalletDBEnvironment
{
public:
    explicit CWalletDBEnvironment(const boost::filesystem::path& directoryIn);
    // No handle is open any more. Leaves the log, unless Flush has removed it.
    ~CWalletDBEnvironment() = default;
    CWalletDBEnvironment(const CWalletDBEnvironment&) = delete;
    CWalletDBEnvironment& operator=(const CWalletDBEnvironment&) = delete;

    const boost::filesystem::path directory;
    // Where the file is, or is to be: links are followed, else a new file would take the place of the link.
    boost::filesystem::path PathOf(const std::string& strFile) const;
    boost::filesystem::path LogDirectory() const { return directory / "database"; }

    // Recovers what a crash has left, for the sake of this file. Nothing when it is open already. Handles (CDB) do it
    // by themselves.
    bool Open(const std::string& strFile);
    // After Open has failed: the errno of what the disk did not take meanwhile, and nothing needs to be damaged. 0 when
    // it took everything.
    int GetLastWriteError() const;

    // Keeps other programs off the file, also those that reach it through a link, until the environment is closed for
    // good. False when another one has it. Nothing for a file that does not exist yet; handles do it by themselves.
    bool LockFile(const std::string& strFile);

    // Closes the files that no handle uses, so that each is whole without the log. When the program ends, also closes
    // the environment and removes the log, unless a file is in use or could not be closed well.
    void Flush(bool fShutdown);

    // How often records were written or erased.
    std::atomic<uint64_t> nUpdates{0};
    // The highest number of an accounting record in any file.
    std::atomic<uint64_t> nLastAccountingEntryNo{0};

    // ---- For those who need a whole file for themselves: as long as they hold cs_db, no handle is opened

    CRecursiveMutex cs_db;

    // Lets go of cs_db until no handle uses the file. An interruption point. The caller has no handle on it.
    void WaitUntilUnused(const std::string& strFile);
    // Closes an unused file and makes it whole without the log. The next handle opens it again.
    bool DetachFile(const std::string& strFile);
    // As DetachFile, when no handle is open on any file, and this one has been used; false otherwise. It does not take
    // long: a large file keeps its ties to the log.
    bool FlushIfIdle(const std::string& strFile);
    // Closes the environment and removes the log, which still shows what was deleted. Only while no handle is open; the
    // next one opens it again.
    bool CloseWithoutLog();

    // Makes the file that is to take this one's place. `fill` adds its records; of several with one key the first
    // counts.
    using AddRecord = std::function<bool(std::span<const unsigned char> key, std::span<const unsigned char> value)>;
    bool MakeReplacement(const std::string& strFile, const std::function<bool(const AddRecord&)>& fill) const;
    // Puts it there, in one step. False when a power cut could bring the old one back, too.
    bool InstallReplacement(const std::string& strFile);
    // Only one of the two may stay: the old one, as long as it is there.
    void SettleReplacement(const std::string& strFile) const;

    // The file is unused.
    bool VerifyFile(const std::string& strFile);
    // Reads what can be read of a damaged file, aggressively also what may have been deleted.
    std::vector<SalvagedRecord> Salvage(const std::string& strFile, bool fAggressive);

    // ---- For handles

    // One more handle uses the file. Throws std::runtime_error when it cannot be opened.
    Db* Use(const std::string& strFile, bool fCreate);
    void EndUse(const std::string& strFile);
    DbTxn* BeginTxn(); // null on failure
    // When so much log has been written or a minute has passed. 0 stands for at once.
    bool Checkpoint(uint32_t nKilobytes = 0);
    // Makes what was written safe from a power cut: in the log, and as far as there is room, in the files.
    bool SecureWrites();
    // The disk has failed to store something that was written. Nobody can tell what: nothing more may be written.
    bool HasLostWrites() const;

private:
    struct OpenedFile
    {
        DatabaseHandle db;
        int nUses = 0;
    };

    const uint64_t nLostWritesBefore;

    boost::filesystem::path ReplacementOf(const std::string& strFile) const;
    bool HasLog() const;
    bool MakeIndependentOfLog(const std::string& strFile) const;
    EnvironmentHandle OpenWithoutLog() const;
    bool IsAnyInUse() const REQUIRES(cs_db);
    bool CloseAndRemoveLog() REQUIRES(cs_db);

    // These two need no lock: they only change while nobody has a file open, and the library has locks of its own.
    FileHandle errorFile; // for its messages
    EnvironmentHandle env;
    std::map<std::string, OpenedFile> mapFiles GUARDED_BY(cs_db); // closed before `env`
    std::map<std::string, FileHandle> mapFileLocks GUARDED_BY(cs_db);
    boost::condition_variable_any condUnused;
};
