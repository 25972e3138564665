// What each frame of a Flash movie shows, if that is only pictures and video.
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
    int64_t position = 0, count = 0; // of a picture's bytes, behind its id
    int videoFrame = 0;
    CRect place; // in pixels
    bool operator==(const SwfLayer&) const = default;
};

struct SwfScene
{
    COLORREF background = RGB(255, 255, 255);
    std::vector<SwfLayer> layers; // the lowest one first
    bool operator==(const SwfScene&) const = default;
};

struct SwfScenes
{
    std::vector<SwfScene> frames;
    bool needsPlayer = false; // it has drawn shapes, text or clips of its own
};

// The movie is an unpacked one. Of one that is cut short the whole frames count.
SwfScenes ReadSwfScenes(const ByteSource& movie);
