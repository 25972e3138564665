/*
 * Tests how the button opens its popup of colours, follows the mouse or keyboard in it, and
 * accepts a colour or goes back to the old one. PickerOwner is the button's parent: its WindowProc
 * collects the picker's messages in order, and Take hands them out and forgets them, so that a
 * comparison covers just what happened since the last one. Windows' own colour dialog blocks the
 * thread that opens it, so a second thread answers it.
 */
#include "skin/controls/colorpickerbutton.h"

#include <gtest/gtest.h>

#include <colordlg.h>

#include "framework/thread.h"
#include "skin/skindialog.h"
#include "tests/skin/hosts.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"
#include "tests/support/waiting.h"

namespace {

constexpr COLORREF Orange = RGB(255, 104, 32), Lime = RGB(50, 205, 50), White = RGB(255, 255, 255);

struct Told
{
    UINT message;
    COLORREF color;
    bool operator==(const Told&) const = default;
};
// GoogleTest finds this function by its name and prints with it when a comparison fails. Red is
// the lowest byte of a COLORREF, so Orange appears as 2068FF.
void PrintTo(const Told& told, std::ostream* stream)
{
    *stream << Format("WM_USER+%u %06lX", told.message - WM_USER, told.color);
}

class PickerOwner : public CWnd
{
public:
    PickerOwner()
    {
        // The button has the id 9. Its clicks must not reach the parent as a command, so the
        // handler does nothing but fail.
        OnCommand(9, &PickerOwner::OnClicked);
        Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 400, 200}});
        picker.Create({.className = L"BUTTON",
                       .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP,
                       .rect = {20, 20, 80, 44},
                       .parent = *this,
                       .id = 9});
        picker.SetColor(Orange);
        PumpMessages();
    }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        // Takes the picker's messages as one range of numbers, from the first to the last. With
        // each of them comes the button's id in lParam and a colour in wParam.
        if (message >= UWM_COLOR_CHANGED && message <= UWM_COLOR_CANCELLED) {
            EXPECT_EQ(lParam, 9);
            told.push_back({message, COLORREF(wParam)});
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }
    // Searches the top-level windows, as the popup is no child of the owner. Null means that no
    // popup is open.
    HWND Popup() const
    {
        for (HWND window = GetWindow(GetDesktopWindow(), GW_CHILD); window;
             window = GetWindow(window, GW_HWNDNEXT))
            if (dynamic_cast<ColorPopup*>(CWnd::FromHandle(window))) return window;
        return nullptr;
    }
    std::vector<Told> Take() { return std::exchange(told, {}); }

    const EditorHost host;
    ColorPickerButton picker;
    std::vector<Told> told;

private:
    void OnClicked() { FAIL() << "clicks are the picker's own business"; }
};

// Returns the centre of a cell in the popup's client area. The grid is below the box of the automatic colour.
CPoint CellPoint(int cell)
{
    // Ten cells of 20 pixels make a row, after a margin of 5 pixels and a box of 26. Cell 18 is in
    // column 8 of row 1, so its centre is (175, 61).
    return {5 + cell % 10 * 20 + 10, 5 + 26 + cell / 10 * 20 + 10};
}

TEST(ColorPickerButton, SelectsTheClickedColor)
{
    PickerOwner owner;
    Click(owner.picker);
    const HWND popup = owner.Popup();
    ASSERT_TRUE(popup);
    EXPECT_EQ(GetFocus(), HWND(owner.picker));
    EXPECT_EQ(owner.Take(), (std::vector<Told>{{UWM_COLOR_OPENED, Orange}}));
    TakePicture(popup, "colorpopup");
    MoveMouse(popup, CellPoint(18));
    EXPECT_EQ(owner.Take(), (std::vector<Told>{{UWM_COLOR_CHANGED, Lime}}));
    // Without trackSelection, the parent hears of the colour under the mouse, but the picker keeps
    // its own until the click.
    EXPECT_EQ(owner.picker.GetColor(), Orange);
    Click(popup, CellPoint(18));
    EXPECT_EQ(owner.Take(), (std::vector<Told>{{UWM_COLOR_CLOSED, Lime}, {UWM_COLOR_ACCEPTED, Lime}}));
    EXPECT_EQ(owner.picker.GetColor(), Lime);
    EXPECT_FALSE(owner.Popup());
}

TEST(ColorPickerButton, ExchangesItsColorWithAMemberOfTheDialog)
{
    struct ColorDialog : SkinDialog
    {
        ColorDialog() : SkinDialog(IDD_BUTTONS)
        {
            // The same id is bound twice: to the picker as the control, and to the member that
            // exchanges its value with it.
            Control(IDC_PUSH, picker);
            Field(IDC_PUSH, &color);
        }
        ColorPickerButton picker;
        COLORREF color = Orange;
    };
    const EditorHost host;
    ColorDialog dialog;
    ASSERT_TRUE(dialog.Create());
    EXPECT_EQ(dialog.picker.GetColor(), Orange);
    dialog.picker.SetColor(AutomaticColor);
    // SetColor changes the control alone. The member follows when UpdateData(true) reads the
    // controls.
    EXPECT_EQ(dialog.color, Orange);
    EXPECT_TRUE(dialog.UpdateData(true));
    EXPECT_EQ(dialog.color, AutomaticColor);
}

