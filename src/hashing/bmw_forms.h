#pragma once

#include <cstdint>

// The forms of BMW's compression of 64-bit words; the fastest that the processor has is used. Only tests call them by
// name. `out` may be `m` or `h`.
namespace bmw_forms {

void CompressPortably(const uint64_t (&m)[16], const uint64_t (&h)[16], uint64_t (&out)[16]);

#ifdef __x86_64__
bool HasAvx512();
void CompressWithAvx512(const uint64_t (&m)[16], const uint64_t (&h)[16], uint64_t (&out)[16]);
#endif

} // namespace bmw_forms
