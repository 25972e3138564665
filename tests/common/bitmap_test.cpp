/*
 * Checks how bitmaps are drawn, cut out, compared and put on the clipboard, using pictures whose
 * pixels are known. Marked makes a blue picture with red in two opposite corners, so that a
 * shifted, mirrored or shortened result is noticed. Results are read back pixel by pixel, or
 * through the bounds of what was drawn on a white canvas. BitmapsDiffer is tested here and also
 * serves to examine the clipboard.
 */
#include "common/drawing/bitmap.h"

#include <gtest/gtest.h>

#include "spare/common/bitmaps.h"
#include "tests/common/canvas.h"

namespace {

constexpr COLORREF Red = RGB(255, 0, 0), Blue = RGB(0, 0, 255), Black = RGB(0, 0, 0);

// Returns a blue bitmap with one red pixel in the upper left corner and one in the lower right corner.
CBitmap Marked(int width, int height)
{
    CMemoryDC memory(CClientDC(nullptr), CSize(width, height));
    memory.FillSolidRect(CRect(0, 0, width, height), Blue);
    SetPixel(memory, 0, 0, Red);
    SetPixel(memory, width - 1, height - 1, Red);
    return memory.TakeBitmap();
}

COLORREF PixelOf(HBITMAP bitmap, int x, int y)
{
    // GDI can select a bitmap into only one device context at a time, so the bitmap must not be
    // selected elsewhere during this call.
    return GetPixel(CBitmapDC(CClientDC(nullptr), bitmap), x, y);
}

TEST(Bitmap, RectangleIsCompletedAndFilled)
{
    const CBitmap picture = Marked(30, 20);
    // A width or height that isn't positive is replaced by that of the picture. In the second case
    // the width 0 becomes 30, but the height 5 stays and cuts the picture off. In the last case
    // the rectangle is larger than the picture, and only stretching fills it.
    const struct
    {
        CRect given, drawn, stretched;
    } cases[] = {
        {{0, 0, 0, 0}, {0, 0, 30, 20}, {0, 0, 30, 20}},
        {{10, 10, 10, 15}, {10, 10, 40, 15}, {10, 10, 40, 15}},
        {{5, 6, 4, -1}, {5, 6, 35, 26}, {5, 6, 35, 26}},
        {{5, 5, 65, 45}, {5, 5, 35, 25}, {5, 5, 65, 45}},
    };
    for (const auto& test : cases) {
        const Canvas plain(100, 100), stretched(100, 100);
        const CRect result = DrawBitmapAt(picture, plain, test.given);
        EXPECT_EQ(plain.Bounds(), test.drawn);
        EXPECT_EQ(plain.At(test.given.left, test.given.top), Red);
        // Both functions return the same completed rectangle, even where they cover different
        // areas.
        EXPECT_EQ(DrawBitmapStretched(picture, stretched, test.given), result);
        EXPECT_EQ(stretched.Bounds(), test.stretched);
    }
    const Canvas untouched(10, 10);
    DrawBitmapAt(nullptr, untouched, CRect(0, 0, 5, 5));
    EXPECT_TRUE(untouched.Bounds().IsEmpty());
}

TEST(Bitmap, PartsAreCutOut)
{
    const CBitmap picture = Marked(30, 20);
    // The left edge is limited to 0, but the right and lower edges aren't limited, which gives 40
    // x 15. Row 9 of the part is the picture's last row, 19. What lies beyond the picture is
    // black.
    const CBitmap part = CropBitmap(picture, CRect(-5, 10, 40, 25));
    EXPECT_EQ(BitmapSize(part), CSize(40, 15));
    EXPECT_EQ(PixelOf(part, 0, 0), Blue);
    EXPECT_EQ(PixelOf(part, 29, 9), Red);
    EXPECT_EQ(PixelOf(part, 30, 9), Black);
    EXPECT_EQ(PixelOf(part, 29, 10), Black);
    EXPECT_FALSE(CropBitmap(picture, CRect(5, 5, 5, 10)));
    EXPECT_FALSE(CropBitmap(nullptr, CRect(0, 0, 5, 5)));

    const CBitmapDC source(CClientDC(nullptr), picture);
    for (const bool dibSection : {false, true}) {
        const CBitmap copy = CopyDCRectToBitmap(source, CRect(20, 15, 30, 20), dibSection);
        DIBSECTION section{};
        // GetObject fills the whole structure only for a DIB section. For other bitmaps it returns
        // the smaller size of BITMAP, which is the first member, so the depth can be read in both
        // cases.
        const int size = GetObjectW(copy, sizeof section, &section);
        EXPECT_EQ(size == sizeof section, dibSection);
        EXPECT_EQ(section.dsBm.bmBitsPixel, dibSection ? 24 : 32);
        EXPECT_EQ(BitmapSize(copy), CSize(10, 5));
        EXPECT_EQ(PixelOf(copy, 8, 4), Blue);
        EXPECT_EQ(PixelOf(copy, 9, 4), Red);
    }
    EXPECT_FALSE(CopyDCRectToBitmap(source, CRect(5, 5, 2, 10)));
}

TEST(Bitmap, OneDifferentPixelIsFound)
{
    const int width = 700, height = 300; // larger than the part that is compared at once
    const CBitmap first = Marked(width, height);
    const CClientDC screen(nullptr);
    for (const CPoint pixel : {CPoint(1, 0), CPoint(350, 150), CPoint(0, height - 1)}) {
        const CBitmap second = Marked(width, height);
        EXPECT_FALSE(BitmapsDiffer(first, second));
        // The temporary device context is gone at the end of this statement, before the bitmaps
        // are compared. The blue value changes by just 1.
        SetPixel(CBitmapDC(screen, second), pixel.x, pixel.y, RGB(0, 0, 254));
        EXPECT_TRUE(BitmapsDiffer(first, second)) << pixel.x << ',' << pixel.y;
    }
    // Both have 210,000 pixels, so the dimensions must be compared as well.
    EXPECT_TRUE(BitmapsDiffer(first, Marked(height, width)));
    // The fourth byte of each pixel isn't a colour and may have any value.
    const CBitmapDC source(screen, first);
    const CBitmap section = CopyDCRectToBitmap(source, CRect(0, 0, width, height), true);
    EXPECT_FALSE(BitmapsDiffer(CropBitmap(section, CRect(0, 0, width, height)), section));
    std::vector<DWORD> gray(64, 0x00808080), opaque(64, 0xFF808080);
    EXPECT_FALSE(BitmapsDiffer(CBitmap(CreateBitmap(8, 8, 1, 32, gray.data())),
                               CBitmap(CreateBitmap(8, 8, 1, 32, opaque.data()))));
}

TEST(Bitmap, TheClipboardOwnsIt)
{
    EXPECT_FALSE(CopyBitmapToClipboard({}));
    ASSERT_TRUE(CopyBitmapToClipboard(Marked(30, 20)));
    ASSERT_TRUE(OpenClipboard(nullptr));
    // The handle belongs to the clipboard. It must not be deleted here, and it is valid only until
    // the clipboard is emptied.
    EXPECT_FALSE(BitmapsDiffer(HBITMAP(GetClipboardData(CF_BITMAP)), Marked(30, 20)));
    EmptyClipboard();
    CloseClipboard();
}

} // namespace
