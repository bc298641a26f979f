#pragma once

#include <cstdint>
#include <functional>
#include <string>

// One-shot timers for commands, such as the one that locks the wallet again. They run on a thread of their own while
// the RPC service runs.

// Runs the function in so many seconds, at most 100,000,000; at once for zero or less. It replaces the one that was
// scheduled under the same name. Does nothing after the service has stopped. From any thread.
void ScheduleRpcTimer(const std::string& name, std::function<void()> function, int64_t nSeconds);

// For whoever runs the service. Stopping drops what is still scheduled and waits for what runs.
void StartRpcTimers();
void StopRpcTimers();
