/*
 * Paints bitmap subtitles on transparent frames of a fixed size and sends these to the filters of
 * the subtitle stream. Show draws a new frame and notes until when it is valid. KeepUp follows the
 * progress of the other streams: it clears the canvas when that time has come, and sends the
 * current frame again to filters that lack one. Times are compared in the time base of the stream.
 */
#include "media/engine/input/subtitlecanvas.h"

#include <algorithm>
#include <cstring>

#include "media/engine/input/inputfile.h"
#include "media/engine/log.h"

// If the decoder doesn't know the size, the largest width and height among the video streams are
// taken separately: 1920x800 and 1440x1080 give 1920x1080.
SubtitleCanvas::SubtitleCanvas(InputStream& stream)
    : width(stream.decoder->width), height(stream.decoder->height), stream(stream)
{
    if (width && height) return;
    for (auto& other : stream.file.streams)
        if (other->Type() == AVMEDIA_TYPE_VIDEO) {
            width = std::max(width, other->stream->codecpar->width);
            height = std::max(height, other->stream->codecpar->height);
        }
    if (!width || !height) {
        width = std::max(width, 720);
        height = std::max(height, 576);
    }
    Log(AV_LOG_INFO, "sub2video: using %dx%d canvas\n", width, height);
}

void SubtitleCanvas::Show(const AVSubtitle* subtitle)
{
    // A new frame each time, so that one sent earlier isn't painted over.
    picture = NewFrame();
    picture->format = pixelFormat;
    picture->width = width;
    picture->height = height;
    if (av_frame_get_buffer(picture.get(), 0) < 0) throw std::bad_alloc();
    std::memset(picture->data[0], 0, static_cast<size_t>(picture->linesize[0]) * height);

    // Without a subtitle, the empty canvas begins where the previous subtitle ended.
    int64_t start = shownUntil;
    shownUntil = INT64_MAX;
    if (subtitle) {
        for (unsigned i = 0; i < subtitle->num_rects; ++i) Paint(*subtitle->rects[i]);
        const auto timeAfter = [&](uint32_t milliseconds) {
            // With a pts of 2000000 and a delay of 500 ms, this is 2500000 microseconds, or 2500
            // in a time base of 1/1000.
            return av_rescale_q(subtitle->pts + milliseconds * int64_t{1000}, AV_TIME_BASE_Q,
                                stream.stream->time_base);
        };
        start = timeAfter(subtitle->start_display_time);
        if (subtitle->end_display_time != UINT32_MAX) shownUntil = timeAfter(subtitle->end_display_time);
    }
    Send(start);
}

void SubtitleCanvas::End()
{
    // INT64_MAX means that no end is known or the canvas is already clear.
    if (shownUntil != INT64_MAX) Show(nullptr);
}

void SubtitleCanvas::Paint(const AVSubtitleRect& rectangle)
{
    const int x = rectangle.x, y = rectangle.y, w = rectangle.w, h = rectangle.h;
    if (rectangle.type != SUBTITLE_BITMAP) return Log(AV_LOG_WARNING, "sub2video: non-bitmap subtitle\n");
    // Subtracting from the canvas size avoids the overflow that x + w could cause.
    if (x < 0 || y < 0 || w < 0 || h < 0 || w > width - x || h > height - y)
        return Log(AV_LOG_WARNING, "sub2video: rectangle overflowing\n");
    const auto palette = reinterpret_cast<const uint32_t*>(rectangle.data[1]);
    for (int line = 0; line < h; ++line) {
        const uint8_t* from = rectangle.data[0] + ptrdiff_t{line} * rectangle.linesize[0];
        uint8_t* to = picture->data[0] + ptrdiff_t{y + line} * picture->linesize[0];
        std::transform(from, from + w, reinterpret_cast<uint32_t*>(to) + x,
                       [palette](uint8_t index) { return palette[index]; });
    }
}

void SubtitleCanvas::Send(int64_t time)
{
    sentAt = time;
    picture->pts = time;
    for (FilterInput* filter : stream.filters) filter->Send(*picture, true);
}

void SubtitleCanvas::KeepUp(int64_t time)
{
    // There may still be a subtitle that starts exactly now.
    const int64_t now = av_rescale_q(time, AV_TIME_BASE_Q, stream.stream->time_base) - 1;
    // Filters get no repeated picture for a time that was already sent.
    if (now <= sentAt) return;
    if (now >= shownUntil) Show(nullptr);
    const auto isMissing = [](const FilterInput* filter) { return filter->FailedRequests() > 0; };
    if (picture && std::ranges::any_of(stream.filters, isMissing)) Send(now);
}
