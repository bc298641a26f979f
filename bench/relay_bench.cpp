/*
 * Times the relay of a transaction to 125 peers without real connections; clearing their queues
 * and marking the transaction as known is part of the measured time.
 */
#include "chaindata/chain_params.h"
#include "net/peer_network.h"

#include <benchmark/benchmark.h>

// One transaction announced to 125 peers that know other ones already.
static void RelayTransactionTo125Peers(benchmark::State& state)
{
    SelectNetworkParams(NET_REGTEST);
    CPeerNetwork network;
    for (int i = 0; i < 125; ++i)
        network.AddPeer(CSocket(), {.fIncoming = true})->fAcceptsTxRelay = true;

    CMutableTransaction tx;
    tx.vin.resize(2);
    tx.vout.resize(2);
    for (auto _ : state) {
        // A new lock time gives a new hash, so no peer knows the transaction yet.
        ++tx.nLockTime;
        const CTransaction next(tx);
        network.RelayTransactionToPeers(next);
        for (const CNodeHandle& peer : network.Peers()) {
            // Without this the queues would grow with each iteration.
            peer->vInventoryQueue.clear();
            peer->MarkInventoryKnown(CInv(MSG_TX, next.GetHash()));
        }
    }
}
BENCHMARK(RelayTransactionTo125Peers);
