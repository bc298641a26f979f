/*
 * Carries out the commands that build, change and sign a raw transaction. ApplyTxCommand splits a
 * command at its "=", finds the name in the tables and calls the function of that row with the
 * value. The functions share the session: some edit its transaction, others fill its registers,
 * which signing reads later, so registers must be set before "sign". Bad input ends in a
 * std::runtime_error.
 */
#include "programs/raw_tx/commands.h"

#include "chaindata/block.h"
#include "foundation/encodings.h"
#include "foundation/format.h"
#include "foundation/options.h"
#include "foundation/text.h"
#include "programs/raw_tx/sign_command.h"
#include "script/address.h"
#include "script/script_text.h"
#include "script/standard.h"

#include <span>
#include <stdexcept>

namespace {

struct ColonPair
{
    std::string left;
    std::string right;
};

// Splits at the first colon. Throws `failure` without one, and when nothing stands before it.
ColonPair SplitAtColon(const std::string& value, const char* failure)
{
    const size_t nColon = value.find(':');
    if (nColon == std::string::npos || nColon == 0)
        throw std::runtime_error(failure);
    // Later colons stay in the right part, which JSON text needs: "keys:{"a":1}" gives "keys" and
    // "{"a":1}".
    return {value.substr(0, nColon), value.substr(nColon + 1)};
}

// The same, and something must stand behind it too.
ColonPair SplitInTwo(const std::string& value, const char* failure)
{
    ColonPair pair = SplitAtColon(value, failure);
    if (pair.right.empty())
        throw std::runtime_error(failure);
    return pair;
}

void SetVersion(CRawTxSession& session, const std::string& value)
{
    if (ToInt64(value) != 1)
        throw std::runtime_error("Invalid TX version requested");
    session.tx.nVersion = 1;
}

void SetLockTime(CRawTxSession& session, const std::string& value)
{
    // Read with 64 bits so that the range can be tested before the cast: 4294967295 is the highest
    // value taken, and 4294967296 is refused instead of wrapping to 0.
    const int64_t nLockTime = ToInt64(value);
    if (nLockTime < 0 || nLockTime > UINT32_MAX)
        throw std::runtime_error("Invalid TX locktime requested");
    session.tx.nLockTime = static_cast<uint32_t>(nLockTime);
}

// The elements behind the deleted one move down, so a later command has to count anew: "delin=0"
// given twice removes what were inputs 0 and 1.
template<typename Element>
void DeleteElement(std::vector<Element>& elements, const char* what, const std::string& value)
{
    const int64_t nIndex = ToInt64(value);
    // The test for a negative index comes first, because the cast to unsigned would turn it into a
    // huge number.
    if (nIndex < 0 || static_cast<uint64_t>(nIndex) >= elements.size())
        throw std::runtime_error(FormatString("Invalid TX %s index '%s'", what, value));
    elements.erase(elements.begin() + nIndex);
}

void DeleteInput(CRawTxSession& session, const std::string& value)
{
    DeleteElement(session.tx.vin, "input", value);
}

void DeleteOutput(CRawTxSession& session, const std::string& value)
{
    DeleteElement(session.tx.vout, "output", value);
}

void AddInput(CRawTxSession& session, const std::string& value)
{
    constexpr int kMaxOutputIndex = MAX_BLOCK_SIZE / 9; // by the bytes of the smallest output
    const auto [txid, index] = SplitInTwo(value, "TX input missing separator");
    // Two hex digits for each byte. Length and digits are tested here, before the text is handed
    // to uint256.
    if (txid.size() != 2 * uint256::SIZE || !IsHexString(txid))
        throw std::runtime_error("invalid TX input txid");
    // An index above the limit cannot exist, as no block has room for that many outputs.
    const int nOut = ToInt(index);
    if (nOut < 0 || nOut > kMaxOutputIndex)
        throw std::runtime_error("invalid TX input vout");
    session.tx.vin.emplace_back(uint256(txid), nOut);
}

CAmount ParseOutputValue(const std::string& text)
{
    CAmount nValue;
    if (!ParseAmount(text, nValue))
        throw std::runtime_error("invalid TX output value");
    return nValue;
}

void AddOutputToAddress(CRawTxSession& session, const std::string& value)
{
    const auto [amount, text] = SplitInTwo(value, "TX output missing separator");
    const CAmount nValue = ParseOutputValue(amount);
    const CEncodedAddress address(text);
    if (!address.IsValid())
        throw std::runtime_error("invalid TX output address");
    session.tx.vout.emplace_back(nValue, BuildScriptForDestination(address.GetDestination()));
}

void AddOutputWithScript(CRawTxSession& session, const std::string& value)
{
    // Unlike an address, the script may be empty, so only the amount before the colon is required:
    // "0:" gives an output with value 0 and whatever ParseScriptText makes of empty text.
    const auto [amount, script] = SplitAtColon(value, "TX output missing separator");
    const CAmount nValue = ParseOutputValue(amount);
    session.tx.vout.emplace_back(nValue, ParseScriptText(script));
}

void Sign(CRawTxSession& session, const std::string& value)
{
    ApplySignCommand(session.tx, session.registers, value);
}

void LoadRegister(CRawTxSession& session, const std::string& value)
{
    const auto [name, fileName] = SplitInTwo(value, "Register load requires NAME:FILENAME");
    session.registers.Load(name, fileName);
}

void SetRegister(CRawTxSession& session, const std::string& value)
{
    const auto [name, json] = SplitInTwo(value, "Register input requires NAME:VALUE");
    session.registers.Set(name, json);
}

// One row of the command tables. The usage text serves both the help and the lookup, so the name
// is written only once.
struct TxCommand
{
    std::string_view usage; // the name, "=" and what the value is
    const char* help;
    void (*Apply)(CRawTxSession& session, const std::string& value);

