#pragma once

#include <initializer_list>
#include <string>

class CMasternode;

// What the commands about masternodes share.

// The state of a listed masternode as these commands call it.
std::string ListStatusText(const CMasternode& entry);
std::string CollateralAddressText(const CMasternode& entry);
// Whether one of the texts holds the filter, as the empty one is everywhere.
bool AnyContains(std::initializer_list<std::string> texts, const std::string& strFilter);
