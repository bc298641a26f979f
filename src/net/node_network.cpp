/*
 * Loads the address book and the ban list before the network's threads run, has the scheduler save
 * them again and again, and saves them a last time once the threads have ended. A flag set by
 * loading decides whether stopping may write at all.
 */
#include "net/node_network.h"

#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/scheduler.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"
#include "net/peers_file.h"

#include <atomic>

namespace {

constexpr int64_t kSaveIntervalSeconds = 900;

// An address book that was never read must not replace the one on disk.
std::atomic<bool> addressesLoaded{false};

void LoadNetworkState()
{
    nodeUISignals.ShowInitMessage(TranslateText("Loading addresses..."));
    CPeerNetwork& network = NodeNetwork();
    const int64_t nStart = GetTimeMs();
    if (!CPeersFile().Read(network.addressManager))
        LogFormat("Invalid or missing peers.dat; recreating\n");
    network.banList.LoadBanList();
    LogFormat("Loaded %i addresses from peers.dat  %dms\n", network.addressManager.size(), GetTimeMs() - nStart);
    addressesLoaded = true;
}

void SaveNetworkState()
{
    CPeerNetwork& network = NodeNetwork();
    SavePeerAddresses(network.addressManager);
    // The address book is written on each call, the ban list only when it reports a change.
    if (network.banList.IsBanListDirty())
        network.banList.SaveBanList();
}

} // namespace

CPeerNetwork& NodeNetwork()
{
    // Never destroyed: what else ends with the process may still ask for it.
    static CPeerNetwork& network = *new CPeerNetwork;
    return network;
}

void StartNetworkThreads(CScheduler& scheduler)
{
    LoadNetworkState();
    NodeNetwork().localAddresses.Discover();
    NodeNetwork().Start();
    // Scheduled after loading, because SaveNetworkState itself does not look at `addressesLoaded`.
    scheduler.EnqueueEvery(SaveNetworkState, kSaveIntervalSeconds);
}

void StopNode()
{
    LogFormat("StopNode()\n");
    NodeNetwork().Stop();
    // The exchange clears the flag, so a second StopNode without a new start writes nothing.
    if (addressesLoaded.exchange(false))
        SaveNetworkState();
}
