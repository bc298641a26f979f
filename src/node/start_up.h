#pragma once

struct CNodeContext;

// Brings the node to life. True when it runs; false when something stopped it, of which the user knows, or when the
// shut-down was requested. Exceptions come from a disk or a database that fails.
//
// It may take hours. Whoever wants the node to stop meanwhile requests the shut-down and interrupts this thread; and
// whatever became of the start, Shutdown comes after it.
bool AppInit2(CNodeContext& node);

// The same for programs, which have nobody to catch an exception: it is reported, and the start has failed.
bool StartNode(CNodeContext& node);
