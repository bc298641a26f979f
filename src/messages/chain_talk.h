#pragma once

#include "foundation/uint256.h"
#include "net/peer.h"
#include "net/peer_talk.h"

#include <cstdint>
#include <set>
#include <vector>

// How far we have come with a peer in what we say to each other about the chain. For the thread that handles messages
// alone.
struct CChainTalk : CPeerTalk
{
    // Lists that the peer has sent, in reverse: the last one is the next.
    std::vector<CInv> vGetDataQueue; // asked for, still to be answered
    std::vector<CInv> vInvQueue;     // announced, still to be looked at
    size_t ListsLeft() const override { return (vGetDataQueue.size() + vInvQueue.size()) * sizeof(CInv); }

    uint256 hashNextInvBatch;       // once it has asked for this block, it hears of the next ones
    size_t nPaymentBytesNamed = 0;  // of the payments that it has heard of since it last answered a ping
    bool fPaymentsDue = false;      // it is its turn to hear of those that wait
    uint64_t nLookedAt = 0;         // the last message with a block whose signatures were looked at ahead
    bool fMemPoolRequested = false; // it waits for a list of the memory pool
    int64_t nNextMemPoolMicros = 0; // earlier it gets none; 0 until it has had one
    bool fAddressesRequested = false;
    std::set<uint256> setKnownAlerts;
};

// CPeerMessages begins one with each new peer.
inline CChainTalk& TalkWith(CNode& peer)
{
    return static_cast<CChainTalk&>(*peer.talk);
}
