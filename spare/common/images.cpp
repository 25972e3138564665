#include "spare/common/images.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

#include "common/drawing/imagefiles.h"

static bool CropAndSave(const std::optional<CLSID>& encoder, Gdiplus::Bitmap& image, std::string_view path,
                        int width, int height)
{
    if (!encoder) return false;
    const int fullWidth = image.GetWidth(), fullHeight = image.GetHeight();
    if (width < 1 && height < 1) return SaveImageAs(image, *encoder, path);
    if (width < 1 || height < 1 || width > fullWidth || height > fullHeight) return false;
    const ImagePtr part(
        image.Clone(fullWidth - width, fullHeight - height, width, height, image.GetPixelFormat()));
    return part && SaveImageAs(*part, *encoder, path);
}

void DrawBitmapColorKeyed(HDC dc, float x, float y, const CursorImage& cursor)
{
    const HPALETTE palette = HPALETTE(GetStockObject(DEFAULT_PALETTE));
    Gdiplus::Graphics graphics(dc);
    const auto drawAllBut = [&](Gdiplus::Color key, Gdiplus::Bitmap& bitmap, int top, int side) {
        Gdiplus::ImageAttributes attributes;
        attributes.SetColorKey(key, key);
        const Gdiplus::RectF target(x, y, float(side), float(side));
        graphics.DrawImage(&bitmap, target, 0, float(top), float(side), float(side), Gdiplus::UnitPixel,
                           &attributes);
    };
    Gdiplus::Bitmap mask(cursor.mask, palette);
    const int side = int(mask.GetWidth());
    drawAllBut(Gdiplus::Color::White, mask, 0, side);
    if (cursor.color) {
        Gdiplus::Bitmap colors(cursor.color, palette);
        drawAllBut(Gdiplus::Color::Black, colors, 0, side);
    } else {
        drawAllBut(Gdiplus::Color::Black, mask, side, side);
    }
}

void RotateImage(Gdiplus::Bitmap& image, float centerX, float centerY, float degrees)
{
    const int width = image.GetWidth(), height = image.GetHeight();
    const ImagePtr original(image.Clone(0, 0, width, height, image.GetPixelFormat()));
    if (!original) return;
    Gdiplus::Matrix turn;
    turn.RotateAt(std::fmod(degrees, 360.f), {centerX, centerY}); // a full rotation changes no pixel
    Gdiplus::Graphics graphics(&image);
    graphics.Clear(Gdiplus::Color::Black);
    graphics.SetTransform(&turn);
    graphics.DrawImage(original.get(), 0, 0, width, height);
}

ImagePtr RotateImageToFit(ImagePtr image, float degrees)
{
    if (!image) return nullptr;
    const int width = image->GetWidth(), height = image->GetHeight();
    degrees = std::fmod(degrees, 360.f);
    const double angle = degrees * std::numbers::pi / 180;
    const double s = std::abs(std::sin(angle)), c = std::abs(std::cos(angle));
    const auto whole = [](double size) { return int(std::ceil(size - 0.001)); };
    const int newWidth = whole(width * c + height * s), newHeight = whole(width * s + height * c);
    auto turned = std::make_unique<Gdiplus::Bitmap>(newWidth, newHeight);
    if (turned->GetLastStatus() != Gdiplus::Ok) return nullptr;
    Gdiplus::Graphics graphics(turned.get());
    graphics.TranslateTransform(newWidth / 2.f, newHeight / 2.f);
    graphics.RotateTransform(degrees);
    graphics.TranslateTransform(-width / 2.f, -height / 2.f);
    graphics.DrawImage(image.get(), 0, 0, width, height);
    return turned;
}

int ImageEqualsBuffer(Gdiplus::Bitmap& bitmap, std::span<const std::byte> buffer)
{
    const Gdiplus::Rect all(0, 0, bitmap.GetWidth(), bitmap.GetHeight());
    Gdiplus::BitmapData data{};
    if (bitmap.LockBits(&all, Gdiplus::ImageLockModeRead, bitmap.GetPixelFormat(), &data) != Gdiplus::Ok)
        return -1;
    const size_t wanted = size_t(all.Width) * all.Height * 3,
                 there = size_t(std::abs(data.Stride)) * all.Height;
    // With a negative stride, the rows are stored before the first one.
    const auto start =
        static_cast<const std::byte*>(data.Scan0) + std::min(0, data.Stride) * (all.Height - 1);
    const int difference = std::memcmp(start, buffer.data(), std::min({wanted, there, buffer.size()}));
    bitmap.UnlockBits(&data);
    return difference;
}

bool CropAndSaveImage(std::string_view source, std::string_view target, std::string_view mimeType, int width,
                      int height)
{
    const ImagePtr image = LoadWholeImage(source);
    return image && CropAndSave(GetEncoderClsid(mimeType), *image, target, width, height);
}

bool SaveBitmapHandleAs(HBITMAP bitmap, HPALETTE palette, std::string_view path, const CLSID& encoder,
                        int width, int height)
{
    Gdiplus::Bitmap image(bitmap, palette);
    return image.GetLastStatus() == Gdiplus::Ok && CropAndSave(encoder, image, path, width, height);
}

bool SaveBitmapHandleAsType(HBITMAP bitmap, HPALETTE palette, std::string_view path,
                            std::string_view mimeType, int width, int height)
{
    const std::optional<CLSID> encoder = GetEncoderClsid(mimeType);
    return encoder && SaveBitmapHandleAs(bitmap, palette, path, *encoder, width, height);
}

bool ChooseImageSaveFile(std::string_view source)
{
    const ImagePtr image = LoadWholeImage(source);
    return image && ChooseImageSaveFile(*image);
}
