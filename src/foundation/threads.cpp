#include "foundation/threads.h"

#include "foundation/exception_report.h"
#include "foundation/log.h"
#include "foundation/platform.h"

#include <boost/thread/exceptions.hpp>

void RunNamedThread(const char* name, const std::function<void()>& body)
{
    NameCurrentThread(FormatString("varnex-%s", name).c_str());
    try {
        LogFormat("%s thread start\n", name);
        body();
        LogFormat("%s thread exit\n", name);
    } catch (const boost::thread_interrupted&) {
        LogFormat("%s thread interrupt\n", name);
        throw;
    } catch (const std::exception& e) {
        ReportExceptionContinue(&e, name);
        throw;
    } catch (...) {
        ReportExceptionContinue(nullptr, name);
        throw;
    }
}

void NameCurrentThread(const char* name)
{
    platform::SetThreadName(name);
}

void SetCurrentThreadPriority(ThreadPriority priority)
{
    // Mild steps: a thread that sank can hardly rise again, and may hold locks that others wait for.
    constexpr int niceness[] = {10, 5, 0, -5};
    platform::SetThreadNiceness(niceness[static_cast<size_t>(priority)]);
}
