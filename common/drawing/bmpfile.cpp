#include "common/drawing/bmpfile.h"

#include <cstdint>
#include <cstring>

#include "common/drawing/bitmap.h"
#include "framework/dc.h"
#include "framework/file.h"

namespace {

size_t RowBytes(int width, int bitsPerPixel)
{
    return (size_t(width) * bitsPerPixel + 31) / 32 * 4;
}

BITMAPINFOHEADER MakeHeader(int width, int height, int bitsPerPixel)
{
    return {sizeof(BITMAPINFOHEADER), width, height, 1, WORD(bitsPerPixel), BI_RGB};
}

BITMAPFILEHEADER MakeFileHeader(size_t tableBytes, size_t pixelBytes)
{
    const size_t start = sizeof(BITMAPFILEHEADER) + sizeof(BITMAPINFOHEADER) + tableBytes;
    return {0x4D42, DWORD(start + pixelBytes), 0, 0, DWORD(start)};
}

} // namespace

int DisplayDibDepth()
{
    const CClientDC screen(nullptr);
    const int bits = GetDeviceCaps(screen, PLANES) * GetDeviceCaps(screen, BITSPIXEL);
    return bits <= 1 ? 1 : bits <= 4 ? 4 : bits <= 8 ? 8 : 24;
}

CString BitmapToBmp(HBITMAP bitmap, int bitsPerPixel, bool topDown)
{
    const CSize size = BitmapSize(bitmap);
    if (size.cx == 0) return {};
    const size_t tableBytes = bitsPerPixel <= 8 ? sizeof(RGBQUAD) << bitsPerPixel : 0;
    const BITMAPFILEHEADER fileHeader = MakeFileHeader(tableBytes, RowBytes(size.cx, bitsPerPixel) * size.cy);
    const BITMAPINFOHEADER header = MakeHeader(size.cx, topDown ? -size.cy : size.cy, bitsPerPixel);

    // Two bytes before the file align the pixels to 4 bytes, as Windows requires.
    constexpr size_t front = 2;
    CString file(front + fileHeader.bfSize, '\0');
    std::memcpy(file.data() + front, &fileHeader, sizeof fileHeader);
    char* const dib = file.data() + front + sizeof fileHeader;
    std::memcpy(dib, &header, sizeof header);
    const int rows =
        GetDIBits(CClientDC(nullptr), bitmap, 0, size.cy, file.data() + front + fileHeader.bfOffBits,
                  reinterpret_cast<BITMAPINFO*>(dib), DIB_RGB_COLORS);
    if (rows != size.cy) return {};
    return file.erase(0, front);
}

bool WriteBmpFile(std::string_view path, int width, int height, int bitsPerPixel, std::string_view pixels)
{
    const BITMAPFILEHEADER fileHeader = MakeFileHeader(0, pixels.size());
    const BITMAPINFOHEADER header = MakeHeader(width, height, bitsPerPixel);
    CString file(reinterpret_cast<const char*>(&fileHeader), sizeof fileHeader);
    file.append(reinterpret_cast<const char*>(&header), sizeof header).append(pixels);
    return ReplaceWholeFile(path, file);
}
