#include "chaindata/chain_params.h"
#include "foundation/environment.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/settings.h"
#include "foundation/text.h"
#include "foundation/translate.h"
#include "net/node_network.h"
#include "net/settings.h"
#include "node/node_context.h"
#include "node/node_settings.h"
#include "node/reports.h"
#include "node/stages.h"
#include "script/standard.h"
#include "sockets/outbound_socket.h"

#include <algorithm>
#include <cstdio>

// The first stages: what the options mean, for each other and for the settings of the process.

namespace {

// An option that follows from others, where the user has left it open.
struct Derivation
{
    bool (*Applies)();
    const char* option;
    const char* value;
    const char* logLine;
};

bool IsGiven(const char* option)
{
    return HasArg(option);
}

// In this order: a row may see what the rows before it have set.
const Derivation kDerivations[] = {
    {[] { return IsGiven("-bind") || IsGiven("-whitebind"); }, "-listen", "1",
     "AppInit2 : parameter interaction: -bind or -whitebind set -> setting -listen=1\n"},
    {[] { return IsGiven("-connect"); }, "-dnsseed", "0",
     "AppInit2 : parameter interaction: -connect set -> setting -dnsseed=0\n"},
    {[] { return IsGiven("-connect"); }, "-listen", "0",
     "AppInit2 : parameter interaction: -connect set -> setting -listen=0\n"},
    {[] { return IsGiven("-proxy"); }, "-listen", "0",
     "AppInit2: parameter interaction: -proxy set -> setting -listen=0\n"},
    {[] { return IsGiven("-proxy"); }, "-upnp", "0",
     "AppInit2: parameter interaction: -proxy set -> setting -upnp=0\n"},
    {[] { return IsGiven("-proxy"); }, "-discover", "0",
     "AppInit2 : parameter interaction: -proxy set -> setting -discover=0\n"},
    {[] { return !GetArgFlag("-listen", true); }, "-upnp", "0",
     "AppInit2 : parameter interaction: -listen=0 -> setting -upnp=0\n"},
    {[] { return !GetArgFlag("-listen", true); }, "-discover", "0",
     "AppInit2 : parameter interaction: -listen=0 -> setting -discover=0\n"},
    {[] { return !GetArgFlag("-listen", true); }, "-listenonion", "0",
     "AppInit2 : parameter interaction: -listen=0 -> setting -listenonion=0\n"},
    {[] { return IsGiven("-externalip"); }, "-discover", "0",
     "AppInit2 : parameter interaction: -externalip set -> setting -discover=0\n"},
    {[] { return GetArgFlag("-salvagewallet", false); }, "-rescan", "1",
     "AppInit2 : parameter interaction: -salvagewallet=1 -> setting -rescan=1\n"},
    {[] { return GetArgFlag("-zapwallettxes", false); }, "-rescan", "1",
     "AppInit2 : parameter interaction: -zapwallettxes=<mode> -> setting -rescan=1\n"},
    {[] { return !GetArgFlag("-enablequicktx", true); }, "-quicktxdepth", "0",
     "AppInit2 : parameter interaction: -enablequicktx=false -> setting -nQuickTXDepth=0\n"},
    {[] { return GetArgFlag("-disablewallet", false); }, "-staking", "0",
     "AppInit2 : parameter interaction: wallet functionality not enabled -> setting -staking=0\n"},
};

// How many peers there may be, as far as the system has room for their sockets.
bool LimitConnections()
{
    constexpr int kMaxSockets = 1024;
    int& nMaxPeerConnections = NodeNetwork().options.maxConnections;
    const int nListening = std::max(HasArg("-bind") + HasArg("-whitebind"), 1);
    nMaxPeerConnections = static_cast<int>(
        std::clamp<int64_t>(GetArgInt64("-maxconnections", nMaxPeerConnections), 0, kMaxSockets - nListening));
    const int nRoom = RaiseOpenFileLimit(nMaxPeerConnections);
    if (nRoom < 0)
        return ReportInitError(TranslateText("Not enough file descriptors available."));
    nMaxPeerConnections = std::min(nMaxPeerConnections, nRoom);
    return true;
}

} // namespace

bool ReadLogOptions(CNodeContext&)
{
    fLogToConsole = GetArgFlag("-printtoconsole", false);
    fLogTimePrefix = GetArgFlag("-logtimestamps", true);
    fLogPeerIPs = GetArgFlag("-logips", false);
    const std::vector<std::string> categories = GetArgList("-debug");
    fDebugEnabled = !categories.empty() && std::ranges::find(categories, "0") == categories.end();
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    return true;
}

bool DeriveOptions(CNodeContext&)
{
    for (const Derivation& derivation : kDerivations)
        if (derivation.Applies() && SetArgIfUnset(derivation.option, derivation.value))
            LogWriteString(derivation.logLine);
    return true;
}

bool CheckOptions(CNodeContext& node)
{
    return std::ranges::all_of(ListNodeOptions(node), [](const CNodeOption& option) {
        const std::string name = option.Name();
        if (!HasArg(name))
            return true;
        const std::string strValue = GetArgString(name, "");
        if (option.TakesNumber() && !strValue.empty() && !ParseInt64Strict(strValue))
            ReportInitWarning(FormatString(RuntimeFormat(TranslateText("%s takes a number: '%s' counts as %d.")), name,
                                           strValue, ToInt64(strValue)));
        return !option.Check || option.Check(strValue);
    });
}

bool ApplySettings(CNodeContext&)
{
    NodeNetwork().options = NetworkOptionsFromArgs();
    if (!LimitConnections())
        return false;
    const int64_t nTimeoutMs = GetArgInt64("-timeout", connectTimeoutMs);
    if (nTimeoutMs > 0)
        connectTimeoutMs = static_cast<int>(std::min<int64_t>(nTimeoutMs, std::numeric_limits<int>::max()));
    if (GetArgFlag("-peerbloomfilters", DEFAULT_PEER_BLOOM_FILTERS))
        nLocalServices |= NODE_BLOOM;
    nDataCarrierLimit = static_cast<uint32_t>(
        std::clamp<int64_t>(GetArgInt64("-datacarriersize", nDataCarrierLimit), 0, std::numeric_limits<int>::max()));
    fRpcServer = GetArgFlag("-server", false);
    fLiteMode = GetArgFlag("-litemode", false);
    LogFormat("fLiteMode %d\n", fLiteMode.load());
    return true;
}
