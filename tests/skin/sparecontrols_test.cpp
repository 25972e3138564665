#include <gtest/gtest.h>

#include "framework/wide.h"
#include "spare/skin/framestripparts.h"
#include "spare/skin/gradientlines.h"
#include "spare/skin/rotatedregion.h"
#include "spare/skin/tippedslider.h"
#include "tests/skin/hosts.h"
#include "tests/skin/strips.h"
#include "tests/support/input.h"
#include "tests/support/waiting.h"

namespace {

TEST(SpareControls, DrawPartsOfAStrip)
{
    constexpr COLORREF Red = RGB(255, 0, 0), Green = RGB(0, 255, 0), Black = 0;
    const SkinFrameStrip strip(MakePicture({20, 10}, {Red, Green}), 10, 10);
    EXPECT_TRUE(HitTest(strip, {14, 9}, {5, 0}));
    EXPECT_FALSE(HitTest(strip, {15, 9}, {5, 0}));

    const struct
    {
        const char* what;
        CRect rect;
        StripDrawing drawing;
        CRect drawn;    // what is not black
        int firstGreen; // the column where the second frame begins
    } cases[]{
        {"in its own size", {10, 10, 10, 10}, {}, {10, 10, 30, 20}, 20},
        {"cut off", {10, 10, 22, 16}, {}, {10, 10, 22, 16}, 20},
        {"a part", {10, 10, 50, 40}, {.source = {5, 2}}, {10, 10, 25, 18}, 15},
        {"centred", {10, 10, 50, 40}, {.center = true}, {20, 20, 40, 30}, 30},
        {"stretched", {10, 10, 50, 40}, {.stretch = true}, {10, 10, 50, 40}, 30},
        {"a stretched part", {10, 10, 40, 40}, {.source = {5, 0}, .stretch = true}, {10, 10, 40, 40}, 20},
        {"centred and not enlarged",
         {10, 10, 50, 16},
         {.stretch = true, .center = true},
         {20, 10, 40, 16},
         30},
    };
    for (const auto& [what, rect, drawing, drawn, firstGreen] : cases) {
        const CMemoryDC dc(CClientDC(nullptr), {60, 60});
        dc.FillSolidRect({0, 0, 60, 60}, Black);
        EXPECT_TRUE(DrawImageInRect(strip, dc, rect, drawing)) << what;
        CRect found;
        for (int y = 0; y < 60; ++y)
            for (int x = 0; x < 60; ++x)
                if (const CRect dot({x, y}, {1, 1}); GetPixel(dc, x, y) != Black)
                    UnionRect(&found, &found, &dot);
        const int tolerance = drawing.stretch ? 1 : 0; // scaling may leave out the outermost dots
        EXPECT_NEAR(found.left, drawn.left, tolerance) << what;
        EXPECT_NEAR(found.top, drawn.top, tolerance) << what;
        EXPECT_NEAR(found.right, drawn.right, tolerance) << what;
        EXPECT_NEAR(found.bottom, drawn.bottom, tolerance) << what;
        EXPECT_EQ(GetPixel(dc, firstGreen - 2, drawn.top + 2), Red) << what;
        EXPECT_EQ(GetPixel(dc, firstGreen + 1, drawn.top + 2), Green) << what;
    }
}

TEST(SpareControls, FillAGradientFromLeftToRight)
{
    const CMemoryDC dc(CClientDC(nullptr), {20, 20});
    FillGradientLines(dc, {5, 5, 15, 15}, RGB(200, 0, 0), RGB(100, 0, 50), GradientWay::LeftToRight);
    EXPECT_EQ(GetPixel(dc, 5, 5), RGB(200, 0, 0));
    EXPECT_EQ(GetPixel(dc, 10, 5), RGB(150, 0, 25));
    EXPECT_EQ(GetPixel(dc, 10, 14), RGB(150, 0, 25));
    EXPECT_EQ(GetPixel(dc, 14, 14), RGB(110, 0, 45));
    FillGradientLines(dc, {5, 5, 15, 15}, RGB(200, 0, 0), RGB(100, 0, 50), GradientWay::TopToBottom);
    EXPECT_EQ(GetPixel(dc, 14, 10), RGB(150, 0, 25));
}

TEST(SpareControls, TurnARegionClockwise)
{
    CWnd window;
    window.Create({.className = L"Static", .style = WS_POPUP | WS_VISIBLE, .rect = {20, 20, 220, 220}});
    PumpMessages();
    // A quarter turn around its lower left corner puts the flat rectangle upright and below that corner.
    const CRgn region = CreateRotatedRegion(window, {100, 80, 160, 100}, {100, 100}, 90);
    CRect box;
    GetRgnBox(region, &box);
    EXPECT_EQ(box, CRect(100, 100, 120, 160));
    EXPECT_EQ(GetPixel(CClientDC(window), 110, 100), RGB(0, 128, 0));

    const CMemoryDC dc(CClientDC(nullptr), {200, 200});
    dc.FillSolidRect({0, 0, 200, 200}, 0);
    DrawRotationGuide(dc, {70, 60, 130, 140}, 90); // the corner is 50 from the centre
    EXPECT_EQ(GetPixel(dc, 105, 45), RGB(189, 186, 189));
    EXPECT_EQ(GetPixel(dc, 104, 45), 0u);
    EXPECT_EQ(GetPixel(dc, 115, 55), 0u) << "only its edge";
}

TEST(SpareControls, TheParentWritesTheTipOfASlider)
{
    class Owner : public CWnd
    {
    public:
        Owner()
        {
            Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 400, 200}});
            slider.Create({.className = TRACKBAR_CLASSW,
                           .style = WS_CHILD | WS_VISIBLE | TBS_NOTICKS,
                           .rect = {20, 20, 240, 44},
                           .parent = *this});
            slider.SetRange(0, 100);
            slider.CreateThumbFromStrip(strip);
            slider.CreateTip();
            for (const HWND part : {HWND(slider), Thumb()})
                OnNotify(int(UINT_PTR(part)), TTN_GETDISPINFOW, &Owner::WriteTip);
            PumpMessages();
        }
        HWND Thumb() const { return GetWindow(slider, GW_CHILD); }

        const EditorHost host;
        const SkinFrameStrip strip = ThumbStrip();
        TippedSlider slider;

    private:
        LRESULT WriteTip(const NMTTDISPINFOW& info)
        {
            swprintf_s(const_cast<NMTTDISPINFOW&>(info).szText, L"%d per cent", slider.Position());
            return 0;
        }
    } owner;
    HWND tip = nullptr;
    const auto isShown = [&] {
        tip = nullptr;
        while ((tip = FindWindowExW(nullptr, tip, TOOLTIPS_CLASSW, nullptr)))
            if (IsWindowVisible(tip)) return true;
        return false;
    };
    owner.slider.SetPosition(40);
    PumpMessages();
    for (const HWND part : {HWND(owner.slider), owner.Thumb()}) {
        MoveMouse(part, CPoint(5, 5));
        ASSERT_TRUE(WaitUntil(isShown));
        EXPECT_EQ(WindowText(tip), "40 per cent");
        MoveMouseAway();
        EXPECT_TRUE(WaitUntil([&] { return !isShown(); }));
    }
}

} // namespace
