#include "common/drawing/images.h"

#include <gtest/gtest.h>
#include <windows.h>
#include <psapi.h>

#include "common/drawing/imagefiles.h"
#include "common/files/fileaccess.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "spare/common/images.h"
#include "tests/common/canvas.h"
#include "tests/support/craftedfiles.h"
#include "tests/support/folder.h"
#include "tests/support/media.h"

namespace {

constexpr COLORREF red = RGB(255, 0, 0);
constexpr Gdiplus::ARGB opaqueRed = 0xFFFF0000, opaqueBlue = 0xFF0000FF, opaqueBlack = 0xFF000000;

// Returns a blue picture whose upper left quarter is red.
ImagePtr Quarter(int width, int height, Gdiplus::PixelFormat format = PixelFormat32bppARGB)
{
    auto image = std::make_unique<Gdiplus::Bitmap>(width, height, format);
    Gdiplus::Graphics graphics(image.get());
    graphics.Clear(opaqueBlue);
    const Gdiplus::SolidBrush brush(opaqueRed);
    graphics.FillRectangle(&brush, 0, 0, width / 2, height / 2);
    return image;
}

Gdiplus::ARGB At(Gdiplus::Bitmap& image, int x, int y)
{
    Gdiplus::Color color;
    image.GetPixel(x, y, &color);
    return color.GetValue();
}

// Returns the largest memory of this process so far, in megabytes.
size_t MostMemory()
{
    PROCESS_MEMORY_COUNTERS memory{sizeof memory};
    GetProcessMemoryInfo(GetCurrentProcess(), &memory, sizeof memory);
    return memory.PeakWorkingSetSize >> 20;
}

} // namespace

TEST(Images, FromResources)
{
    const ImagePtr picture = LoadImageFromResource(1), bitmap = LoadImageFromResource(2, RT_BITMAP);
    ASSERT_TRUE(picture && bitmap);
    for (Gdiplus::Bitmap* image : {picture.get(), bitmap.get()}) {
        const Canvas canvas(60, 40);
        DrawImageToDC(canvas, image, 20, 10, 8, 4);
        EXPECT_EQ(canvas.Bounds(), CRect(20, 10, 24, 14));
        EXPECT_EQ(canvas.At(20, 10), red);
    }
    EXPECT_FALSE(LoadImageFromResource(77));
    EXPECT_FALSE(LoadImageFromResource(77, RT_BITMAP));
    DrawImageToDC(Canvas(1, 1), nullptr, 0, 0, 1, 1);
}

TEST(Images, FromFiles)
{
    const TestFolder folder;
    const CString path = folder.path + "\\метафайл.emf";
    const HDC recording = CreateEnhMetaFileW(nullptr, Wide(path).c_str(), nullptr, nullptr);
    const CRect area(0, 0, 50, 30);
    FillRect(recording, &area, CBrush(CreateSolidBrush(red)));
    DeleteEnhMetaFile(CloseEnhMetaFile(recording));
    const ImagePtr metafile = LoadImageFromFile(path);
    ASSERT_TRUE(metafile);
    EXPECT_EQ(At(*metafile, metafile->GetWidth() / 2, metafile->GetHeight() / 2), opaqueRed);
    EXPECT_TRUE(DeleteFileW(Wide(path).c_str())); // the file can be deleted while the picture exists

    EXPECT_FALSE(LoadImageFromFile(path));
    EXPECT_TRUE(ReplaceWholeFile(path, "no picture"));
    EXPECT_FALSE(LoadImageFromFile(path));
    EXPECT_TRUE(ReplaceWholeFile(path, ""));
    EXPECT_FALSE(LoadImageFromFile(path));
}

TEST(Images, Resized)
{
    const ImagePtr small = Quarter(40, 20), large = ResizeImage(small.get(), 100, 80);
    ASSERT_TRUE(large);
    EXPECT_EQ(CSize(large->GetWidth(), large->GetHeight()), CSize(100, 80));
    EXPECT_EQ(At(*large, 0, 0), opaqueRed);
    EXPECT_EQ(At(*large, 40, 30), opaqueRed);
    EXPECT_EQ(At(*large, 60, 50), opaqueBlue);
    EXPECT_EQ(At(*large, 99, 79), opaqueBlue); // opaque up to the edge
    EXPECT_FALSE(ResizeImage(nullptr, 10, 10));
}

