#include "foundation/environment.h"

#include "foundation/platform.h"
#include "foundation/settings.h"
#include "foundation/shutdown.h"

#include <boost/filesystem/path.hpp>

#include <csignal>
#include <locale>
#include <stdexcept>

void PrepareEnvironment()
{
    platform::OccupyClosedStreams();
    try {
        std::locale("");
    } catch (const std::runtime_error&) {
        platform::SetEnvironmentVariable("LC_ALL", "C"); // LANG names a locale that this machine does not have
    }
    boost::filesystem::path::codecvt(); // reads the locale at its first use: better now than beside other threads

    platform::ReturnFreeMemory();
    platform::RestrictNewFilesToOwner();
    platform::IgnoreSignal(SIGPIPE);
}

void HandleControlSignals()
{
    static_assert(std::atomic<bool>::is_always_lock_free, "A signal handler must not wait for a lock.");
    for (const int nSignal : {SIGTERM, SIGINT})
        platform::HandleSignal(nSignal, [](int) { RequestShutdown(); });
    platform::HandleSignal(SIGHUP, [](int) { fReopenLogRequested = true; });
}

int RaiseOpenFileLimit(int nWanted)
{
    constexpr int nOwnFiles = 150;
    return platform::RaiseOpenFileLimit(nWanted + nOwnFiles) - nOwnFiles;
}
