// What a Flash movie says of itself. Nothing here needs Windows.
#pragma once

#include <cstdint>

#include "framework/text.h"

// All 0 and empty for what is no movie.
struct SwfHeader
{
    CString signature; // "FWS", or "CWS" for a packed one
    int version = 0;
    uint32_t length = 0;       // unpacked
    int width = 0, height = 0; // pixels
    double frameRate = 0;
    int frameCount = 0;
};

SwfHeader ParseSwfHeader(std::string_view firstBytes);
