#include "foundation/shell_command.h"

#include "foundation/log.h"
#include "foundation/platform.h"

#include <boost/algorithm/string/replace.hpp>
#include <boost/thread/thread.hpp>

#include <utility>

void runCommand(const std::string& command)
{
    const int nStatus = platform::RunShellCommand(command);
    if (nStatus != 0)
        LogFormat("runCommand error: system(%s) returned %d\n", command, nStatus);
}

void RunNotification(std::string command, const std::string& value)
{
    if (command.empty())
        return;
    boost::replace_all(command, "%s", value);
    boost::thread(runCommand, std::move(command)).detach();
}
