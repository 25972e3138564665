/*
 * Scales a decoded picture down by the whole factor that ShrinkingFactor gives for its size, and
 * moves the result into the caller's frame. Until that last step the frame is unchanged, so it
 * survives an error.
 */
#include "media/engine/input/framereducer.h"

#include "common/drawing/pictureheader.h"

bool FrameReducer::IsHuge(const AVStream& stream)
{
    return ShrinkingFactor(stream.codecpar->width, stream.codecpar->height) > 1;
}

int FrameReducer::Reduce(AVFrame& frame)
{
    const int factor = ShrinkingFactor(frame.width, frame.height);
    if (factor == 1) return 0;
    // Rounds down to even sides of at least 2: 8190 with factor 4 gives 2047, then 2046.
    const auto even = [=](int side) { return std::max(side / factor / 2 * 2, 2); };
    const FramePtr smaller = NewFrame();
    smaller->width = even(frame.width);
    smaller->height = even(frame.height);
    const auto format = AVPixelFormat(frame.format);
    // Numbers of colours have no average.
    const bool hasColors =
        !(av_pix_fmt_desc_get(format)->flags & (AV_PIX_FMT_FLAG_PAL | AV_PIX_FMT_FLAG_BITSTREAM));
    smaller->format = hasColors ? format : AV_PIX_FMT_BGRA;
    // The library reuses the old context or frees it, so the pointer must give up its ownership
    // first.
    scaler.reset(sws_getCachedContext(scaler.release(), frame.width, frame.height, format, smaller->width,
                                      smaller->height, AVPixelFormat(smaller->format), SWS_AREA, nullptr,
                                      nullptr, nullptr));
    int result = scaler ? sws_scale_frame(scaler.get(), smaller.get(), &frame) : AVERROR(ENOMEM);
    if (result >= 0) result = av_frame_copy_props(smaller.get(), &frame);
    if (result < 0) return result;
    av_frame_unref(&frame);
    av_frame_move_ref(&frame, smaller.get());
    return 0;
}
