// Draws subtitles that are pictures on a transparent film, so that filters can lay it over another one.
#pragma once

#include "media/engine/ffmpeg.h"

class InputStream;

class SubtitleCanvas
{
public:
    explicit SubtitleCanvas(InputStream& stream);

    // Shows the subtitle from its time on. Null clears the canvas.
    void Show(const AVSubtitle* subtitle);
    // Called when the file has reached this time, in microseconds. Filters that wait for a picture get the
    // current one again.
    void KeepUp(int64_t time);
    // Removes the last subtitle when its time is over.
    void End();

    static constexpr AVPixelFormat pixelFormat = AV_PIX_FMT_RGB32;
    int width, height;

private:
    void Paint(const AVSubtitleRect& rectangle);
    void Send(int64_t time);

    InputStream& stream;
    FramePtr picture;
    // In the time base of the stream.
    int64_t sentAt = INT64_MIN;
    int64_t shownUntil = 0;
};
