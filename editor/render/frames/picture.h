// A picture between its source and the screen or a file. It never changes, so threads can share it. A film's
// picture stays in the format of its decoder until pixels are needed, so that an encoder may use it directly.
#pragma once

#include <mutex>
#include <vector>

#include "editor/effects/pixels/pixelimage.h"

struct AVFrame;
class FrameScaler;

// Something over a picture that effects don't change, such as the pressed keys over a recording.
struct PictureOverlay
{
    SharedImage image;
    FloatRect place; // in percent of the picture
};

class Picture
{
public:
    explicit Picture(SharedImage pixels, std::vector<PictureOverlay> overlays = {});
    // The pictures of a film share a scaler. `pixelShape` is the width of a pixel divided by its height.
    Picture(const AVFrame& frame, std::shared_ptr<FrameScaler> scaler, double pixelShape = 1);

    int Width() const;
    int Height() const;
    int WidthInSquarePixels() const;
    bool HasAlpha() const;
    // Returns null for a picture that was not decoded from a film.
    const AVFrame* Decoded() const { return decoded.get(); }
    // Returns an empty image if there isn't enough memory.
    SharedImage Pixels() const;
    // They aren't part of the pixels.
    const std::vector<PictureOverlay>& Overlays() const { return overlays; }
    // Copies the pixels to an image of this size. That is faster than calling Pixels and copying the result.
    void CopyTo(PixelImage& target) const;

private:
    bool Convert(PixelImage& target) const;

    std::shared_ptr<AVFrame> decoded;
    std::shared_ptr<FrameScaler> scaler;
    double pixelShape = 1;
    std::vector<PictureOverlay> overlays;
    mutable std::mutex lock;
    mutable SharedImage pixels; // for a decoded picture, protected by the lock
};

using SharedPicture = std::shared_ptr<const Picture>;

SharedPicture PictureOf(PixelImage image);
