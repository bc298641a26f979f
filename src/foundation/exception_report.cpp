/*
 * Turns an exception into a text with its type, message, program and thread, and hands that text
 * to the log, standard error and the status warning.
 */
#include "foundation/exception_report.h"

#include "foundation/log.h"
#include "foundation/platform.h"
#include "foundation/settings.h"

#include <boost/core/demangle.hpp>

#include <cstdio>
#include <typeinfo>

std::string DescribeException(const std::exception* pException, const char* threadName)
{
    const std::string program = platform::ProgramPath();
    if (!pException)
        return FormatString("UNKNOWN EXCEPTION       \n%s in %s       \n", program, threadName);
    // Dereferencing matters: std::exception is polymorphic, so typeid then names the class of the
    // object itself, not the base.
    return FormatString("EXCEPTION: %s       \n%s       \n%s in %s       \n",
                        boost::core::demangle(typeid(*pException).name()), pException->what(), program, threadName);
}

void ReportExceptionContinue(const std::exception* pException, const char* threadName)
{
    const std::string report = DescribeException(pException, threadName);
    const std::string text = FormatString("\n\n************************\n%s\n", report);
    LogWriteString(text);
    std::fputs(text.c_str(), stderr);
    SetWarningText(report);
}
