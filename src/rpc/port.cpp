/*
 * Looks the port up on each call and keeps no copy.
 */
#include "rpc/port.h"

#include "foundation/base_params.h"
#include "foundation/options.h"

uint16_t GetRpcPort()
{
    return GetArgPort("-rpcport", CurrentBaseParams().nRpcPort);
}
