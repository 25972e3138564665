// Draws subtitles that are pictures on transparent frames, so that filters can lay them over a film.
#pragma once

#include "media/engine/ffmpeg.h"

class InputStream;

class SubtitleCanvas
{
public:
    explicit SubtitleCanvas(InputStream& stream);

    // Shows the subtitle from its time on. Null clears the canvas.
    void Show(const AVSubtitle* subtitle);
    // Call this when the other streams have been read up to this time, in microseconds. A film has many
    // pictures while one subtitle is shown, so filters that need the next one get the current subtitle again.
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
