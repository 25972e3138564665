/*
 * Tests strips of pictures cut into frames, and two controls that are drawn from them: a slider
 * whose thumb is a child window, and a button with a frame for each state. SliderOwner and
 * ButtonOwner create the control and record what it reports, so the tests can compare the reports
 * with what is on the screen. The expected slider positions follow from its size: it is 220 wide
 * with a range of 0 to 100, and the centre of the thumb moves from 10 to 210, so x is 10 + 2 *
 * position.
 */
#include "skin/controls/skinslider.h"

#include <gtest/gtest.h>

#include "tests/skin/hosts.h"
#include "tests/skin/strips.h"
#include "tests/support/input.h"
#include "tests/support/waiting.h"

namespace {

TEST(SkinFrameStrip, CutsThePictureAlongItsLongSide)
{
    // A frame size of 0 makes the whole picture one frame. Only whole frames count: 18 / 7 gives
    // 2, the last one covers the columns 7 to 13, and the 4 columns after it belong to no frame.
    struct
    {
        CSize picture, frame;
        int count;
        CRect last;
    } const cases[]{
        {{18, 12}, {6, 12}, 3, {12, 0, 18, 12}}, {{12, 18}, {12, 6}, 3, {0, 12, 12, 18}},
        {{12, 12}, {0, 0}, 1, {0, 0, 12, 12}},   {{100, 15}, {0, 0}, 1, {0, 0, 100, 15}},
        {{18, 12}, {7, 12}, 2, {7, 0, 14, 12}},
    };
    for (const auto& [picture, frame, count, last] : cases) {
        const SkinFrameStrip strip(MakePicture(picture, {RGB(255, 0, 0)}), frame.cx, frame.cy);
        EXPECT_EQ(strip.FrameCount(), count);
        EXPECT_EQ(strip.GetFrameRect(count - 1), last);
        // An index one past the end gives an empty rectangle, not a place outside the picture.
        EXPECT_TRUE(strip.GetFrameRect(count).IsEmpty());
    }
    const CMemoryDC dc(CClientDC(nullptr), {10, 10});
    EXPECT_FALSE(SkinFrameStrip(9999).DrawFrame(dc, 0, {0, 0, 10, 10}));
}

TEST(SkinFrameStrip, DrawsFramesWithoutTheirNeighbours)
{
    const CMemoryDC dc(CClientDC(nullptr), {60, 60});
    SkinFrameStrip strip = ThumbStrip();
    // The frame of 6 x 12 is enlarged to 9 x 18. Smooth scaling could mix in the colours of the
    // frames beside it, which would show in the outermost columns, 0 and 8.
    ASSERT_TRUE(strip.DrawFrame(dc, 1, {0, 0, 9, 18}));
    EXPECT_EQ(GetPixel(dc, 0, 9), ThumbColors[1]);
    EXPECT_EQ(GetPixel(dc, 8, 9), ThumbColors[1]);

    // A copied frame is visible when the whole picture is drawn, but not when a single frame is drawn.
    const SkinFrameStrip other(MakePicture({18, 12}, {RGB(1, 2, 3)}), 6, 12);
    ASSERT_TRUE(strip.CopyFrameFrom(other, 1));
    strip.DrawImage(dc, {0, 0, 18, 12});
    // Frame 1 covers the columns 6 to 11 of the whole picture, so column 9 lies inside it.
    EXPECT_EQ(GetPixel(dc, 9, 6), RGB(1, 2, 3));
    strip.DrawFrame(dc, 1, {0, 0, 6, 12});
    EXPECT_EQ(GetPixel(dc, 3, 6), ThumbColors[1]);
    // Brings the whole picture back to the strip's own frames, so the copied colour is gone
    // afterwards.
    strip.RefreshCopy();
    strip.DrawImage(dc, {0, 0, 18, 12});
    EXPECT_EQ(GetPixel(dc, 9, 6), ThumbColors[1]);
}

// The parent of the slider, which collects the reported positions in told, oldest first. The strip
// is declared before the slider and so outlives it.
class SliderOwner : public CWnd
{
public:
    SliderOwner()
    {
        OnMessage(UWM_SLIDER_POSITION, &SliderOwner::OnPosition);
        Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 400, 200}});
        slider.Create({.className = TRACKBAR_CLASSW,
                       .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | TBS_NOTICKS,
                       .rect = {20, 20, 240, 44},
                       .parent = *this});
        label.Create({.className = L"STATIC", .rect = {250, 20, 290, 40}, .parent = *this});
        slider.SetRange(0, 100);
        slider.SetNotifyId(7);
        slider.SetValueLabel(label);
        slider.CreateThumbFromStrip(strip);
        PumpMessages();
    }

    CPoint Thumb() const
    {
        CRect rect;
        GetWindowRect(GetWindow(slider, GW_CHILD), &rect);
        // The two corners of a CRect lie in memory like two points, so one call converts both from
        // screen coordinates to those of the slider.
        MapWindowPoints(nullptr, slider, reinterpret_cast<POINT*>(&rect), 2);
        return rect.Center();
    }

    const EditorHost host;
    const SkinFrameStrip strip = ThumbStrip();
    SkinSlider slider;
    CStatic label;
    std::vector<int> told;

