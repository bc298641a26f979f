/*
 * Holds the process-wide switches with their defaults, and works out the listen port at each call,
 * for the network selected then.
 */
#include "net/settings.h"

#include "chaindata/chain_params.h"
#include "foundation/options.h"
#include "net/peer_address.h"

std::atomic<bool> fListen{true};
std::atomic<bool> fDiscover{true};
std::atomic<uint64_t> nLocalServices{NODE_NETWORK};

uint16_t GetConfiguredListenPort()
{
    return GetArgPort("-port", Params().GetDefaultListenPort());
}
