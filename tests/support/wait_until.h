#pragma once

#include <QTest>

// True once the condition holds, for what should happen soon. With the checkers of memory, a busy machine is slow.
template<typename Condition>
bool WaitUntil(Condition condition)
{
    constexpr int kMilliseconds = 60'000;
    return QTest::qWaitFor(condition, kMilliseconds);
}
