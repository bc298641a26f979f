#pragma once

#include <boost/filesystem/path.hpp>

#include <cstdio>
#include <functional>
#include <string>
#include <string_view>

class CWallet;
class CWalletDBEnvironment;

// The care of the wallet's file as a whole. What fails is logged.

// Writes to where the user wants it. An existing file is replaced in one step, also behind a link; a pipe or a device
// takes the bytes as they are. False on failure, with errno set.
bool WriteSecretsTo(const boost::filesystem::path& path, std::string_view bytes);
// The same with what `write` puts into the open file. It may fail, with errno set.
bool WriteSecretsTo(const boost::filesystem::path& path, const std::function<bool(FILE*)>& write);

// Copies the file, with everything that was written, to a file or into a folder. An older copy is replaced in one step.
// False with the reason, which begins with the path: also for a wallet without a file, and when the target is the
// wallet's own file. The caller has no handle open.
bool BackupWalletFile(const CWallet& wallet, const std::string& strDestination, std::string& strReason);
bool BackupWalletFile(CWalletDBEnvironment& environment, const std::string& strFile,
                      const boost::filesystem::path& destination, std::string& strReason);

// What start-up does before the wallet is loaded: it opens the environment, copies the file for a backup, and recovers
// a damaged file, or with "-salvagewallet" the keys, scripts and labels of any file. False with an error for the user:
// the program must not go on. A warning is for the user, too.
bool PrepareWalletFile(CWalletDBEnvironment& environment, const std::string& strFile, std::string& strWarning,
                       std::string& strError);

// ---- Backups that start-up keeps, as many as "-createwalletbackups" says

void CopyForBackup(CWalletDBEnvironment& environment, const std::string& strFile);
// Once the wallet has loaded: its copy counts as a backup from now on, and may push out the oldest one.
void KeepBackup(const CWalletDBEnvironment& environment, const std::string& strFile);
// Renames the backups, so that none is ever pushed out: what follows is another wallet, or less of it.
void SetBackupsAside(const CWalletDBEnvironment& environment, const std::string& strFile);
// A sentence for the user, with a blank before it. Empty when there is none.
std::string TellNewestBackup(const CWalletDBEnvironment& environment, const std::string& strFile);

// Puts a new file with all that can be read in the place of a damaged one, which stays as `damaged`. With `fOnlyKeys`
// the new file has nothing but keys, scripts and labels. False, with the old file in its place, when no key could be
// read. Nobody has opened the file yet.
bool RecoverWalletFile(CWalletDBEnvironment& environment, const std::string& strFile, bool fOnlyKeys,
                       boost::filesystem::path& damaged);

// The body of a thread: whenever nothing has been written for two seconds, it makes the file whole without its log.
// Returns at once with "-flushwallet=0".
void WalletFlushThread(CWalletDBEnvironment& environment, const std::string& strFile);
