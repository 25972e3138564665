// Corrects which H.263 frames are key frames. The libraries mark all of them when they read a format that has
// no list of key frames.
#pragma once

#include "media/engine/ffmpeg.h"

inline void CorrectKeyFrameFlag(AVPacket& packet, AVCodecID codec)
{
    if (codec != AV_CODEC_ID_H263 || packet.size < 8) return;
    const uint64_t header = AV_RB64(packet.data);
    const auto bits = [=](int first, int count) {
        return header >> (64 - first - count) & ((1 << count) - 1);
    };
    // The usual headers have one bit for the type. The extended ones, with the size 7, have three bits,
    // before which further fields may lie.
    const bool isExtended = bits(35, 3) == 7, hasFields = bits(38, 3) == 1;
    const bool isKey = isExtended ? bits(hasFields ? 59 : 41, 3) == 0 : bits(38, 1) == 0;
    packet.flags = isKey ? packet.flags | AV_PKT_FLAG_KEY : packet.flags & ~AV_PKT_FLAG_KEY;
}
