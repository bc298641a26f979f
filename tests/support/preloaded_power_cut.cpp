#include "support/power_cut.h"

#include <cstdlib>

// Runs when the library is loaded into a real program.
[[gnu::constructor]] static void Begin()
{
    unsetenv("LD_PRELOAD"); // not for the commands that the program starts
    if (const char* pszFolder = std::getenv("VARNEX_POWER_CUT"))
        RememberSyncsIn(pszFolder);
}
