#include "node/node_options.h"

#include "chaindata/fee_rate.h"
#include "foundation/amount.h"
#include "foundation/options.h"
#include "foundation/translate.h"
#include "node/node_context.h"
#include "node/node_settings.h"
#include "node/reports.h"

namespace {

bool CheckMinRelayFee(const std::string& strValue)
{
    CAmount nFee = 0;
    return (ParseAmount(strValue, nFee) && nFee > 0) ||
           ReportInitError(FormatString(
               RuntimeFormat(TranslateText("Invalid amount for -minrelaytxfee=<amount>: '%s'")), strValue));
}

// Options that other versions had. Most users who give them rely on what they did.
const CNodeOption kObsoleteOptions[] = {
    {.syntax = "-debugnet",
     .Check =
         [](const std::string&) {
             return !GetArgFlag("-debugnet", false) ||
                    ReportInitWarning(
                        TranslateText("Warning: Unsupported argument -debugnet ignored, use -debug=net."));
         }},
    {.syntax = "-socks",
     .Check =
         [](const std::string&) {
             return ReportInitError(TranslateText(
                 "Error: Unsupported argument -socks found. Setting SOCKS version isn't possible anymore, only SOCKS5 "
                 "proxies are supported."));
         }},
    {.syntax = "-tor",
     .Check =
         [](const std::string&) {
             return !GetArgFlag("-tor", false) ||
                    ReportInitError(TranslateText("Error: Unsupported argument -tor found, use -onion."));
         }},
    {.syntax = "-checklevel",
     .Check =
         [](const std::string&) {
             return ReportInitError(TranslateText("Error: Unsupported argument -checklevel found."));
         }},
    {.syntax = "-benchmark",
     .Check =
         [](const std::string&) {
             return !GetArgFlag("-benchmark", false) ||
                    ReportInitWarning(
                        TranslateText("Warning: Unsupported argument -benchmark ignored, use -debug=bench."));
         }},
};

} // namespace

CRelayPolicy RelayPolicyFromArgs()
{
    CRelayPolicy policy;
    CAmount nFee = 0;
    if (ParseAmount(GetArgString("-minrelaytxfee", ""), nFee))
        policy.minRelayFeeRate = CFeePerKilobyte(nFee);
    policy.fPermitBareMultisig = GetArgFlag("-permitbaremultisig", policy.fPermitBareMultisig);
    policy.fRelayPriority = GetArgFlag("-relaypriority", policy.fRelayPriority);
    policy.nFreeRelayLimit = GetArgInt64("-limitfreerelay", policy.nFreeRelayLimit);
    return policy;
}

std::vector<CNodeOption> ListNodeOptions(const CNodeContext& node)
{
    std::vector<CNodeOption> options(std::begin(kObsoleteOptions), std::end(kObsoleteOptions));
    options.push_back({.group = OptionGroup::Relay, .syntax = "-minrelaytxfee=<amt>", .Check = CheckMinRelayFee});
    for (const auto& layer : node.layers)
        for (CNodeOption& option : layer->Options())
            options.push_back(std::move(option));
    return options;
}
