#include "editor/project/files/cursorpng.h"

#include "common/drawing/imagefiles.h"

CString EncodeCursorPng(const OverlayPicture& picture)
{
    std::vector<uint32_t> pixels = picture.pixels;
    Gdiplus::Bitmap image(picture.width, picture.height, picture.width * 4, PixelFormat32bppARGB,
                          reinterpret_cast<BYTE*>(pixels.data()));
    return EncodeImageAs(image, "image/png");
}

OverlayPicture DecodeCursorPng(std::string_view bytes)
{
    const ImagePtr image = LoadImageFromBytes(std::as_bytes(std::span(bytes)));
    BitmapPixels read;
    if (!image || !CopyBitmapPixels(*image, PixelFormat32bppARGB, read)) return {};
    const auto* const first = reinterpret_cast<const uint32_t*>(read.bytes.data());
    return {read.width, read.height, {first, first + read.width * read.height}};
}
