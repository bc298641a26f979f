/*
 * Turns periods and days of the calendar into start and end in seconds since the epoch, by local
 * time.
 */
#include "qt/pages/date_period.h"

#include "qt/pages/transaction_filter_proxy.h"

#include <QDateTime>

namespace {

int64_t StartOf(const QDate& day)
{
    return day.startOfDay().toSecsSinceEpoch();
}

} // namespace

std::pair<int64_t, int64_t> TimesOfPeriod(DatePeriod period, const QDate& today)
{
    const auto since = [](const QDate& day) { return std::pair(StartOf(day), TransactionFilterProxy::MAX_DATE); };
    const QDate month(today.year(), today.month(), 1);
    switch (period) {
    case DatePeriod::Today:
        return since(today);
    case DatePeriod::ThisWeek:
        // Weeks begin on Monday, which is day 1: on a Wednesday, day 3, this goes back two days.
        return since(today.addDays(1 - today.dayOfWeek()));
    case DatePeriod::ThisMonth:
        return since(month);
    case DatePeriod::LastMonth:
        return {StartOf(month.addMonths(-1)), StartOf(month)};
    case DatePeriod::ThisYear:
        return since(QDate(today.year(), 1, 1));
    default:
        return {TransactionFilterProxy::MIN_DATE, TransactionFilterProxy::MAX_DATE};
    }
}

std::pair<int64_t, int64_t> TimesOfDays(const QDate& first, const QDate& last)
{
    // Ends where the day after the last begins, so the last day is covered whole, even if a clock
    // change makes it 23 or 25 hours long.
    return {StartOf(first), StartOf(last.addDays(1))};
}
