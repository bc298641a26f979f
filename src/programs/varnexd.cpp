#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/config_file.h"
#include "foundation/data_directory.h"
#include "foundation/environment.h"
#include "foundation/exception_report.h"
#include "foundation/format.h"
#include "foundation/options.h"
#include "foundation/platform.h"
#include "foundation/shutdown.h"
#include "foundation/translate.h"
#include "foundation/version.h"
#include "masternode/masternode_config.h"
#include "node/license.h"
#include "node/node_context.h"
#include "node/shut_down.h"
#include "node/start_up.h"
#include "programs/console_messages.h"

#include <boost/algorithm/string/predicate.hpp>
#include <boost/algorithm/string/replace.hpp>
#include <boost/filesystem/exception.hpp>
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

bool Refuse(const char* error)
{
    std::fprintf(stderr, "Error: %s\n", error);
    return false;
}

// Reads the other options, and selects the network. False when the program ends here: the user then knows why.
bool ReadOptions(int argc, char* argv[])
{
    if (HasArg("-?") || HasArg("-help") || HasArg("-version")) {
        std::fputs(HelpText().c_str(), stdout);
        return false;
    }
    if (const std::string strError = ReadOwnConfigFile(); !strError.empty()) {
        std::fprintf(stderr, "%s\n", strError.c_str());
        return false;
    }
    if (!SelectNetworkFromArgs())
        return Refuse("Invalid combination of -regtest and -testnet.\nLeave one of them out.");
    if (std::any_of(argv + 1, argv + argc, IsCommand))
        return Refuse("There is no RPC client functionality in varnexd anymore. Use the varnex-cli utility instead.");
    SetFlagIfUnset("-server", true);
    return true;
}

bool ReadMasternodeFile(CMasternodeConfigList& masternodes)
{
    std::string strError;
    if (masternodes.ReadFile(strError))
        return true;
    std::fprintf(stderr, "Error reading masternode configuration file: %s\n", strError.c_str());
    return false;
}

// ReadOptions, after which the data directory is there, and the masternodes of the user.
bool PrepareRun(int argc, char* argv[], CMasternodeConfigList& masternodes)
{
    try {
        return ReadOptions(argc, argv) && !GetDataDirectory().empty() && ReadMasternodeFile(masternodes);
    } catch (const boost::filesystem::filesystem_error& e) {
        return Refuse(
            FormatString("Cannot write to data directory %s: %s", e.path1().string(), e.code().message()).c_str());
    }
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

// AppInit2, with its exceptions reported.
bool StartNode(CNodeContext& node)
{
    try {
        return AppInit2(node);
    } catch (const boost::thread_interrupted&) {
        return false;
    } catch (const std::exception& e) {
        ReportExceptionContinue(&e, "AppInit()");
    } catch (...) {
        ReportExceptionContinue(nullptr, "AppInit()");
    }
    return false;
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
