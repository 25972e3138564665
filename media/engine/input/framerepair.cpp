#include "media/engine/input/framerepair.h"

#include <algorithm>
#include <cmath>

void IgnoreUnusedAlpha(AVFrame& frame)
{
    // Each of these has the same order of bytes without alpha.
    static constexpr struct
    {
        AVPixelFormat format, opaque;
        int alpha; // the place of the byte
    } kinds[] = {{AV_PIX_FMT_BGRA, AV_PIX_FMT_BGR0, 3},
                 {AV_PIX_FMT_RGBA, AV_PIX_FMT_RGB0, 3},
                 {AV_PIX_FMT_ARGB, AV_PIX_FMT_0RGB, 0},
                 {AV_PIX_FMT_ABGR, AV_PIX_FMT_0BGR, 0}};
    const auto kind =
        std::ranges::find(kinds, frame.format, [](const auto& each) { return int(each.format); });
    if (kind == std::end(kinds)) return;
    // A picture that really is transparent is usually black as well.
    bool hasColor = false;
    for (int y = 0; y < frame.height; ++y) {
        const uint8_t* const row = frame.data[0] + ptrdiff_t(y) * frame.linesize[0];
        for (int x = 0; x < frame.width; ++x) {
            const uint8_t* const pixel = row + ptrdiff_t(x) * 4;
            if (pixel[kind->alpha]) return;
            hasColor = hasColor || pixel[1] || pixel[2] || pixel[3 - kind->alpha];
        }
    }
    if (hasColor) frame.format = kind->opaque;
}

int KeepShapeOfFilm(const AVStream& stream, AVFrame& frame)
{
    const int width = stream.codecpar->width, height = stream.codecpar->height;
    if (width <= 0 || height <= 0 || frame.width <= 0 || frame.height <= 0) return 0;
    const double wanted = double(width) / height, present = double(frame.width) / frame.height;
    constexpr double leastDifference = 1.02; // some decoders add a few rows
    if (std::max(wanted / present, present / wanted) < leastDifference) return 0;
    const auto even = [](double side) { return int(std::lround(side / 2)) * 2; };
    const FramePtr whole = NewFrame();
    whole->width = std::max(even(frame.height * wanted), frame.width);
    whole->height = std::max(even(frame.width / wanted), frame.height);
    whole->format = frame.format;
    int result = av_frame_get_buffer(whole.get(), 0);
    if (result >= 0) result = av_frame_copy_props(whole.get(), &frame);
    const auto middle = [](int room) { return room / 4 * 2; };
    if (result >= 0)
        result =
            AddBars(frame, middle(whole->width - frame.width), middle(whole->height - frame.height), *whole);
    if (result < 0) return result;
    av_frame_unref(&frame);
    av_frame_move_ref(&frame, whole.get());
    return 0;
}

int AddBars(const AVFrame& picture, int left, int top, AVFrame& target)
{
    const auto format = AVPixelFormat(target.format);
    const ptrdiff_t strides[4] = {target.linesize[0], target.linesize[1], target.linesize[2],
                                  target.linesize[3]};
    const int result =
        av_image_fill_black(target.data, strides, format, target.color_range, target.width, target.height);
    if (result < 0) return result;
    const FramePtr part = NewFrame();
    if (av_frame_ref(part.get(), &target) < 0) return AVERROR(ENOMEM);
    part->crop_left = left;
    part->crop_top = top;
    part->crop_right = target.width - left - picture.width;
    part->crop_bottom = target.height - top - picture.height;
    const int cropped = av_frame_apply_cropping(part.get(), AV_FRAME_CROP_UNALIGNED);
    return cropped < 0 ? cropped : av_frame_copy(part.get(), &picture);
}
