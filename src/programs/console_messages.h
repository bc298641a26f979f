#pragma once

// From now on, whatever the node has to tell its user appears on the console and in the log. Questions are declined.
void ConnectConsoleHandlers();
