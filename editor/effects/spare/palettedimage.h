// A picture of at most 256 colours, each pixel with the number of its own.
#pragma once

#include <array>
#include <vector>

#include "common/drawing/images.h"
#include "editor/effects/pixels/pixelimage.h"

class PalettedImage
{
public:
    // All pixels have the number 0; the colours are greys from black to white. Empty for a bad size.
    PalettedImage(int width, int height);

    int Width() const { return width; }
    int Height() const { return height; }
    uint8_t* Row(int y) { return indexes.data() + size_t(y) * width; }
    const uint8_t* Row(int y) const { return indexes.data() + size_t(y) * width; }

    PixelImage ToPixels() const;
    // The pixels of one colour can be transparent. Null for an empty picture.
    ImagePtr ToBitmap(int transparentIndex = -1) const;

    std::array<Pixel, 256> palette;

private:
    int width, height;
    std::vector<uint8_t> indexes;
};
