/*
 * Sends one command to the server of a running node and prints the reply. main prepares the
 * environment, AppInitRPC reads the options and selects the network, then CommandLineRPC converts
 * the parameters, makes the call and turns the reply into output and an exit status. Results go to
 * stdout and errors to stderr. Exceptions from any of these steps end in main as a message and a
 * failure status.
 */
#include "foundation/base_params.h"
#include "foundation/clock.h"
#include "foundation/config_file.h"
#include "foundation/environment.h"
#include "foundation/exception_report.h"
#include "foundation/format.h"
#include "foundation/options.h"
#include "foundation/settings.h"
#include "foundation/version.h"
#include "rpc/client.h"
#include "rpc/json_rpc.h"
#include "rpc/param_conversion.h"
#include "rpc/tls.h"

#include <cstdio>
#include <cstdlib>
#include <stdexcept>

// varnex-cli sends one command to a running node and prints the answer.

namespace {

std::string BuildCliOptionsHelpText()
{
    // The help is printed before a network is selected, so the ports are asked of both networks by
    // name.
    const int nMainPort = BaseParamsFor(NET_MAIN).nRpcPort;
    const int nTestPort = BaseParamsFor(NET_TESTNET).nRpcPort;
    return FormatHelpGroup("Options:") + //
           FormatHelpOption("-?", "This help message") +
           FormatHelpOption("-conf=<file>", FormatString("Specify configuration file (default: %s)", "varnex.conf")) +
           FormatHelpOption("-datadir=<dir>", "Specify data directory") +
           FormatHelpOption("-testnet", "Use the test network") +
           FormatHelpOption("-regtest", "Enter regression test mode, which uses a special chain in which blocks can be "
                                        "solved instantly. This is intended for regression testing tools and app "
                                        "development.") +
           FormatHelpOption("-rpcconnect=<ip>",
                            FormatString("Send commands to node running on <ip> (default: %s)", DEFAULT_RPC_CONNECT)) +
           FormatHelpOption(
               "-rpcport=<port>",
               FormatString("Connect to JSON-RPC on <port> (default: %u or testnet: %u)", nMainPort, nTestPort)) +
           FormatHelpOption("-rpcwait", "Wait for RPC server to start") +
           FormatHelpOption("-rpcuser=<user>", "Username for JSON-RPC connections") +
           FormatHelpOption("-rpcpassword=<pw>", "Password for JSON-RPC connections") +
           FormatHelpGroup("SSL options: (see the Mertune Wiki for SSL setup instructions)") +
           FormatHelpOption("-rpcssl", "Use OpenSSL (https) for JSON-RPC connections") +
           FormatHelpOption("-rpcsslcertificatechainfile=<file.cert>",
                            FormatString("Certificates to trust beside the system's authorities (default: %s)",
                                         DEFAULT_RPC_SSL_CERTIFICATE_FILE));
}

std::string BuildUsageText()
{
    return "\nUsage:\n"
           "  varnex-cli [options] <command> [params]  Send command to Varnex Core\n"
           "  varnex-cli [options] help                List commands\n"
           "  varnex-cli [options] help <command>      Get help for a command\n"
           "\n" +
           BuildCliOptionsHelpText();
}

// Reads the options. False when there is no command to send: the user then knows why.
bool AppInitRPC(int argc, char* argv[])
{
    // The command line comes first because it can name the configuration file. Help and version
    // are answered before that file is read, so they work even when it is faulty. The network is
    // selected once both have been read.
    ParseCommandLine(argc, argv);
    const bool fVersion = HasArg("-version");
    if (argc < 2 || HasArg("-?") || HasArg("-help") || fVersion) {
        // The temporary strings behind both c_str() calls live until printf has returned.
        std::printf("Varnex Core RPC client version %s\n%s", FormatClientVersion().c_str(),
                    fVersion ? "" : BuildUsageText().c_str());
        return false;
    }
    // An empty text means that the file gave no error.
    if (const std::string strError = ReadOwnConfigFile(); !strError.empty()) {
        std::fprintf(stderr, "%s\n", strError.c_str());
        return false;
    }
    if (!SelectBaseNetworkFromArgs()) {
        std::fputs("Error: Invalid combination of -regtest and -testnet.\n", stderr);
        return false;
    }
    return true;
}

// The reply of a server that has started. With `fWait`, waits for that as long as it takes.
UniValue CallStartedServer(const std::string& strMethod, const UniValue& params, bool fWait)
{
    // The pause stands in the loop's step, so the first call is made at once and one second passes
    // before each further try, whether the server could not be reached or was still starting.
    for (;; SleepMillis(1000)) {
        try {
            const UniValue reply = CallRpcServer(strMethod, params);
            const UniValue& error = reply["error"];
            const bool fStarting =
                !error.isNull() && error["code"].get_int() == static_cast<int>(RPCErrorCode::InWarmup);
            // Without the wait, even the error of a server that is starting is returned as the
            // reply. With it, any other error still ends the loop.
            if (!fWait || !fStarting)
                return reply;
        } catch (const CConnectionFailed&) {
            // Only a failed connection is worth another try; other exceptions pass through to
            // main.
            if (!fWait)
                throw;
        }
    }
}

// The message is added only when it is a string; otherwise the text ends after the line with the
// code.
std::string FormatError(const UniValue& error)
{
    const UniValue& message = error["message"];
    return "error code: " + error["code"].getValStr() + "\n" +
           (message.isStr() ? "error message:\n" + message.get_str() : "");
}

// A status has 8 bits, and 0 means success.
int ExitStatusOf(const UniValue& error)
{
    // Code -28 gives 28 and -32601 gives 89, its lowest 8 bits. Widened to 64 bits, even the
    // smallest int has an absolute value.
    const int nStatus = std::abs(int64_t{error["code"].get_int()}) & 0xff;
    // A code such as -256 leaves 0 in the low bits, which would look like success.
    return nStatus == 0 ? EXIT_FAILURE : nStatus;
}

void Print(FILE* stream, std::string text)
{
    // An empty answer prints nothing, not even a line break.
    if (text.empty())
        return;
    text += '\n';
    // The flush makes a failed write, to a full disk for example, show up here. Left to the end of
    // the program it would go unnoticed, with a status of success.
    if (std::fwrite(text.data(), 1, text.size(), stream) != text.size() || std::fflush(stream) == EOF)
        throw std::runtime_error("error writing the answer");
}

int CommandLineRPC(int argc, char* argv[])
{
    int i = 1;
    // Options come before the command, and the first argument without a leading "-" or "/" is its
    // name. Everything behind it is a parameter, so a negative number can be one: "-testnet move
    // -5" has the method "move" and the parameter "-5".
    while (i < argc && (argv[i][0] == '-' || argv[i][0] == '/'))
        ++i;
    if (i == argc)
        throw std::runtime_error("too few parameters");
    const std::string strMethod = argv[i];
    const UniValue params = ConvertRpcParamValues(strMethod, std::vector<std::string>(argv + i + 1, argv + argc));

    const UniValue reply = CallStartedServer(strMethod, params, GetArgFlag("-rpcwait", false));
    const UniValue& error = reply["error"];
    if (error.isNull()) {
        Print(stdout, FormatRpcResult(reply["result"]));
        return EXIT_SUCCESS;
    }
    const int nStatus = ExitStatusOf(error);
    Print(stderr, FormatError(error));
    return nStatus;
}

} // namespace

int main(int argc, char* argv[])
{
    // Has to be set before anything is logged.
    fLogToDebugFile = false; // the log is the node's
    try {
        PrepareEnvironment();
        // The status is also a failure after the help or the version was shown, as no command was
        // sent.
        return AppInitRPC(argc, argv) ? CommandLineRPC(argc, argv) : EXIT_FAILURE;
    } catch (const std::exception& e) {
        std::fprintf(stderr, "error: %s\n", e.what());
        return EXIT_FAILURE;
    }
}
