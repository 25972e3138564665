/*
 * Checks the shapes of bars, rounded boxes, drop-down buttons and window regions. Most tests draw
 * on a white canvas and then examine its bounds and single pixels, with some tolerance where edges
 * or gradients are smoothed. The last one also saves a picture with all shapes together, so that a
 * person can look at them.
 */
#include "spare/common/boxes.h"

#include <gtest/gtest.h>

#include "framework/font.h"
#include "tests/common/canvas.h"
#include "tests/support/picture.h"

TEST(Boxes, BarsGrowToTheRight)
{
    const Canvas canvas(40, 40);
    const Gdiplus::Color grey(160, 160, 160);
    const CRect rect(10, 0, 20, 20);
    // The bars are 3 wide with a gap of 1, and each is 2 higher than the one before. They begin at
    // 10, 14 and 18 with the heights 0, 2 and 4, and the last is cut off at 20.
    FillRectGradientClipped(canvas, rect, 3, 1, 2, grey, grey);
    // The last bar is clipped, and the first one has the height 0.
    EXPECT_EQ(canvas.Bounds(), CRect(14, 16, 20, 20));
    EXPECT_EQ(canvas.At(14, 17), canvas.white);
    EXPECT_EQ(canvas.At(17, 19), canvas.white); // the gap
    EXPECT_EQ(canvas.At(18, 16), RGB(160, 160, 160));
    // With no width and no gap, the next bar wouldn't be further to the right. The call must
    // return nevertheless.
    FillRectGradientClipped(canvas, rect, 0, 0, 2, grey, grey);
}

TEST(Boxes, RoundedGradient)
{
    const Canvas canvas(80, 60);
    const CRect rect(10, 10, 70, 50);
    FillRoundRectGradient(canvas, rect, {80, 80, 80}, {200, 200, 200});
    EXPECT_EQ(canvas.Bounds(), rect);
    for (const CPoint corner : {CPoint(10, 10), CPoint(69, 10), CPoint(10, 49), CPoint(69, 49)})
        EXPECT_EQ(canvas.At(corner.x, corner.y), canvas.white);
    // The grey rises by 120 over 40 rows, thus by 3 per row. Row 30 is in the middle and has about
    // 140.
    EXPECT_NEAR(GetRValue(canvas.At(40, 10)), 80, 6);
    EXPECT_NEAR(GetRValue(canvas.At(40, 30)), 140, 6);
    EXPECT_NEAR(GetRValue(canvas.At(40, 49)), 200, 6);
}

// If a gradient repeats after its end, the bottom colour appears as a line at the top of some boxes.
TEST(Boxes, GradientsBeginWithTheTopColor)
{
    const Gdiplus::Color black(0, 0, 0), light(200, 200, 200);
    for (int height = 4; height < 60; ++height) {
        const Canvas canvas(30, 80);
        const CRect rect(0, 7, 20, 7 + height);
        FillRoundRectGradient(canvas, rect, black, light);
        EXPECT_LT(GetRValue(canvas.At(10, 7)), 100) << height;
        // The first bar has the height 0. The second covers the columns 5 to 9 and has the full
        // height, so column 7 shows the top of its gradient.
        FillRectGradientClipped(canvas, rect.Moved(0, 10), 5, 0, height, black, light);
        EXPECT_LT(GetRValue(canvas.At(7, 17)), 100) << height;
    }
}

TEST(Boxes, DropDownArrow)
{
    const Canvas canvas(60, 30);
    DrawDropDownButton(canvas, CRect(0, 0, 60, 30), "", Gdiplus::Color::Red);
    // The text is empty, so red pixels can come only from the arrow. It points down: the pixel
    // near its lower left corner shows the box.
    const CRect arrow = canvas.Bounds(RGB(255, 0, 0));
    EXPECT_NEAR(arrow.left, 40, 1);
    EXPECT_NEAR(arrow.right, 50, 1);
    EXPECT_NEAR(arrow.top, 10, 1);
    EXPECT_NEAR(arrow.bottom, 18, 1);
    EXPECT_EQ(canvas.At(45, 12), RGB(255, 0, 0));
    EXPECT_EQ(canvas.At(41, 17), RGB(180, 180, 180));
}

TEST(Boxes, WindowGetsRoundCorners)
{
    CWnd window;
    ASSERT_TRUE(window.Create({.style = WS_POPUP, .rect = CRect(0, 0, 100, 60)}));
    ASSERT_TRUE(SetRoundWindowRegion(window));
    // GetWindowRgn copies into a region that must already exist.
    const CRgn region(CreateRectRgn(0, 0, 0, 0));
    GetWindowRgn(window, region);
    // Row 0 and column 0 are outside the region. It begins at 1, and its corners are cut off.
    EXPECT_FALSE(PtInRegion(region, 0, 30));
    EXPECT_FALSE(PtInRegion(region, 50, 0));
    EXPECT_FALSE(PtInRegion(region, 1, 1));
    EXPECT_TRUE(PtInRegion(region, 1, 30));
    EXPECT_TRUE(PtInRegion(region, 50, 1));

    // Without a window, the function must delete the region itself. Otherwise this would use up all GDI
    // handles.
    for (int i = 0; i < 0x10000; ++i) ASSERT_FALSE(SetRoundWindowRegion(nullptr));
    // A new region can still be made, so the loop hasn't used up the handles.
    EXPECT_TRUE(CRgn(CreateRectRgn(0, 0, 1, 1)));
}

TEST(Boxes, Picture)
{
    Canvas canvas(260, 110);
    canvas.FillSolidRect(CRect(0, 0, 260, 110), RGB(72, 72, 72));
    const CFont font = MakeFont({});
    {
        // The guard ends with this block, so the font is no longer selected when the bitmap is
        // taken out and the font is deleted.
        const SelectGuard selected(canvas, font);
        FillRoundRectGradient(canvas, CRect(10, 10, 120, 40), {80, 80, 80}, {200, 200, 200});
        FillRoundRectGradient(canvas, CRect(130, 10, 250, 40), {128, 40, 40, 40}, {128, 166, 166, 166});
        DrawDropDownButton(canvas, CRect(10, 50, 120, 72), "Arrow", Gdiplus::Color::Black);
        DrawDropDownButtonDark(canvas, CRect(130, 50, 250, 72), "A text that is too long", {255, 200, 60});
        FillRectGradientClipped(canvas, CRect(10, 78, 70, 106), 3, 1, 2, {230, 230, 230}, {170, 170, 170});
    }
    // The background is dark and the gradients don't reach white, so pure white belongs to the
    // text of the dark button. It must use the available width but end before the arrow.
    const CRect text = canvas.Bounds(canvas.white);
    EXPECT_TRUE(text.top > 50 && text.bottom < 72) << text;
    EXPECT_TRUE(text.right > 200 && text.right < 235) << "cut before its arrow: " << text;
    SavePicture(canvas.TakeBitmap(), "boxes");
}
