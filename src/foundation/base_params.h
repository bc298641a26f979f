#pragma once

#include <string>

enum NetworkId : int
{
    NET_MAIN,
    NET_TESTNET,
    NET_REGTEST,
    NET_UNITTEST,
    NET_ID_COUNT, // no network: an invalid combination of options
};

// What a program must know of its network even when it knows nothing of blocks.
struct CBaseNetworkParams
{
    int nRpcPort;
    std::string strDataDirSuffix; // sub-directory of the data directory; empty on the main network
    NetworkId nNetworkId;
};

// The network that "-testnet" and "-regtest" name; NET_ID_COUNT when both are given.
NetworkId NetworkIdFromArgs();

const CBaseNetworkParams& BaseParamsFor(NetworkId network);
void SelectBaseParams(NetworkId network);
// False, with nothing selected, when the options contradict each other.
bool SelectBaseNetworkFromArgs();
bool BaseParamsSelected();
// A network must have been selected.
const CBaseNetworkParams& CurrentBaseParams();
