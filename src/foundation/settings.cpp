#include "foundation/settings.h"

#include "foundation/locks.h"

std::atomic<bool> fDebugEnabled{false};
std::atomic<bool> fLogToConsole{false};
std::atomic<bool> fLogToDebugFile{true};
std::atomic<bool> fLogTimePrefix{false};
std::atomic<bool> fLogPeerIPs{false};
std::atomic<bool> fReopenLogRequested{false};
std::atomic<bool> fRpcServer{false};
std::atomic<bool> fLiteMode{false};
std::atomic<bool> fMasterNode{false};

namespace {

CRecursiveMutex cs_warningText;

std::string& WarningText() REQUIRES(cs_warningText)
{
    static std::string& text = *new std::string; // threads may report after main ended
    return text;
}

} // namespace

void SetWarningText(const std::string& text)
{
    LOCK(cs_warningText);
    WarningText() = text;
}

std::string GetWarningText()
{
    LOCK(cs_warningText);
    return WarningText();
}
