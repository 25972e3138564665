/*
 * Tests the look and behaviour of combo boxes, edit boxes and lists in a skinned dialog. The
 * fixture puts the dialog into a visible popup window in the foreground, since the tests send real
 * keys, clicks and wheel turns and read pixels back from the screen. FieldDialog binds one combo
 * box and counts its notifications, and the other controls are found by their ids.
 */
#include "skin/controls/field.h"

#include <gtest/gtest.h>

#include "skin/controls/skinscrollbar.h"
#include "skin/skindialog.h"
#include "tests/skin/hosts.h"
#include "tests/support/input.h"

namespace {

class FieldDialog : public SkinDialog
{
public:
    FieldDialog() : SkinDialog(IDD_GALLERY_FIELDS)
    {
        noCaption = true;
        Choice(IDC_FIELD_COMBO_LIST, chosen);
        Control(IDC_FIELD_COMBO_LIST, combo);
        OnControl(IDC_FIELD_COMBO_LIST, CBN_SELCHANGE, &FieldDialog::Note);
    }

    // Returns the number of light pixels in the closed box, which belong to its text.
    int Light() const
    {
        PumpMessages();
        const CClientDC dc(combo);
        int count = 0;
        // Counts in the left half, where the text begins and the arrow of the box isn't. The 3
        // pixels at the edges keep the border out.
        for (int x = 3; x < combo.ClientRect().right / 2; ++x)
            for (int y = 3; y < combo.ClientRect().bottom - 3; ++y)
                count += GetRValue(GetPixel(dc, x, y)) > 150;
        return count;
    }

    CComboBox combo;
    int chosen = 0, changes = 0;

private:
    void Note() { ++changes; }
};

class Fields : public testing::Test
{
protected:
    void SetUp() override
    {
        // The owner comes first, as the dialog is created in it. It must be in the foreground for
        // the simulated keys to arrive.
        ASSERT_TRUE(owner.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {300, 300, 900, 700}}));
        ASSERT_TRUE(dialog.Create(owner));
        SetForegroundWindow(owner);
        PumpMessages();
    }

    const EditorHost host;
    CWnd owner;
    FieldDialog dialog;
};

TEST_F(Fields, ComboBoxesShowTheirSelection)
{
    dialog.combo.Select(1);
    // The wheel is turned over the box while the focus is elsewhere. Just a box with the focus may
    // react to it.
    SetFocus(dialog);
    TurnWheel(dialog.combo, {5, 5}, -1);
    EXPECT_EQ(dialog.combo.Selected(), 1) << "whoever scrolls a page beside it changes nothing";
    SetFocus(dialog.combo);
    TurnWheel(dialog.combo, {5, 5}, 1);
    EXPECT_EQ(dialog.combo.Selected(), 0);
    // The count starts here. The two calls of Select, opening the list, walking in it and closing
    // it must add up to a single notification.
    dialog.changes = 0;

    dialog.combo.Select(-1);
    EXPECT_EQ(dialog.Light(), 0);
    dialog.combo.Select(0);
    EXPECT_GT(dialog.Light(), 0);

    Click(dialog.combo);
    EXPECT_TRUE(dialog.combo.Send(CB_GETDROPPEDSTATE));
    PressKey(VK_DOWN);
    // The open list is a window of its own, and this call is the way to its handle.
    COMBOBOXINFO box{sizeof box};
    GetComboBoxInfo(dialog.combo, &box);
    CRect row;
    SendMessageW(box.hwndList, LB_GETITEMRECT, 1, LPARAM(&row));
    PumpMessages();
    EXPECT_EQ(GetPixel(CClientDC(box.hwndList), row.right - 4, row.Center().y),
              host.Look().list.selectionColor);
    PressKey(VK_RETURN);
    EXPECT_FALSE(dialog.combo.Send(CB_GETDROPPEDSTATE));
    EXPECT_EQ(dialog.combo.Selected(), 1);
    EXPECT_EQ(dialog.changes, 1);
    TurnWheel(dialog.combo, {5, 5}, -1);
    EXPECT_EQ(dialog.combo.Selected(), 2);
}

