// Finds out what each frame of a Flash movie shows, if it consists only of pictures and video.
#pragma once

#include <vector>

#include "framework/geometry.h"
#include "recfile/stored/bytesource.h"

struct SwfLayer
{
    enum Kind
    {
        Jpeg,
        Lossless,
        Video
    } kind = Jpeg;
    int64_t position = 0, count = 0; // of the picture's data, which follows its id
    int videoFrame = 0;
    CRect place; // in pixels
    bool operator==(const SwfLayer&) const = default;
};

struct SwfScene
{
    COLORREF background = RGB(255, 255, 255);
    std::vector<SwfLayer> layers; // starts with the lowest one
    bool operator==(const SwfScene&) const = default;
};

struct SwfScenes
{
    std::vector<SwfScene> frames;
    bool needsPlayer = false; // contains vector shapes, text or movie clips
};

// The movie must be uncompressed. From a truncated movie, only complete frames are returned.
SwfScenes ReadSwfScenes(const ByteSource& movie);
