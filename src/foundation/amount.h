#pragma once

#include <cstdint>
#include <string>

// Money, in units of a hundred-millionth of a coin.
using CAmount = int64_t;

inline constexpr CAmount UNITS_PER_COIN = 100'000'000;

// Whole coins, a point and two to eight decimals: "1.50", "-0.00000001". With `fPlus`, positive amounts get a "+".
std::string FormatAmount(const CAmount& n, bool fPlus = false);

// Reads up to ten digits of coins and up to eight decimals, with white space around them and no sign. False for
// any other text, and `amount` then keeps its value.
bool ParseAmount(const std::string& text, CAmount& amount);
bool ParseAmount(const char* text, CAmount& amount);
