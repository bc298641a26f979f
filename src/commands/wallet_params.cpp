/*
 * Reads command parameters from JSON and turns what doesn't fit into errors for the caller. The
 * readers by place compare it with the number of parameters first, so an optional one at the end
 * may be left out.
 */
#include "commands/wallet_params.h"

#include "rpc/json_rpc.h"
#include "script/address.h"
#include "wallet/address_book.h"
#include "wallet/wallet.h"

#include <univalue.h>

std::string AccountFromJsonValue(const UniValue& value)
{
    const std::string& strAccount = value.get_str();
    if (strAccount == "*")
        throw BuildRpcErrorObject(RPCErrorCode::BadAccountName, "Invalid account name");
    return strAccount;
}

CTxDestination DestinationFromJsonValue(const UniValue& value)
{
    const CEncodedAddress address(value.get_str());
    if (!address.IsValid())
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Invalid VRX address");
    return address.GetDestination();
}

int IntParam(const UniValue& params, size_t nPlace, int nDefault)
{
    // Only a missing parameter gives the default. An explicit null is still passed to get_int,
    // which takes nothing but numbers.
    return params.size() > nPlace ? params[nPlace].get_int() : nDefault;
}

bool FlagParam(const UniValue& params, size_t nPlace, bool fDefault)
{
    return params.size() > nPlace ? params[nPlace].get_bool() : fDefault;
}

std::string TextParam(const UniValue& params, size_t nPlace)
{
    // Unlike the number and the flag, a text may be null, so a caller can skip it and still give a
    // later parameter.
    return params.size() > nPlace && !params[nPlace].isNull() ? params[nPlace].get_str() : "";
}

OwnershipFilter FilterParam(const UniValue& params, size_t nPlace)
{
    return FlagParam(params, nPlace, false) ? OWN_ALL : OWN_SPENDABLE;
}

void SetLabel(CWallet& wallet, const CTxDestination& destination, const std::string& strLabel,
              const std::string& strPurpose)
{
    if (!wallet.SetAddressBookEntry(destination, strLabel, strPurpose))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Error writing the address book");
}
