#pragma once

struct CNodeContext;

// Ends a node, however far it came: stops all threads, saves what was loaded and closes every file. No start-up may be
// at work any more.
void Shutdown(CNodeContext& node);

// The greater part of it, for a program that starts itself anew: everything is saved and closed. A second caller waits
// for the first, and does nothing.
void PrepareShutdown(CNodeContext& node);
