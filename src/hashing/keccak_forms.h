#pragma once

#include <cstdint>

// The forms of Keccak's permutation; the fastest that the processor has is used. Only tests call them by name.
namespace keccak_forms {

void PermutePortably(uint64_t (&state)[25]);

#ifdef __x86_64__
bool HasBmi();
void PermuteWithBmi(uint64_t (&state)[25]);
#endif

} // namespace keccak_forms
