#pragma once

#include "foundation/data_directory.h"
#include "foundation/options.h"
#include "foundation/settings.h"
#include "support/temporary_directory.h"

// A fresh data directory for the code under test. With a network selected, debug.log goes there too.
class CTestDataDirectory : public CTemporaryDirectory
{
public:
    CTestDataDirectory()
    {
        SetArg("-datadir", path().string());
        ForgetOldDirectory();
    }
    ~CTestDataDirectory()
    {
        argMap.erase("-datadir");
        ForgetOldDirectory();
    }

private:
    static void ForgetOldDirectory()
    {
        ClearDataDirectoryCache();
        fReopenLogRequested = true;
    }
};
