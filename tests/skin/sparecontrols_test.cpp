/*
 * Tests a collection of separate controls and drawing helpers, mainly by drawing into a memory
 * bitmap or a visible window and reading the pixels back. The tests share no state, and those that
 * need the look of the program create an EditorHost before their controls. Painting, tooltips and
 * menus depend on messages, so the tests pump the queue or wait before they look at a window. The
 * menu of the last test blocks its caller, so a second thread plays the user there.
 */
#include <gtest/gtest.h>

#include "common/drawing/imagefiles.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "spare/skin/framestripparts.h"
#include "spare/skin/griddisplaymode.h"
#include "spare/skin/gradientlines.h"
#include "spare/skin/picturebutton.h"
#include "spare/skin/picturescrollbar.h"
#include "spare/skin/rotatedregion.h"
#include "spare/skin/selfdeletinglink.h"
#include "spare/skin/skinmenubar.h"
#include "spare/skin/tippedslider.h"
#include "tests/skin/hosts.h"
#include "tests/skin/strips.h"
#include "tests/support/folder.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"
#include "tests/support/waiting.h"

namespace {

TEST(SpareControls, DrawPartsOfAStrip)
{
    constexpr COLORREF Red = RGB(255, 0, 0), Green = RGB(0, 255, 0), Black = 0;
    const SkinFrameStrip strip(MakePicture({20, 10}, {Red, Green}), 10, 10);
    // The picture is 20 wide and shown from its column 5 on, which leaves the columns 0 to 14: 14
    // + 5 is 19, the last one, and 15 is outside.
    EXPECT_TRUE(HitTest(strip, {14, 9}, {5, 0}));
    EXPECT_FALSE(HitTest(strip, {15, 9}, {5, 0}));

    // An empty rectangle means the picture's own size, so from 10, 10 it reaches 30, 20. Starting
    // at {5, 2} leaves 15 x 8, which ends at 25, 18, with green 5 columns earlier. Centring in 40
    // x 30 leaves 10 on each side. Stretching the 15 columns from 5 on to 30 doubles them, so
    // green begins at 10 + 2 * 5 = 20. Together, stretch and center only make the picture smaller:
    // the height shrinks from 10 to 6, but the width stays 20.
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
        // UnionRect ignores an empty rectangle, so the first coloured dot becomes the start of the
        // box around all of them.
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
        // The dots are taken a little beside the border between the frames, because scaling can
        // mix red and green there.
        EXPECT_EQ(GetPixel(dc, firstGreen - 2, drawn.top + 2), Red) << what;
        EXPECT_EQ(GetPixel(dc, firstGreen + 1, drawn.top + 2), Green) << what;
    }
}

TEST(SpareControls, FillAGradientFromLeftToRight)
{
    const CMemoryDC dc(CClientDC(nullptr), {20, 20});
    FillGradientLines(dc, {5, 5, 15, 15}, RGB(200, 0, 0), RGB(100, 0, 50), GradientWay::LeftToRight);
    EXPECT_EQ(GetPixel(dc, 5, 5), RGB(200, 0, 0));
    // The rectangle is 10 wide, and column 10 is 5 steps from its left edge, so half of the change
    // is done: 200 - 50 and 0 + 25. The last column is 9 steps away and gets nine tenths, so the
    // end colour itself isn't reached.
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
    // The far corner 160, 80 is 60 to the right of the turning point and 20 above it. After the
    // turn it is 20 to the right and 60 below, at 120, 160.
    EXPECT_EQ(box, CRect(100, 100, 120, 160));
    // The call also draws in the window it is given, so a point on the upper edge of the turned
    // region is green.
    EXPECT_EQ(GetPixel(CClientDC(window), 110, 100), RGB(0, 128, 0));

    const CMemoryDC dc(CClientDC(nullptr), {200, 200});
    dc.FillSolidRect({0, 0, 200, 200}, 0);
    // The rectangle is 60 x 80, so its corner is 30 and 40 away from the centre, and the root of
    // 900 + 1600 is 50.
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
            // The thumb is a window of its own that takes the mouse from the slider below it, so
            // both need the tip. The tooltip sends the window handle of the part as the ID, which
            // is why the handler is registered under each handle.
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
            // The handler gets the structure as const, but the answer belongs in it: the tooltip
            // shows what it finds in szText afterwards.
            swprintf_s(const_cast<NMTTDISPINFOW&>(info).szText, L"%d per cent", slider.Position());
            return 0;
        }
    } owner;
    HWND tip = nullptr;
    // There can be several tooltip windows on the desktop, and hidden ones among them, so the
    // search goes on from one to the next until one is visible. That window stays in tip for the
    // check of its text.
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
        // The old tip has to be gone before the next round, or it would be taken for the tip of
        // the thumb.
        EXPECT_TRUE(WaitUntil([&] { return !isShown(); }));
    }
}

