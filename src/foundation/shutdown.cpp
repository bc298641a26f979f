#include "foundation/shutdown.h"

std::atomic<bool> fShutdownRequested{false};
std::atomic<bool> fShutdownPrepared{false};
std::atomic<bool> fNodeFailed{false};

void RequestShutdown()
{
    fShutdownRequested = true;
}

bool IsShutdownRequested()
{
    return fShutdownRequested || fShutdownPrepared;
}
