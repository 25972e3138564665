/*
 * Checks captures of the real screen, with and without the mouse pointer, and what is made from
 * them. KnownPicture shows a window whose colours encode the position of each pixel, and
 * WrongPixels counts where a capture differs from it. A shift by a single pixel is therefore
 * noticed. The tests need a visible desktop with exact colours, and those with a pointer move the
 * real mouse.
 */
#include "common/drawing/capture.h"

#include <gtest/gtest.h>

#include "common/drawing/bitmap.h"
#include "common/drawing/bmpfile.h"
#include "common/drawing/cursor.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "spare/common/bitmaps.h"
#include "tests/common/canvas.h"
#include "tests/support/folder.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

namespace {

// A window in which every pixel has a different, known colour.
class KnownPicture : public CWnd
{
public:
    explicit KnownPicture(const CRect& place)
    {
        // The handlers must be registered before the window is created, because it is visible at
        // once. Its messages are handled here so that it is painted before a test captures it.
        OnMessage(WM_PAINT, &KnownPicture::OnPaint);
        OnMessage(WM_SETCURSOR, &KnownPicture::OnSetCursor);
        Create({nullptr, "known", WS_POPUP | WS_VISIBLE, WS_EX_TOPMOST, place});
        HandleMessages();
    }
    // A colour value has 8 bits, so the window may have at most 256 columns and rows. Otherwise
    // the colours would repeat.
    static COLORREF At(int x, int y) { return RGB(x, y, 200); }

