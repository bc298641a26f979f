#pragma once

#include "foundation/locks.h"
#include "sockets/network_address.h"

#include <cstdint>
#include <set>
#include <vector>

// How far the clocks of our peers are from ours. Their median corrects the time of the network (GetNetworkAdjustedTime)
// as long as it is below 70 minutes; beyond that the user is asked once to look at the computer's clock. After 200
// samples the correction stays as it is.
//
// When somebody sets our clock, the peers so far count as if they agreed with the new time: a correction that was right
// for the wrong clock would make the right one wrong, and without them the next few strangers would decide.
class CPeerClocks
{
public:
    CPeerClocks();
    // The first sample of each address counts. `nOffset` is the peer's clock less ours, in seconds, whatever it claims.
    void AddPeerTimeSample(const CNetworkAddress& address, int64_t nOffset);
    // Notices that our clock was set. To be called every few seconds.
    void FollowOurClock();

private:
    // Returns whether the user is to be warned.
    bool UpdateOffset() REQUIRES(cs_nTimeOffset);

    CRecursiveMutex cs_nTimeOffset;
    std::set<CNetworkAddress> setKnown GUARDED_BY(cs_nTimeOffset);
    std::vector<int64_t> vSamples GUARDED_BY(cs_nTimeOffset) = {0}; // sorted, with our own clock
    bool fWarned GUARDED_BY(cs_nTimeOffset) = false;
    int64_t nClockSetting GUARDED_BY(cs_nTimeOffset); // at which the samples were taken
};
