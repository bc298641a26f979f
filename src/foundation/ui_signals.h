#pragma once

#include "foundation/uint256.h"

#include <boost/signals2/signal.hpp>

#include <cstdint>
#include <string>

class CWallet;

// What became of something that the user sees.
enum ChangeType
{
    CT_NEW,
    CT_UPDATED,
    CT_DELETED,
};

// The style of a message box: an icon, buttons and how it is shown. Without an icon it informs; without buttons it has
// OK alone.
enum MessageBoxStyle : uint32_t
{
    MSG_ICON_WARNING = 0x00000001,
    MSG_ICON_ERROR = 0x00000002,

    MSG_BUTTON_OK = 0x00000400,
    MSG_BUTTON_ABORT = 0x00040000,
    MSG_BUTTON_MASK = 0x07fd4400,

    MSG_MODAL = 0x10000000,  // the sender waits for the answer
    MSG_SECURE = 0x40000000, // the text must not be logged

    MSG_INFORMATION = 0,
    MSG_WARNING = MSG_MODAL | MSG_BUTTON_OK | MSG_ICON_WARNING,
    MSG_ERROR = MSG_MODAL | MSG_BUTTON_OK | MSG_ICON_ERROR,
};

// What any part of the program has to tell or ask its user. Receivers run on the sender's thread, and may be connected
// and disconnected at any time. What nobody receives is lost.
struct CNodeUISignals
{
    template<typename Signature>
    using Signal = boost::signals2::signal<Signature>;

    // The answer of the last receiver; a question that nobody receives is declined.
    struct LastAnswer
    {
        using result_type = bool;
        template<typename Answers>
        bool operator()(Answers answer, Answers end) const
        {
            bool fConfirmed = false;
            for (; answer != end; ++answer)
                fConfirmed = *answer;
            return fConfirmed;
        }
    };

    // Message, caption, style. True when the user confirmed.
    boost::signals2::signal<bool(const std::string&, const std::string&, uint32_t), LastAnswer> ShowMessageBox;
    // What start-up is doing.
    Signal<void(const std::string&)> ShowInitMessage;
    // Serves TranslateText, which is what others call.
    Signal<std::string(const char*)> TranslateString;
    Signal<void(int nConnections)> ConnectionCountChanged;
    Signal<void(const uint256& hashAlert, ChangeType)> AlertChanged;
    Signal<void(CWallet*)> WalletLoaded;
    // Title and percent done. An empty title ends it.
    Signal<void(const std::string&, int)> ProgressChanged;
    Signal<void(const uint256& hashTip)> BlockTipChanged;
    Signal<void(int nBytes, const uint256& hashBlock)> BlockSizeReported;
};

// Never destroyed: threads may send after main ended.
extern CNodeUISignals& nodeUISignals;
