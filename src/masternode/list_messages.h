#pragma once

#include <functional>

class CLayerMessages;
class CMasternodeBroadcast;
class CMasternodeMan;
class CMasternodeSync;
class CPeerNetwork;

// The talk of peers about the list: "mnb" and "mnp" bring announcements and pings, "dseg" asks for them. It begins when
// the chain is up to date. `OnListed` hears of each announcement that peers have brought into the list, without locks.
void AddMasternodeListMessages(CLayerMessages& messages, CMasternodeMan& list, CMasternodeSync& sync,
                               CPeerNetwork& network, std::function<void(const CMasternodeBroadcast& mnb)> OnListed);
