#include "foundation/base_params.h"

#include "foundation/assertion.h"
#include "foundation/options.h"

#include <array>
#include <atomic>

namespace {

// The log asks for the network on any thread.
std::atomic<const CBaseNetworkParams*> pCurrentBaseParams{nullptr};

} // namespace

NetworkId NetworkIdFromArgs()
{
    const bool fRegTest = GetArgFlag("-regtest", false);
    const bool fTestNet = GetArgFlag("-testnet", false);
    if (fRegTest && fTestNet)
        return NET_ID_COUNT;
    return fRegTest ? NET_REGTEST : fTestNet ? NET_TESTNET : NET_MAIN;
}

const CBaseNetworkParams& BaseParamsFor(NetworkId network)
{
    // Never destroyed, since the log asks for them at exit, too.
    static const auto& networks = *new const std::array<CBaseNetworkParams, NET_ID_COUNT>{{
        {5332, "", NET_MAIN},
        {15332, "testnet4", NET_TESTNET},
        {15332, "regtest", NET_REGTEST},
        {5332, "unittest", NET_UNITTEST},
    }};
    ASSERT(network >= NET_MAIN && network < NET_ID_COUNT);
    return networks[network];
}

void SelectBaseParams(NetworkId network)
{
    pCurrentBaseParams = &BaseParamsFor(network);
}

bool SelectBaseNetworkFromArgs()
{
    const NetworkId network = NetworkIdFromArgs();
    if (network == NET_ID_COUNT)
        return false;
    SelectBaseParams(network);
    return true;
}

bool BaseParamsSelected()
{
    return pCurrentBaseParams != nullptr;
}

const CBaseNetworkParams& CurrentBaseParams()
{
    const CBaseNetworkParams* pSelected = pCurrentBaseParams;
    ASSERT(pSelected);
    return *pSelected;
}
