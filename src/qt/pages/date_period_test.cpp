/*
 * Compares the bounds that TimesOfPeriod and TimesOfDays compute with local midnights built from
 * ISO dates. Each case brings its own "today", so the result does not hang on the day of the run.
 */
#include "qt/pages/date_period.h"
#include "qt/pages/transaction_filter_proxy.h"

#include <QDateTime>
#include <gtest/gtest.h>

TEST(DatePeriod, BeginsAndEndsAtMidnight)
{
    struct CCase
    {
        DatePeriod period;
        const char* today;
        const char* first;
        const char* last; // null when it goes on
    };
    const std::initializer_list<CCase> cases{
        {DatePeriod::Today, "2026-03-15", "2026-03-15", nullptr},
        {DatePeriod::ThisWeek, "2026-03-16", "2026-03-16", nullptr}, // a Monday
        {DatePeriod::ThisWeek, "2026-03-15", "2026-03-09", nullptr}, // a Sunday
        {DatePeriod::ThisMonth, "2026-03-15", "2026-03-01", nullptr},
        {DatePeriod::LastMonth, "2026-03-31", "2026-02-01", "2026-03-01"},
        {DatePeriod::LastMonth, "2026-01-31", "2025-12-01", "2026-01-01"},
        {DatePeriod::ThisYear, "2026-03-15", "2026-01-01", nullptr},
    };
    // The text names no offset, so Qt reads it as local time, the same zone in which the periods
    // are cut.
    const auto midnight = [](const char* day) -> int64_t {
        return QDateTime::fromString(QString(day) + "T00:00:00", Qt::ISODate).toSecsSinceEpoch();
    };
    for (const CCase& test : cases) {
        const auto [nFirst, nLast] = TimesOfPeriod(test.period, QDate::fromString(test.today, Qt::ISODate));
        EXPECT_EQ(nFirst, midnight(test.first)) << test.today;
        // An open period ends at MAX_DATE, the filter's own upper bound, rather than at 0 or -1.
        EXPECT_EQ(nLast, test.last ? midnight(test.last) : TransactionFilterProxy::MAX_DATE) << test.today;
    }
    // The last day counts in full: 3 to 5 March ends at the midnight that begins the 6th.
    EXPECT_EQ(TimesOfDays(QDate(2026, 3, 3), QDate(2026, 3, 5)),
              std::pair(midnight("2026-03-03"), midnight("2026-03-06")));
}
