#pragma once

#include "foundation/uint256.h"

#include <cstdint>
#include <span>

// Fills the buffer with bytes that nobody can predict. Never returns without them: a failing source stops the
// program.
void GetRandBytes(std::span<unsigned char> buffer);

// Uniform in [0, n); 0 for n = 0.
uint64_t RandomBelow(uint64_t n);
int RandomIntBelow(int n);
uint256 RandomHash256();

// Stir the state of the system into the random generator: the first is cheap, the second also reads bulk data,
// at most every ten minutes.
void RandAddSeed();
void RandAddSeedPerfmon();

// A fast generator for choices where predictability does no harm. All threads draw from one sequence, which is the
// same in every run until it is seeded.
void SeedFastRandom(bool fDeterministic);
uint32_t FastRandom();
