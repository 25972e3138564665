/*
 * Tests CanvasDialog by dragging, clicking and typing on regions that are given in percent of a
 * frame. CanvasOwner holds the regions and angles and lends the canvas pointers to them. The
 * canvas writes a finished change through these pointers and then notifies the owner, and Told
 * hands out that notification once. The frame has 400 x 300 pixels, so one percent is 4 pixels
 * across and 3 pixels down, and the expected numbers follow from that.
 */
#include "skin/windows/canvasdialog.h"

#include <gtest/gtest.h>

#include "tests/skin/hosts.h"
#include "tests/skin/strips.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

namespace {

using Region = Gdiplus::RectF;

// Counts how often the picture is painted, so that a test can tell whether a drag repaints it on
// the way or just at its end.
class Canvas : public CanvasDialog
{
public:
    Canvas() : CanvasDialog(IDD_CANVAS) {}
    int painted = 0;

private:
    void PaintPicture(const CDC& dc) override
    {
        ++painted;
        dc.FillSolidRect(ClientRect(), RGB(60, 70, 90));
        dc.FillSolidRect(frameRect, RGB(110, 130, 160));
    }
};

class CanvasOwner : public CDialog
{
public:
    // The handler is registered before any window exists, and the canvas gets its frame and
    // regions before it is shown. Giving angles is what switches the rotation mode on.
    explicit CanvasOwner(std::vector<Region> given, std::vector<int> turned = {})
        : CDialog(IDD_CANVAS_OWNER), regions(std::move(given)), angles(std::move(turned))
    {
        OnMessage(UWM_CANVAS_RECT_CHANGED, &CanvasOwner::OnChanged);
        Create();
        Move(CRect(100, 100, 700, 500));
        Show();
        canvas.Create(*this);
        canvas.Move(CRect(0, 0, 600, 400));
        canvas.frameRect = {100, 50, 500, 350};
        // The canvas gets addresses of the vector's elements. Tests may overwrite an element, but
        // must not add or remove any in the owner's vectors, as that could move them.
        for (Region& region : regions) canvas.regions.push_back(&region);
        for (int& angle : angles) canvas.angles.push_back(&angle);
        canvas.rotationMode = !angles.empty();
        canvas.Show();
        PumpMessages();
    }
    // Returns the index of the region that the parent was last notified about, or -1 if there was no
    // notification since the last call.
    int Told() { return std::exchange(told, -1); }

