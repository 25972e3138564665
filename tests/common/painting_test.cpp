#include "common/drawing/painting.h"

#include <gtest/gtest.h>

#include "spare/common/painting.h"
#include "tests/common/canvas.h"

TEST(Painting, GradientDarkensRowByRow)
{
    const Canvas canvas(110, 30);
    FillGradientRectShort(canvas, CRect(0, 0, 100, 20), 2, 200, 150, 100, 3);
    EXPECT_EQ(canvas.At(0, 0), RGB(200, 100, 150));
    EXPECT_EQ(canvas.At(99, 1), RGB(197, 97, 147));
    EXPECT_EQ(canvas.Bounds(), CRect(0, 0, 100, 21));

    FillGradientRectSquare(canvas, CRect(0, 0, 100, 20), 2, 200, 200, 200, 10, 120, 120, 120);
    EXPECT_EQ(canvas.At(5, 7), RGB(130, 130, 130));
    EXPECT_EQ(canvas.At(5, 8), RGB(120, 120, 120));
    EXPECT_EQ(canvas.At(5, 20), RGB(120, 120, 120));
}

TEST(Painting, GradientDirections)
{
    // The positions of the start colour and of the next darker strip in the rectangle (10, 10, 21, 21).
    const struct
    {
        int direction;
        CPoint first, second;
    } cases[] = {
        {0, {10, 15}, {11, 15}}, {1, {20, 15}, {19, 15}}, {2, {15, 10}, {15, 11}}, {3, {15, 20}, {15, 19}},
        {4, {15, 15}, {16, 15}}, {5, {10, 15}, {11, 15}}, {6, {15, 15}, {15, 16}}, {7, {15, 10}, {15, 11}},
        {4, {14, 15}, {13, 15}}, {5, {20, 15}, {19, 15}}, {6, {15, 14}, {15, 13}}, {7, {15, 20}, {15, 19}},
    };
    for (const auto& [direction, first, second] : cases) {
        const Canvas canvas(30, 30);
        FillGradientRectShort(canvas, CRect(10, 10, 21, 21), direction, 90, 90, 90, 5);
        EXPECT_EQ(canvas.At(first.x, first.y), RGB(90, 90, 90)) << direction;
        EXPECT_EQ(canvas.At(second.x, second.y), RGB(85, 85, 85)) << direction;
    }
}

TEST(Painting, RoundedGradientKeepsItsCornersFree)
{
    const Canvas canvas(60, 60);
    SetViewportOrgEx(canvas, 10, 10, nullptr);
    FillGradientRect(canvas, CRect(0, 0, 40, 40), 2, 16, 90, 90, 90, 0, 0, 0, 0);
    SetViewportOrgEx(canvas, 0, 0, nullptr);
    EXPECT_EQ(canvas.At(10, 10), canvas.white);
    EXPECT_EQ(canvas.At(30, 10), RGB(90, 90, 90));
    EXPECT_EQ(canvas.At(10, 30), RGB(90, 90, 90));
    canvas.FillSolidRect(CRect(0, 0, 60, 60), 0); // the clipping region must have been removed
    EXPECT_EQ(canvas.At(59, 59), RGB(0, 0, 0));
}

TEST(Painting, OutlineDrawnTwiceInXorModeIsGone)
{
    const Canvas canvas(60, 40);
    const CRect rect(10, 10, 50, 30);
    DrawRectOutline(canvas, rect);
    EXPECT_EQ(canvas.Bounds(), CRect(10, 10, 51, 31));
    for (const CPoint corner : {CPoint(10, 10), CPoint(50, 10), CPoint(50, 30), CPoint(10, 30)})
        EXPECT_EQ(canvas.At(corner.x, corner.y), RGB(0, 0, 0));
    EXPECT_EQ(canvas.At(11, 11), canvas.white);

    canvas.FillSolidRect(CRect(0, 0, 60, 40), canvas.white);
    SetROP2(canvas, R2_NOTXORPEN);
    DrawRectOutline(canvas, rect);
    EXPECT_EQ(canvas.Bounds(), CRect(10, 10, 51, 31));
    DrawRectOutline(canvas, rect);
    EXPECT_TRUE(canvas.Bounds().IsEmpty());
}

TEST(Painting, TranslucentFill)
{
    const Canvas canvas(60, 40);
    const CRect rect(10, 10, 50, 30);
    FillRectAlpha(canvas, rect, RGB(0, 255, 0), 0);
    EXPECT_TRUE(canvas.Bounds().IsEmpty());
    FillRectAlpha(canvas, rect, RGB(0, 255, 0), 80);
    EXPECT_EQ(canvas.Bounds(), rect);
    EXPECT_NEAR(GetRValue(canvas.At(20, 20)), 175, 1);
    EXPECT_EQ(GetGValue(canvas.At(20, 20)), 255);
    FillRectAlpha(canvas, rect, RGB(0, 0, 255), 255);
    EXPECT_EQ(canvas.Bounds(RGB(0, 0, 255)), rect);
}

TEST(Painting, NoiseStaysWithinItsAmplitude)
{
    const Canvas canvas(20, 20);
    canvas.FillSolidRect(CRect(0, 0, 20, 20), RGB(100, 100, 100));
    AddColorNoise(canvas, CRect(0, 0, 20, 20), 0);
    EXPECT_EQ(canvas.Bounds(RGB(100, 100, 100)), CRect(0, 0, 20, 20));
    AddColorNoise(canvas, CRect(0, 0, 20, 10), 40);
    int changed = 0;
    for (int x = 0; x < 20; ++x) {
        EXPECT_NEAR(GetGValue(canvas.At(x, 5)), 100, 20);
        changed += canvas.At(x, 5) != RGB(100, 100, 100);
        EXPECT_EQ(canvas.At(x, 10), RGB(100, 100, 100));
    }
    EXPECT_GT(changed, 0);
}

TEST(Painting, GridLinesBeginAtTheEdge)
{
    const Canvas canvas(60, 60);
    canvas.FillSolidRect(CRect(0, 0, 60, 60), RGB(9, 9, 9));
    DrawGridMarks(canvas, CRect(10, 10, 50, 50), 6, 4, 2);
    EXPECT_EQ(canvas.At(25, 10), RGB(0, 0, 0));
    EXPECT_EQ(canvas.At(25, 11), canvas.white);
    EXPECT_EQ(canvas.At(40, 25), RGB(0, 0, 0));
    EXPECT_EQ(canvas.At(41, 25), canvas.white);
    // Includes the marks around the first crossings.
    EXPECT_EQ(canvas.Bounds(RGB(0, 0, 0)), CRect(7, 7, 50, 50));
    DrawGridMarks(canvas, CRect(10, 10, 50, 50), 6, 0, 2);
}