TEST(SpareControls, AButtonLeavesOutTheTransparentPixelsOfItsMask)
{
    // Each x is a black pixel that belongs to the button, and each dot is a white one that is left
    // out. The rows have a gap within a run, no pixel at all, a run that touches neither edge, and
    // a full line.
    const char* const rows[]{"xx.x", "....", ".xx.", "xxxx"};
    Gdiplus::Bitmap bitmap(4, 4, PixelFormat32bppRGB);
    for (int y = 0; y < 4; ++y)
        for (int x = 0; x < 4; ++x)
            bitmap.SetPixel(x, y, rows[y][x] == 'x' ? Gdiplus::Color::Black : Gdiplus::Color::White);
    const CRgn region = RegionFromBitmap(bitmap, Gdiplus::Color::White);
    for (int y = 0; y < 4; ++y)
        for (int x = 0; x < 4; ++x)
            EXPECT_EQ(PtInRegion(region, x, y) != 0, rows[y][x] == 'x') << x << ',' << y;
}

// Returns the colour that the window shows there.
COLORREF Shown(HWND window, CPoint point)
{
    // A window repaints only when its messages are handled, so without this the old picture would
    // be read.
    PumpMessages();
    return GetPixel(CClientDC(window), point.x, point.y);
}

TEST(SpareControls, AButtonShowsPicturesFromFiles)
{
    constexpr COLORREF red = RGB(255, 0, 0), green = RGB(0, 255, 0);
    const EditorHost host;
    const TestFolder folder;
    // The Chinese character shows that the path stays Unicode all the way from saving to loading.
    const CString redFile = folder.path + "\\rot 红.png", greenFile = folder.path + "\\green.bmp";
    ASSERT_TRUE(SaveImageAs(*MakePicture({20, 10}, {red}), "image/png", redFile));
    ASSERT_TRUE(SaveImageAs(*MakePicture({20, 10}, {green}), "image/bmp", greenFile));
    MoveMouseAway();
    CWnd window;
    window.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {20, 20, 220, 120}});
    PictureButton button;
    button.Create(
        {.className = L"BUTTON", .style = WS_CHILD | WS_VISIBLE, .rect = {0, 0, 90, 40}, .parent = window});
    button.SetImages(redFile, greenFile, "");
    EXPECT_EQ(Shown(button, {4, 4}), red);
    // Sets the pressed look without a click, so neither the mouse nor a command is involved.
    button.Send(BM_SETSTATE, TRUE);
    EXPECT_EQ(Shown(button, {4, 4}), green);
    button.Send(BM_SETSTATE, FALSE);
    button.Enable(false);
    EXPECT_EQ(Shown(button, {4, 4}), red) << "the usual picture replaces a missing one";

    button.bitmapMode = PictureButton::NaturalSize;
    button.SetBitmaps(IDR_SAMPLE_TOOLBAR, 0, IDR_SAMPLE_TOOLBAR);
    // In this mode the button takes the size of its picture and gives up the 90 x 40 it was
    // created with.
    EXPECT_EQ(button.ClientRect().Size(), CSize(32, 16));
}

