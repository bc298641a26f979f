#pragma once

#include <functional>

// The body of a long-running thread, "varnex-NAME": logs its start and end. An exception other than the request to
// stop is reported and passes on, which ends the process; so tasks catch their own.
void RunNamedThread(const char* name, const std::function<void()>& body);

// At most 15 characters show in the system's tools.
void NameCurrentThread(const char* name);

enum class ThreadPriority
{
    Lowest,
    BelowNormal,
    Normal,
    AboveNormal,
};

// A hint to the system, which lets a thread sink but seldom rise again.
void SetCurrentThreadPriority(ThreadPriority priority);
