#include "qt/shell/main.h"

// varnex-qt is the node with its wallet in windows.

int main(int argc, char* argv[])
{
    return RunWindows(argc, argv);
}