TEST(SpareControls, AScrollBarShowsPictures)
{
    constexpr COLORREF red = RGB(255, 0, 0), green = RGB(0, 255, 0), blue = RGB(0, 0, 255);
    const EditorHost host;
    // The bar below gets plain pointers to these pictures and doesn't own them. They are declared
    // before it, so they are released after it.
    const ImagePtr arrow = MakePicture({12, 12}, {red}), track = MakePicture({12, 12}, {green});
    CWnd window;
    window.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {20, 20, 220, 120}});
    PictureScrollBar<SkinHScrollBar> bar;
    bar.startArrowImage = arrow.get();
    bar.trackImage = track.get();
    bar.glyphColor = blue;
    bar.limit = 10;
    bar.Create(window);
    bar.Move({0, 0, 200, 12});
    // The bar is 200 x 12 and its arrows are 12 wide. The first arrow ends at 12, the thumb
    // follows it, and the last arrow begins at 188, so these dots lie in the arrow, the thumb, the
    // track and the other arrow.
    EXPECT_EQ(Shown(bar, {6, 6}), red);
    EXPECT_EQ(Shown(bar, {18, 6}), bar.thumbColor);
    EXPECT_EQ(Shown(bar, {100, 6}), green);
    EXPECT_EQ(Shown(bar, {189, 2}), bar.arrowColor);
    int blueDots = 0;
    // Looks for the glyph in the middle row of the last arrow, which has no picture. The limit of
    // 150 also accepts dots whose blue is softened at an edge.
    for (int x = 188; x < 200; ++x) blueDots += GetBValue(Shown(bar, {x, 6})) > 150;
    EXPECT_GT(blueDots, 0);

    bar.trackImage = nullptr;
    bar.frameColor = red;
    bar.gradientTrack = true;
    // The members are set directly, so nothing else would make the bar paint itself again.
    bar.Invalidate();
    EXPECT_EQ(Shown(bar, {100, 0}), red);
    EXPECT_EQ(Shown(bar, {100, 6}), bar.trackColor);
    EXPECT_LT(Shown(bar, {100, 9}), bar.trackColor) << "darker towards the edge";
}

TEST(SpareControls, ALinkDeletesItselfWithItsWindow)
{
    // Counts in a variable outside the object, because the object can no longer be asked once it
    // has deleted itself.
    class Watched : public SelfDeletingLink
    {
    public:
        explicit Watched(int& deleted) : deleted(deleted) {}
        ~Watched() override { ++deleted; }

    private:
        int& deleted;
    };
    int deleted = 0;
    const EditorHost host;
    CWnd window;
    window.Create({.style = WS_POPUP, .rect = {20, 20, 220, 220}});
    (new Watched(deleted))->Create({.className = L"Static", .parent = window});
    EXPECT_EQ(deleted, 0);
    // Destroying a window also destroys its child windows, and the link deletes itself with its
    // own. A delete in the test would therefore be a second one.
    window.Destroy();
    EXPECT_EQ(deleted, 1);
}

