// A picture of 32 bits in memory: frames, the canvas, masks and patterns. It owns its pixels or borrows those
// of a decoder, a DIB section or another image. Any number of threads may read one at the same time.
#pragma once

#include <cstddef>
#include <memory>

#include "editor/effects/pixels/geometry.h"
#include "editor/effects/pixels/pixel.h"

class PixelImage
{
public:
    PixelImage() = default;
    // The pixels have no values yet. Empty for a size that is not positive or absurdly large.
    PixelImage(int width, int height, bool hasAlpha = false);
    // Borrows rows that lie `stride` bytes apart; it is negative when the bottom row comes first in memory.
    PixelImage(void* topRow, int width, int height, ptrdiff_t stride, bool hasAlpha = false);
    static PixelImage Filled(int width, int height, Pixel color); // has alpha unless the colour is opaque
    PixelImage(PixelImage&& other) noexcept { *this = std::move(other); }
    PixelImage& operator=(PixelImage&& other) noexcept;

    bool IsValid() const { return first; }
    int Width() const { return width; }
    int Height() const { return height; }
    PixelRect Bounds() const { return {0, 0, width, height}; }
    ptrdiff_t Stride() const { return step * ptrdiff_t(sizeof(Pixel)); }
    // Without it the picture is opaque, whatever the fourth bytes hold: GDI leaves them 0.
    bool HasAlpha() const { return hasAlpha; }

    Pixel* Row(int y) { return first + y * step; }
    const Pixel* Row(int y) const { return first + y * step; }
    // With the alpha that counts.
    Pixel At(int x, int y) const { return hasAlpha ? Row(y)[x] : Row(y)[x] | opaqueBlack; }
    // Lays a colour over the pixel.
    void Cover(Pixel& pixel, Pixel color) const
    {
        pixel = hasAlpha ? AlphaBlendOver(pixel, color) : Mix(pixel, color, Alpha(color)) | opaqueBlack;
    }

    // Borrows what the rectangle holds of this image: a crop that costs nothing, or a clip for drawing.
    PixelImage Part(const PixelRect& rect);
    const PixelImage Part(const PixelRect& rect) const { return const_cast<PixelImage*>(this)->Part(rect); }
    // Owns its pixels, and their fourth bytes are true alphas.
    PixelImage Copy() const { return Copy(hasAlpha); }
    PixelImage Copy(bool withAlpha) const;

    void Clear(Pixel color);                       // replaces every pixel
    void Fill(const PixelRect& rect, Pixel color); // lays the colour over them
    void Flip(bool leftToRight, bool topToBottom);
    PixelImage TurnedClockwise() const;

private:
    struct Release
    {
        void operator()(Pixel* memory) const;
        size_t count;
    };

    std::unique_ptr<Pixel, Release> memory{nullptr, {0}};
    Pixel* first = nullptr;
    int width = 0, height = 0;
    ptrdiff_t step = 0; // pixels from one row to the next
    bool hasAlpha = false;
};

using SharedImage = std::shared_ptr<const PixelImage>;
