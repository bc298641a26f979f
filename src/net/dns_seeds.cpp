/*
 * Asks each seed for node addresses and hands them to the address manager with an invented age, or
 * passes the seed's host name on when a proxy resolves names. Seeds are handled one after the
 * other, and one that yields no addresses does not stop the rest.
 */
#include "net/dns_seeds.h"

#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/random.h"
#include "sockets/host_names.h"
#include "sockets/proxies.h"

void LoadAddressesFromDnsSeeds(CAddressManager& manager, const std::vector<CDnsSeedEntry>& seeds,
                               const std::function<void(const std::string&)>& queueOneShotAddress)
{
    constexpr int64_t nDay = 24 * 60 * 60;
    LogFormat("Loading addresses from DNS seeds (could take a while)\n");
    size_t nFound = 0;
    for (const CDnsSeedEntry& seed : seeds) {
        if (HasNameResolutionProxy()) {
            queueOneShotAddress(seed.strHost);
            continue;
        }
        std::vector<CNetworkAddress> hosts;
        ResolveHostAddresses(seed.strHost, hosts, 0, true);
        std::vector<CPeerAddress> addresses;
        for (const CNetworkAddress& host : hosts) {
            // RandomBelow stays under 4 days, so the age is at least 3 days and just under 7.
            CPeerAddress& address =
                addresses.emplace_back(CNetworkEndpoint(host, static_cast<uint16_t>(Params().GetDefaultListenPort())));
            // A seed does not say when it saw the node: between 3 and 7 days ago.
            address.nTime = static_cast<uint32_t>(GetTime() - 3 * nDay - static_cast<int64_t>(RandomBelow(4 * nDay)));
        }
        manager.AddAddresses(addresses, CNetworkAddress(seed.strName, true));
        // Counts what was resolved, whether or not the manager kept it; names passed on are not
        // counted.
        nFound += hosts.size();
    }
    LogFormat("%d addresses found from DNS seeds\n", nFound);
}
