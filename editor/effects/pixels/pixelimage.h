// A picture with 32 bits per pixel in memory. It either owns its pixels or refers to those of a decoder, a
// DIB section or another image. Any number of threads may read the same picture.
#pragma once

#include <cstddef>
#include <memory>

#include "editor/effects/pixels/geometry.h"
#include "editor/effects/pixels/pixel.h"

class PixelImage
{
public:
    PixelImage() = default;
    // The pixels aren't initialised. The image is empty if the size is invalid or far too large.
    PixelImage(int width, int height, bool hasAlpha = false);
    // Uses existing rows. `stride` is their distance in bytes, negative for bottom-up ones.
    PixelImage(void* topRow, int width, int height, ptrdiff_t stride, bool hasAlpha = false);
    static PixelImage Filled(int width, int height, Pixel color); // has alpha only if the colour isn't opaque
    PixelImage(PixelImage&& other) noexcept { *this = std::move(other); }
    PixelImage& operator=(PixelImage&& other) noexcept;

    bool IsValid() const { return first; }
    int Width() const { return width; }
    int Height() const { return height; }
    PixelRect Bounds() const { return {0, 0, width, height}; }
    ptrdiff_t Stride() const { return step * ptrdiff_t(sizeof(Pixel)); }
    // Without alpha, the picture is opaque and the fourth bytes are ignored. GDI sets them to 0.
    bool HasAlpha() const { return hasAlpha; }

    Pixel* Row(int y) { return first + y * step; }
    const Pixel* Row(int y) const { return first + y * step; }
    // Returns the pixel with the alpha that applies.
    Pixel At(int x, int y) const { return hasAlpha ? Row(y)[x] : Row(y)[x] | opaqueBlack; }
    // Draws a colour over the pixel.
    void Cover(Pixel& pixel, Pixel color) const
    {
        pixel = hasAlpha ? AlphaBlendOver(pixel, color) : Mix(pixel, color, Alpha(color)) | opaqueBlack;
    }

    // Refers to the pixels inside the rectangle without copying them. Use it for cropping and clipping.
    PixelImage Part(const PixelRect& rect);
    const PixelImage Part(const PixelRect& rect) const { return const_cast<PixelImage*>(this)->Part(rect); }
    // The copy owns its pixels, and its fourth bytes contain the alpha.
    PixelImage Copy() const { return Copy(hasAlpha); }
    PixelImage Copy(bool withAlpha) const;

    void Clear(Pixel color);                       // replaces all pixels
    void Fill(const PixelRect& rect, Pixel color); // draws over them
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
    ptrdiff_t step = 0; // distance between rows in pixels
    bool hasAlpha = false;
};

using SharedImage = std::shared_ptr<const PixelImage>;
