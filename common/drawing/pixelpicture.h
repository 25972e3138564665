// A small picture in memory. Any number of threads may read one at the same time, which the pictures of GDI+
// do not allow. Nothing here needs Windows.
#pragma once

#include <cstdint>
#include <vector>

struct PixelPicture
{
    int width = 0, height = 0;
    std::vector<uint32_t> pixels; // 0xAARRGGBB, with the top row first

    bool IsEmpty() const { return pixels.empty(); }
    bool operator==(const PixelPicture&) const = default;
};
