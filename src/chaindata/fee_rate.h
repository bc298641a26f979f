#pragma once

#include "foundation/amount.h"
#include "foundation/serialize.h"

#include <compare>
#include <cstddef>
#include <string>

// What a transaction pays for its size: an amount for each 1000 bytes.
class CFeePerKilobyte
{
public:
    CFeePerKilobyte() = default;
    explicit CFeePerKilobyte(CAmount nAmountPerKBIn) : nAmountPerKB(nAmountPerKBIn) {}
    // The rate that a transaction of `nSize` bytes pays with the fee `nFee`; 0 when it has no size.
    CFeePerKilobyte(CAmount nFee, size_t nSize);

    // The fee for `nSize` bytes. A positive rate never gives 0 but at least its whole amount.
    CAmount FeeFor(size_t nSize) const;

    // "0.00001000 VRX/kB"
    std::string ToText() const;

    auto operator<=>(const CFeePerKilobyte&) const = default;
    SERIALIZE_FIELDS(nAmountPerKB)

private:
    CAmount nAmountPerKB = 0;
};
