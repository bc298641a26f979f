#include "chaindata/chain_params.h"
#include "foundation/environment.h"
#include "foundation/files.h"
#include "foundation/format.h"
#include "foundation/options.h"
#include "foundation/settings.h"
#include "foundation/text.h"
#include "foundation/version.h"
#include "programs/raw_tx/commands.h"
#include "script/hex_forms.h"
#include "script/json_forms.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <span>
#include <stdexcept>

// varnex-tx builds, edits and signs one transaction. It needs no node, no network and no data directory.

namespace {

using Arguments = std::span<char* const>;

constexpr struct
{
    const char* name;
    const char* help;
} kOptions[] = {
    {"-?", "This help message"},
    {"-create", "Create new, empty TX."},
    {"-json", "Select JSON output"},
    {"-txid", "Output only the hex-encoded transaction id of the resultant transaction."},
    {"-regtest", "Enter regression test mode, which uses a special chain in which blocks can be solved instantly."},
    {"-testnet", "Use the test network"},
};

std::string HelpText()
{
    std::string text = FormatString("Varnex Core varnex-tx utility version %s\n\n"
                                    "Usage:\n"
                                    "  varnex-tx [options] <hex-tx> [commands]  Update hex-encoded varnex transaction\n"
                                    "  varnex-tx [options] -create [commands]   Create hex-encoded varnex transaction\n"
                                    "\n",
                                    FormatClientVersion());
    text += FormatHelpGroup("Options:");
    for (const auto& option : kOptions)
        text += FormatHelpOption(option.name, option.help);
    return text + DescribeTxCommands();
}

// "-" alone is no option: it stands for the transaction.
bool IsOption(std::string_view argument)
{
    return argument.size() > 1 && (argument[0] == '-' || argument[0] == '/');
}

std::string ReadWholeStdin()
{
    std::string text;
    if (!ReadToEnd(stdin, text))
        throw std::runtime_error("error reading stdin");
    while (!text.empty() && IsSpace(text.back()))
        text.pop_back();
    return text;
}

CMutableTransaction ReadTx(const std::string& argument)
{
    CTransaction tx;
    if (!TxFromHex(tx, argument == "-" ? ReadWholeStdin() : argument))
        throw std::runtime_error("invalid transaction encoding");
    return CMutableTransaction(tx);
}

std::string FormatResult(const CTransaction& tx)
{
    if (GetArgFlag("-json", false)) {
        UniValue object(UniValue::VOBJ);
        TxToJson(tx, uint256(), object);
        return object.write(4);
    }
    return GetArgFlag("-txid", false) ? tx.GetHash().ToHex() : TxToHex(tx);
}

// The transaction after all commands, as text.
std::string ApplyCommands(Arguments arguments)
{
    CRawTxSession session;
    if (!GetArgFlag("-create", false)) {
        if (arguments.empty())
            throw std::runtime_error("too few parameters");
        session.tx = ReadTx(arguments.front());
        arguments = arguments.subspan(1);
    }
    for (const char* command : arguments)
        ApplyTxCommand(session, command);
    return FormatResult(CTransaction(session.tx));
}

int CommandLineRawTx(int argc, char* argv[])
{
    const Arguments arguments(argv + 1, argv + argc);
    const auto firstOther = std::find_if_not(arguments.begin(), arguments.end(), IsOption);
    const auto nOptions = static_cast<int>(firstOther - arguments.begin());
    ParseCommandLine(1 + nOptions, argv);
    if (!SelectNetworkFromArgs()) {
        std::fputs("Error: Invalid combination of -regtest and -testnet.\n", stderr);
        return EXIT_FAILURE;
    }
    if (arguments.empty() || HasArg("-?") || HasArg("-help")) {
        std::fputs(HelpText().c_str(), stdout);
        return EXIT_FAILURE;
    }
    const std::string result = ApplyCommands(arguments.subspan(nOptions));
    if (std::puts(result.c_str()) == EOF || std::fflush(stdout) == EOF)
        throw std::runtime_error("error writing stdout");
    return EXIT_SUCCESS;
}

} // namespace

int main(int argc, char* argv[])
{
    fLogToDebugFile = false; // the log would create a data directory
    try {
        PrepareEnvironment();
        return CommandLineRawTx(argc, argv);
    } catch (const std::exception& e) {
        std::fprintf(stderr, "error: %s\n", e.what());
        return EXIT_FAILURE;
    }
}
