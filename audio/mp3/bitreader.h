// Reads numbers with any number of bits, the highest bit first. Nothing here needs Windows.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

struct BitReader
{
    size_t Left() const { return position < bytes.size() * 8 ? bytes.size() * 8 - position : 0; }
    // Reads up to 32 bits. Bits after the end are 0.
    uint32_t Read(int count)
    {
        uint32_t value = 0;
        for (; count > 0; --count, ++position)
            value = value << 1 | (Left() ? bytes[position / 8] >> (7 - position % 8) & 1 : 0);
        return value;
    }

    std::span<const uint8_t> bytes;
    size_t position = 0; // in bits
};
