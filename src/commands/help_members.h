#pragma once

#include "commands/help.h"

// What several commands tell, or ask for, in the same words.

inline const CHelpValue kBlocksHelp{"blocks", "numeric", "height of the newest block"};
inline const CHelpValue kConnectionsHelp{"connections", "numeric", "peers"};
inline const CHelpValue kDifficultyHelp{"difficulty", "numeric", "see getdifficulty"};
inline const CHelpValue kErrorsHelp{"errors", "string", "warnings, empty if all is well"};
inline const CHelpValue kProtocolVersionHelp{"protocolversion", "numeric", "of the protocol that it speaks"};
inline const CHelpValue kRelayFeeHelp{"relayfee", "numeric", "VRX per 1000 bytes: a payment below that counts as free"};
inline const CHelpValue kTestnetHelp{"testnet", "boolean", "true on the test network only"};
inline const CHelpValue kTimeOffsetHelp{"timeoffset", "numeric", "seconds that the clocks of its peers are ahead"};
inline const CHelpValue kVersionHelp{"version", "numeric", "of this program: 2020101 is 2.2.1.1"};

// The members that name an output. What comes behind the kinds may be ", required".
inline std::vector<CHelpValue> OutputHelp(const std::string& strWhen = "")
{
    return {{"txid", "string" + strWhen, "the transaction that made it"},
            {"vout", "numeric" + strWhen, "its number there, from 0"}};
}
