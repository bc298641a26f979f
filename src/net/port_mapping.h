#pragma once

#include "net/local_addresses.h"

#include <boost/thread/thread.hpp>

// Asks the gateway to the Internet (UPnP) to pass connections to our port on to this computer, and learns our outer
// address from it. The thread "upnp" renews the mapping; when it is stopped, it removes it.
class CPortMapping
{
public:
    // `localIn` gets the address, and must outlive this.
    explicit CPortMapping(CLocalAddresses& localIn) : local(localIn) {}
    ~CPortMapping() { MapPortThreadControl(false); }

    // Switching on what is on starts anew. Returns when the old thread has ended.
    void MapPortThreadControl(bool fOn);

private:
    void RunPortMappingThread();

    CLocalAddresses& local;
    boost::thread portMappingThread;
};
