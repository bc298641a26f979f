/*
 * Declares the options for masternodes and instant locks, turns them into settings and checks that
 * they fit together. A bad value that cannot be mended is reported to the user and ends the start,
 * while a quicktx depth out of range is only moved to the nearest limit. ReadMasternodeSettings
 * also sets the global fMasterNode, which its later checks depend on.
 */
#include "node/masternode_options.h"

#include "chaindata/chain_params.h"
#include "foundation/data_directory.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/settings.h"
#include "foundation/translate.h"
#include "masternode/masternode_config.h"
#include "masternode/masternode_records.h"
#include "masternode/message_signer.h"
#include "node/reports.h"
#include "validation/chain_state.h"

#include <boost/filesystem/operations.hpp>

#include <algorithm>

// Both the help text and the clamp use it, so the two cannot drift apart.
static constexpr int64_t kMaxQuickTXDepth = 60;

std::vector<CNodeOption> MasternodeOptions()
{
    using enum OptionGroup;
    return {
        {Masternode, "-masternode=<n>", "Enable the client to act as a masternode (0-1, default: %u)", {false}},
        {Masternode, "-mnconf=<file>", "Specify masternode configuration file (default: %s)", {"masternode.conf"}},
        {Masternode, "-mnconflock=<n>", "Lock masternodes from masternode configuration file (default: %u)", {true}},
        {Masternode, "-masternodeprivkey=<privkey>", "Set the masternode private key"},
        {Masternode,
         "-masternodeaddr=<address>",
         "Set external address:port to get to this masternode (example: %s)",
         {FormatString("192.0.2.7:%d", ParamsFor(NET_MAIN).GetDefaultListenPort())}},
        {QuickTX,
         "-enablequicktx=<n>",
         "Enable quicktx, show confirmations for locked transactions (bool, default: %s)",
         {"true"}},
        {QuickTX,
         "-quicktxdepth=<n>",
         "Show N confirmations for a successfully locked transaction (0-%u, default: %u)",
         {kMaxQuickTXDepth, CQuickTXSettings().nDepth}},
    };
}

CQuickTXSettings ReadQuickTXSettings()
{
    CQuickTXSettings settings;
    settings.fEnabled = GetArgFlag("-enablequicktx", settings.fEnabled);
    // Clamped while still 64 bits wide, so that a huge number cannot wrap when it becomes an int:
    // 100 gives 60 and -3 gives 0.
    settings.nDepth =
        static_cast<int>(std::clamp<int64_t>(GetArgInt64("-quicktxdepth", settings.nDepth), 0, kMaxQuickTXDepth));
    LogFormat("nQuickTXDepth %d\n", settings.nDepth);
    return settings;
}

namespace {

// No address is no error: addr stays empty.
bool ReadAddress(std::optional<CNetworkEndpoint>& addr)
{
    const std::string text = GetArgString("-masternodeaddr", "");
    LogFormat(" addr %s\n", text);
    if (text.empty())
        return true;
    addr = CNetworkEndpoint(text, static_cast<uint16_t>(Params().GetDefaultListenPort()));
    // Begins as the given text, so that the message names it when the address is invalid and
    // CheckServicePort, which may write its own text, is never reached.
    std::string strError = text;
    return (addr->IsValid() && CheckServicePort(*addr, strError)) ||
           ReportInitError("Invalid -masternodeaddr address: " + strError);
}

} // namespace

bool ReadMasternodeSettings(const CMasternodeConfigList& config, CMasternodeSettings& settings)
{
    fMasterNode = GetArgFlag("-masternode", false);
    // Named entries alone are enough to need the index: a node that only controls masternodes must
    // have it too.
    if ((fMasterNode || config.CountNamedEntries() > 0) && !GetArgFlag("-txindex", CChainSettings().fTxIndex))
        return ReportInitError("Enabling Masternode support requires turning on transaction indexing."
                               "Please add txindex=1 to your configuration and start with -reindex");
    if (!fMasterNode)
        return true;
    LogFormat("IS MASTER NODE\n");
    if (!ReadAddress(settings.addr))
        return false;
    const std::string strKey = GetArgString("-masternodeprivkey", "");
    if (strKey.empty())
        return ReportInitError(TranslateText(
            "You must specify a masternodeprivkey in the configuration. Please see documentation for help."));
    // Only the private key is kept; the public one is needed just for the call.
    if (CPubKey pubkey; !KeysFromSecret(strKey, settings.key, pubkey))
        return ReportInitError(TranslateText("Invalid masternodeprivkey. Please see documenation."));
    return !fLiteMode || ReportInitError("You can not start a masternode in litemode");
}

// Looks only at files that the options or entries show to hold keys. A failure brings a warning
// and the start goes on.
void HideMasternodeKeys(const CMasternodeConfigList& config)
{
    namespace fs = boost::filesystem;
    std::vector<fs::path> files;
    if (HasArg("-masternodeprivkey") || HasArg("-sporkkey"))
        files.push_back(GetConfigFilePath());
    if (config.CountNamedEntries() > 0)
        files.push_back(GetMasternodeConfigFilePath());
    for (const fs::path& file : files) {
        boost::system::error_code error;
        const fs::perms others = fs::group_all | fs::others_all;
        // With mode 0644 the test finds 0044 and the call leaves 0600; a file with 0600 is not
        // touched. The flag remove_perms makes the call take these bits away instead of setting
        // the mode to them.
        if ((fs::status(file, error).permissions() & others) != 0)
            fs::permissions(file, fs::remove_perms | others, error);
        if (error)
            ReportInitWarning(
                FormatString("Others may read the private keys in %s: %s", file.string(), error.message()));
    }
}
