#pragma once

#include <boost/signals2/signal.hpp>

// The JSON-RPC server of this process: it listens, lets clients in and runs their commands.

inline constexpr int DEFAULT_RPC_THREADS = 4;
inline constexpr bool DEFAULT_RPC_KEEPALIVE = true;
inline constexpr bool DEFAULT_REST = false;

// Starts the server as the options say. When that fails it tells the user and requests the shut-down.
void StartRpcServerThreads();
// Only the timers, for a program whose commands run without the server. Does nothing when that runs.
void StartRpcTimerThread();
// Ends either of them, within seconds unless a command goes on that cannot be interrupted. Does nothing when none runs.
void StopRPCThreads();

// From the start until the stop begins.
bool IsRpcServerRunning();

// Sent when the stop has begun. A command that waits for something connects to it, to be woken.
extern boost::signals2::signal<void()> rpcServerStopping;
