#pragma once

#include <atomic>

// The node stops by polling: every long loop asks at its own pace whether it should end.

extern std::atomic<bool> fShutdownRequested;
extern std::atomic<bool> fShutdownPrepared; // the orderly shut-down has begun
extern std::atomic<bool> fNodeFailed; // the node stops because it must: the program ends with a status that says so

// Safe in signal handlers.
void RequestShutdown();
bool IsShutdownRequested();