// Windows draws a combo box not only when it is asked to paint, and then in light colours.
TEST_F(Fields, ComboBoxesAreOnlyDrawnInTheColoursOfTheProgram)
{
    const auto picture = [&] {
        const CClientDC dc(dialog.combo);
        std::vector<COLORREF> pixels;
        for (int x = 0; x < dialog.combo.ClientRect().right; ++x)
            for (int y = 0; y < dialog.combo.ClientRect().bottom; ++y) pixels.push_back(GetPixel(dc, x, y));
        return pixels;
    };
    // Takes a picture before the change, one right after it without pumping messages, and one when
    // the pending painting is done. The middle one must equal the first or the last. Anything else
    // was drawn by Windows on its own, and would be seen as a flicker.
    const auto expectNothingBetween = [&](const char* what, const std::function<void()>& change) {
        PumpMessages();
        const std::vector<COLORREF> before = picture();
        change();
        const std::vector<COLORREF> meanwhile = picture();
        PumpMessages();
        EXPECT_TRUE(meanwhile == before || meanwhile == picture()) << what;
    };
    SetFocus(dialog.Item(IDC_FIELD_NUMBER));
    expectNothingBetween("focus", [&] { SetFocus(dialog.combo); });
    expectNothingBetween("selection", [&] { dialog.combo.Select(1); });
    expectNothingBetween("key", [&] { dialog.combo.Send(WM_KEYDOWN, VK_UP); });
    expectNothingBetween("open list", [&] { dialog.combo.Send(CB_SHOWDROPDOWN, TRUE); });
    expectNothingBetween("closed list", [&] { dialog.combo.Send(CB_SHOWDROPDOWN, FALSE); });
    expectNothingBetween("disabled", [&] { EnableWindow(dialog.combo, FALSE); });
    expectNothingBetween("enabled", [&] { EnableWindow(dialog.combo, TRUE); });
    expectNothingBetween("no focus", [&] { SetFocus(dialog.Item(IDC_FIELD_NUMBER)); });

    const CMemoryDC copy(CClientDC(nullptr), dialog.combo.ClientRect().Size());
    // Lets the box draw into a bitmap instead of the screen. This way of drawing must use the
    // program's colours too.
    dialog.combo.Send(WM_PRINTCLIENT, WPARAM(HDC(copy)), PRF_CLIENT);
    EXPECT_EQ(GetPixel(copy, 2, 2), host.Look().fieldColor);
}

TEST_F(Fields, ComboBoxesStayAsHighAsEditBoxesWhenTheScaleChanges)
{
    const int height = dialog.combo.WindowRect().Height();
    // The index -1 means the closed box itself, not the rows of its list. The assertion below
    // makes sure that the box has really shrunk, or the rest would prove nothing.
    dialog.combo.Send(CB_SETITEMHEIGHT, WPARAM(-1), 8);
    ASSERT_LT(dialog.combo.WindowRect().Height(), height);
    // Windows sends this to child windows after a change of scale. The scale is the same here, so
    // the box must return to its old height.
    dialog.combo.Send(WM_DPICHANGED_AFTERPARENT);
    EXPECT_EQ(dialog.combo.WindowRect().Height(), height);
}

TEST_F(Fields, SingleLinesAreCentredVertically)
{
    const HWND edit = dialog.Item(IDC_FIELD_NUMBER);
    CRect box, line;
    GetWindowRect(edit, &box);
    GetClientRect(edit, &line);
    MapWindowPoints(edit, nullptr, reinterpret_cast<POINT*>(&line), 2);
    // The edit's client area is just the line of text, and the rest of the box around it isn't
    // part of it. Both are compared in screen coordinates.
    EXPECT_LT(line.Height(), box.Height() - 4);
    EXPECT_NEAR(line.Center().y, box.Center().y, 1);
    // A click anywhere in the box sets the focus.
    SetFocus(dialog.combo);
    // The point is relative to the client area. The box begins above it, so y is that negative
    // distance plus 2, just inside the box's upper edge and above the line.
    Click(edit, {10, int(box.top - line.top) + 2});
    EXPECT_EQ(GetFocus(), edit);
}

TEST_F(Fields, HaveASkinnedScrollBar)
{
    const HWND list = dialog.Item(IDC_FIELD_LIST);
    CRect place;
    GetClientRect(list, &place);
    MapWindowPoints(list, dialog, reinterpret_cast<POINT*>(&place), 2);
    // Looks for the bar by what is on the screen 5 pixels to the right of the list's client area.
    // The result is null if another kind of window is there.
    const auto barAt = [&](int y) {
        POINT point{place.right + 5, y};
        ClientToScreen(dialog, &point);
        return dynamic_cast<SkinScrollBar*>(CWnd::FromHandle(WindowFromPoint(point)));
    };
    SkinScrollBar* const bar = barAt(place.top + 5);
    ASSERT_TRUE(bar);
    // Hits the arrow at the bar's lower end, which scrolls by one row.
    Click(*bar, {5, bar->ClientRect().bottom - 3});
    EXPECT_EQ(SendMessageW(list, LB_GETTOPINDEX, 0, 0), 1);

    // The bar moves with the list.
    SetWindowPos(list, nullptr, place.left, place.top + 20, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    // The list has moved down by 20 pixels, so the same bar must be found 20 pixels lower.
    EXPECT_EQ(barAt(place.top + 25), bar);
    // From here on the list's own state changes, and the bar must follow without being told:
    // disabled, hidden, shown again, and hidden once the list is empty.
    EnableWindow(list, FALSE);
    EXPECT_FALSE(IsWindowEnabled(*bar));
    ShowWindow(list, SW_HIDE);
    EXPECT_FALSE(IsWindowVisible(*bar));
    ShowWindow(list, SW_SHOW);
    EXPECT_TRUE(IsWindowVisible(*bar));
    SendMessageW(list, LB_RESETCONTENT, 0, 0);
    EXPECT_FALSE(IsWindowVisible(*bar)) << "there is nothing to scroll";
    dialog.Destroy();
}

} // namespace
