#include "common/images.h"

#include <shlwapi.h>

#include "framework/file.h"
#include "framework/resources.h"

namespace {

void ReleaseStream(IStream* stream)
{
    stream->Release();
}
using Stream = Owner<IStream*, ReleaseStream>;

// Metafiles are lists of drawing calls: they are played once, in their own size.
ImagePtr DrawMetafile(IStream* stream)
{
    Gdiplus::Image metafile(stream);
    if (metafile.GetType() != Gdiplus::ImageTypeMetafile) return nullptr;
    auto bitmap = std::make_unique<Gdiplus::Bitmap>(metafile.GetWidth(), metafile.GetHeight());
    if (bitmap->GetLastStatus() != Gdiplus::Ok) return nullptr;
    Gdiplus::Graphics graphics(bitmap.get());
    DrawImageOnGraphics(graphics, &metafile, 0, 0, bitmap->GetWidth(), bitmap->GetHeight());
    return bitmap;
}

} // namespace

ImagePtr LoadImageFromFile(std::string_view path)
{
    const std::optional<CString> content = ReadWholeFile(path);
    return content ? LoadImageFromBytes(std::as_bytes(std::span(*content))) : nullptr;
}

ImagePtr LoadImageFromBytes(std::span<const std::byte> bytes)
{
    // GDI+ reads on while the picture lives, and keeps the stream.
    const Stream stream(SHCreateMemStream(reinterpret_cast<const BYTE*>(bytes.data()), UINT(bytes.size())));
    if (!stream) return nullptr;
    auto image = std::make_unique<Gdiplus::Bitmap>(stream);
    if (image->GetLastStatus() == Gdiplus::Ok) return image;
    IStream_Reset(stream);
    return DrawMetafile(stream);
}

ImagePtr LoadImageFromResource(int id, const wchar_t* type)
{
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
    if (image) graphics.DrawImage(image, x, y, width, height);
}
