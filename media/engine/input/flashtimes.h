// The times of a Flash movie's JPEG pictures. The libraries give each one frame, however long it stands.
#pragma once

#include <map>

#include "media/engine/ffmpeg.h"

class FlashTimes
{
public:
    FlashTimes() = default;
    // Of any other file, and of a packed movie, it knows no pictures.
    explicit FlashTimes(const AVFormatContext& file);

    // Leaves other packets as they are.
    void Correct(AVPacket& packet) const;

private:
    struct Span
    {
        int64_t first, count; // frames, which are the time base of the pictures' stream
    };
    std::map<int64_t, Span> pictures; // by their place in the file
};
