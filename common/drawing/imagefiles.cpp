/*
 * Turns GDI+ pictures into the bytes of an image file and writes them to disk. Everything passes
 * through Encode, which saves into a memory stream and returns a copy of its content; an empty
 * text stands for failure on the whole way up. The callers differ only in how they find the
 * encoder: by MIME type, by CLSID or by the extension that the user chose. Pictures for GIF take a
 * detour through WithPalette first.
 */
#include "common/drawing/imagefiles.h"

#include <algorithm>
#include <cctype>

#include "common/drawing/imagingfactory.h"
#include "common/files/filedialogs.h"
#include "common/system/waiting.h"
#include "framework/file.h"
#include "framework/wide.h"

using Microsoft::WRL::ComPtr;

namespace {

// Returns a copy with the 256 colours that suit the picture best. GDI+ would use the same ones for all
// pictures, in which greys and gradients become plain areas.
ImagePtr WithPalette(Gdiplus::Bitmap& image)
{
    // Must come before the COM pointers, because locals are destroyed in reverse order and the
    // pointers have to be released while COM is still open.
    const ComSession session;
    const auto factory = NewImagingFactory();
    ComPtr<IWICBitmap> source;
    ComPtr<IWICPalette> palette;
    ComPtr<IWICFormatConverter> converter;
    BitmapPixels pixels;
    // The copy has no alpha channel, so the palette is chosen from the plain colours and
    // transparency is lost.
    if (!factory || !CopyBitmapPixels(image, PixelFormat32bppRGB, pixels) ||
        FAILED(factory->CreateBitmapFromMemory(pixels.width, pixels.height, GUID_WICPixelFormat32bppBGR,
                                               pixels.stride, UINT(pixels.bytes.size()),
                                               reinterpret_cast<BYTE*>(pixels.bytes.data()), &source)) ||
        FAILED(factory->CreatePalette(&palette)) ||
        FAILED(palette->InitializeFromBitmap(source.Get(), 256, FALSE)) ||
        FAILED(factory->CreateFormatConverter(&converter)) ||
        FAILED(converter->Initialize(source.Get(), GUID_WICPixelFormat8bppIndexed,
                                     WICBitmapDitherTypeErrorDiffusion, palette.Get(), 0,
                                     WICBitmapPaletteTypeCustom)))
        return nullptr;
    // Has the layout of Gdiplus::ColorPalette, whose own array is declared with a single entry,
    // but with room for all 256 colours. The cast below relies on the order of these members.
    struct
    {
        UINT flags = 0, count = 0;
        WICColor colors[256];
    } chosen;
    const Gdiplus::Rect all(0, 0, pixels.width, pixels.height);
    Gdiplus::BitmapData target{};
    auto indexed = std::make_unique<Gdiplus::Bitmap>(all.Width, all.Height, PixelFormat8bppIndexed);
    if (FAILED(palette->GetColors(256, chosen.colors, &chosen.count)) ||
        indexed->SetPalette(reinterpret_cast<Gdiplus::ColorPalette*>(&chosen)) != Gdiplus::Ok ||
        indexed->LockBits(&all, Gdiplus::ImageLockModeWrite, PixelFormat8bppIndexed, &target) != Gdiplus::Ok)
        return nullptr;
    // The converter does its work only now, writing the dithered indices straight into the locked
    // bitmap.
    const HRESULT result = converter->CopyPixels(nullptr, target.Stride, target.Stride * all.Height,
                                                 static_cast<BYTE*>(target.Scan0));
    // The bitmap is unlocked before the result is checked, so both outcomes leave it in a regular
    // state.
    indexed->UnlockBits(&target);
    return SUCCEEDED(result) ? std::move(indexed) : nullptr;
}

CString Encode(const CLSID& encoder, Gdiplus::Bitmap& image, int quality = 0)
{
    // The encoder parameters point to this variable and announce a 32-bit value, so it must be a
    // ULONG and exist until Save has returned.
    ULONG percentage = quality;
    const Gdiplus::EncoderParameters parameters{
        1, {{Gdiplus::EncoderQuality, 1, Gdiplus::EncoderParameterValueTypeLong, &percentage}}};
    ImagePtr indexed;
    // Pictures that already have a palette keep it. If there is no GIF encoder, the comparison
    // with the empty optional is false and this step is skipped.
    if (encoder == FindImageEncoder("image/gif") && !Gdiplus::IsIndexedPixelFormat(image.GetPixelFormat()) &&
        !(indexed = WithPalette(image)))
        return {};

    IStream* stream = nullptr;
    // TRUE ties the memory to the stream: the last Release frees it. The bytes are therefore
    // copied before that.
    if (CreateStreamOnHGlobal(nullptr, TRUE, &stream) != S_OK) return {};
    CString bytes;
    HGLOBAL memory = nullptr;
    STATSTG state{};
    // The length comes from Stat because the memory block can be larger than what was written to
    // it.
    if ((indexed ? *indexed : image).Save(stream, &encoder, quality ? &parameters : nullptr) == Gdiplus::Ok &&
        stream->Stat(&state, STATFLAG_NONAME) == S_OK && GetHGlobalFromStream(stream, &memory) == S_OK) {
        bytes.assign(static_cast<const char*>(GlobalLock(memory)), size_t(state.cbSize.QuadPart));
        GlobalUnlock(memory);
    }
    stream->Release();
    return bytes;
}

} // namespace

