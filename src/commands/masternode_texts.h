#pragma once

#include "commands/help.h"

#include <initializer_list>
#include <string>
#include <vector>

class CMasternode;

// What the commands about masternodes share.

// The state of a listed masternode as these commands call it.
std::string ListStatusText(const CMasternode& entry);
std::string CollateralAddressText(const CMasternode& entry);
// Whether one of the texts holds the filter, as the empty one is everywhere.
bool AnyContains(std::initializer_list<std::string> texts, const std::string& strFilter);

// What their help tells.

inline constexpr char kCollateralTx[] = "transaction of the 25,000 VRX";
inline constexpr char kCollateralOutput[] = "the output there, from 0";
inline const CHelpValue kAliasHelp{"alias", "string, optional", "its name in masternode.conf, needed with alias only"};

inline std::vector<CHelpValue> CollateralHelp(const std::string& strOutput)
{
    return {{"txhash", "string", kCollateralTx}, {strOutput, "numeric", kCollateralOutput}};
}