TEST(Images, Rotated)
{
    // If the picture is rotated clockwise by 90 degrees, the red quarter is at the upper right.
    for (const float degrees : {90.f, 450.f, -270.f}) {
        const ImagePtr square = Quarter(40, 40);
        RotateImage(*square, 20, 20, degrees);
        EXPECT_EQ(At(*square, 30, 10), opaqueRed) << degrees;
        EXPECT_EQ(At(*square, 10, 10), opaqueBlue) << degrees;

        const ImagePtr fitted = RotateImageToFit(Quarter(40, 20), degrees);
        EXPECT_EQ(CSize(fitted->GetWidth(), fitted->GetHeight()), CSize(20, 40)) << degrees;
        EXPECT_EQ(At(*fitted, 15, 10), opaqueRed) << degrees;
        EXPECT_EQ(At(*fitted, 5, 10), opaqueBlue) << degrees;
    }
    for (const float degrees : {360.f, -720.f}) {
        const ImagePtr original = Quarter(40, 20), turned = Quarter(40, 20),
                       fitted = RotateImageToFit(Quarter(40, 20), degrees);
        RotateImage(*turned, 20, 10, degrees);
        BitmapPixels wanted, pixels;
        CopyBitmapPixels(*original, PixelFormat32bppARGB, wanted);
        for (Gdiplus::Bitmap* image : {turned.get(), fitted.get()}) {
            CopyBitmapPixels(*image, PixelFormat32bppARGB, pixels);
            EXPECT_TRUE(pixels.bytes == wanted.bytes) << degrees;
        }
    }
    const ImagePtr square = Quarter(40, 40), fitted = RotateImageToFit(Quarter(40, 40), 45);
    RotateImage(*square, 20, 20, 45);
    EXPECT_EQ(At(*square, 1, 1), opaqueBlack);
    EXPECT_EQ(fitted->GetWidth(), 57u);
    EXPECT_EQ(At(*fitted, 1, 1), 0u);
}

TEST(Images, PixelsInAnotherFormat)
{
    const ImagePtr image = Quarter(10, 6);
    BitmapPixels pixels;
    ASSERT_TRUE(CopyBitmapPixels(*image, PixelFormat24bppRGB, pixels));
    EXPECT_EQ(pixels.stride, 32);
    EXPECT_EQ(pixels.bytes.size(), 32u * 6);
    const auto pixel = [&](int x, int y, int size) {
        const std::byte* const at = &pixels.bytes[size_t(y) * pixels.stride + x * size];
        return RGB(at[2], at[1], at[0]);
    };
    EXPECT_EQ(pixel(4, 2, 3), red);
    EXPECT_EQ(pixel(9, 5, 3), RGB(0, 0, 255));
    ASSERT_TRUE(CopyBitmapPixels(*image, PixelFormat32bppRGB, pixels));
    EXPECT_EQ(pixels.stride, 40);
    EXPECT_EQ(pixel(4, 2, 4), red);
}

TEST(Images, BlackPictureIsFoundByItsBytes)
{
    Gdiplus::Bitmap image(16, 8, PixelFormat24bppRGB);
    const std::vector<std::byte> black(16 * 8 * 3);
    EXPECT_EQ(ImageEqualsBuffer(image, black), 0);
    image.SetPixel(15, 7, Gdiplus::Color(0, 0, 1));
    EXPECT_NE(ImageEqualsBuffer(image, black), 0);
}

TEST(Images, Cursors)
{
    // Where the upper half of the mask is white, the background stays. Then the lower half or the colours are
    // drawn over it.
    constexpr int side = 32;
    const Canvas mask(side, 2 * side);
    mask.FillSolidRect(CRect(4, 4, 20, 20), 0);
    mask.FillSolidRect(CRect(0, side, side, 2 * side), 0);
    mask.FillSolidRect(CRect(8, side + 8, 16, side + 16), mask.white);
    for (const bool colored : {false, true}) {
        CursorImage cursor{{}, CBitmap(CreateBitmap(side, 2 * side, 1, 1, nullptr)), {}};
        BitBlt(CBitmapDC(nullptr, cursor.mask), 0, 0, side, 2 * side, mask, 0, 0, SRCCOPY);
        if (colored) {
            Canvas colors(side, side);
            colors.FillSolidRect(CRect(0, 0, side, side), 0);
            colors.FillSolidRect(CRect(8, 8, 16, 16), red);
            cursor.color = colors.TakeBitmap();
        }
        const Canvas canvas(60, 60);
        canvas.FillSolidRect(CRect(0, 0, 60, 60), RGB(0, 200, 0));
        DrawBitmapColorKeyed(canvas, 10, 10, cursor);
        EXPECT_EQ(canvas.Bounds(colored ? red : canvas.white), CRect(18, 18, 26, 26));
        EXPECT_EQ(canvas.Bounds(0), CRect(14, 14, 30, 30));
        EXPECT_EQ(canvas.At(11, 11), RGB(0, 200, 0));
    }
}