std::optional<CLSID> FindImageEncoder(std::string_view mimeType)
{
    UINT count = 0, size = 0;
    Gdiplus::GetImageEncodersSize(&count, &size);
    // The strings of the codec entries lie in the same block behind the entries, so the block is
    // larger than `count` entries and must exist during the search. The returned CLSID is a copy.
    std::vector<std::byte> memory(size);
    const auto codecs = reinterpret_cast<Gdiplus::ImageCodecInfo*>(memory.data());
    // The size remains 0 if the first call fails.
    if (!size || Gdiplus::GetImageEncoders(count, size, codecs) != Gdiplus::Ok) return {};
    const std::wstring wanted = Wide(mimeType);
    for (UINT i = 0; i < count; ++i)
        if (codecs[i].MimeType == wanted) return codecs[i].Clsid;
    return {};
}

std::optional<CLSID> GetEncoderClsid(std::string_view mimeType)
{
    CString type(mimeType);
    // tolower is undefined for negative values, so the characters are passed as unsigned.
    std::ranges::transform(type, type.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return FindImageEncoder(type == "image/jpg" ? "image/jpeg" : type);
}

CString EncodeImageAs(Gdiplus::Bitmap& image, std::string_view mimeType, int quality)
{
    const auto encoder = GetEncoderClsid(mimeType);
    return encoder ? Encode(*encoder, image, quality) : CString();
}

bool SaveImageAs(Gdiplus::Bitmap& image, std::string_view mimeType, std::string_view path)
{
    const std::optional<CLSID> encoder = GetEncoderClsid(mimeType);
    return encoder && SaveImageAs(image, *encoder, path);
}

// Encodes in memory. So a failure damages no file, and the picture may come from the file that is replaced.
bool SaveImageAs(Gdiplus::Bitmap& image, const CLSID& encoder, std::string_view path)
{
    const CString bytes = Encode(encoder, image);
    // An empty result is never written, which leaves an existing file as it was.
    return !bytes.empty() && ReplaceWholeFile(path, bytes);
}

bool ChooseImageSaveFile(Gdiplus::Bitmap& image)
{
    const CString path = ChooseSaveFile(nullptr, {{"BMP (*.bmp)", "*.BMP"},
                                                  {"GIF (*.gif)", "*.GIF"},
                                                  {"JPEG (*.jpg)", "*.JPG"},
                                                  {"Exif (*.exif)", "*.Exif"},
                                                  {"PNG (*.png)", "*.PNG"},
                                                  {"TIFF (*.tiff)", "*.TIFF"}});
    // Cancelling is no failure, so it counts as success.
    if (path.empty()) return true;
    // The extension doubles as the second half of the MIME type: "photo.PNG" gives "image/PNG",
    // which GetEncoderClsid turns into small letters. An extension without an encoder makes the
    // saving fail.
    const CString extension = path.substr(path.rfind('.') + 1);
    // Cameras add Exif data to JPEG files.
    const bool exif = _stricmp(extension.c_str(), "exif") == 0;
    return AskWithMessages(
        [&] { return SaveImageAs(image, exif ? "image/jpeg" : "image/" + extension, path); });
}
