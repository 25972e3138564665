// Finds out when the pictures of an AVI film are shown. Its packets only have times for decoding.
#pragma once

#include <deque>

#include "media/engine/ffmpeg.h"

class AviTimes
{
public:
    AviTimes() = default;
    // Changes nothing for other files and for sound.
    AviTimes(const AVFormatContext& file, const AVStream& stream);

    // Call it for each packet before the decoder gets it.
    void Add(const AVPacket& packet);
    // Sets the time of the next picture from the decoder.
    void Correct(AVFrame& picture, const AVCodecContext& decoder);
    // Call it after a seek.
    void Clear() { decoding.clear(); }

private:
    bool isUsed = false;
    std::deque<int64_t> decoding; // the times of the packets in the decoder
};
