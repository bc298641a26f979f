/*
 * Builds the output that would pay the amount to the address and asks the relay policy whether it
 * is dust.
 */
#include "qt/models/dust.h"

#include "node/node_settings.h"
#include "script/address.h"
#include "script/standard.h"

bool GUIUtil::isDust(const QString& address, CAmount amount)
{
    const CTxDestination destination = CEncodedAddress(address.toStdString()).GetDestination();
    return RelayPolicyFromArgs().IsDust(CTxOut(amount, BuildScriptForDestination(destination)));
}