TEST(ColorPickerButton, ChoosesTheColorOfItsText)
{
    PickerOwner owner;
    SetWindowTextW(owner.picker, L"\x2588\x2588"); // solid blocks, so that the colour is easy to find
    owner.picker.choosesTextColor = true;
    owner.picker.SetColor(Orange);
    owner.picker.SetBackColor(White);
    Click(owner.picker);
    Click(owner.Popup(), CellPoint(18));
    EXPECT_EQ(owner.picker.GetColor(), Lime);
    EXPECT_EQ(owner.picker.GetTextColor(), Lime);
    EXPECT_EQ(owner.picker.GetBackColor(), White);
    PumpMessages();
    const CClientDC dc(owner.picker);
    // The button has 60 x 24 pixels, so this is the middle row, near the left end and outside the
    // text.
    EXPECT_EQ(GetPixel(dc, 5, 12), White);
    int lime = 0;
    for (int x = 0; x < 60; ++x) lime += GetPixel(dc, x, 12) == Lime;
    EXPECT_GT(lime, 3);
}

TEST(ColorPickerButton, RestoresTheOldColorWhenItLosesTheFocus)
{
    PickerOwner owner;
    // Now the picker's own colour follows the mouse, so there is something to restore when the
    // popup closes.
    owner.picker.trackSelection = true;
    const std::function<void()> ways[]{
        [&] {
            Click(owner, {250, 80});
        },
        [] { PressKey(VK_ESCAPE); },
        [] { ReleaseCapture(); },
        [&] { SetFocus(owner); },
    };
    for (const std::function<void()>& turnAway : ways) {
        Click(owner.picker);
        MoveMouse(owner.Popup(), CellPoint(39));
        EXPECT_EQ(owner.picker.GetColor(), White);
        // Drops the messages about opening and moving, so that the comparison below sees just
        // those of the closing.
        owner.Take();
        turnAway();
        EXPECT_EQ(owner.Take(),
                  (std::vector<Told>{{UWM_COLOR_CLOSED, Orange}, {UWM_COLOR_CANCELLED, Orange}}));
        EXPECT_EQ(owner.picker.GetColor(), Orange);
        EXPECT_FALSE(owner.Popup());
    }
}

TEST(ColorPickerButton, CanBeUsedWithTheKeyboard)
{
    PickerOwner owner;
    SetFocus(owner.picker);
    const COLORREF brown = RGB(165, 42, 0), indigo = RGB(75, 0, 130), black = 0;
    // The arrows go through a ring: the automatic box, the cells, the box for mixing, and the
    // automatic box again. White is the last cell, so three steps to the right reach black, the
    // first one. Brown is the second cell, and two steps to the left pass black. Down from the
    // automatic box leads to the first cell, whatever column the selection came from.
    const struct
    {
        COLORREF from;
        std::vector<WORD> keys;
        COLORREF to;
    } walks[]{
        {Orange, {VK_RIGHT}, RGB(139, 139, 0)},         // to the next row
        {Orange, {VK_DOWN}, RGB(60, 179, 113)},         // stays in the column
        {White, {VK_DOWN, VK_DOWN}, AutomaticColor},    // from the last box to the first one
        {White, {VK_RIGHT, VK_RIGHT, VK_RIGHT}, black}, // the same with the other arrow key
        {brown, {VK_LEFT, VK_LEFT}, AutomaticColor},
        {indigo, {VK_UP, VK_DOWN}, black},
        {indigo, {VK_HOME}, AutomaticColor},
    };
    for (const auto& [from, keys, to] : walks) {
        owner.picker.SetColor(from);
        PressKey(VK_SPACE);
        ASSERT_TRUE(owner.Popup());
        for (const WORD key : keys) PressKey(key);
        PressKey(VK_RETURN);
        EXPECT_EQ(owner.picker.GetColor(), to);
    }
}

// The dialog of Windows has its own message loop, so this runs on another thread.
void MixColor(int answer)
{
    HWND dialog = nullptr;
    WaitUntil([&] { return IsWindowVisible(dialog = FindWindowW(L"#32770", nullptr)); });
    // The three ids are consecutive, so the fields get 100, 101 and 102.
    for (const int id : {COLOR_RED, COLOR_GREEN, COLOR_BLUE})
        SetDlgItemInt(dialog, id, 100 + id - COLOR_RED, FALSE);
    // Posted, so that this thread needn't wait until the dialog has dealt with it.
    PostMessageW(dialog, WM_COMMAND, answer, 0);
}

TEST(ColorPickerButton, MixesAColorWithWindowsDialog)
{
    PickerOwner owner;
    for (const int answer : {IDOK, IDCANCEL}) {
        owner.picker.SetColor(RGB(1, 2, 3)); // a colour that no cell has, so the last box is marked
        Click(owner.picker);
        PressKey(VK_END);
        owner.Take();
        // Must run before Enter is pressed, because that key opens the dialog and nothing after it
        // happens here until the dialog is answered.
        const CThread user([answer](std::stop_token) { MixColor(answer); });
        PressKey(VK_RETURN);
        const bool taken = answer == IDOK;
        const COLORREF color = taken ? RGB(100, 101, 102) : RGB(1, 2, 3);
        // The popup's closing is reported after the dialog's end and already with the final
        // colour, the mixed one or the old one.
        EXPECT_EQ(owner.Take(),
                  (std::vector<Told>{{UWM_COLOR_CLOSED, color},
                                     {taken ? UWM_COLOR_ACCEPTED : UWM_COLOR_CANCELLED, color}}));
    }
}

TEST(ColorPickerButton, SkipsEntriesWithoutText)
{
    PickerOwner owner;
    owner.picker.SetDefaultText("");
    owner.picker.SetCustomText("");
    Click(owner.picker);
    CRect client;
    GetClientRect(owner.Popup(), &client);
    // Ten columns and four rows of 20 pixels with a margin of 5 on every side. Neither box takes
    // any height.
    EXPECT_EQ(client.Size(), CSize(210, 90));
    // Without the box above the grid, this is the centre of the first cell, which is black.
    Click(owner.Popup(), {15, 15});
    EXPECT_EQ(owner.picker.GetColor(), 0u);
}

} // namespace
