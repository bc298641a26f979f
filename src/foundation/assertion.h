#pragma once

// ASSERT stops the program when a programming error shows: it prints the source, the line and the
// expression, then aborts. It stays on in every build. Errors that somebody can handle are no
// business of it.
#define ASSERT(expression)                                                                                             \
    (__builtin_expect(static_cast<bool>(expression), true) ? void(0) : AssertionFailed(#expression, __FILE__, __LINE__))

[[noreturn]] void AssertionFailed(const char* expression, const char* file, int line);