private:
    LRESULT OnPosition(WPARAM wParam, LPARAM lParam)
    {
        EXPECT_EQ(wParam, 7u);
        told.push_back(int(lParam));
        return 0;
    }
};

TEST(SkinSlider, ThumbFitsAgainAfterAChangeOfScale)
{
    SliderOwner owner;
    const HWND thumb = GetWindow(owner.slider, GW_CHILD);
    const auto sizeOfThumb = [&] {
        CRect rect;
        GetClientRect(thumb, &rect);
        return rect.Size();
    };
    const CSize right = sizeOfThumb();
    // Gives the thumb a wrong size, so that only a new calculation can bring the right one back.
    // Windows sends the message below to child windows after their parent has changed its scale.
    SetWindowPos(thumb, nullptr, 0, 0, 2, 3, SWP_NOMOVE | SWP_NOZORDER);
    owner.slider.Send(WM_DPICHANGED_AFTERPARENT);
    EXPECT_EQ(sizeOfThumb(), right);
}

TEST(SkinSlider, NotifiesItsParentWhileTheThumbIsDragged)
{
    SliderOwner owner;
    const CPoint start = owner.Thumb();
    MoveMouse(owner.slider, start);
    PressMouse();
    MoveMouse(owner.slider, {110, int(start.y)});
    ASSERT_FALSE(owner.told.empty());
    EXPECT_NEAR(owner.told.back(), 50, 3);
    EXPECT_NEAR(owner.Thumb().x, 110, 3);
    MoveMouse(owner, {290, 90}); // the slider has captured the mouse, so it still follows
    ReleaseMouse();
    // 290 in the owner is 270 in the slider, far beyond 210 where the thumb stops, so the position
    // is held at the end of the range.
    EXPECT_EQ(owner.told.back(), 100);
    EXPECT_EQ(owner.label.GetText(), "100");
    const size_t count = owner.told.size();
    MoveMouse(owner.slider, {110, int(start.y)});
    TurnWheel(owner.slider, {110, int(start.y)}, 1);
    EXPECT_EQ(owner.told.size(), count) << "after the release";
}

TEST(SkinSlider, FollowsClicksBesideTheThumbAndKeys)
{
    SliderOwner owner;
    Click(owner.slider, {200, int(owner.Thumb().y)});
    // The click at 200 doesn't bring the thumb there. It moves it by one page, which a trackbar
    // sets to a fifth of its range by default.
    EXPECT_EQ(owner.told.back(), 20) << "a page";
    EXPECT_EQ(GetFocus(), HWND(owner.slider));
    const struct
    {
        WORD key;
        int position;
    } keys[]{{VK_RIGHT, 21}, {VK_LEFT, 20}, {VK_END, 100}, {VK_HOME, 0}, {VK_NEXT, 20}};
    // The order matters, as each key starts from the position that the one before has left: 20,
    // 21, 20, 100, 0, 20.
    for (const auto& [key, position] : keys) {
        PressKey(key);
        EXPECT_EQ(owner.told.back(), position) << "key " << key;
    }
    EXPECT_EQ(owner.label.GetText(), "20");

    owner.told.clear();
    owner.slider.SetPosNotify(40);
    // Comparing the whole list also shows that the parent is told once and not twice.
    EXPECT_EQ(owner.told, std::vector{40});
    EXPECT_EQ(owner.label.GetText(), "40");
    PumpMessages();
    EXPECT_NEAR(owner.Thumb().x, 90, 4);
}

TEST(SkinSlider, CanJumpToTheClickedPlaceAndBeDraggedFromThere)
{
    SliderOwner owner;
    owner.slider.jumpsToClick = true;
    for (const int x : {200, 30, 110}) {
        Click(owner.slider, {x, int(owner.Thumb().y)});
        PumpMessages();
        EXPECT_NEAR(owner.Thumb().x, x, 2);
        EXPECT_NEAR(owner.told.back(), (x - 10) / 2, 3);
    }
    MoveMouse(owner.slider, {50, int(owner.Thumb().y)});
    // The thumb is at 110 and the mouse at 50. The press makes the thumb jump there, and the same
    // press goes on as a drag to 170, which is position 80.
    PressMouse();
    MoveMouse(owner.slider, {170, int(owner.Thumb().y)});
    ReleaseMouse();
    EXPECT_NEAR(owner.told.back(), 80, 3);
}

