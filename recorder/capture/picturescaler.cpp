/*
 * Copies the screen part unscaled into its own bitmap, scales that into a pooled frame, and copies
 * the result to its place in the picture.
 */
#include "recorder/capture/picturescaler.h"

#include <cstring>

#include "media/engine/libraries.h"

bool PictureScaler::Grab(HDC screen, const CRect& part, const DibCanvas& picture, const CRect& place)
{
    if (InitFFmpegLibraries() != 0) return false;
    // The bitmap is kept between calls and replaced only when the part's size changes.
    if (!whole || whole->Size() != part.Size()) whole.emplace(part.Size());
    if (!BitBlt(*whole, 0, 0, part.Width(), part.Height(), screen, part.left, part.top, SRCCOPY))
        return false;
    const auto* const pixels = reinterpret_cast<const BYTE*>(whole->Pixels().data());
    const EncoderFrame source{pixels, part.Width(), part.Height(), part.Width() * 4};
    // The library also writes beside the rows.
    const FramePtr scaled = pool.Take(place.Width(), place.Height(), AV_PIX_FMT_BGR0);
    if (!scaled || ScaleFrameToBuffer(source, scaler, *scaled) < 0) return false;
    const std::span<uint32_t> target = picture.Pixels();
    // Rows are copied one by one, because those of the scaled frame can be longer than their
    // pixels, and the picture can be wider than the place. The place must lie within the picture.
    for (int row = 0; row < place.Height(); ++row)
        std::memcpy(&target[size_t(place.top + row) * picture.Size().cx + place.left],
                    scaled->data[0] + row * scaled->linesize[0], size_t(place.Width()) * 4);
    return true;
}
