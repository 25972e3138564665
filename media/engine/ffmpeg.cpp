/*
 * Wraps the libraries' allocation and error text calls, so that callers get an owned object or
 * std::bad_alloc, but never null.
 */
#include "media/engine/ffmpeg.h"

#include <new>

FramePtr NewFrame()
{
    FramePtr frame(av_frame_alloc());
    if (!frame) throw std::bad_alloc();
    return frame;
}

PacketPtr NewPacket()
{
    PacketPtr packet(av_packet_alloc());
    if (!packet) throw std::bad_alloc();
    return packet;
}

CString ErrorText(int code)
{
    char text[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(code, text, sizeof text);
    return text;
}
