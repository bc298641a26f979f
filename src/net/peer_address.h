#pragma once

#include "foundation/serialize.h"
#include "sockets/network_endpoint.h"

#include <cstdint>

// What a node offers, one bit each.
enum ServiceBits : uint64_t
{
    NODE_NETWORK = 1,           // the whole chain
    NODE_BLOOM = 4,             // filtered blocks and transactions
    NODE_BLOOM_WITHOUT_MN = 16, // the same, but nothing of the masternode layer
};

// Where a node can be reached, as peers tell each other and "peers.dat" keeps it.
struct CPeerAddress : CNetworkEndpoint
{
    // The first protocol version in which addresses carry a time.
    static constexpr int TIME_VERSION = 31402;

    uint64_t nServices = NODE_NETWORK;
    uint32_t nTime = 100000000; // when it was last seen, seconds since 1970
    int64_t nLastTry = 0;       // when we last tried to connect; stored nowhere

    CPeerAddress() = default;
    explicit CPeerAddress(const CNetworkEndpoint& endpoint, uint64_t nServicesIn = NODE_NETWORK)
        : CNetworkEndpoint(endpoint), nServices(nServicesIn)
    {}

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        if (stream.GetStreamType() & STREAM_DISK)
            ::Serialize(stream, static_cast<int32_t>(stream.GetVersion()));
        if (HasTime(stream))
            ::Serialize(stream, nTime);
        ::Serialize(stream, nServices);
        CNetworkEndpoint::Serialize(stream);
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        int32_t nVersionIgnored;
        if (stream.GetStreamType() & STREAM_DISK)
            ::Unserialize(stream, nVersionIgnored);
        if (HasTime(stream))
            ::Unserialize(stream, nTime);
        ::Unserialize(stream, nServices);
        CNetworkEndpoint::Unserialize(stream);
    }

private:
    template<typename Stream>
    static bool HasTime(const Stream& stream)
    {
        return (stream.GetStreamType() & STREAM_DISK) ||
               (stream.GetVersion() >= TIME_VERSION && !(stream.GetStreamType() & STREAM_HASH));
    }
};
