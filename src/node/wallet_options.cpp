/*
 * Lists the options for the wallet, debugging and staking, checks some of their values, and turns
 * the arguments into a CWalletSettings. A value that a check refuses goes to a report function,
 * whose result becomes that of the check; a warning alone refuses nothing. WalletSettingsFromArgs
 * does not report bad amounts, so it counts on the checks having run before it. It starts from a
 * default CWalletSettings, as WalletOptions does for the defaults it takes from there, so the help
 * and the settings in use agree.
 */
#include "node/wallet_options.h"

#include "foundation/data_directory.h"
#include "foundation/options.h"
#include "foundation/translate.h"
#include "node/node_settings.h"
#include "node/reports.h"
#include "wallet/database.h"
#include "wallet/wallet_settings.h"

#include <algorithm>
#include <limits>

namespace {

using enum OptionGroup;

constexpr CAmount kHighRate = UNITS_PER_COIN / 10;
constexpr CAmount kHighFee = 10 * UNITS_PER_COIN;

// The parameter doubles as the result: without the option it comes back as it was given, otherwise
// ParseAmount writes the parsed amount over it.
CAmount AmountFromArg(const char* name, CAmount nDefault)
{
    if (HasArg(name))
        ParseAmount(GetArgString(name, ""), nDefault); // a bad one was refused
    return nDefault;
}

// Only a bare name passes, so the wallet cannot be placed outside the data directory: "wallet.dat"
// is accepted, while "../wallet.dat", "a/b" and the empty name are refused. The backslash counts
// as a separator on every platform.
bool CheckFileName(const std::string& strValue)
{
    const bool fNamesFile =
        !strValue.empty() && strValue != "." && strValue != ".." && strValue.find_first_of("/\\") == std::string::npos;
    return fNamesFile ||
           ReportInitError(FormatString(RuntimeFormat(TranslateText("Wallet %s resides outside data directory %s")),
                                        strValue, GetDataDirectory().string()));
}

// Zero is refused here as well as text that is no amount. Unlike the two checks below, this one
// does not compare with the relay minimum.
bool CheckMinTxFee(const std::string& strValue)
{
    CAmount nFee = 0;
    return (ParseAmount(strValue, nFee) && nFee > 0) ||
           ReportInvalidOption("Invalid amount for -mintxfee=<amount>: '%s'", strValue);
}

// A fee that nobody would relay.
bool IsBelowRelayMinimum(CAmount nFee)
{
    // The amount is read as the fee for 1000 bytes. The comparison is strict: with a minimum of
    // 10000 units per kilobyte, 9999 is too low and 10000 passes.
    return CFeePerKilobyte(nFee) < RelayPolicyFromArgs().minRelayFeeRate;
}

// The text needs two places for strings, first for the value as the user wrote it, then for the
// minimum rate.
bool ReportBelowRelayMinimum(const char* text, const std::string& strValue)
{
    return ReportInitError(
        FormatString(RuntimeFormat(TranslateText(text)), strValue, RelayPolicyFromArgs().minRelayFeeRate.ToText()));
}

bool CheckPayTxFee(const std::string& strValue)
{
    CAmount nFee = 0;
    if (!ParseAmount(strValue, nFee))
        return ReportInvalidOption("Invalid amount for -paytxfee=<amount>: '%s'", strValue);
    // Exactly 0.1 coin gives no warning yet. After a warning the value still has to pass the relay
    // minimum below.
    if (nFee > kHighRate)
        ReportInitWarning(TranslateText("Warning: -paytxfee is set very high! This is the transaction fee you will pay "
                                        "if you send a transaction."));
    return !IsBelowRelayMinimum(nFee) ||
           ReportBelowRelayMinimum("Invalid amount for -paytxfee=<amount>: '%s' (must be at least %s)", strValue);
}

// The option limits a whole transaction, yet its lower bound is the relay rate: the total must at
// least pay for one kilobyte at that rate, or larger transactions could not be sent with a fee
// that gets relayed.
bool CheckMaxTxFee(const std::string& strValue)
{
    CAmount nFee = 0;
    if (!ParseAmount(strValue, nFee))
        return ReportInvalidOption("Invalid amount for -maxtxfee=<amount>: '%s'", strValue);
    if (nFee > kHighFee)
        ReportInitWarning(TranslateText("Warning: -maxtxfee is set very high! Fees this large could be paid on a "
                                        "single transaction."));
    return !IsBelowRelayMinimum(nFee) ||
           ReportBelowRelayMinimum("Invalid amount for -maxtxfee=<amount>: '%s' (must be at least the minrelay fee of "
                                   "%s to prevent stuck transactions)",
                                   strValue);
}

// Whatever ParseAmount accepts will do, as this is an amount to keep back and not a fee; no relay
// minimum or warning limit applies.
bool CheckReserveBalance(const std::string& strValue)
{
    CAmount nAmount = 0;
    return ParseAmount(strValue, nAmount) ||
           ReportInitError(TranslateText("Invalid amount for -reservebalance=<amount>"));
}

} // namespace

