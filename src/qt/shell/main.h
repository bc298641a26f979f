#pragma once

// The whole run of varnex-qt. Returns its exit code.
int RunWindows(int argc, char* argv[]);
