#include "commands/help.h"

#include "rpc/parameters.h"

#include <stdexcept>

void ThrowHelp(std::string_view text, const std::string& strCliArgs, const std::string& strRpcArgs)
{
    const std::string strMethod(text.substr(0, text.find_first_of(" \n")));
    throw std::runtime_error(std::string(text) + FormatCliHelpExample(strMethod, strCliArgs) +
                             FormatRpcHelpExample(strMethod, strRpcArgs));
}

void ThrowHelp(std::string_view text, const std::string& strArgs)
{
    ThrowHelp(text, strArgs, strArgs);
}

std::string SecretsHelpNote()
{
    return "\nOther users of this computer can read secrets that stand on a command line.\n"
           "The console of varnex-qt shows them to nobody.\n";
}
