// Reads the header of a Flash movie. Nothing here needs Windows.
#pragma once

#include <cstdint>

#include "framework/text.h"

// All members are 0 or empty if the file isn't a Flash movie.
struct SwfHeader
{
    CString signature; // "FWS", or "CWS" if it is compressed
    int version = 0;
    uint32_t length = 0;       // without compression
    int width = 0, height = 0; // pixels
    double frameRate = 0;
    int frameCount = 0;
};

SwfHeader ParseSwfHeader(std::string_view firstBytes);
