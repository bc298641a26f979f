#pragma once

#include "foundation/locks.h"
#include "net/peer.h"

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <memory>
#include <utility>
#include <vector>

// The connected peers as they were at one moment, in the order in which they came. Cheap to copy.
class CPeerList
{
public:
    using Peers = std::vector<CNodeHandle>;

    CPeerList() : peers(std::make_shared<const Peers>()) {}
    explicit CPeerList(Peers peersIn) : peers(std::make_shared<const Peers>(std::move(peersIn))) {}

    Peers::const_iterator begin() const { return peers->begin(); }
    Peers::const_iterator end() const { return peers->end(); }
    size_t size() const { return peers->size(); }
    bool empty() const { return peers->empty(); }
    const CNodeHandle& operator[](size_t n) const { return (*peers)[n]; }

private:
    std::shared_ptr<const Peers> peers; // shared by all copies, so that they do not count as users of a peer
};

// Who is connected. Everybody works on a copy of the list, so its lock is a leaf, held for a moment.
class CConnectedPeers
{
public:
    CPeerList List() const
    {
        LOCK(cs_vNodes);
        return connectedPeers;
    }

    // The first peer for which the condition holds, or null. The handle is taken under the lock, so a peer that nobody
    // used cannot disappear between the search and its use.
    template<typename Condition>
    CNodeHandle Find(const Condition& condition) const
    {
        LOCK(cs_vNodes);
        for (const CNodeHandle& peer : connectedPeers) {
            if (condition(*peer))
                return peer;
        }
        return nullptr;
    }

    void Add(CNodeHandle peer)
    {
        LOCK(cs_vNodes);
        CPeerList::Peers peers(connectedPeers.begin(), connectedPeers.end());
        peers.push_back(std::move(peer));
        connectedPeers = CPeerList(std::move(peers));
    }

    // Removes and returns the peers for which the condition holds. It is given the handle that stands in the list.
    template<typename Condition>
    CPeerList::Peers TakeOut(const Condition& condition)
    {
        LOCK(cs_vNodes);
        CPeerList::Peers leaving;
        std::copy_if(connectedPeers.begin(), connectedPeers.end(), std::back_inserter(leaving), condition);
        if (!leaving.empty()) {
            const auto IsStaying = [&](const CNodeHandle& peer) {
                return std::find(leaving.begin(), leaving.end(), peer) == leaving.end();
            };
            CPeerList::Peers staying;
            std::copy_if(connectedPeers.begin(), connectedPeers.end(), std::back_inserter(staying), IsStaying);
            connectedPeers = CPeerList(std::move(staying));
        }
        return leaving;
    }

private:
    mutable CRecursiveMutex cs_vNodes;
    CPeerList connectedPeers GUARDED_BY(cs_vNodes);
};
