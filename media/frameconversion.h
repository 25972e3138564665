// Converts between the libraries' frames and GDI+ bitmaps.
#pragma once

#include <functional>
#include <mutex>

#include "common/drawing/images.h"
#include "common/drawing/rowbands.h"
#include "media/engine/ffmpeg.h"

// Converts frames to another size or pixel format on several cores. HDR films get the colours of an ordinary
// screen. It adapts itself when the format of the frames changes. Any number of threads may use the same
// object.
class FrameScaler
{
public:
    // The target contains the wanted size and format, and the memory for the pixels. Returns 0 or a negative
    // code.
    int Scale(const AVFrame& source, AVFrame& target);
    // Returns whether both have the same size, format and colour space, so that no conversion is needed.
    static bool AreAlike(const AVFrame& one, const AVFrame& other) { return KindOf(one) == KindOf(other); }

private:
    struct Kind
    {
        int width = 0, height = 0, format = -1;
        AVColorSpace matrix = AVCOL_SPC_UNSPECIFIED;
        bool fullRange = false;
        bool hasScreenColors = true; // neither HDR nor the wide colours of BT.2020
        bool operator==(const Kind&) const = default;
    };
    static Kind KindOf(const AVFrame& frame);
    int Prepare(const Kind& source, const Kind& target);
    int ScaleHdr(const AVFrame& source, AVFrame& target);
    int Convert(const AVFrame& source, AVFrame& target);

    std::unique_ptr<std::mutex> lock = std::make_unique<std::mutex>(); // protects the following members
    ScalerPtr context;
    Kind from, to;
};

// Reuses the memory of frames, because Windows takes longer to provide new memory than most operations on a
// frame take. Any number of threads may use the same object.
class FramePool
{
public:
    // Returns null if there isn't enough memory.
    FramePtr Take(int width, int height, AVPixelFormat format);

private:
    std::mutex lock;
    std::unique_ptr<AVBufferPool, ReleaseByAddress<av_buffer_pool_uninit>> pool;
    int pooledSize = 0;
};

// Converts a film's frames to bitmaps. It reuses their memory, because Windows takes longer to provide new
// memory than the whole conversion takes.
class BitmapConverter
{
public:
    // Creates an upright bitmap of 32 bits with alpha and square pixels. It respects the frame's colour
    // matrix and range. `pixelShape` is the width of the frame's pixels divided by their height. Returns -2
    // if it fails.
    int FrameToGdiplusBitmap(const AVFrame& frame, ImagePtr& bitmap, double pixelShape = 1);

private:
    FrameScaler scaler;
    std::unique_ptr<AVBufferPool, ReleaseByAddress<av_buffer_pool_uninit>> pool;
    size_t pooledSize = 0;
};

// Writes rows of blue, green, red and alpha in the size of the frame. Each row needs room for a multiple of 8
// pixels, and 64 more bytes must follow the last one. Returns 0 or a negative code.
int ScaleFrameToPixels(const AVFrame& frame, FrameScaler& scaler, BYTE* rows, int stride);
// Does the same for the most common pixel formats, also of HDR films, without a scaler and additional room.
// Returns false for other formats.
bool ConvertYuvPicture(const AVFrame& frame, BYTE* rows, int stride);

// Returns a function for ConversionEngine::convertHdr.
std::function<bool(const AVFrame& picture, AVFrame& pixels)> HdrConverter();

// Rows with 4 bytes per pixel (blue, green, red and an unused one), starting with the top row.
struct EncoderFrame
{
    const BYTE* data = nullptr;
    int width = 0, height = 0;
    int stride = 0; // bytes from one row to the next
    int stream = 0; // index in the output
};
// Scales the picture into the target's planes. Returns -1 if there are no pixels, and another negative value
// after a failure.
int ScaleFrameToBuffer(const EncoderFrame& picture, FrameScaler& scaler, AVFrame& target);
// Does the same for a picture that differs from the former one only in these rows, whose conversion `former`
// is. Returns false if the picture needs a scaler.
bool ConvertChangedRows(const EncoderFrame& picture, const RowBands& changed, const AVFrame& former,
                        AVFrame& target);
