/*
 * Gives the miner its peer count and spreads its blocks through the node's network.
 */
#include "node/mining_hooks.h"

#include "net/node_network.h"

int CNodeMiningHooks::GetPeerCount() const
{
    return static_cast<int>(NodeNetwork().Peers().size());
}

void CNodeMiningHooks::AnnounceBlock(const uint256& hash)
{
    NodeNetwork().RelayInventoryToPeers(CInv(MSG_BLOCK, hash));
}
