#pragma once

#include "foundation/uint256.h"

#include <functional>

class CLayerMessages;
class CMasternodeBroadcast;
class CMasternodeMan;
class CPeerNetwork;

// What the talk about the list asks and tells the rest of the layer.
struct CListMessageEvents
{
    // Whether the chain is up to date. Before that, nobody can tell right from wrong, and messages are ignored.
    std::function<bool()> IsBlockchainSynced;
    // A peer has an announcement, which may be known. Called with cs_main held, too.
    std::function<void(const uint256& hash)> OnAnnouncementSeen;
    // An announcement came into the list. Called without locks.
    std::function<void(const CMasternodeBroadcast& mnb)> OnMasternodeListed;
};

// "mnb" and "mnp" bring announcements and pings, "dseg" asks for them.
void AddMasternodeListMessages(CLayerMessages& messages, CMasternodeMan& list, CPeerNetwork& network,
                               CListMessageEvents events);
