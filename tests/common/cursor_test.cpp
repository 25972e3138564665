/*
 * Checks how cursors are read, drawn, scaled and converted to bitmaps. HalfCursor makes one with a
 * transparent left half, and with a right half that is red or inverts what is below it. Both kinds
 * are stored differently in Windows, so drawing is tested with each. The hot spot 3, 5 isn't
 * symmetrical, so exchanged coordinates would be noticed.
 */
#include "common/drawing/cursor.h"
#include "common/drawing/showncursor.h"

#include <gtest/gtest.h>

#include "framework/dc.h"
#include "spare/common/bitmaps.h"

namespace {

constexpr COLORREF White = RGB(255, 255, 255), Black = RGB(0, 0, 0), Red = RGB(255, 0, 0),
                   Blue = RGB(0, 0, 255);

// The left half is transparent. The right half is red or, without colours, inverts the background.
CIcon HalfCursor(CSize size, bool colored)
{
    const CClientDC screen(nullptr);
    const CRect left(0, 0, size.cx / 2, size.cy), right(size.cx / 2, 0, size.cx, size.cy);
    // Without a colour bitmap, the mask has twice the height. The upper half tells which pixels of
    // the screen are kept, and the lower half which are inverted.
    const CBitmap mask(CreateBitmap(size.cx, colored ? size.cy : size.cy * 2, 1, 1, nullptr));
    const CBitmapDC maskDC(screen, mask);
    maskDC.FillSolidRect(left, White);
    maskDC.FillSolidRect(right, colored ? Black : White);
    if (!colored) {
        // White above and black below leaves the screen unchanged. White in both halves inverts
        // it.
        maskDC.FillSolidRect(left.Moved(0, size.cy), Black);
        maskDC.FillSolidRect(right.Moved(0, size.cy), White);
    }
    CMemoryDC color(screen, size);
    color.FillSolidRect(left, Black);
    color.FillSolidRect(right, Red);
    const CBitmap colorBitmap = color.TakeBitmap();
    const CBitmap maskCopy(HBITMAP(CopyImage(mask, IMAGE_BITMAP, 0, 0, 0)));
    // The hot spot counts because FALSE makes this a cursor. The mask is a copy, since the
    // original is still selected.
    ICONINFO info{FALSE, 3, 5, maskCopy, colored ? HBITMAP(colorBitmap) : nullptr};
    return CIcon(CreateIconIndirect(&info));
}

TEST(Cursor, IsDrawnByItsMask)
{
    for (const bool colored : {true, false}) {
        const CIcon icon = HalfCursor({32, 32}, colored);
        const std::optional<CursorImage> image = ReadCursorImage(icon);
        ASSERT_TRUE(image);
        EXPECT_EQ(image->Size(), CSize(32, 32));
        EXPECT_EQ(image->hotSpot, CPoint(3, 5));

        const CMemoryDC target(CClientDC(nullptr), {60, 60});
        target.FillSolidRect({0, 0, 60, 60}, Blue);
        SetTextColor(target, Red); // must not change the colour of the mask
        DrawCursorImage(target, {10, 20}, *image);
        // Inverted blue is yellow.
        const COLORREF drawn = colored ? Red : RGB(255, 255, 0);
        // The position is that of the upper left corner, not of the hot spot. The cursor covers
        // the columns 10 to 41 and the rows 20 to 51, and its right half begins at 10 + 16 = 26.
        EXPECT_EQ(GetPixel(target, 25, 20), Blue);
        EXPECT_EQ(GetPixel(target, 26, 20), drawn);
        EXPECT_EQ(GetPixel(target, 41, 51), drawn);
        EXPECT_EQ(GetPixel(target, 42, 51), Blue);
        EXPECT_EQ(GetPixel(target, 41, 52), Blue);
        // GDI draws the 0 bits of a monochrome bitmap in the text colour of the target, so drawing
        // a mask may need another one. The caller's colour must be back afterwards.
        EXPECT_EQ(GetTextColor(target), Red);
    }
}

TEST(Cursor, OnlyThoseOfWindowsAreScaled)
{
    const int usual = GetSystemMetrics(SM_CXCURSOR);
    EXPECT_EQ(ShownCursorSize({}), usual);
    // If the cursor can't be read, the result is all zeros, and the comparison fails without using
    // an empty optional.
    const auto sizeAndSpot = [](HICON icon) {
        const std::optional<CursorImage> image = ReadCursorImage(icon);
        return image ? std::pair(image->Size(), image->hotSpot) : std::pair(CSize(), CPoint());
    };
    const CIcon ordinary = HalfCursor({usual, usual}, true),
                large = HalfCursor({usual + 16, usual + 16}, true);
    // The hot spot grows with the cursor, from 3, 5 to 6, 10.
    EXPECT_EQ(sizeAndSpot(CopyCursorInSize(ordinary, 2 * usual)),
              std::pair(CSize(2 * usual, 2 * usual), CPoint(6, 10)));
    // This cursor doesn't have the usual size, so its size and hot spot stay the same.
    EXPECT_EQ(sizeAndSpot(CopyCursorInSize(large, 2 * usual)), sizeAndSpot(large));
    EXPECT_FALSE(CopyCursorInSize(nullptr, usual));

    // If the usual size is 32, this is the setting for a pointer of twice that size.
    const DWORD enlarged = 64;
    RegSetKeyValueW(HKEY_CURRENT_USER, L"Control Panel\\Cursors", L"CursorBaseSize", REG_DWORD, &enlarged,
                    sizeof enlarged);
    EXPECT_EQ(ShownCursorSize({}), 2 * usual);
    RegDeleteKeyValueW(HKEY_CURRENT_USER, L"Control Panel\\Cursors", L"CursorBaseSize");
}

TEST(Cursor, IconIsConvertedToABitmap)
{
    const CIcon icon = HalfCursor({48, 48}, true);
    const CClientDC screen(nullptr);
    const CBitmap picture = IconToBitmap(icon), mask = IconMaskToBitmap(icon);
    const CBitmapDC pictureDC(screen, picture);
    // The transparent half becomes white. The halves meet between the columns 23 and 24.
    EXPECT_EQ(GetPixel(pictureDC, 23, 47), White);
    EXPECT_EQ(GetPixel(pictureDC, 24, 47), Red);
    // Column 48 is already outside, so the bitmap isn't wider than the icon.
    EXPECT_EQ(GetPixel(pictureDC, 48, 47), CLR_INVALID);
    const CBitmapDC maskDC(screen, mask);
    EXPECT_EQ(GetPixel(maskDC, 23, 0), White);
    EXPECT_EQ(GetPixel(maskDC, 24, 0), Black);

    EXPECT_FALSE(IconToBitmap(nullptr));
    EXPECT_FALSE(IconMaskToBitmap(nullptr));
    EXPECT_TRUE(IconToBitmap(LoadHandCursor()));
}

} // namespace
