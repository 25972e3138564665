// Decompresses zlib data. Half of the time that zlib needs for frames goes into their checksum, which is
// calculated much faster here.
#pragma once

#include <cstdint>
#include <span>

enum class UnpackResult
{
    Done,
    TooLong, // for the target
    Damaged
};

// Sets the size to the number of unpacked bytes, which are at most `most`. If the target is smaller, later
// bytes overwrite the first ones: this checks data without much memory.
UnpackResult UnpackZlib(std::span<const uint8_t> packed, std::span<uint8_t> target, size_t most,
                        size_t& size);

// Continues the checksum of the bytes before these.
uint32_t Adler32(std::span<const uint8_t> data, uint32_t before = 1);
