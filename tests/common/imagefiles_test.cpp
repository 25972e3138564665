#include "common/drawing/imagefiles.h"

#include <gtest/gtest.h>

#include "common/files/filedialogs.h"
#include "framework/file.h"
#include "spare/common/images.h"
#include "tests/common/canvas.h"
#include "tests/support/folder.h"

namespace {

constexpr Gdiplus::ARGB red = Gdiplus::Color::Red, blue = Gdiplus::Color::Blue;

// Returns a blue picture whose lower right corner is red.
ImagePtr Sample()
{
    auto image = std::make_unique<Gdiplus::Bitmap>(30, 20);
    Gdiplus::Graphics graphics(image.get());
    graphics.Clear(blue);
    const Gdiplus::SolidBrush brush(red);
    graphics.FillRectangle(&brush, 20, 10, 10, 10);
    return image;
}

bool Near(Gdiplus::Bitmap& image, int x, int y, Gdiplus::Color expected)
{
    Gdiplus::Color color;
    image.GetPixel(x, y, &color);
    return std::abs(color.GetR() - expected.GetR()) < 12 && std::abs(color.GetG() - expected.GetG()) < 12 &&
           std::abs(color.GetB() - expected.GetB()) < 12;
}

} // namespace

TEST(ImageFiles, FormatsKeepThePicture)
{
    const struct
    {
        const char *mimeType, *beginning;
    } cases[] = {
        {"image/png", "\x89PNG"}, {"image/bmp", "BM"},       {"image/gif", "GIF8"},
        {"image/tiff", "II"},     {"IMAGE/JPG", "\xFF\xD8"}, {"image/jpeg", "\xFF\xD8"},
    };
    const TestFolder folder;
    for (const auto& [mimeType, beginning] : cases) {
        const CString path = folder.path + "\\снимок.dat";
        ASSERT_TRUE(SaveImageAs(*Sample(), mimeType, path)) << mimeType;
        EXPECT_TRUE(ReadWholeFile(path)->starts_with(beginning)) << mimeType;
        const ImagePtr saved = LoadImageFromFile(path);
        ASSERT_TRUE(saved) << mimeType;
        EXPECT_EQ(CSize(saved->GetWidth(), saved->GetHeight()), CSize(30, 20)) << mimeType;
        EXPECT_TRUE(Near(*saved, 3, 3, blue)) << mimeType;
        EXPECT_TRUE(Near(*saved, 26, 16, red)) << mimeType;
    }
}

// A screen has many similar greys.
TEST(ImageFiles, AGifHasTheColoursOfItsPicture)
{
    Gdiplus::Bitmap screen(200, 20, PixelFormat24bppRGB);
    for (int x = 0; x < 200; ++x)
        for (int y = 0; y < 20; ++y)
            screen.SetPixel(x, y, Gdiplus::Color(BYTE(40 + x), BYTE(45 + x), BYTE(50 + x)));
    const TestFolder folder;
    const CString path = folder.path + "\\screen.gif";
    ASSERT_TRUE(SaveImageAs(screen, "image/gif", path));
    const ImagePtr saved = LoadImageFromFile(path);
    ASSERT_TRUE(saved);
    for (int x = 0; x < 200; x += 9)
        EXPECT_TRUE(Near(*saved, x, 10, Gdiplus::Color(BYTE(40 + x), BYTE(45 + x), BYTE(50 + x)))) << x;
}

TEST(ImageFiles, CropKeepsTheBottomRight)
{
    const TestFolder folder;
    const CString source = folder.path + "\\source.bmp", target = folder.path + "\\target.png";
    ASSERT_TRUE(SaveImageAs(*Sample(), "image/bmp", source));
    ASSERT_TRUE(CropAndSaveImage(source, target, "image/png", 12, 10));
    const ImagePtr part = LoadImageFromFile(target);
    EXPECT_EQ(CSize(part->GetWidth(), part->GetHeight()), CSize(12, 10));
    EXPECT_TRUE(Near(*part, 1, 5, blue));
    EXPECT_TRUE(Near(*part, 2, 0, red));

    ASSERT_TRUE(CropAndSaveImage(source, source, "image/png")); // the file is replaced by its own part
    EXPECT_EQ(LoadImageFromFile(source)->GetWidth(), 30u);
}

TEST(ImageFiles, FailuresSaveNothing)
{
    const TestFolder folder;
    const CString source = folder.path + "\\source.png", target = folder.path + "\\target";
    ASSERT_TRUE(SaveImageAs(*Sample(), "image/png", source));
    EXPECT_FALSE(CropAndSaveImage(source, target, "image/png", 31, 10));
    EXPECT_FALSE(CropAndSaveImage(source, target, "image/png", 10, 0));
    EXPECT_FALSE(CropAndSaveImage(source, target, "image/exif"));
    EXPECT_FALSE(CropAndSaveImage(folder.path + "\\missing", target, "image/png"));
    EXPECT_FALSE(SaveImageAs(*Sample(), "image/png", folder.path + "\\missing\\target.png"));
    EXPECT_FALSE(ReadWholeFile(target));
}

TEST(ImageFiles, FromABitmapHandle)
{
    const TestFolder folder;
    Canvas canvas(30, 20);
    canvas.FillSolidRect(CRect(20, 10, 30, 20), RGB(255, 0, 0));
    const CBitmap bitmap = canvas.TakeBitmap();
    const CString path = folder.path + "\\handle.png";
    ASSERT_TRUE(SaveBitmapHandleAsType(bitmap, nullptr, path, "image/png", 10, 20));
    const ImagePtr saved = LoadImageFromFile(path);
    EXPECT_TRUE(Near(*saved, 5, 5, Gdiplus::Color::White));
    EXPECT_TRUE(Near(*saved, 5, 15, red));
}

TEST(ImageFiles, UserChoosesNameAndFormat)
{
    const TestFolder folder;
    const CString source = folder.path + "\\source.png";
    ASSERT_TRUE(SaveImageAs(*Sample(), "image/png", source));
    const auto usual = AskForFiles;
    const struct
    {
        size_t filter;
        const char *name, *beginning;
    } cases[] = {{2, "a.JPG", "\xFF\xD8"}, {3, "a.Exif", "\xFF\xD8"}, {5, "a.TIFF", "II"}};
    for (const auto& [filter, name, beginning] : cases) {
        AskForFiles = [&](const FileQuestion&) { return FileAnswer{{folder.path + "\\a"}, filter}; };
        EXPECT_TRUE(ChooseImageSaveFile(source));
        EXPECT_TRUE(ReadWholeFile(folder.path + "\\" + name)->starts_with(beginning)) << name;
    }
    AskForFiles = [&](const FileQuestion&) { return FileAnswer{{folder.path + "\\missing\\a.png"}, 4}; };
    EXPECT_FALSE(ChooseImageSaveFile(source));
    AskForFiles = [](const FileQuestion&) { return FileAnswer{}; };
    EXPECT_TRUE(ChooseImageSaveFile(source)); // the user cancels
    AskForFiles = usual;
}
