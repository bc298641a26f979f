#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/data_directory.h"
#include "foundation/environment.h"
#include "foundation/format.h"
#include "foundation/options.h"
#include "foundation/platform.h"
#include "foundation/shutdown.h"
#include "foundation/translate.h"
#include "foundation/version.h"
#include "masternode/masternode_config.h"
#include "node/console_messages.h"
#include "node/license.h"
#include "node/node_context.h"
#include "node/run_options.h"
#include "node/shut_down.h"
#include "node/start_up.h"

#include <boost/algorithm/string/predicate.hpp>
#include <boost/algorithm/string/replace.hpp>
#include <boost/filesystem/path.hpp>
#include <boost/thread/thread.hpp>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <span>
#include <utility>

// varnexd is the node without windows. It starts, serves its peers and its RPC clients, and stops when it is asked to.

namespace {

std::string HelpText()
{
    const std::string version = FormatString("%s %s %s\n", TranslateText("Varnex Core Daemon"),
                                             TranslateText("version"), FormatClientVersion());
    if (HasArg("-version"))
        return version + BuildAboutLicenseText();
    return version + "\n" + TranslateText("Usage:") + "\n" +
           FormatString("  %-38s%s\n\n", "varnexd [options]", TranslateText("Start Varnex Core Daemon")) +
           BuildOptionsHelpText(CNodeContext());
}

// Payment links may stand among the options; they are for the graphical wallet.
bool IsCommand(const char* argument)
{
    return argument[0] != '-' && argument[0] != '/' && !boost::algorithm::istarts_with(argument, "varnex:");
}

std::string ErrorText(const COptionsError& error)
{
    switch (error.kind) {
    case COptionsError::NoDataDirectory:
        return FormatString("Error: Specified data directory \"%s\" does not exist.", GetArgString("-datadir", ""));
    case COptionsError::ConfigFile:
        return "Error reading configuration file: " + error.strReason;
    case COptionsError::TwoNetworks:
        return "Error: Invalid combination of -regtest and -testnet.\nLeave one of them out.";
    case COptionsError::UnwritableDataDirectory:
        return "Error: Cannot write to data directory " + error.strReason;
    case COptionsError::MasternodeFile:
        return "Error reading masternode configuration file: " + error.strReason;
    }
    return error.strReason;
}

// Reads the other options. False when the program ends here: the user then knows why.
bool PrepareRun(int argc, char* argv[], CMasternodeConfigList& masternodes)
{
    if (HasArg("-?") || HasArg("-help") || HasArg("-version")) {
        std::fputs(HelpText().c_str(), stdout);
        return false;
    }
    if (std::any_of(argv + 1, argv + argc, IsCommand)) {
        std::fputs("Error: There is no RPC client functionality in varnexd anymore. "
                   "Use the varnex-cli utility instead.\n",
                   stderr);
        return false;
    }
    if (const auto error = ReadRunOptions(masternodes)) {
        std::fprintf(stderr, "%s\n", ErrorText(*error).c_str());
        return false;
    }
    SetFlagIfUnset("-server", true);
    return true;
}

// As a shell takes it for one word.
std::string QuoteForShell(const std::string& word)
{
    constexpr const char* kPlain = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-_.,:/=";
    return word.find_first_not_of(kPlain) == std::string::npos
               ? word
               : "'" + boost::algorithm::replace_all_copy(word, "'", "'\\''") + "'";
}

// By its name alone when a shell finds it so, else with its path: it lies beside this program.
std::string ClientProgram()
{
    if (platform::RunShellCommand("command -v varnex-cli >/dev/null") == 0)
        return "varnex-cli";
    const boost::filesystem::path path(platform::ProgramPath());
    return QuoteForShell((path.parent_path() / "varnex-cli").string());
}

// How the node is asked something, from another terminal: with what the command line says of its place. The
// configuration file speaks to both programs.
std::string ClientCommand()
{
    std::string command = ClientProgram();
    for (const char* option : {"-datadir", "-conf", "-rpcport"})
        if (HasArg(option))
            command += " " + QuoteForShell(FormatString("%s=%s", option, GetArgString(option, "")));
    for (const char* option : {"-testnet", "-regtest"})
        if (GetArgFlag(option, false))
            command += std::string(" ") + option;
    return command;
}

void WaitForShutdownRequest()
{
    while (!IsShutdownRequested())
        SleepMillis(100);
}

// True when the node has run, and stopped because somebody wanted it to.
bool RunNode(const std::string& strClientCommand, CMasternodeConfigList masternodes)
{
    PrintToUser(FormatString("Varnex Core %s starts on the %s network, with its files in %s.", FormatClientVersion(),
                             Params().GetNetworkName(), GetDataDirectory().string()));
    CNodeContext node;
    node.masternodeConfig = std::move(masternodes);
    bool fStarted = false;
    // On a thread of its own, which can be interrupted: a start may take long, and a stop may not.
    boost::thread startUp([&] {
        fStarted = StartNode(node);
        if (fStarted)
            PrintToUser("The node runs. Ask it something: " + strClientCommand + " help\nCtrl-C stops it.");
        else
            RequestShutdown();
    });
    WaitForShutdownRequest();
    startUp.interrupt();
    startUp.join();
    PrintToUser("Stopping...");
    Shutdown(node);
    PrintToUser("Stopped.");
    return fStarted && !fNodeFailed;
}

} // namespace

int main(int argc, char* argv[])
{
    PrepareEnvironment();
    ConnectConsoleHandlers();
    ParseCommandLine(argc, argv);
    const std::string strClientCommand = ClientCommand();
    CMasternodeConfigList masternodes;
    if (!PrepareRun(argc, argv, masternodes))
        return EXIT_FAILURE;
    HandleControlSignals();
    return RunNode(strClientCommand, std::move(masternodes)) ? EXIT_SUCCESS : EXIT_FAILURE;
}
