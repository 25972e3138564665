// A picture with at most 256 colours. Each pixel is an index in the palette.
#pragma once

#include <array>
#include <vector>

#include "common/drawing/images.h"
#include "editor/effects/pixels/pixelimage.h"

class PalettedImage
{
public:
    // All pixels are 0, and the palette has shades of grey from black to white. Empty for an invalid size.
    PalettedImage(int width, int height);

    int Width() const { return width; }
    int Height() const { return height; }
    uint8_t* Row(int y) { return indexes.data() + size_t(y) * width; }
    const uint8_t* Row(int y) const { return indexes.data() + size_t(y) * width; }

    PixelImage ToPixels() const;
    // The pixels of one colour can be transparent. Returns null for an empty picture.
    ImagePtr ToBitmap(int transparentIndex = -1) const;

    std::array<Pixel, 256> palette;

private:
    int width, height;
    std::vector<uint8_t> indexes;
};
