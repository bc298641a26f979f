#pragma once

#include <cstddef>
#include <type_traits>
#include <utility>

// Calls step(0) to step(N - 1) with each number as a constant, so that the rounds of a hash function find
// their words in registers and their constants in the code.
template<size_t N, typename Step>
[[gnu::always_inline]] constexpr void Unrolled(Step&& step)
{
    [&]<size_t... I>(std::index_sequence<I...>) __attribute__((always_inline)) {
        (step(std::integral_constant<size_t, I>()), ...);
    }(std::make_index_sequence<N>());
}