TEST(SpareControls, AGridArrangesPicturesAndCaptions)
{
    const EditorHost host;
    constexpr COLORREF red = RGB(255, 0, 0), light = RGB(255, 255, 255);
    const ImagePtr picture = MakePicture({20, 10}, {red});
    const CRect cell(0, 0, 100, 60), middle(10, 0, 90, 60), none;
    // The places are those of a 4:3 picture: in a height of 60 it is 80 wide, which leaves 10 at
    // both sides of the cell. A caption below takes 15 of the height, so the picture is 60 x 45
    // and leaves 20 at both sides.
    const struct
    {
        const char* what;
        DisplayMode mode;
        bool dropsDown, hasPicture;
        CRect picture, captionArea;
    } cases[]{
        {"only the picture", DisplayMode::Picture, false, true, middle, none},
        {"a caption below", DisplayMode::PictureAboveCaption, false, true, {20, 0, 80, 45}, {20, 45, 80, 60}},
        {"a filled cell", DisplayMode::FilledCell, false, true, cell, none},
        {"a caption on the picture", DisplayMode::Picture, true, true, middle, {20, 15, 80, 45}},
        {"a picture instead of a caption", DisplayMode::PictureOrCaption, true, true, middle, none},
        {"a caption instead of a picture", DisplayMode::PictureOrCaption, true, false, none, {20, 0, 80, 25}},
        {"a caption at the left", DisplayMode::FilledCell, true, true, cell, {0, 15, 40, 45}},
    };
    for (const auto& [what, mode, dropsDown, hasPicture, place, captionArea] : cases) {
        const CMemoryDC dc(CClientDC(nullptr), cell.Size());
        dc.FillSolidRect(cell, 0);
        SetTextColor(dc, light);
        SetBkMode(dc, TRANSPARENT);
        DrawGridCell(dc, cell, hasPicture ? picture.get() : nullptr, "Clip", mode, dropsDown);
        CRect drawn, written;
        for (int y = 0; y < cell.bottom; ++y)
            for (int x = 0; x < cell.right; ++x) {
                const CRect dot({x, y}, {1, 1});
                const COLORREF color = GetPixel(dc, x, y);
                // White text has a high green value and the red picture has none, so this tells
                // them apart even where they overlap. The limit of 100 leaves out the faint edges
                // of the letters.
                if (GetGValue(color) > 100) UnionRect(&written, &written, &dot);
                if (color == red) UnionRect(&drawn, &drawn, &dot);
            }
        EXPECT_EQ(written.IsEmpty(), captionArea.IsEmpty()) << what;
        // If the part inside the expected area equals the whole, no text was written outside it.
        EXPECT_EQ(written.Common(captionArea), written) << what;
        EXPECT_NEAR(drawn.left, place.left, 1) << what;
        EXPECT_NEAR(drawn.right, place.right, 1) << what;
    }

    CWnd window;
    window.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {20, 20, 220, 220}});
    WithDisplayMode<PagedItemGrid> grid;
    grid.columns = grid.rows = 1;
    grid.displayMode = DisplayMode::FilledCell;
    grid.background = {light, red};
    grid.pictureOf = [&](int) { return picture.get(); };
    grid.Create(window, 1, {0, 0, 200, 200});
    grid.SetItemCount(1);
    PumpMessages();
    EXPECT_EQ(GetPixel(CClientDC(grid), 10, 10), red);
    // The background runs from white to red, so its green value falls from 255 to 0 between the
    // first corner and the opposite one. Both dots lie at the rim, which the picture leaves free.
    EXPECT_GT(GetGValue(GetPixel(CClientDC(grid), 1, 1)), 240);
    EXPECT_LT(GetGValue(GetPixel(CClientDC(grid), 198, 198)), 15);
}

TEST(SpareControls, AMenuBarHasTheLookOfTheProgram)
{
    const EditorHost host;
    CWnd window;
    window.Create({.style = WS_OVERLAPPEDWINDOW | WS_VISIBLE, .rect = {100, 100, 500, 400}});
    SkinMenuBar bar;
    EXPECT_FALSE(bar.LoadMenuWithImages(IDR_SAMPLE_TOOLBAR, IDR_SAMPLE_TOOLBAR));
    ASSERT_TRUE(bar.LoadMenuWithImages(IDR_SAMPLE_MENU, IDR_SAMPLE_TOOLBAR));
    bar.AttachTo(window);
    MoveMouseAway();
    PumpMessages();
    CRect item;
    // The rectangle is in screen coordinates, so the colour below is read from the screen and not
    // from the window.
    ASSERT_TRUE(GetMenuItemRect(window, bar, 0, &item));
    EXPECT_LT(item.Width(), 100) << "only as wide as its text";
    const CClientDC screen(nullptr);
    EXPECT_EQ(GetPixel(screen, item.left + 1, item.top + 1), host.Look().panelColor);

    // The popup has the pictures of the toolbar.
    bool hasPicture = false;
    // SendMessageW below returns only after the menu has closed, so the keys must come from
    // another thread. It sets hasPicture before it presses Escape, and so before the check at the
    // end can be reached.
    const CThread user([&](std::stop_token) {
        HWND menu = nullptr;
        // Windows gives this class name to its popup menus. The handle is searched again at each
        // try, until the popup exists and is visible.
        WaitUntil([&] { return IsWindowVisible(menu = FindWindowW(L"#32768", nullptr)); });
        CPoint icon(14, 14);
        ClientToScreen(menu, &icon);
        hasPicture =
            WaitUntil([&] { return GetPixel(CClientDC(nullptr), icon.x, icon.y) == RGB(240, 200, 90); });
        SaveScreen("menu-bar", {90, 90, 510, 410});
        // The first Escape closes the popup and the second leaves the menu bar, which would
        // otherwise stay active.
        PressKey(VK_ESCAPE);
        PressKey(VK_ESCAPE);
    });
    // Works like Alt+C and opens the popup whose access key is C.
    SendMessageW(window, WM_SYSCOMMAND, SC_KEYMENU, 'C');
    EXPECT_TRUE(hasPicture);
}

} // namespace
