/*
 * Turns a fee paid into a rate per 1000 bytes and a rate back into a fee, both through Scale,
 * which rounds towards zero.
 */
#include "chaindata/fee_rate.h"

#include "foundation/format.h"

#include <algorithm>
#include <limits>

// n * nFactor / nDivisor, or the nearest amount there is: a user may ask for any rate.
static CAmount Scale(CAmount n, size_t nFactor, size_t nDivisor)
{
    __extension__ using Wide = __int128;
    using Limits = std::numeric_limits<CAmount>;
    // 128 bits hold any amount times any size, so only the quotient needs clamping.
    const Wide result = Wide{n} * nFactor / nDivisor;
    return static_cast<CAmount>(std::clamp<Wide>(result, Limits::min(), Limits::max()));
}

CFeePerKilobyte::CFeePerKilobyte(CAmount nFee, size_t nSize) : nAmountPerKB(nSize == 0 ? 0 : Scale(nFee, 1000, nSize))
{}

CAmount CFeePerKilobyte::FeeFor(size_t nSize) const
{
    const CAmount nFee = Scale(nAmountPerKB, nSize, 1000);
    // At a rate of 999 one byte gives 999 * 1 / 1000 = 0, so the fee becomes 999.
    return nFee == 0 && nAmountPerKB > 0 ? nAmountPerKB : nFee;
}

std::string CFeePerKilobyte::ToText() const
{
    return FormatString("%d.%08d VRX/kB", nAmountPerKB / UNITS_PER_COIN, nAmountPerKB % UNITS_PER_COIN);
}
