/*
 * Turns times and labels into single words for a wallet dump and back again. Encoding also
 * replaces "%" itself, so decoding can take each "%" with two characters after it as an encoded
 * byte.
 */
#include "commands/wallet_dump.h"

#include "foundation/clock.h"
#include "foundation/format.h"

#include <chrono>
#include <cstdio>

std::string FormatDumpTime(int64_t nSeconds)
{
    return FormatDateTime("%Y-%m-%dT%H:%M:%SZ", nSeconds);
}

int64_t ParseDumpTime(const std::string& text)
{
    using namespace std::chrono;
    int nYear;
    unsigned nMonth, nDay;
    int nHour, nMinute, nSecond, nLength = 0;
    // The six numbers are counted before the "Z" is compared, so the count alone would accept a
    // text without it. Only "%n", which comes after the "Z", shows that it was there.
    if (std::sscanf(text.c_str(), "%4d-%2u-%2uT%2d:%2d:%2dZ%n", &nYear, &nMonth, &nDay, &nHour, &nMinute, &nSecond,
                    &nLength) != 6 ||
        nLength == 0)
        return 0;
    const year_month_day date{year(nYear), month(nMonth), day(nDay)};
    // A second of 60 is let through for leap seconds and counts as the first second of the next
    // minute.
    if (!date.ok() || nHour < 0 || nHour > 23 || nMinute < 0 || nMinute > 59 || nSecond < 0 || nSecond > 60)
        return 0;
    const seconds time = sys_days(date).time_since_epoch() + hours(nHour) + minutes(nMinute) + seconds(nSecond);
    return time.count();
}

std::string EncodeDumpText(std::string_view text)
{
    std::string result;
    for (const char c : text) {
        const auto n = static_cast<unsigned char>(c);
        if (n <= 32 || n >= 128 || c == '%')
            result += FormatString("%%%02x", n);
        else
            result += c;
    }
    return result;
}

std::string DecodeDumpText(std::string_view text)
{
    // Of hex digits in either case; other characters do not follow a "%" that was written here.
    const auto ValueOf = [](char c) { return 9 * (static_cast<unsigned char>(c) >> 6) + (c & 15); };
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        // A "%" without two characters after it is kept as it stands: "5%2" stays "5%2".
        if (text[i] != '%' || i + 2 >= text.size()) {
            result += text[i];
            continue;
        }
        // For "%c3", "c" is 0x63 and gives 9 * 1 + 3 = 12, "3" is 0x33 and gives 3, so the byte is
        // 16 * 12 + 3 = 195.
        result += static_cast<char>(16 * ValueOf(text[i + 1]) + ValueOf(text[i + 2]));
        i += 2;
    }
    return result;
}
