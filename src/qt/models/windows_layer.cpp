/*
 * Lists the command-line options that belong to the windows and turns them into a help text.
 */
#include "qt/models/windows_layer.h"

#include "node/node_context.h"

#include <memory>

std::vector<CNodeOption> CWindowsLayer::Options() const
{
    using enum OptionGroup;
    // The braces that close an entry hold the default for the placeholder in its text, such as
    // true for the %u of -splash. Texts without a placeholder have none.
    return {
        {Wallet,
         "-disablesystemnotifications",
         "Disable OS notifications for incoming transactions (default: %u)",
         {false}},
        {Wallet, "-windowtitle=<name>", "Wallet window title"},
        {Debugging, "-debug=qt", "Output what the library of the windows reports"},
        {Windows, "-choosedatadir", "Choose data directory on startup (default: %u)", {false}},
        {Windows, "-lang=<lang>", "Set language, for example \"de_DE\" (default: system locale)"},
        {Windows, "-min", "Start minimized"},
        {Windows,
         "-rootcertificates=<file>",
         "Set SSL root certificates for payment request (default: %s)",
         {"-system-"}},
        {Windows, "-splash", "Show splash screen on startup (default: %u)", {true}},
    };
}

std::string BuildWindowsHelpText()
{
    CNodeContext node;
    // The node is never started; it owns the layer while the text is built.
    node.layers.push_back(std::make_unique<CWindowsLayer>());
    return BuildOptionsHelpText(node);
}
