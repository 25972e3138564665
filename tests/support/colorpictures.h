// Pictures of plain colours: where a colour turns up tells what was done to them.
#pragma once

#include <array>
#include <cstdint>

#include "framework/text.h"

namespace Colors {
constexpr uint32_t Red = 0xFF0000, Green = 0x00FF00, Blue = 0x0000FF, White = 0xFFFFFF, Yellow = 0xFFFF00,
                   Magenta = 0xFF00FF, Black = 0;
}

// A bitmap file of 320 x 180; the colours go row by row.
bool WriteQuarters(const CString& path, const std::array<uint32_t, 4>& colors);
inline bool WritePlain(const CString& path, uint32_t color)
{
    return WriteQuarters(path, {color, color, color, color});
}