TEST(Images, PhotosAreRotatedLikeTheCamera)
{
    using namespace std::string_literals;
    const TestFolder folder;
    const CString path = folder.path + "\\photo.jpg";
    ASSERT_TRUE(SaveImageAs(*Quarter(64, 32), "image/jpeg", path));
    const CString plain = *ReadWholeFile(path);
    // The position of the red quarter for each orientation. 9 is invalid.
    const CPoint corners[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}};
    for (char stated = 1; stated <= 9; ++stated) {
        const CString notes = stated % 2
                                  ? "MM\0*\0\0\0\x08\0\1\1\x12\0\3\0\0\0\1\0"s + stated + "\0\0\0\0\0\0"s
                                  : "II*\0\x08\0\0\0\1\0\x12\1\3\0\1\0\0\0"s + stated + "\0\0\0\0\0\0\0"s;
        ASSERT_TRUE(ReplaceWholeFile(path, plain.substr(0, 2) +
                                               "\xFF\xE1\0\x22"
                                               "Exif\0\0"s +
                                               notes + plain.substr(2)));
        const ImagePtr photo = LoadImageFromFile(path);
        ASSERT_TRUE(photo);
        EXPECT_EQ(photo->GetWidth(), stated >= 5 && stated <= 8 ? 32u : 64u) << int(stated);
        Gdiplus::Color color;
        const CPoint corner = corners[stated - 1];
        photo->GetPixel(corner.x * (photo->GetWidth() - 1), corner.y * (photo->GetHeight() - 1), &color);
        EXPECT_GT(color.GetR(), 200) << int(stated);
    }
}

TEST(Images, AHugePictureInATinyFileTakesLittleMemory)
{
    const TestFolder folder;
    const CString path = folder.path + "\\huge.png";
    RunFFmpeg("-f lavfi -i color=white:s=11000x11000,drawbox=0:0:5500:11000:black:fill -frames:v 1 "
              "-pix_fmt monob \"" +
              path + "\"");
    ASSERT_LT(GetFileSizeByName(path), 100'000);
    const size_t before = MostMemory();
    const ImagePtr picture = LoadImageFromFile(path);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->GetWidth(), 5500u);
    EXPECT_EQ(picture->GetHeight(), 5500u);
    const ImagePtr small = ResizeImage(picture.get(), 110, 110);
    EXPECT_LT(MostMemory() - before, 700u);
    Gdiplus::Color left, right;
    small->GetPixel(20, 50, &left);
    small->GetPixel(90, 50, &right);
    EXPECT_EQ(left.GetValue(), 0xFF000000);
    EXPECT_EQ(right.GetValue(), 0xFFFFFFFF);
    EXPECT_EQ(LoadWholeImage(path)->GetWidth(), 11000u);
}

TEST(Images, OfEverySizeThatCamerasMake)
{
    const TestFolder folder;
    const CString path = folder.path + "\\photo.jpg";
    const struct
    {
        int width, height, divisor;
    } cases[]{
        {16384, 3600, 2}, {11648, 8736, 2}, {16320, 12240, 3}}; // a panorama, and 100 and 200 megapixels
    for (const auto& [width, height, divisor] : cases) {
        ASSERT_EQ(0, RunFFmpeg(Format("-f lavfi -i color=red:s=%dx%d,drawbox=0:0:%d:%d:blue:fill "
                                      "-frames:v 1 \"%s\"",
                                      width, height, width / 2, height, path.c_str())));
        const ImagePtr photo = LoadImageFromFile(path);
        ASSERT_TRUE(photo) << width;
        EXPECT_EQ(photo->GetWidth(), UINT(width / divisor));
        EXPECT_EQ(photo->GetHeight(), UINT(height / divisor));
        Gdiplus::Color left, right;
        photo->GetPixel(20, 20, &left);
        photo->GetPixel(int(photo->GetWidth()) - 20, int(photo->GetHeight()) - 20, &right);
        EXPECT_GT(left.GetB(), 200);
        EXPECT_GT(right.GetR(), 200);
    }
}

TEST(Images, AnAnimationIsOnlyDecodedUpToItsFirstPicture)
{
    const TestFolder folder;
    const CString path = folder.path + "\\film.gif";
    // All pictures together would need 4 GB.
    ASSERT_EQ(
        0, RunFFmpeg("-f lavfi -i color=red:s=4000x4000:r=10:d=25,format=pal8 -gifflags 0 \"" + path + "\""));
    const size_t before = MostMemory();
    const ImagePtr picture = LoadImageFromFile(path);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->GetWidth(), 4000u);
    EXPECT_EQ(At(*picture, 100, 100) & 0xF0F0F0, 0xF00000u);
    EXPECT_LT(MostMemory() - before, 300u);
}

TEST(Images, TooLargeForTheMemoryAreRefusedAtOnce)
{
    const TestFolder folder;
    const CString path = folder.path + "\\claims.bmp";
    const size_t before = MostMemory();
    for (const CString& file : {BmpThatClaims(30000, 30000), BmpThatClaims(1 << 30, 1 << 30)}) {
        ASSERT_TRUE(ReplaceWholeFile(path, file));
        EXPECT_FALSE(LoadImageFromFile(path));
    }
    ASSERT_TRUE(WriteSparseFile(path, 300ll << 30));
    EXPECT_FALSE(LoadImageFromFile(path));
    EXPECT_LT(MostMemory() - before, 100u);
}
