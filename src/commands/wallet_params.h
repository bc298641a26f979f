#pragma once

#include "commands/help.h"
#include "script/destination.h"
#include "wallet/ownership.h"

#include <cstddef>
#include <string>

class CWallet;
class UniValue;

// What the commands of the wallet read their parameters with. What does not fit is thrown as an error object.

// The name of an account, which "*" is not: that means all of them.
std::string AccountFromJsonValue(const UniValue& value);

CTxDestination DestinationFromJsonValue(const UniValue& value);

// The parameter at this place, or the default when it was left out.
int IntParam(const UniValue& params, size_t nPlace, int nDefault);
bool FlagParam(const UniValue& params, size_t nPlace, bool fDefault);
// Also for null and an empty text.
std::string TextParam(const UniValue& params, size_t nPlace);

// What is ours to spend; with the flag at this place also what the wallet only watches.
OwnershipFilter FilterParam(const UniValue& params, size_t nPlace);

// Names a destination for the user. Throws the error object when the wallet cannot remember it.
void SetLabel(CWallet& wallet, const CTxDestination& destination, const std::string& strLabel,
              const std::string& strPurpose = "receive");

// What the help tells of the parameters and members that several of these commands have.

inline constexpr char kAccountName[] = R"("" is the default one)";

inline const CHelpValue kCommentHelp{"comment", "string, optional", "what it is for: only your wallet notes it"};
inline const CHelpValue kIncludeWatchonlyHelp{"includeWatchonly", "boolean, optional, default=false",
                                              "true to count what your wallet only watches (importaddress), too"};
inline const CHelpValue kMinConfHelp{
    "minconf", "numeric, optional, default=1",
    "counts only what came in with at least so many confirmations; 0 counts payments that wait for a block, too"};

inline const CHelpValue kInvolvesWatchonlyHelp{"involvesWatchonly", "boolean, optional",
                                               "true if your wallet only watches one of the addresses"};
inline const CHelpValue kChainConfirmationsHelp{"bcconfirmations", "numeric",
                                                "blocks alone, without what an instant lock adds"};
