#pragma once

#include "node/node_options.h"
#include "script/key.h"
#include "sockets/network_endpoint.h"

#include <optional>

class CMasternodeConfigList;

// What the user wants of masternodes.

std::vector<CNodeOption> MasternodeOptions();

// The masternode that this node runs.
struct CMasternodeSettings
{
    CKey key;                             // "-masternodeprivkey"; invalid when there is none
    std::optional<CNetworkEndpoint> addr; // "-masternodeaddr"; else the node finds it out
};

// What instant locks mean to the user of this node.
struct CQuickTXSettings
{
    bool fEnabled = true; // "-enablequicktx"
    int nDepth = 5;       // "-quicktxdepth": blocks that a final one counts for
};

CQuickTXSettings ReadQuickTXSettings();

// False, with the user told why, when the options contradict each other or the masternodes of "masternode.conf".
bool ReadMasternodeSettings(const CMasternodeConfigList& config, CMasternodeSettings& settings);

// Lets nobody but their owner read the configuration files that hold keys.
void HideMasternodeKeys(const CMasternodeConfigList& config);
