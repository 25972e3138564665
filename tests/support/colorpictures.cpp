/*
 * Paints four plain quarters in memory and saves them as a bitmap file.
 */
#include "tests/support/colorpictures.h"

#include "common/drawing/imagefiles.h"
#include "common/drawing/images.h"

bool WriteQuarters(const CString& path, const std::array<uint32_t, 4>& colors)
{
    constexpr int width = 320, height = 180;
    std::vector<uint32_t> pixels;
    // The pixel at 200, 100 gets colour 1 * 2 + 1 = 3.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) pixels.push_back(colors[(y >= height / 2) * 2 + (x >= width / 2)]);
    // This bitmap uses the pixels in place, so the vector must outlive it.
    Gdiplus::Bitmap picture(width, height, width * 4, PixelFormat32bppRGB,
                            reinterpret_cast<BYTE*>(pixels.data()));
    return SaveImageAs(picture, "image/bmp", path);
}
