/*
 * Loads pictures from files, memory and resources, and draws, scales and copies them. Nearly all
 * loading ends in Load, which reads the header before any decoder runs and uses it to reject
 * unknown data, to reserve memory and to choose between LoadSmaller and GDI+ at full size.
 * Metafiles have no such header and are drawn into a bitmap instead. The finished pictures don't
 * depend on the bytes they were loaded from, so callers may free these at once.
 */
#include "common/drawing/images.h"

#include <shlwapi.h>

#include <algorithm>

#include "common/drawing/hugepictures.h"
#include "common/drawing/imagefiles.h"
#include "common/drawing/pictureheader.h"
#include "framework/file.h"
#include "framework/memoryshare.h"
#include "framework/resources.h"

using namespace std::string_view_literals;

namespace {

// Gives Release the form of a plain function, which can be a template argument.
void ReleaseStream(IStream* stream)
{
    stream->Release();
}
using Stream = Owner<IStream*, ReleaseStream>;

// GDI+ keeps the stream and reads from it as long as the picture exists.
Stream StreamOf(std::string_view file)
{
    // SHCreateMemStream copies the bytes, so the stream stays valid after `file` is gone.
    return Stream(SHCreateMemStream(reinterpret_cast<const BYTE*>(file.data()), UINT(file.size())));
}

bool IsMetafile(std::string_view file)
{
    // The suffix sv keeps the zeros in these texts; a plain literal would end at the first one.
    // The size is checked before substr, which throws if its start lies behind the end.
    return file.starts_with("\xD7\xCD\xC6\x9A") || file.starts_with("\1\0\x09\0"sv) ||
           (file.starts_with("\1\0\0\0"sv) && file.size() > 44 && file.substr(40, 4) == " EMF");
}

// Metafiles are lists of drawing commands, which this function draws once at their own size.
ImagePtr DrawMetafile(IStream* stream)
{
    // The metafile reads from the stream while it is drawn, so the caller must keep the stream
    // until this function returns.
    Gdiplus::Image metafile(stream);
    if (metafile.GetType() != Gdiplus::ImageTypeMetafile) return nullptr;
    // A metafile of 10000 x 8000 has 80 million pixels, gets the factor 2 and is drawn at 5000 x
    // 4000.
    const int factor = ShrinkingFactor(metafile.GetWidth(), metafile.GetHeight());
    auto bitmap =
        std::make_unique<Gdiplus::Bitmap>(metafile.GetWidth() / factor, metafile.GetHeight() / factor);
    if (bitmap->GetLastStatus() != Gdiplus::Ok) return nullptr;
    Gdiplus::Graphics graphics(bitmap.get());
    DrawImageOnGraphics(graphics, &metafile, 0, 0, bitmap->GetWidth(), bitmap->GetHeight());
    return bitmap;
}

} // namespace

static ImagePtr LoadInOwnSize(std::string_view file)
{
    // Leaving the function gives up only this reference; the bitmap holds its own.
    const Stream stream = StreamOf(file);
    if (!stream) return nullptr;
    auto image = std::make_unique<Gdiplus::Bitmap>(stream);
    return image->GetLastStatus() == Gdiplus::Ok ? std::move(image) : nullptr;
}

// `orientation` is that of the header.
static void SetUpright(Gdiplus::Bitmap& image, int orientation)
{
    using namespace Gdiplus;
    // Sorted by the Exif orientation, which starts at 1: orientation 6 is at index 5 and means a
    // quarter turn clockwise.
    constexpr RotateFlipType turns[] = {RotateNoneFlipNone, RotateNoneFlipX,  Rotate180FlipNone,
                                        Rotate180FlipX,     Rotate90FlipX,    Rotate90FlipNone,
                                        Rotate270FlipX,     Rotate270FlipNone};
    // Needs an orientation from 1 to 8. ReadTiff accepts no others.
    const RotateFlipType turn = turns[orientation - 1];
    if (turn == RotateNoneFlipNone) return;
    // This takes two steps because some versions of GDI+ mirror before they rotate.
    image.RotateFlip(RotateFlipType(turn & Rotate270FlipNone));
    // The lowest two bits of the value are the quarter turns and the third is the mirroring.
    // Orientation 5 gives Rotate90FlipX, which is 5: first 1, a quarter turn, then 4, the
    // mirroring.
    image.RotateFlip(RotateFlipType(turn & RotateNoneFlipX));
    image.RemovePropertyItem(PropertyTagOrientation); // a saved copy must not be rotated again
}

