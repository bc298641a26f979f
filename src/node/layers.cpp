#include "node/governance_layer.h"
#include "node/masternode_layer.h"
#include "node/node_context.h"
#include "node/wallet_layer.h"

std::vector<std::unique_ptr<CNodeLayer>> MakeNodeLayers()
{
    std::vector<std::unique_ptr<CNodeLayer>> layers;
    layers.push_back(std::make_unique<CWalletLayer>());
    layers.push_back(std::make_unique<CMasternodeLayer>());
    layers.push_back(std::make_unique<CGovernanceLayer>());
    return layers;
}
