// What can be believed of the packets of a file's sound.
#pragma once

#include <cstring>

#include "media/engine/ffmpeg.h"

// Ogg stores no time for a packet and knows no pause: the times are worked out from the packets' lengths, and
// jump about when one of those is odd.
inline bool HasGaplessSound(const AVFormatContext& file)
{
    return std::strcmp(file.iformat->name, "ogg") == 0;
}

// As av_read_frame, but without empty packets of sound: a decoder would take one for the end of its stream,
// and the reader of Ogg files calls some of them invalid.
inline int ReadFilledPacket(AVFormatContext& file, AVPacket& packet)
{
    for (int invalid = 0;; av_packet_unref(&packet)) {
        const int result = av_read_frame(&file, &packet);
        if (result == AVERROR_INVALIDDATA && HasGaplessSound(file) && ++invalid < 100) continue;
        if (result < 0 || packet.size > 0 ||
            file.streams[packet.stream_index]->codecpar->codec_type != AVMEDIA_TYPE_AUDIO)
            return result;
    }
}
