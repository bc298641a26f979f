#pragma once

#include <atomic>
#include <string>

// Process-wide settings. Start-up fills them from the options; after that they are read by every thread.
extern std::atomic<bool> fDebugEnabled;       // lines of a debug category may be logged
extern std::atomic<bool> fLogToConsole;       // to standard output instead of debug.log
extern std::atomic<bool> fLogToDebugFile;     // off: without a console, lines are dropped
extern std::atomic<bool> fLogTimePrefix;      // every log line starts with the time
extern std::atomic<bool> fLogPeerIPs;         // peers' addresses appear in the log
extern std::atomic<bool> fReopenLogRequested; // debug.log was moved away: open it anew before the next line
extern std::atomic<bool> fRpcServer;          // JSON-RPC commands are accepted
extern std::atomic<bool> fLiteMode;           // messages of the masternode layer are ignored
extern std::atomic<bool> fMasterNode;         // this node runs a masternode

// What status displays warn of beside other things: the last exception report. Any thread may set it.
void SetWarningText(const std::string& text);
std::string GetWarningText();
