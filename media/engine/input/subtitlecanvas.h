// Draws the picture subtitles of a stream on a transparent film, for filters that lay it over another one.
#pragma once

#include "media/engine/ffmpeg.h"

class InputStream;

class SubtitleCanvas
{
public:
    explicit SubtitleCanvas(InputStream& stream);

    // Shows the subtitle from its time on; null clears the canvas.
    void Show(const AVSubtitle* subtitle);
    // The file has come to this time (microseconds). Filters that wait for a picture get the present one
    // again.
    void KeepUp(int64_t time);
    // The last subtitle goes when its time is over.
    void End();

    static constexpr AVPixelFormat pixelFormat = AV_PIX_FMT_RGB32;
    int width, height;

private:
    void Paint(const AVSubtitleRect& rectangle);
    void Send(int64_t time);

    InputStream& stream;
    FramePtr picture;
    // In the stream's time base.
    int64_t sentAt = INT64_MIN;
    int64_t shownUntil = 0;
};
