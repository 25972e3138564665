// Corrects the times of JPEG pictures in Flash movies, which the libraries show for only one frame.
#pragma once

#include <map>

#include "media/engine/ffmpeg.h"

class FlashTimes
{
public:
    FlashTimes() = default;
    // Finds no pictures in other files and in compressed movies.
    explicit FlashTimes(const AVFormatContext& file);

    // Changes only packets with such pictures.
    void Correct(AVPacket& packet) const;

private:
    struct Span
    {
        int64_t first, count; // frames; the video stream uses them as its time base
    };
    std::map<int64_t, Span> pictures; // by their position in the file
};
