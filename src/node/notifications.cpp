#include "node/notifications.h"

#include "foundation/options.h"
#include "foundation/shell_command.h"
#include "foundation/text.h"
#include "foundation/ui_signals.h"

#include <boost/algorithm/string/replace.hpp>

static void BlockNotifyCommand(const uint256& hashTip)
{
    RunNotification(GetArgString("-blocknotify", ""), hashTip.ToText());
}

static void BlockSizeNotifyCommand(int nBytes, const uint256& hashBlock)
{
    std::string command = GetArgString("-blocksizenotify", "");
    boost::replace_all(command, "%d", IntToString(nBytes));
    RunNotification(std::move(command), hashBlock.ToText());
}

void ConnectNotificationCommands()
{
    if (HasArg("-blocknotify"))
        nodeUISignals.BlockTipChanged.connect(BlockNotifyCommand);
    if (HasArg("-blocksizenotify"))
        nodeUISignals.BlockSizeReported.connect(BlockSizeNotifyCommand);
}
