#include "rpc/port.h"

#include "foundation/base_params.h"
#include "foundation/format.h"
#include "foundation/options.h"
#include "foundation/text.h"
#include "foundation/translate.h"

#include <stdexcept>

uint16_t GetRpcPort()
{
    int32_t nPort = CurrentBaseParams().nRpcPort;
    const std::string text = GetArgString("-rpcport", "");
    if (!text.empty() && (!ParseInt32Strict(text, &nPort) || nPort < 1 || nPort > 65535))
        throw std::runtime_error(FormatString(RuntimeFormat(TranslateText("Invalid -rpcport: %s")), text));
    return static_cast<uint16_t>(nPort);
}
