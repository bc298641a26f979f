#pragma once

#include "foundation/clock.h"
#include "foundation/data_stream.h"
#include "masternode/masternode_records.h"

#include <cstdint>
#include <string>

enum MasternodeState : int32_t
{
    MASTERNODE_PRE_ENABLED = 0, // its last ping came less than ten minutes after its announcement
    MASTERNODE_ENABLED = 1,
    MASTERNODE_EXPIRED = 2,          // silent for two hours
    MASTERNODE_REMOVE = 4,           // and for ten minutes more
    MASTERNODE_COLLATERAL_SPENT = 7, // for good
};

// A masternode as this node knows it: what it announced last, with its newest ping, and what we have found out.
class CMasternode : public CMasternodeBroadcast
{
public:
    bool fCollateralSpent = false;
    int nCollateralHeight = 0; // of the block with the collateral; 0 while nobody has looked

    CMasternode() = default;
    explicit CMasternode(const CMasternodeBroadcast& mnb) : CMasternodeBroadcast(mnb) {}

    MasternodeState GetState(int64_t nNow = GetNetworkAdjustedTime()) const;
    bool IsEnabled(int64_t nNow = GetNetworkAdjustedTime()) const { return GetState(nNow) == MASTERNODE_ENABLED; }
    // With its next ping, or so many seconds ago with the last one.
    bool IsAboutToBeEnabled(int64_t nNow, int64_t nSeconds) const;
    // Enabled, or soon.
    bool IsAlive(int64_t nNow = GetNetworkAdjustedTime()) const { return GetState(nNow) <= MASTERNODE_ENABLED; }
    std::string GetStatusText() const;
    // Blocks on the collateral, with its own; 0 while nobody has looked.
    int GetCollateralAge(int nTipHeight) const;

    // The form of "mncache.dat".
    void WriteTo(CDataStream& stream) const;
    void ReadFrom(CDataStream& stream);
};
