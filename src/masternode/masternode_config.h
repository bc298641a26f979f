#pragma once

#include "chaindata/transaction.h"

#include <cstddef>
#include <optional>
#include <string>
#include <vector>

// A masternode whose collateral lies in this wallet: a line of "masternode.conf". The values are as the user wrote
// them; whoever needs one checks it.
struct CMasternodeConfEntry
{
    std::string alias;
    std::string ip;      // "IP:port"
    std::string privKey; // the masternode's. Never shown or logged
    std::string txHash;
    std::string outputIndex;

    // None, with a line in the log, when the index is no number.
    std::optional<COutPoint> GetCollateral() const;
};

class CMasternodeConfigList
{
public:
    // Reads the file that "-mnconf" names; a missing one is made, with a comment that tells how to write it. False,
    // with the reason for the user, when it cannot be read or has a wrong line. Lines are UTF-8.
    bool ReadFile(std::string& strError);

    const std::vector<CMasternodeConfEntry>& GetEntries() const { return entries; }
    size_t CountNamedEntries() const { return entries.size(); } // none is without a name

private:
    std::vector<CMasternodeConfEntry> entries;
};