    const EditorHost host;
    // Declared before the canvas and therefore destroyed after it, so the canvas's pointers don't
    // outlive their targets.
    std::vector<Region> regions;
    std::vector<int> angles;
    Canvas canvas;

private:
    LRESULT OnChanged(WPARAM wParam, LPARAM lParam)
    {
        told = int(wParam);
        // The message carries the index and the address of the region, and the address must be the
        // owner's own element, not a copy.
        EXPECT_EQ(lParam, LPARAM(&regions[wParam]));
        EXPECT_FALSE(GetCapture()) << "the owner may open a dialog";
        return 0;
    }
    int told = -1;
};

// Compares in percent. The default tolerance covers rounded values such as 16.667, and is far
// below the quarter of a percent that one pixel makes across.
void ExpectNear(const Region& region, const Region& wanted, float tolerance = 0.01f)
{
    EXPECT_NEAR(region.X, wanted.X, tolerance);
    EXPECT_NEAR(region.Y, wanted.Y, tolerance);
    EXPECT_NEAR(region.Width, wanted.Width, tolerance);
    EXPECT_NEAR(region.Height, wanted.Height, tolerance);
}

// This region is at (140, 110, 340, 185) in a frame of 400 x 300 pixels.
const Region Sample(10, 20, 50, 25);

TEST(CanvasDialog, WritesAFinishedDragToTheOwner)
{
    // Moving the middle by (40, -10) pixels adds 10 % to X and takes 3.333 % from Y, which gives
    // 20 and 16.667. An edge ignores the movement along itself, such as the 9 pixels here. The
    // right edge dragged 240 pixels to the left ends at 0 %, beyond the left edge at 10 %, so the
    // two change places and the region reaches from 0 to 10 %.
    const struct
    {
        const char* what;
        CPoint from, by;
        Region result;
    } drags[]{
        {"the middle", {240, 150}, {40, -10}, {20, 16.667f, 50, 25}},
        {"the top edge", {240, 110}, {9, 30}, {10, 30, 50, 15}},
        {"the right edge", {340, 147}, {-40, 9}, {10, 20, 40, 25}},
        {"the bottom left corner", {140, 185}, {-20, 30}, {5, 20, 55, 35}},
        {"the right edge past the left one", {340, 147}, {-240, 0}, {0, 20, 10, 25}},
        {"nothing", {450, 300}, {40, 10}, Sample},
    };
    for (const auto& [what, from, by, result] : drags) {
        SCOPED_TRACE(what);
        CanvasOwner owner({Sample});
        const int painted = owner.canvas.painted;
        Drag(owner.canvas, from, from + by);
        ExpectNear(owner.regions[0], result);
        // The only region has the index 0. A drag that starts outside it must not notify anybody.
        EXPECT_EQ(owner.Told(), result.Equals(Sample) ? -1 : 0);
        EXPECT_EQ(owner.canvas.painted, painted + !result.Equals(Sample)) << "the picture, at the end only";
    }
}

TEST(CanvasDialog, AnUnsteadyClickChangesNothing)
{
    CanvasOwner owner({Sample});
    const int reach = owner.canvas.Scale(4);
    for (const CPoint from : {CPoint(240, 150), CPoint(340, 147)}) // the region and its right edge
        Drag(owner.canvas, from, from + CPoint(reach, -reach));
    EXPECT_TRUE(owner.regions[0].Equals(Sample));
    EXPECT_EQ(owner.Told(), -1);
    // Beyond the reach the whole distance counts, not just the part in excess. With a reach of 4,
    // 20 pixels are 5 %, and X goes from 10 to 15.
    Drag(owner.canvas, {240, 150}, {240 + 4 * (reach + 1), 150});
    ExpectNear(owner.regions[0], {float(11 + reach), 20, 50, 25});
}

TEST(CanvasDialog, RevertsACancelledDrag)
{
    CanvasOwner owner({Sample});
    // Losing the capture, for instance to another window, must count as a cancellation just like
    // Esc.
    const std::function<void()> ways[]{[] { PressKey(VK_ESCAPE); }, [] { ReleaseCapture(); }};
    for (const std::function<void()>& breakOff : ways) {
        MoveMouse(owner.canvas, {240, 150});
        PressMouse();
        MoveMouse(owner.canvas, {280, 150});
        breakOff();
        // The button is still down after the cancellation. Its release must not finish the drag
        // after all.
        ReleaseMouse();
        ExpectNear(owner.regions[0], Sample);
        EXPECT_EQ(owner.Told(), -1);
        ASSERT_TRUE(owner.Exists()) << "Esc ends the drag, not the dialog";
    }
}

// An undo or another thread may change the list while the mouse button is pressed.
TEST(CanvasDialog, DoesntChangeARegionThatReplacedTheDraggedOne)
{
    CanvasOwner owner({Sample, {60, 60, 20, 20}});
    MoveMouse(owner.canvas, {240, 150});
    PressMouse();
    MoveMouse(owner.canvas, {280, 150});
    // Index 0 now belongs to the second region. A canvas that remembered just the index would
    // write the result there.
    owner.canvas.regions.erase(owner.canvas.regions.begin());
    ReleaseMouse();
    ExpectNear(owner.regions[0], Sample);
    ExpectNear(owner.regions[1], {60, 60, 20, 20});
    EXPECT_EQ(owner.Told(), -1);
}

TEST(CanvasDialog, SelectsTheInnermostOrTheUppermostRegion)
{
    // A small region is inside a large one, another one overlaps the large one, and the last one is partly
    // outside the frame.
    CanvasOwner owner({{20, 20, 10, 10}, {10, 10, 40, 40}, {40, 10, 40, 40}, {-20, 60, 140, 30}});
    // In percent, the first point is (25, 25), inside regions 0 and 1, and the smaller one wins.
    // The third is (45, 30), where 1 and 2 have the same size, and the later one wins. The last
    // point hits no region and leaves the selection at 3.
    const struct
    {
        CPoint point;
        int index;
    } clicks[]{{{200, 125}, 0}, {{160, 100}, 1}, {{280, 140}, 2}, {{300, 280}, 3}, {{590, 20}, 3}};
    for (const auto& [point, index] : clicks) {
        Click(owner.canvas, point);
        EXPECT_EQ(owner.canvas.selIndex, index);
    }
}

TEST(CanvasDialog, TreatsARegionWithoutSizeAsTheWholeFrame)
{
    CanvasOwner owner({{0, 0, 0, 0}});
    // Takes the frame's bottom right corner to its centre, which halves both sides.
    Drag(owner.canvas, {500, 350}, {300, 200});
    ExpectNear(owner.regions[0], {0, 0, 50, 50});
}

TEST(CanvasDialog, TurnsARegionByItsHandle)
{
    CanvasOwner owner({{40, 40, 15, 20}}, {0}); // a square with 60 pixels, centred at (290, 200)
    const ImagePtr image = MakePicture({20, 20}, {RGB(255, 200, 0)});
    owner.canvas.rotateImage = image.get();
    owner.canvas.Redraw();
    // 46 pixels to the right of the centre and 30 above it. A quarter turn clockwise makes that 30
    // to the right and 46 below, which is (320, 246), where the drag ends.
    const CPoint handle(336, 170);
    Click(owner.canvas, handle);
    EXPECT_EQ(owner.angles[0], 0) << "a click alone";
    // Moving the handle from the upper right to the lower right rotates by 90 degrees.
    Drag(owner.canvas, handle, {320, 246});
    EXPECT_EQ(owner.angles[0], 90);
    EXPECT_EQ(owner.Told(), 0);
    ExpectNear(owner.regions[0], {40, 40, 15, 20});

    // This region is rotated by 90 degrees. So its right edge is at the bottom, and its left edge must stay
    // at the top.
    owner.regions[0] = {40, 40, 20, 20}; // 80 x 60 pixels, centred at (300, 200); with the rotation, 60 x 80
    Drag(owner.canvas, {300, 240}, {300, 280});
    // The visible height grows from 80 to 120 pixels and the centre moves down to (300, 220).
    // Without the rotation that is a box of 120 x 60 pixels from (240, 190), hence 35 % and 46.667
    // %.
    ExpectNear(owner.regions[0], {35, 46.667f, 30, 20}, 0.2f);
}

TEST(CanvasDialog, CanBeUsedWithTheKeyboard)
{
    CanvasOwner owner({Sample});
    SetFocus(owner.canvas);
    // An arrow key moves the region by one pixel, so 4 to the right and 3 up make one percent
    // each. With Shift, the arrows move the right edge instead, and 4 pixels take one percent from
    // the width.
    for (int i = 0; i < 4; ++i) PressKey(VK_RIGHT);
    for (int i = 0; i < 3; ++i) PressKey(VK_UP);
    ExpectNear(owner.regions[0], {11, 19, 50, 25});
    for (int i = 0; i < 4; ++i) PressKey(VK_LEFT, VK_SHIFT);
    ExpectNear(owner.regions[0], {11, 19, 49, 25});
    EXPECT_EQ(owner.Told(), 0);
    owner.canvas.enabled = false;
    PressKey(VK_RIGHT);
    Drag(owner.canvas, {240, 150}, {280, 150});
    ExpectNear(owner.regions[0], {11, 19, 49, 25});
    EXPECT_EQ(owner.Told(), -1);
}

TEST(CanvasDialog, Looks)
{
    CanvasOwner owner({Sample, {65, 10, 25, 25}, {30, 60, 30, 25}}, {0, 0, 30});
    const ImagePtr image = MakePicture({20, 20}, {RGB(255, 200, 0)});
    owner.canvas.rotateImage = image.get();
    owner.canvas.selIndex = 2;
    SetFocus(owner.canvas);
    TakePicture(owner, "canvasdialog");

    const CClientDC dc(owner.canvas);
    const COLORREF accent = owner.host.Look().accentColor;
    EXPECT_EQ(GetPixel(dc, 364, 273), RGB(255, 200, 0)) << "what turns the selected region";
    // The region has 120 x 75 pixels around (280, 267.5). Its bottom right corner, turned by 30
    // degrees around that centre, comes to about (313, 330).
    EXPECT_EQ(GetPixel(dc, 313, 330), accent) << "the handle at its corner";
    int own = 0, selected = 0; // numbers of pixels of the dashed line at the top of the first region
    // The edge runs from 140 to 340. Leaving out 10 pixels at both ends keeps the corners out of
    // the count.
    for (int x = 150; x < 330; ++x) {
        own += GetPixel(dc, x, 110) == RGB(255, 96, 96);
        selected += GetPixel(dc, x, 110) == accent;
    }
    EXPECT_GT(own, 50);
    EXPECT_EQ(selected, 0);
}

} // namespace
