#include "foundation/shell_command.h"

#include "foundation/log.h"
#include "foundation/platform.h"

#include <boost/algorithm/string/replace.hpp>
#include <boost/thread/thread.hpp>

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
    try {
        boost::thread(runCommand, command).detach();
    } catch (const boost::thread_resource_error& e) {
        LogFormat("runCommand error: no thread for %s: %s\n", command, e.what());
    }
}
