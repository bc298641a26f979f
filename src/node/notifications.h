#pragma once

// From now on the user's commands are run: "-blocknotify" for each new tip, and "-blocksizenotify" for large ones. A
// command runs on a thread of its own, so that no block waits for it.
void ConnectNotificationCommands();