static ImagePtr Load(std::string_view file, bool isWhole)
{
    const std::optional<PictureHeader> header = ReadPictureHeader(file);
    if (!header) return IsMetafile(file) ? DrawMetafile(StreamOf(file)) : nullptr;
    // Declared outside the condition because `file` refers to its characters until the end. The
    // shortened file has only the first picture of an animated GIF.
    CString first; // must also have a mark for its end
    if (header->firstBytes) file = first = CString(file.substr(0, header->firstBytes)) + ';';
    const bool isHuge = !isWhole && ShrinkingFactor(header->width, header->height) > 1;
    // The decoder has a copy of the pixels, and so has the picture. Some decoders expand the smallest pixels.
    const double decoded = double(header->Pixels()) * (std::max(header->bits / 8.0, 2.0) + (isHuge ? 0 : 4));
    // A photo of 4000 x 3000 with 24 bits counts as 12 million times 3 + 4 bytes, so 84 MB, plus
    // the file. The limit of 1e15 keeps huge values within the range of int64_t. The object exists
    // until the picture is decoded and turned.
    const MemoryShare memory(int64_t(std::min(decoded, 1e15)) + std::ssize(file));
    if (!memory) return nullptr;
    ImagePtr image = isHuge ? LoadSmaller(file) : LoadInOwnSize(file);
    if (image) SetUpright(*image, header->orientation);
    return image;
}

ImagePtr LoadImageFromFile(std::string_view path)
{
    const std::optional<CString> content = ReadWholeFile(path, MemoryShare::ForFiles);
    return content ? Load(*content, false) : nullptr;
}

ImagePtr LoadWholeImage(std::string_view path)
{
    const std::optional<CString> content = ReadWholeFile(path, MemoryShare::ForFiles);
    return content ? Load(*content, true) : nullptr;
}

ImagePtr LoadImageFromBytes(std::span<const std::byte> bytes)
{
    return Load({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, false);
}

ImagePtr LoadImageFromResource(int id, const wchar_t* type)
{
    // Bitmap resources are stored without the file header by which Load would recognize them, so
    // GDI+ loads them itself.
    if (type != RT_BITMAP) return LoadImageFromBytes(LoadResourceBytes(id, type));
    auto image = std::make_unique<Gdiplus::Bitmap>(GetModuleHandleW(nullptr), MAKEINTRESOURCEW(id));
    return image->GetLastStatus() == Gdiplus::Ok ? std::move(image) : nullptr;
}

void DrawImageToDC(HDC dc, Gdiplus::Image* image, int x, int y, int width, int height)
{
    Gdiplus::Graphics graphics(dc);
    DrawImageOnGraphics(graphics, image, x, y, width, height);
}

void DrawImageOnGraphics(Gdiplus::Graphics& graphics, Gdiplus::Image* image, int x, int y, int width,
                         int height)
{
    // The size is always passed on, because GDI+ would otherwise scale the picture by its
    // resolution in dots per inch.
    if (image) graphics.DrawImage(image, x, y, width, height);
}

ImagePtr ResizeImage(Gdiplus::Image* image, int width, int height)
{
    if (!image) return nullptr;
    // A width or height of 0 gives an invalid bitmap, and so a null result.
    auto resized = std::make_unique<Gdiplus::Bitmap>(width, height);
    if (resized->GetLastStatus() != Gdiplus::Ok) return nullptr;
    Gdiplus::Graphics graphics(resized.get());
    graphics.SetInterpolationMode(Gdiplus::InterpolationModeHighQualityBicubic);
    Gdiplus::ImageAttributes attributes;
    attributes.SetWrapMode(Gdiplus::WrapModeTileFlipXY); // otherwise the edges would mix with what is outside
    graphics.DrawImage(image, Gdiplus::Rect(0, 0, width, height), 0, 0, image->GetWidth(), image->GetHeight(),
                       Gdiplus::UnitPixel, &attributes);
    return resized;
}

bool CopyBitmapPixels(Gdiplus::Bitmap& bitmap, Gdiplus::PixelFormat format, BitmapPixels& pixels)
{
    pixels.width = bitmap.GetWidth();
    pixels.height = bitmap.GetHeight();
    // Rounds up to whole groups of 32 bits: 5 pixels of 24 bits need 15 bytes and get 16.
    pixels.stride = (int(Gdiplus::GetPixelFormatSize(format)) * pixels.width + 31) / 32 * 4;
    pixels.bytes.resize(size_t(pixels.stride) * pixels.height);

    const Gdiplus::Rect all(0, 0, pixels.width, pixels.height);
    // With ImageLockModeUserInputBuf, GDI+ converts straight into this buffer. The positive stride
    // puts the top row first.
    Gdiplus::BitmapData data{
        UINT(pixels.width), UINT(pixels.height), pixels.stride, format, pixels.bytes.data(), 0};
    const UINT mode = Gdiplus::ImageLockModeRead | Gdiplus::ImageLockModeUserInputBuf;
    // Each successful lock needs its unlock; after a failed one there is nothing to unlock.
    return bitmap.LockBits(&all, mode, format, &data) == Gdiplus::Ok &&
           bitmap.UnlockBits(&data) == Gdiplus::Ok;
}
