#include "foundation/shell_command.h"

#include "foundation/log.h"
#include "foundation/platform.h"

void runCommand(const std::string& command)
{
    const int nStatus = platform::RunShellCommand(command);
    if (nStatus != 0)
        LogFormat("runCommand error: system(%s) returned %d\n", command, nStatus);
}
