/*
 * Reports a failed ASSERT on stderr and aborts, flushing first because abort need not.
 */
#include "foundation/assertion.h"

#include <cstdio>
#include <cstdlib>

void AssertionFailed(const char* expression, const char* file, int line)
{
    std::fprintf(stderr, "%s:%d: Assertion `%s' failed.\n", file, line, expression);
    std::fflush(stderr);
    std::abort();
}
