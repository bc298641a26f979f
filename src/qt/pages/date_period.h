#pragma once

#include <QDate>

#include <cstdint>
#include <utility>

// What people choose of their history. The numbers lie in their settings.
enum class DatePeriod : int
{
    All,
    Today,
    ThisWeek, // from Monday on
    ThisMonth,
    LastMonth,
    ThisYear,
    Range, // of days that they choose
};

// The first and the last second of a period, since 1970, where the user lives. Those that have not ended have no end.
std::pair<int64_t, int64_t> TimesOfPeriod(DatePeriod period, const QDate& today);
// The same for some days, and the midnight after them.
std::pair<int64_t, int64_t> TimesOfDays(const QDate& first, const QDate& last);
