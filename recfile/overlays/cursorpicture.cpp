/*
 * Turns a file into pixels that can replace a recorded cursor. Windows renders icons and cursors
 * at a fixed size, and their opacity is worked out from two renderings. Other pictures go through
 * the general image loader and are shrunk if a side is too long.
 */
#include "recfile/overlays/cursorpicture.h"

#include <algorithm>

#include "common/drawing/fitting.h"
#include "common/drawing/pictureheader.h"
#include "common/files/paths.h"
#include "common/text/textcase.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "recfile/overlays/dibcanvas.h"
#include "recfile/overlays/recordingoverlays.h"

namespace {

constexpr int LargestSide = 256, IconSide = 128, LargestIconSide = 1024;

// Draws the icon on black and on white. The difference between both results gives the transparency.
PixelPicture PictureOfIcon(HICON icon)
{
    const DibCanvas black({IconSide, IconSide}), white({IconSide, IconSide});
    std::ranges::fill(white.Pixels(), 0xFFFFFF);
    // Step 0 draws the first frame of an animated cursor. The black canvas isn't filled, because a
    // new bitmap starts with zeros.
    for (const HDC dc : {HDC(black), HDC(white)})
        DrawIconEx(dc, 0, 0, icon, IconSide, IconSide, 0, nullptr, DI_NORMAL);
    GdiFlush();
    PixelPicture picture{IconSide, IconSide};
    for (size_t i = 0; i < black.Pixels().size(); ++i) {
        const auto part = [&](const DibCanvas& canvas, int shift) {
            return int(canvas.Pixels()[i] >> shift & 255);
        };
        // A half-transparent red gives green 0 on black and 127 on white, so its opacity is 128.
        // Pixels that invert the background are darker on white, and `max` makes them opaque.
        const int opacity = 255 - std::max(part(white, 8) - part(black, 8), 0);
        uint32_t pixel = uint32_t(opacity) << 24;
        // The colours on black are already multiplied by the opacity, so this divides them again:
        // red 128 at opacity 128 becomes 255.
        for (const int shift : {0, 8, 16})
            pixel |= std::min(part(black, shift) * 255 / std::max(opacity, 1), 255) << shift;
        picture.pixels.push_back(pixel);
    }
    return picture;
}

} // namespace

PixelPicture LoadCursorPicture(const CString& path)
{
    const int kind = FindStringInArrayEx(CStringArray{".ico", ".cur", ".ani"}, GetFileExtension(path), true);
    if (kind >= 0) {
        const auto header = ReadPictureHeader(ReadWholeFile(path).value_or(""));
        // Judges the size by the header, before Windows loads the whole file.
        if (!header || header->width > LargestIconSide || header->height > 2 * LargestIconSide) return {};
        const Owner<HICON, DestroyIcon> icon(
            HICON(LoadImageW(nullptr, Wide(path).c_str(), kind == 0 ? IMAGE_ICON : IMAGE_CURSOR, IconSide,
                             IconSide, LR_LOADFROMFILE)));
        return icon ? PictureOfIcon(icon) : PixelPicture();
    }
    ImagePtr image = LoadImageFromFile(path);
    if (image && std::max(image->GetWidth(), image->GetHeight()) > LargestSide) {
        const CRect fitted =
            FitInto(CSize(image->GetWidth(), image->GetHeight()), {0, 0, LargestSide, LargestSide});
        image = ResizeImage(image.get(), fitted.Width(), fitted.Height());
    }
    // A null image ends here as an empty picture.
    return ToPixelPicture(image.get());
}
