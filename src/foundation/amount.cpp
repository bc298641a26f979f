/*
 * Converts between amounts in units and decimal text with integers alone, so that no unit is lost
 * to rounding.
 */
#include "foundation/amount.h"

#include "foundation/format.h"
#include "foundation/text.h"

std::string FormatAmount(const CAmount& n, bool fPlus)
{
    // As an unsigned number, the most negative amount has a magnitude too.
    const uint64_t nMagnitude = n < 0 ? -static_cast<uint64_t>(n) : n;
    const char* sign = n < 0 ? "-" : fPlus && n > 0 ? "+" : "";
    std::string text = FormatString("%s%d.%08d", sign, nMagnitude / UNITS_PER_COIN, nMagnitude % UNITS_PER_COIN);
    // Drops zeros until two decimals are left: "12.34500000" becomes "12.345", and "100.00000000"
    // stops at "100.00", where the point is third from the end.
    while (text.back() == '0' && text[text.size() - 3] != '.')
        text.pop_back();
    return text;
}

bool ParseAmount(const std::string& text, CAmount& amount)
{
    return ParseAmount(text.c_str(), amount);
}

bool ParseAmount(const char* text, CAmount& amount)
{
    constexpr int kMaxWholeDigits = 10; // more could exceed 64 bits
    while (IsSpace(*text))
        ++text;

    CAmount nWhole = 0;
    for (int nDigits = 0; IsDigit(*text); ++text) {
        if (++nDigits > kMaxWholeDigits)
            return false;
        nWhole = 10 * nWhole + (*text - '0');
    }
    CAmount nFraction = 0;
    if (*text == '.') {
        ++text;
        // The first decimal is worth 10000000 units, the eighth 1. After that nUnit is 0 and the
        // loop ends, so a ninth digit stays unread and fails the check for the end of the text.
        for (CAmount nUnit = UNITS_PER_COIN / 10; nUnit > 0 && IsDigit(*text); nUnit /= 10, ++text)
            nFraction += nUnit * (*text - '0');
    }
    while (IsSpace(*text))
        ++text;
    if (*text != '\0')
        return false;
    // Written only once the whole text has passed, which is how a refused text leaves the caller's
    // value alone.
    amount = nWhole * UNITS_PER_COIN + nFraction;
    return true;
}
