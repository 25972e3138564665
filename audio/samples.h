// Arithmetic on samples. Nothing here needs Windows.
#pragma once

#include <cstdint>
#include <span>

// Mixes the second sound into the first, over the shorter of the two. Quiet samples add up; where the sum
// could overflow, the louder one stays.
void MixSamples(std::span<int16_t> mix, std::span<const int16_t> other);
// The same for the bytes of samples of 8 or 16 bits; others stay as they are.
void MixSamples(std::span<uint8_t> mix, std::span<const uint8_t> other, int bits);

// Samples of 8 to 32 bits. What would be too loud is clipped.
void ScaleSamples(std::span<uint8_t> samples, int bits, float gain);
