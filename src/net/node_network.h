#pragma once

#include "net/peer_network.h"

class CScheduler;

// The network of this process's node. It lives as long as the process, and has no peers before it starts.
CPeerNetwork& NodeNetwork();

// Reads the address book and the ban list, looks for our own addresses and starts the threads. The scheduler saves both
// files from now on.
void StartNetworkThreads(CScheduler& scheduler);
// Ends all threads and connections and, if the files were read before, saves them.
void StopNode();
