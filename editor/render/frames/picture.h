// A picture on its way from a source to the screen or into a file. It is never changed, so threads share it.
// That of a film stays as its decoder gave it until somebody needs pixels: an encoder may take it as it is.
#pragma once

#include <mutex>

#include "editor/effects/pixels/pixelimage.h"

struct AVFrame;
class FrameScaler;

class Picture
{
public:
    explicit Picture(SharedImage pixels);
    // The pictures of one film share a scaler. Each pixel's width is `pixelShape` times its height.
    Picture(const AVFrame& frame, std::shared_ptr<FrameScaler> scaler, double pixelShape = 1);

    int Width() const;
    int Height() const;
    int WidthInSquarePixels() const;
    bool HasAlpha() const;
    // Null for a picture that never was anything but pixels.
    const AVFrame* Decoded() const { return decoded.get(); }
    // An empty image when memory is short.
    SharedImage Pixels() const;
    // The same into an image of this size, which is quicker than keeping them and copying.
    void CopyTo(PixelImage& target) const;

private:
    bool Convert(PixelImage& target) const;

    std::shared_ptr<AVFrame> decoded;
    std::shared_ptr<FrameScaler> scaler;
    double pixelShape = 1;
    mutable std::mutex lock;
    mutable SharedImage pixels; // of a decoded one under the lock
};

using SharedPicture = std::shared_ptr<const Picture>;

SharedPicture PictureOf(PixelImage image);
