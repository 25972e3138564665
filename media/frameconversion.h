// Pictures between the libraries' frames and GDI+ bitmaps.
#pragma once

#include <mutex>

#include "common/drawing/images.h"
#include "media/engine/ffmpeg.h"

// Turns frames into another size or pixel format on several cores. It prepares itself for the first frame and
// again whenever the next one is of another kind. Any number of threads may use one.
class FrameScaler
{
public:
    // The target says what is wanted and where its pixels go. 0 or a negative code.
    int Scale(const AVFrame& source, AVFrame& target);
    // Whether size, format and the meaning of the colours are the same, so that there is nothing to do.
    static bool AreAlike(const AVFrame& one, const AVFrame& other) { return KindOf(one) == KindOf(other); }

private:
    struct Kind
    {
        int width = 0, height = 0, format = -1;
        AVColorSpace matrix = AVCOL_SPC_UNSPECIFIED;
        bool fullRange = false;
        bool operator==(const Kind&) const = default;
    };
    static Kind KindOf(const AVFrame& frame);
    int Prepare(const Kind& source, const Kind& target);

    std::unique_ptr<std::mutex> lock = std::make_unique<std::mutex>(); // of what follows
    ScalerPtr context;
    Kind from, to;
};

// Memory for frames, which is used again when they are gone: fresh memory takes Windows longer than most work
// on a frame. Any number of threads may use one.
class FramePool
{
public:
    // Null when memory is short.
    FramePtr Take(int width, int height, AVPixelFormat format);

private:
    std::mutex lock;
    std::unique_ptr<AVBufferPool, ReleaseByAddress<av_buffer_pool_uninit>> pool;
    int pooledSize = 0;
};

// Turns a film's frames into bitmaps. Their memory is used again when they are gone: fresh memory takes
// Windows longer than the whole conversion.
class BitmapConverter
{
public:
    // A new upright bitmap of 32 bits with alpha, in the colours that the frame's matrix and range mean. Its
    // pixels are square; those of the frame have the given width by their height. -2 when there can be none.
    int FrameToGdiplusBitmap(const AVFrame& frame, ImagePtr& bitmap, double pixelShape = 1);

private:
    FrameScaler scaler;
    std::unique_ptr<AVBufferPool, ReleaseByAddress<av_buffer_pool_uninit>> pool;
    size_t pooledSize = 0;
};

// Gives rows of blue, green, red and alpha in the frame's size. Each needs room for a multiple of 8 pixels,
// and 64 bytes must follow the last. 0 or a negative code.
int ScaleFrameToPixels(const AVFrame& frame, FrameScaler& scaler, BYTE* rows, int stride);
// The same for pictures as most films have them, without a scaler and without more room than the pixels take.
// False for others.
bool ConvertFilmPicture(const AVFrame& frame, BYTE* rows, int stride);

// Rows of 4 bytes a pixel (blue, green, red and one that does not matter), the first row on top.
struct EncoderFrame
{
    const BYTE* data = nullptr;
    int width = 0, height = 0;
    int stride = 0; // bytes from one row to the next
    int stream = 0; // of the output that gets it
};
// Scales them into the target's planes. -1 without pixels, another negative value when it cannot be done.
int ScaleFrameToBuffer(const EncoderFrame& picture, FrameScaler& scaler, AVFrame& target);
