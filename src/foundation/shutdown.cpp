#include "foundation/shutdown.h"

std::atomic<bool> fShutdownRequested{false};
std::atomic<bool> fShutdownPrepared{false};

void RequestShutdown()
{
    fShutdownRequested = true;
}

bool IsShutdownRequested()
{
    return fShutdownRequested || fShutdownPrepared;
}