    // The window doesn't own the cursor. The caller must keep it while the pointer can be over the
    // window. With null, no pointer is shown.
    HCURSOR cursor = nullptr;

private:
    void OnPaint()
    {
        const CPaintDC dc(*this);
        for (int y = 0; y < ClientRect().Height(); ++y)
            for (int x = 0; x < ClientRect().Width(); ++x) SetPixel(dc, x, y, At(x, y));
    }
    LRESULT OnSetCursor(WPARAM, LPARAM)
    {
        SetCursor(cursor);
        // TRUE ends the handling, so that Windows doesn't set the cursor of the window class
        // afterwards.
        return TRUE;
    }
};

// The point is the position in the window that the upper left pixel of the picture should show. An
// empty picture has no wrong pixels, so the size must be checked separately.
int WrongPixels(HBITMAP picture, CPoint first)
{
    const CSize size = BitmapSize(picture);
    const CBitmapDC dc(CClientDC(nullptr), picture);
    int wrong = 0;
    for (int y = 0; y < size.cy; ++y)
        for (int x = 0; x < size.cx; ++x)
            wrong += GetPixel(dc, x, y) != KnownPicture::At(first.x + x, first.y + y);
    return wrong;
}

TEST(Capture, TakesTheScreenPixelForPixel)
{
    const KnownPicture known({300, 200, 500, 320});
    const CBitmap part = CaptureScreenRect(CRect(310, 205, 490, 315));
    EXPECT_EQ(BitmapSize(part), CSize(180, 110));
    EXPECT_EQ(WrongPixels(part, {10, 5}), 0);
}

TEST(Capture, IsLimitedToTheScreen)
{
    const int width = GetSystemMetrics(SM_CXSCREEN), height = GetSystemMetrics(SM_CYSCREEN);
    const KnownPicture upperLeft({0, 0, 60, 40}), lowerRight({width - 60, height - 40, width, height});
    // The part to the left of the screen and above it is dropped, so 70 x 40 becomes 50 x 30,
    // beginning at the window's first pixel.
    const CBitmap first = CaptureScreenRect(CRect(-20, -10, 50, 30));
    EXPECT_EQ(BitmapSize(first), CSize(50, 30));
    EXPECT_EQ(WrongPixels(first, {0, 0}), 0);
    // The window begins 60 and 40 pixels before the edges, the capture 50 and 30, which makes the
    // offset 10, 10.
    const CBitmap last = CaptureScreenRect(CRect(width - 50, height - 30, width + 50, height + 30));
    EXPECT_EQ(BitmapSize(last), CSize(50, 30));
    EXPECT_EQ(WrongPixels(last, {10, 10}), 0);
    EXPECT_FALSE(CaptureScreenRect(CRect(width, 0, width + 50, 50)));
    EXPECT_FALSE(CaptureScreenRect(CRect(50, 50, 50, 90)));
    EXPECT_FALSE(CaptureScreenRect(CRect(50, 50, 40, 90)));
}

TEST(Capture, PointerIsAtItsHotSpot)
{
    // The cursor consists of one pixel at its hot spot. Its colour doesn't occur in the picture.
    constexpr int side = 32, spot = 9;
    const CClientDC screen(nullptr);
    const CBitmap mask(CreateBitmap(side, side, 1, 1, nullptr));
    const CBitmapDC maskDC(screen, mask);
    // A white mask bit leaves the screen as it is where the colour is black. Only the pixel with a
    // black mask bit is covered.
    maskDC.FillSolidRect(CRect(0, 0, side, side), Canvas::white);
    SetPixel(maskDC, spot, spot, 0);
    CMemoryDC color(screen, CSize(side, side));
    color.FillSolidRect(CRect(0, 0, side, side), 0);
    SetPixel(color, spot, spot, RGB(255, 255, 0));
    // The mask is still selected in its device context, so the cursor is made from a copy.
    const CBitmap maskCopy(HBITMAP(CopyImage(mask, IMAGE_BITMAP, 0, 0, 0))), colorBitmap = color.TakeBitmap();
    // FALSE makes a cursor instead of an icon. For an icon, Windows would ignore the hot spot and
    // use the centre.
    ICONINFO info{FALSE, spot, spot, maskCopy, colorBitmap};
    const CIcon cursor(CreateIconIndirect(&info));

    KnownPicture known({300, 200, 500, 320});
    known.cursor = cursor;
    MoveMouse(known, {70, 40});
    const CRect area(300, 200, 500, 320);
    // The pointer is over the window but wasn't requested, so nothing may differ. With it, exactly
    // the one pixel does.
    EXPECT_EQ(WrongPixels(CaptureScreenRect(area), {0, 0}), 0);
    const CBitmap picture = CaptureScreenRect(area, true);
    EXPECT_EQ(WrongPixels(picture, {0, 0}), 1);
    EXPECT_EQ(GetPixel(CBitmapDC(screen, picture), 70, 40), RGB(255, 255, 0));

    known.cursor = nullptr;
    // The pointer must move, because Windows asks the window for its cursor when the mouse moves.
    MoveMouse(known, {71, 40});
    EXPECT_EQ(WrongPixels(CaptureScreenRect(area, true), {0, 0}), 0);
    MoveMouseAway();
}

TEST(Capture, PointerKeepsItsSoftEdges)
{
    constexpr int side = 32;
    // The alpha value 0x80 makes the white about half opaque. The mask is 0 everywhere, so any
    // transparency comes from alpha.
    const std::vector<DWORD> halfWhite(side * side, 0x80FFFFFF);
    const std::vector<BYTE> covers(side * side / 8, 0);
    const CBitmap color(CreateBitmap(side, side, 1, 32, halfWhite.data())),
        mask(CreateBitmap(side, side, 1, 1, covers.data()));
    ICONINFO info{FALSE, 0, 0, mask, color};
    const CIcon cursor(CreateIconIndirect(&info));
    KnownPicture known({300, 200, 500, 320});
    known.cursor = cursor;
    MoveMouse(known, {0, 0});
    const CBitmap picture = CaptureScreenRect(CRect(300, 200, 500, 320), true);
    const COLORREF shown = GetPixel(CBitmapDC(CClientDC(nullptr), picture), 20, 10);
    // Red is 20 in the window and becomes about 137, and green rises from 10 to about 132. A
    // pointer drawn without alpha would give 255.
    EXPECT_NEAR(GetRValue(shown), (20 + 255) / 2, 2);
    EXPECT_NEAR(GetGValue(shown), (10 + 255) / 2, 2);
    MoveMouseAway();
}

TEST(Capture, PartOfAPictureGoesToTheClipboard)
{
    const KnownPicture known({0, 0, 100, 80});
    const CBitmap whole = CaptureScreenRect(CRect(0, 0, 100, 80));
    // Without a picture, the part is taken from the screen. The window is at the screen's origin,
    // so its coordinates are the same as those of the screen.
    EXPECT_EQ(WrongPixels(GrabRectBitmap(nullptr, CRect(10, 20, 60, 70), false), {10, 20}), 0);
    const CBitmap part = GrabRectBitmap(whole, CRect(10, 20, 60, 70), true);
    EXPECT_EQ(BitmapSize(part), CSize(50, 50));
    EXPECT_EQ(WrongPixels(part, {10, 20}), 0);
    ASSERT_TRUE(OpenClipboard(nullptr));
    EXPECT_FALSE(BitmapsDiffer(HBITMAP(GetClipboardData(CF_BITMAP)), part));
    EmptyClipboard();
    CloseClipboard();
}

TEST(Capture, FileContainsTheUpperLeftPart)
{
    const KnownPicture known({0, 0, 101, 20});
    const TestFolder folder;
    const CString path = folder.path + "\\screen.bmp";
    ASSERT_TRUE(CaptureScreenToBmpFile(101, 10, path));
    const CBitmap loaded(
        HBITMAP(LoadImageW(nullptr, Wide(path).c_str(), IMAGE_BITMAP, 0, 0, LR_LOADFROMFILE)));
    EXPECT_EQ(BitmapSize(loaded), CSize(101, 10));
    EXPECT_EQ(WrongPixels(loaded, {0, 0}), 0);
    // A row of 101 pixels has 303 bytes, padded to 304. Ten rows make 3040.
    EXPECT_EQ(ReadWholeFile(path)->size(), 54u + 3040u);
    EXPECT_EQ(GetDibImageSize(loaded), 3040u);
    EXPECT_FALSE(CaptureScreenToBmpFile(101, 10, folder.path + "\\missing\\screen.bmp"));
}

} // namespace
