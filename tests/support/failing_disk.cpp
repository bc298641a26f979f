#include "support/failing_disk.h"

#include "support/power_cut.h"

#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>

namespace {

std::atomic<int> nToFail{0};

int Sync(long nCall, int descriptor)
{
    if (nToFail == 0)
        return RememberSynced(descriptor) ? 0 : static_cast<int>(syscall(nCall, descriptor));
    --nToFail;
    errno = EIO;
    return -1;
}

} // namespace

CFailingDisk::CFailingDisk(int nSyncs)
{
    nToFail = nSyncs;
}

CFailingDisk::~CFailingDisk()
{
    nToFail = 0;
}

// In the place of the system's own, for libraries too. Weak: a test may have its own.
extern "C" [[gnu::weak]] int fsync(int descriptor)
{
    return Sync(SYS_fsync, descriptor);
}

extern "C" [[gnu::weak]] int fdatasync(int descriptor)
{
    return Sync(SYS_fdatasync, descriptor);
}
