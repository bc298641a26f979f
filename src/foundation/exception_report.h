#pragma once

#include <exception>
#include <string>

// What happened, in which program and thread. `pException` is null for what is no standard exception.
std::string DescribeException(const std::exception* pException, const char* threadName);

// Logs the report, prints it to standard error and leaves it as the warning of status displays.
void ReportExceptionContinue(const std::exception* pException, const char* threadName);