std::vector<CNodeOption> WalletOptions()
{
    // Source of the defaults shown below. A default changed in CWalletSettings thus shows up in
    // the help without an edit here.
    const CWalletSettings settings;
    // Gives a name to the fifth value of a row, fDebug. Rows with a check name their fields
    // instead, because they can then leave out the ones between; such names must follow the order
    // in which the fields are declared.
    constexpr bool kDebug = true;
    // The values of a row fill the places in its message. The row of "-walletnotify" has none,
    // since its %s is what the user types into the command. The defaults of "-createwalletbackups"
    // and "-reservebalance" are written out in the text and have to be kept right by hand.
    return {
        {Wallet, "-createwalletbackups=<n>", "Number of automatic wallet backups (default: 10)"},
        {Wallet, "-disablewallet", "Do not load the wallet and disable wallet RPC calls"},
        {Wallet, "-keypool=<n>", "Set key pool size to <n> (default: %u)", {settings.nKeyPoolSize}},
        {.group = Wallet,
         .syntax = "-mintxfee=<amt>",
         .message = "Fees (in VRX/Kb) smaller than this are considered zero fee for transaction creation (default: %s)",
         .values = {FormatAmount(settings.minTxFeeRate.FeeFor(1000))},
         .fDebug = true,
         .Check = CheckMinTxFee},
        {.group = Wallet,
         .syntax = "-paytxfee=<amt>",
         .message = "Fee (in VRX/kB) to add to transactions you send (default: %s)",
         .values = {FormatAmount(settings.payTxFeeRate.FeeFor(1000))},
         .Check = CheckPayTxFee},
        {Wallet, "-rescan", "Rescan the block chain for missing wallet transactions on startup"},
        {Wallet, "-salvagewallet", "Attempt to recover private keys from a corrupt wallet.dat on startup"},
        {Wallet,
         "-sendfreetransactions",
         "Send transactions as zero-fee transactions if possible (default: %u)",
         {settings.fSendFreeTransactions}},
        {Wallet,
         "-spendzeroconfchange",
         "Spend unconfirmed change when sending transactions (default: %u)",
         {settings.fSpendZeroConfChange}},
        {Wallet,
         "-txconfirmtarget=<n>",
         "If paytxfee is not set, include enough fee so transactions begin confirmation on average within n blocks "
         "(default: %u)",
         {settings.nConfirmTargetBlocks}},
        {.group = Wallet,
         .syntax = "-maxtxfee=<amt>",
         .message = "Maximum total fees to use in a single wallet transaction, setting too low may abort large "
                    "transactions (default: %s)",
         .values = {FormatAmount(settings.maxTxFeeAmount)},
         .Check = CheckMaxTxFee},
        {Wallet, "-upgradewallet", "Upgrade wallet to latest format on startup"},
        {.group = Wallet,
         .syntax = "-wallet=<file>",
         .message = "Specify wallet file (within data directory) (default: %s)",
         .values = {DEFAULT_WALLET_FILE},
         .Check = CheckFileName},
        {Wallet, "-walletnotify=<cmd>",
         "Execute command when a wallet transaction changes (%s in cmd is replaced by TxID)"},
        {Wallet, "-zapwallettxes=<mode>",
         "Delete all wallet transactions and only recover those parts of the blockchain through -rescan on startup (1 "
         "= keep tx meta data e.g. account owner and payment request information, 2 = drop tx meta data)"},

        {Debugging,
         "-dblogsize=<n>",
         "Flush database activity from memory pool to disk log every <n> megabytes (default: %u)",
         {DEFAULT_DATABASE_LOG_MB},
         kDebug},
        {Debugging, "-flushwallet", "Run a thread to flush wallet periodically (default: %u)", {true}, kDebug},
        {Debugging, "-gen", "Generate coins (default: %u)", {false}},
        {Debugging,
         "-genproclimit=<n>",
         "Set the number of threads for coin generation if enabled (-1 = all cores, default: %d)",
         {DEFAULT_MINER_THREADS}},
        {Debugging, "-privdb", "Sets the DB_PRIVATE flag in the wallet db environment (default: %u)", {true}, kDebug},

        {Staking, "-staking=<n>", "Enable staking functionality (0-1, default: %u)", {DEFAULT_STAKING}},
        {.group = Staking,
         .syntax = "-reservebalance=<amt>",
         .message = "Keep the specified amount available for spending at all times (default: 0)",
         .Check = CheckReserveBalance},
        {Staking, "-printstakemodifier", "Display the stake modifier calculations in the debug.log file.", {}, kDebug},
        {Staking, "-printcoinstake", "Display verbose coin stake messages in the debug.log file.", {}, kDebug},
    };
}

// Every setting keeps its default unless its option is given.
CWalletSettings WalletSettingsFromArgs()
{
    CWalletSettings settings;
    // FeeFor(1000) turns the default rate back into an amount per kilobyte, the unit in which the
    // option is given, and CFeePerKilobyte makes a rate of the outcome again.
    settings.payTxFeeRate = CFeePerKilobyte(AmountFromArg("-paytxfee", settings.payTxFeeRate.FeeFor(1000)));
    settings.minTxFeeRate = CFeePerKilobyte(AmountFromArg("-mintxfee", settings.minTxFeeRate.FeeFor(1000)));
    // A total and not a rate, so it is stored as the plain amount.
    settings.maxTxFeeAmount = AmountFromArg("-maxtxfee", settings.maxTxFeeAmount);
    // Both fields get the same amount, and only when the option is there; otherwise both keep
    // their defaults.
    if (HasArg("-reservebalance"))
        settings.nReserveOption = settings.nReserveBalance = AmountFromArg("-reservebalance", 0);
    settings.fSendFreeTransactions = GetArgFlag("-sendfreetransactions", settings.fSendFreeTransactions);
    settings.fSpendZeroConfChange = GetArgFlag("-spendzeroconfchange", settings.fSpendZeroConfChange);
    // The clamp has to come before the cast to int: 5000000000 becomes 2147483647, where the bare
    // cast would yield 705032704. Negative numbers become 0.
    settings.nConfirmTargetBlocks = static_cast<int>(std::clamp<int64_t>(
        GetArgInt64("-txconfirmtarget", settings.nConfirmTargetBlocks), 0, std::numeric_limits<int>::max()));
    // A negative size counts as 0; there is no upper limit here.
    settings.nKeyPoolSize = std::max<int64_t>(0, GetArgInt64("-keypool", settings.nKeyPoolSize));
    return settings;
}
