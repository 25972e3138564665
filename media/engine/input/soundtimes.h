// Works around unreliable sound packets in some formats.
#pragma once

#include <cstring>

#include "media/engine/ffmpeg.h"

// Ogg files store no times for packets and have no gaps. The libraries calculate the times from the packets'
// lengths, which makes them jump if a length is unusual.
inline bool HasGaplessSound(const AVFormatContext& file)
{
    return std::strcmp(file.iformat->name, "ogg") == 0;
}

// Works like av_read_frame, but skips empty packets. A decoder would take them for the end of the stream or
// for damage, and the reader of Ogg files reports some of them as invalid. In AVI files, they stand for
// pictures that are shown again.
inline int ReadFilledPacket(AVFormatContext& file, AVPacket& packet)
{
    for (int invalid = 0;; av_packet_unref(&packet)) {
        const int result = av_read_frame(&file, &packet);
        if (result == AVERROR_INVALIDDATA && HasGaplessSound(file) && ++invalid < 100) continue;
        if (result < 0 || packet.size > 0) return result;
        const AVMediaType type = file.streams[packet.stream_index]->codecpar->codec_type;
        if (type != AVMEDIA_TYPE_AUDIO && type != AVMEDIA_TYPE_VIDEO) return result;
    }
}
