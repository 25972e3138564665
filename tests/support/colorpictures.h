// Pictures with plain colours, with which tests detect how a picture was moved or changed.
#pragma once

#include <array>
#include <cstdint>

#include "framework/text.h"

namespace Colors {
constexpr uint32_t Red = 0xFF0000, Green = 0x00FF00, Blue = 0x0000FF, White = 0xFFFFFF, Yellow = 0xFFFF00,
                   Magenta = 0xFF00FF, Black = 0;
}

// Writes a bitmap file with 320 x 180 pixels. The colours are those of its quarters, row by row.
bool WriteQuarters(const CString& path, const std::array<uint32_t, 4>& colors);
inline bool WritePlain(const CString& path, uint32_t color)
{
    return WriteQuarters(path, {color, color, color, color});
}
