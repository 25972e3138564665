// Generates random numbers that depend only on the seed, on every thread and computer.
#pragma once

#include <cstdint>

class RandomNumbers
{
public:
    // Pass the row if rows are processed in parallel, so that each has its own sequence.
    explicit RandomNumbers(int64_t seed, int row = 0) : state(Mixed(Mixed(seed) + row)) {}

    int Next() { return int(Mixed(state += 0x9E3779B97F4A7C15) >> 33); } // 31 bits
    int Below(int limit) { return int(int64_t(Next()) * limit >> 31); }
    // Includes both limits. Returns the upper limit if the range is empty.
    int Between(int low, int high) { return high > low ? low + Below(high - low + 1) : high; }

private:
    static uint64_t Mixed(uint64_t bits)
    {
        bits = (bits ^ bits >> 32) * 0xD6E8FEB86659FD93;
        bits = (bits ^ bits >> 32) * 0xD6E8FEB86659FD93;
        return bits ^ bits >> 32;
    }

    uint64_t state;
};
