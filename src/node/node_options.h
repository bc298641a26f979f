#pragma once

#include "foundation/format.h"

#include <concepts>
#include <string>
#include <vector>

struct CNodeContext;

// The options of the node as a table: what each one is called, what its help says, and what is refused. Reading an
// option is the business of whoever needs it.

// The headings of the help, in its order.
enum class OptionGroup
{
    General,
    Connection,
    Wallet,
    ZeroMQ,
    Debugging,
    Staking,
    Masternode,
    QuickTX,
    Relay,
    BlockCreation,
    RpcServer,
    RpcTls,
    Windows,
};

// A default or a limit that a help text shows: always the constant that the code uses.
class COptionValue
{
public:
    COptionValue(std::integral auto n) : text(FormatString("%d", n)) {}
    COptionValue(const std::string& textIn) : text(textIn) {}
    COptionValue(const char* pszText) : text(pszText) {}

    operator textformat::Argument() const { return text; }

private:
    std::string text;
};

struct CNodeOption
{
    OptionGroup group = OptionGroup::General;
    std::string syntax;                    // "-dbcache=<n>"
    std::string message = {};              // the help leaves out what has none
    std::vector<COptionValue> values = {}; // when there are any, the message has a conversion for each
    bool fDebug = false;                   // shown with "-help-debug" only
    // Called before the start when the option is given. False, with the user told why, when it must not go on so.
    bool (*Check)(const std::string& strValue) = nullptr;

    // "-dbcache"
    std::string Name() const { return syntax.substr(0, syntax.find('=')); }
    // Switches do too: 0 is no.
    bool TakesNumber() const { return syntax == Name() || syntax.ends_with("=<n>"); }
};

// Of the node itself, then of its layers.
std::vector<CNodeOption> ListNodeOptions(const CNodeContext& node);

// The help of all options.
std::string BuildOptionsHelpText(const CNodeContext& node);
