#pragma once

#include "chaindata/chain_params.h"
#include "net/address_manager.h"

#include <functional>
#include <string>
#include <vector>

// Fills the address book from DNS seeds: names whose addresses are those of nodes. When a proxy looks names up, it must
// also connect to them; then `queueOneShotAddress` gets each name instead. Takes time, at interruption points.
void LoadAddressesFromDnsSeeds(CAddressManager& manager, const std::vector<CDnsSeedEntry>& seeds,
                               const std::function<void(const std::string&)>& queueOneShotAddress);
