#pragma once

#include "chaindata/transaction.h"
#include "script/key.h"
#include "script/pubkey.h"

#include <span>
#include <string>
#include <vector>

// Everything that masternodes, their owners and the holders of the network's key say is a text with a signature of 65
// bytes, from which the key is recovered. So it counts for one form of the key: compressed or not.

// In whose name a node votes.
struct CMasternodeVoter
{
    COutPoint collateral;
    CKey key; // the masternode's
};

// A private key as people write it in a configuration. False, with nothing set, for any other text.
bool KeysFromSecret(const std::string& strSecret, CKey& key, CPubKey& pubkey);

// False for an invalid key.
bool SignMessage(const std::string& strText, const CKey& key, std::vector<unsigned char>& vchSig);
bool VerifyMessage(const CPubKey& pubkey, std::span<const unsigned char> vchSig, const std::string& strText);