    // "delin=N" gives "delin". The view points into the usage text and copies nothing.
    std::string_view Name() const { return usage.substr(0, usage.find('=')); }
};

constexpr TxCommand kEditCommands[] = {
    {"delin=N", "Delete input N from TX", DeleteInput},
    {"delout=N", "Delete output N from TX", DeleteOutput},
    {"in=TXID:VOUT", "Add input to TX", AddInput},
    {"locktime=N", "Set TX lock time to N", SetLockTime},
    {"nversion=N", "Set TX version to N", SetVersion},
    {"outaddr=VALUE:ADDRESS", "Add address-based output to TX", AddOutputToAddress},
    {"outscript=VALUE:SCRIPT", "Add raw script output to TX", AddOutputWithScript},
    {"sign=SIGHASH-FLAGS",
     "Add zero or more signatures to transaction. This command requires JSON registers:prevtxs=JSON object, "
     "privatekeys=JSON object. See signrawtransaction docs for format of sighash flags, JSON objects.",
     Sign},
};

constexpr TxCommand kRegisterCommands[] = {
    {"load=NAME:FILENAME", "Load JSON file FILENAME into register NAME", LoadRegister},
    {"set=NAME:JSON-STRING", "Set register NAME to given JSON-STRING", SetRegister},
};

// Both the lookup and the help walk through these groups, so a row added to a table is at once
// usable and documented. The help shows the rows in this order.
constexpr struct
{
    const char* title;
    std::span<const TxCommand> commands;
} kCommandGroups[] = {
    {"Commands:", kEditCommands},
    {"Register Commands:", kRegisterCommands},
};

// The reference stays valid, because the rows are constants that live as long as the program.
const TxCommand& FindCommand(std::string_view name)
{
    for (const auto& group : kCommandGroups)
        for (const TxCommand& command : group.commands)
            if (command.Name() == name)
                return command;
    throw std::runtime_error("unknown command");
}

} // namespace

void ApplyTxCommand(CRawTxSession& session, const std::string& command)
{
    // Only the first "=" separates, so the value may contain more of them. Without any, substr
    // takes the whole text as the name and the value is empty: "sign" does the same as "sign=",
    // which signs with SIGHASH_ALL.
    const size_t nEquals = command.find('=');
    const std::string value = nEquals == std::string::npos ? "" : command.substr(nEquals + 1);
    FindCommand(command.substr(0, nEquals)).Apply(session, value);
}

std::string DescribeTxCommands()
{
    std::string text;
    for (const auto& group : kCommandGroups) {
        text += FormatHelpGroup(group.title);
        for (const TxCommand& command : group.commands)
            text += FormatHelpOption(std::string(command.usage), command.help);
    }
    return text;
}
