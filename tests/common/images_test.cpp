#include "common/images.h"

#include <gtest/gtest.h>

#include "framework/file.h"
#include "framework/wide.h"
#include "tests/common/canvas.h"
#include "tests/support/folder.h"

namespace {

constexpr COLORREF red = RGB(255, 0, 0);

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
    Gdiplus::Color color;
    metafile->GetPixel(metafile->GetWidth() / 2, metafile->GetHeight() / 2, &color);
    EXPECT_EQ(color.ToCOLORREF(), red);
    EXPECT_TRUE(DeleteFileW(Wide(path).c_str())); // the file is free while the picture lives

    EXPECT_FALSE(LoadImageFromFile(path));
    ReplaceWholeFile(path, "no picture");
    EXPECT_FALSE(LoadImageFromFile(path));
    ReplaceWholeFile(path, "");
    EXPECT_FALSE(LoadImageFromFile(path));
}