TEST(SkinSlider, TheThumbCanBeBesideTheBar)
{
    SliderOwner owner;
    owner.slider.SetPosNotify(50);
    PumpMessages();
    const CPoint centred = owner.Thumb();
    const COLORREF bar = GetPixel(CClientDC(owner.slider), 20, centred.y);
    owner.slider.SetThumbOffset(10);
    PumpMessages();
    // The offset is the upper edge of the thumb, and half its height of 12 gives the centre. Its
    // horizontal place must not change.
    EXPECT_EQ(owner.Thumb(), CPoint(centred.x, 10 + 6));
    EXPECT_EQ(GetPixel(CClientDC(owner.slider), 20, centred.y), bar);
    MoveMouse(owner.slider, owner.Thumb());
    PressMouse();
    MoveMouse(owner.slider, {200, 16});
    ReleaseMouse();
    EXPECT_GT(owner.told.back(), 80);
}

TEST(SkinSlider, TurnsGreyWhenItIsDisabled)
{
    SliderOwner owner;
    // At 100 the thumb is at 210, well away from column 60, where the colour of the bar is read.
    owner.slider.SetPosNotify(100);
    const auto bar = [&] {
        PumpMessages();
        return GetPixel(CClientDC(owner.slider), 60, owner.Thumb().y);
    };
    const COLORREF live = bar();
    owner.slider.Enable(false);
    EXPECT_NE(bar(), live);
    owner.slider.Enable(true);
    EXPECT_EQ(bar(), live);
}

class ButtonOwner : public CWnd
{
public:
    ButtonOwner()
    {
        // A mouse that happens to rest here would highlight the new button and spoil the first
        // colour check.
        MoveMouseAway();
        OnCommand(5, &ButtonOwner::OnClicked);
        Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 200, 200}});
        button.Create(*this, 5);
        button.SetStrip(strip);
        PumpMessages();
    }
    COLORREF Shown() const
    {
        PumpMessages();
        // The button lies in the corner of the owner, so this is the middle of its 6 x 12 picture.
        return GetPixel(CClientDC(*this), 3, 6);
    }
    void LeaveWithMouse(COLORREF shown) const
    {
        MoveMouseAway();
        // The button may learn only later that the mouse has gone, so the colour is awaited, not
        // read once.
        WaitUntil([=, this] { return Shown() == shown; });
    }

    const EditorHost host;
    const SkinFrameStrip strip = ThumbStrip();
    HoverImageButton button;
    int clicks = 0;

private:
    void OnClicked() { ++clicks; }
};

TEST(HoverImageButton, ShowsItsStates)
{
    ButtonOwner owner;
    EXPECT_EQ(owner.button.ClientRect().Size(), CSize(6, 12));
    EXPECT_EQ(owner.Shown(), ThumbColors[0]);
    MoveMouse(owner.button, {3, 6});
    EXPECT_EQ(owner.Shown(), ThumbColors[1]);
    PressMouse();
    EXPECT_EQ(owner.Shown(), ThumbColors[2]);
    EXPECT_EQ(owner.clicks, 0);
    ReleaseMouse();
    EXPECT_EQ(owner.Shown(), ThumbColors[1]);
    EXPECT_EQ(owner.clicks, 1);
    owner.LeaveWithMouse(ThumbColors[0]);

    // If the mouse is released outside the button, this isn't a click.
    MoveMouse(owner.button, {3, 6});
    PressMouse();
    MoveMouseAway();
    ReleaseMouse();
    EXPECT_EQ(owner.clicks, 1);

    // If the window is destroyed and created again, it isn't highlighted.
    MoveMouse(owner.button, {3, 6});
    owner.button.Destroy();
    MoveMouseAway();
    owner.button.Create(owner, 5);
    owner.button.SetStrip(owner.strip);
    EXPECT_EQ(owner.Shown(), ThumbColors[0]);

    owner.button.toggles = true;
    owner.button.commandOnPress = true;
    MoveMouse(owner.button, {3, 6});
    PressMouse();
    EXPECT_EQ(owner.clicks, 2);
    ReleaseMouse();
    // A checked button keeps the frame of the pressed state even without the mouse.
    owner.LeaveWithMouse(ThumbColors[2]);
    EXPECT_TRUE(owner.button.IsChecked());
    Click(owner.button);
    EXPECT_FALSE(owner.button.IsChecked());
}

} // namespace
