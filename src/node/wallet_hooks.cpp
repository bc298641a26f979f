/*
 * Hands the wallet's transactions to the network for its peers.
 */
#include "node/wallet_hooks.h"

#include "net/node_network.h"

void CNodeWalletHooks::RelayTransaction(const CTransaction& tx)
{
    NodeNetwork().RelayTransactionToPeers(tx);
}
