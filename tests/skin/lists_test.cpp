/*
 * Drives the scroll bars and the grid list with mouse, keys and wheel and checks what they do and
 * tell their owner. `Owner` records the notifications, `AloneBar` runs its tests for a horizontal
 * and a vertical bar without a control, and the `List` fixture joins a list with its own bars.
 * Results are read from positions, recorded steps and, for colours, from pixels on the screen.
 * Messages have to be pumped before pixels or layouts are read, because painting happens later
 * than the call that causes it.
 */
#include "spare/skin/listvariants.h"
#include "skin/lists/skinlistctrl.h"

#include <gtest/gtest.h>

#include <array>

#include "framework/font.h"
#include "tests/skin/hosts.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"
#include "tests/support/waiting.h"

namespace {

// A window that stores the notifications of its controls.
class Owner : public CWnd
{
public:
    // The handlers are registered before the window is created, so no notification can arrive
    // without one.
    Owner()
    {
        OnMessage(WM_HSCROLL, &Owner::OnScroll);
        OnMessage(WM_VSCROLL, &Owner::OnScroll);
        OnMessage(UWM_SCROLLBAR_STEP, &Owner::OnBarStep);
        OnMessage(UWM_LIST_KEY_SELECT, &Owner::OnKeySelect);
        Create({.style = WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, .rect = {100, 100, 600, 500}});
        SetForegroundWindow(*this);
    }

    std::vector<int> steps, keyRows;
    std::vector<ULONGLONG> stepTimes;
    int barSteps = 0, thumb = 0;

private:
    LRESULT OnScroll(WPARAM code, LPARAM lParam)
    {
        EXPECT_EQ(lParam, 0);
        steps.push_back(LOWORD(code));
        stepTimes.push_back(GetTickCount64());
        // A shift keeps the whole position, where HIWORD would cut it to 16 bits: 200000 would
        // become 3392.
        if (LOWORD(code) == SB_THUMBPOSITION) thumb = int(code >> 16);
        return 0;
    }
    LRESULT OnBarStep(WPARAM, LPARAM)
    {
        ++barSteps;
        return 0;
    }
    LRESULT OnKeySelect(WPARAM row, LPARAM)
    {
        keyRows.push_back(int(row));
        return 0;
    }
};

using Steps = std::vector<int>;

// A scroll bar that doesn't belong to a control, with ten positions.
template<class Bar>
class AloneBar : public testing::Test
{
protected:
    // The mouse is moved away first so that no part of the bar starts in its hover state. The bar
    // is 200 long and 12 thick, and `corner` is off, so its last arrow reaches the very end.
    AloneBar()
    {
        MoveMouseAway();
        bar.Create(owner);
        bar.corner = false;
        bar.notifyParent = true;
        bar.limit = 10;
        bar.pageSize = 4;
        bar.Move(Vertical ? CRect(50, 0, 62, 200) : CRect(0, 50, 200, 62));
        PumpMessages();
    }
    static constexpr bool Vertical = std::is_same_v<Bar, SkinVScrollBar>;
    // Turns a distance along the bar into a point in the middle of its thickness, so one test
    // serves both directions.
    static CPoint At(int along) { return Vertical ? CPoint(6, along) : CPoint(along, 6); }

    // Declared first, so the host exists before the windows are created and is destroyed after
    // them.
    const EditorHost host;
    Owner owner;
    Bar bar;
};
using BothBars = testing::Types<SkinHScrollBar, SkinVScrollBar>;
TYPED_TEST_SUITE(AloneBar, BothBars);

TYPED_TEST(AloneBar, ClickScrollsOnceWhereItMeets)
{
    // Returns only the steps of this click. `this->` is needed in typed tests because the base
    // class depends on the template parameter.
    const auto click = [&](int along) {
        this->owner.steps.clear();
        Click(this->bar, this->At(along));
        return this->owner.steps;
    };
    EXPECT_EQ(click(5), Steps()); // it is already at the start
    EXPECT_EQ(click(195), Steps{SB_LINEDOWN});
    EXPECT_EQ(click(150), Steps{SB_PAGEDOWN});
    // One line and one page were scrolled from 0: 1 + 4 = 5. The page up and line up below undo
    // them.
    EXPECT_EQ(this->bar.position, 5);
    EXPECT_EQ(click(20), Steps{SB_PAGEUP});
    EXPECT_EQ(click(5), Steps{SB_LINEUP});
    EXPECT_EQ(this->bar.position, 0);
    // Position 9 is the last one for a limit of 10, so the arrow must not notify any more.
    this->bar.position = 9;
    this->bar.SyncWithTarget();
    EXPECT_EQ(click(195), Steps());
}

TYPED_TEST(AloneBar, HeldArrowRepeatsUntilTheButtonOrTheCaptureIsGone)
{
    // Far more positions than the test can use up, so the repeating can't stop by reaching the
    // end.
    this->bar.limit = 1000;
    this->bar.pageSize = 1;
    MoveMouse(this->bar, this->At(195));
    PressMouse();
    WaitUntil([&] {
        // On a busy computer, the display may still report the previous position.
        MoveMouse(this->bar, this->At(195));
        return this->owner.steps.size() >= 5;
    });
    const std::vector<ULONGLONG>& times = this->owner.stepTimes;
    // The first repeat waits longer than a normal click lasts. `at` throws if a step is missing
    // instead of reading past the end.
    EXPECT_GE(times.at(1) - times.at(0), 230u) << "a short click scrolls once";
    // The button is still down here. The lost capture alone has to stop the repeating, and the
    // later release must not add a step.
    ReleaseCapture(); // for example, because a message box opens
    const size_t lost = this->owner.steps.size();
    PumpMessages(200);
    EXPECT_EQ(this->owner.steps.size(), lost);
    ReleaseMouse();
    EXPECT_EQ(this->owner.steps.size(), lost);
}

TYPED_TEST(AloneBar, PositionFollowsTheDraggedThumb)
{
    this->bar.limit = 200001;
    this->bar.pageSize = 1;
    // The thumb covers 12 to 24 along the bar, so 18 is its middle. It can travel 200 - 2 * 12 -
    // 12 = 164 pixels, which stand for the positions 0 to 200000; 82 pixels are therefore 100000.
    MoveMouse(this->bar, this->At(18));
    PressMouse();
    const auto drag = [&](int along) {
        this->owner.steps.clear();
        MoveMouse(this->bar, this->At(along));
        for (const int step : this->owner.steps) EXPECT_EQ(step, SB_THUMBPOSITION);
        EXPECT_EQ(this->owner.thumb, this->bar.position);
        return this->bar.position;
    };
    EXPECT_EQ(drag(18 + 82), 100000);
    EXPECT_EQ(drag(18 + 164), 200000);
    EXPECT_EQ(drag(300), 200000);
    // The thumb was already at its end, so pulling further sends nothing.
    EXPECT_TRUE(this->owner.steps.empty());
    EXPECT_EQ(drag(-50), 0);
    EXPECT_EQ(drag(18 + 41), 50000);
    ReleaseMouse();
    // The button is up, so moving the mouse no longer scrolls.
    EXPECT_EQ(drag(150), 50000);
}

TYPED_TEST(AloneBar, HoverEndsWhenTheMouseLeaves)
{
    const CClientDC dc(this->bar);
    const CPoint corner = this->At(199);
    const auto color = [&] { return GetPixel(dc, corner.x, corner.y); };
    // Taken before the mouse arrives, because both waits compare with it.
    const COLORREF rest = color();
    MoveMouse(this->bar, this->At(194));
    WaitUntil([&] { return color() != rest; });
    MoveMouseAway();
    WaitUntil([&] { return color() == rest; });
}

// If a window scrolls by the lines and pages that it is notified about, it must show the position of the
// thumb.
TEST(VerticalBar, EndsWithItsLastPage)
{
    const EditorHost host;
    Owner owner;
    SkinVScrollBar bar;
    bar.Create(owner);
    bar.notifyParent = true;
    bar.limit = 10;
    bar.pageSize = 4;
    bar.Move({0, 0, 12, 200});
    const auto view = [&] {
        int top = 0;
        for (const int step : owner.steps) top = std::clamp(top + std::array{-1, 1, -4, 4}[step], 0, 8);
        return top;
    };
    bar.position = 0;
    for (int i = 0; i < 7; ++i) bar.LineDown();
    EXPECT_EQ(bar.position, 7);
    bar.LineDown();
    EXPECT_EQ(bar.position, 10);
    EXPECT_EQ(view(), 8);
    bar.LineDown();
    EXPECT_EQ(owner.steps.size(), 8u);
    bar.LineUp();
    EXPECT_EQ(bar.position, 7);
    EXPECT_EQ(view(), 7);
    bar.PageDown();
    bar.PageUp();
    EXPECT_EQ(bar.position, 4);
    EXPECT_EQ(view(), 4);

    // The thumb starts after the arrow and half of its travel: 12 + 4 * 152 / 8 = 88. Another 6
    // pixels grab its middle. The travel is 200 less two arrows, the corner and the thumb, 12
    // pixels each.
    Drag(bar, {6, 12 + 4 * (200 - 4 * 12) / 8 + 6}, {6, 200});
    EXPECT_EQ(bar.position, 10);
    EXPECT_EQ(owner.thumb, 8);

    Click(bar, {6, 194}); // near the corner between two scroll bars
    EXPECT_EQ(bar.position, 10);
}

TEST(VerticalBar, ScrollsControlsOfWindows)
{
    const EditorHost host;
    Owner owner;
    CListBox box;
    box.Create({.className = WC_LISTBOXW,
                .style = WS_CHILD | WS_VISIBLE | WS_VSCROLL,
                .rect = {0, 0, 100, 200},
                .parent = owner});
    {
        // The inner block ends the pause before the bar is attached to the box.
        const RedrawPause pause(box);
        for (int i = 0; i < 500; ++i) box.Add(Format("%d", i));
    }
    SkinVScrollBar bar;
    bar.target = &box;
    bar.Create(owner);
    bar.Move({200, 0, 212, 200});
    const auto top = [&] { return int(box.Send(LB_GETTOPINDEX)); };
    Drag(bar, {6, 18}, {6, 300});
    const int end = top();
    // The top index can't reach 499, since the last rows fill the box.
    EXPECT_GT(end, 480);
    EXPECT_EQ(bar.position, bar.limit - 1);
    bar.LineUp();
    EXPECT_EQ(top(), end - 1);
}

class List : public testing::Test
{
protected:
    // The columns are 350 wide together in a list of 300, so there is something to scroll sideways
    // even without rows.
    List()
    {
        list.Create({.className = WC_LISTVIEWW,
                     .style = WS_CHILD | WS_VISIBLE | LVS_REPORT | LVS_SHOWSELALWAYS,
                     .rect = {10, 10, 310, 210},
                     .parent = owner,
                     .id = 100});
        list.InsertColumn(0, "Name", LVCFMT_LEFT, 150);
        list.InsertColumn(1, "Length", LVCFMT_RIGHT, 100);
        list.InsertColumn(2, "Type", LVCFMT_CENTER, 100);
        list.CreateScrollBars();
        SetFocus(list);
    }
    void Fill(int rows)
    {
        {
            const RedrawPause pause(list);
            // The last argument stores the row number as row data, which lets a test recognise a
            // row after it has moved.
            for (int i = 0; i < rows; ++i) list.AddRow({Format("Lesson %d", i), Format("%d s", i), "mp4"}, i);
        }
        // Pumped after the pause has ended, so the list is painted and the bars know the new rows.
        PumpMessages();
    }
    int Top() const { return int(list.Send(LVM_GETTOPINDEX)); }
    // Returns a point inside a row. `x` starts at its left edge.
    CPoint Row(int row, int x = 60) const { return {x, int(list.RowRect(row).Center().y)}; }
    CStringArray Names() const
    {
        CStringArray names;
        for (int i = 0; i < list.Count(); ++i) names.push_back(list.CellText(i, 0));
        return names;
    }

    const EditorHost host;
    Owner owner;
    SkinGridList list;
};

TEST_F(List, BarsReachTheLastRowAndKeepTheFocus)
{
    Fill(30);
    const CRect bar = list.vScroll.ClientRect();
    // The corner takes the last 12 pixels of this bar, so the arrow's middle is 18 above the
    // bottom. The point 12 pixels higher is on the track.
    const CPoint down(6, bar.bottom - 18), track(6, bar.bottom - 30);
    HWND other =
        CreateWindowW(L"EDIT", L"", WS_CHILD | WS_VISIBLE, 400, 10, 50, 20, owner, nullptr, nullptr, nullptr);
    SetFocus(other);
    Click(list.vScroll, down);
    EXPECT_EQ(Top(), 1);
    Click(list.vScroll, track);
    EXPECT_GT(Top(), 5);
    // More lines than there are left, so the list must stop with its last row fully visible.
    for (int i = 0; i < 30; ++i) list.vScroll.LineDown();
    const CRect last = list.RowRect(29);
    EXPECT_LE(last.bottom, list.ClientRect().bottom);
    EXPECT_EQ(list.vScroll.position, list.vScroll.limit - 1);
    EXPECT_EQ(GetFocus(), other);
    // The vertical bar doesn't report steps to the owner in this way; the horizontal one does, as
    // the next click shows.
    EXPECT_EQ(owner.barSteps, 0);
    Click(list.hScroll, {int(list.hScroll.ClientRect().right) - 5, 6});
    EXPECT_EQ(owner.barSteps, 1);
    EXPECT_LT(list.header.ColumnRect(0, list).left, -5);
    EXPECT_GT(list.header.ColumnRect(0, list).left, -20);
}

TEST_F(List, SentencesAreOrderedLikeTheirScript)
{
    list.AddRow({"אא...................."});
    PumpMessages();
    const CRect row = list.RowRect(0);
    const CClientDC dc(list);
    const COLORREF back = GetPixel(dc, 2, row.top + 2);
    // In right-to-left order the two letters stand to the right of the full stops, so the search
    // from the left passes the stops first. Only the upper half of the row is looked at, where
    // full stops leave no pixels. Column 0 is 150 wide, hence the limit of 140.
    int letters = 0; // the first column with something above the full stops
    const auto isEmpty = [&](int x) {
        for (int y = row.top + 2; y < row.Center().y; ++y)
            if (GetPixel(dc, x, y) != back) return false;
        return true;
    };
    while (letters < 140 && isEmpty(letters)) ++letters;
    EXPECT_GT(letters, 40);
    EXPECT_LT(letters, 140);
}

TEST_F(List, RowsAndColumnsFollowTheDraggedThumb)
{
    list.InsertColumn(3, "Notes", LVCFMT_LEFT, 400);
    Fill(1000);
    const int end = list.vScroll.ClientRect().bottom;
    // The middle of the track is 6 above the middle of the bar, because the corner takes 12 pixels
    // at the end.
    Drag(list.vScroll, {6, 18}, {6, end / 2 - 6});
    EXPECT_NEAR(Top(), 500, 20);
    Drag(list.vScroll, {6, end / 2 - 6}, {6, end + 50});
    EXPECT_GT(Top(), 900);
    EXPECT_LE(list.RowRect(999).bottom, list.ClientRect().bottom);
    // At the last position the thumb lies above the arrow and the corner: 12 + 12 + 6 = 30 pixels
    // from the bottom to its middle.
    Drag(list.vScroll, {6, end - 30}, {6, -50});
    EXPECT_EQ(Top(), 0);

    const auto edge = [&] { return list.header.ColumnRect(3, list).right - list.ClientRect().right; };
    // The columns are 150 + 100 + 100 + 400 = 750 wide and the view 300, which leaves 450.
    EXPECT_EQ(edge(), 450);
    Drag(list.hScroll, {18, 6}, {500, 6});
    EXPECT_EQ(edge(), 0);
    EXPECT_GE(owner.barSteps, 1);
    EXPECT_EQ(GetFocus(), list);
}

TEST_F(List, BarsFollowKeysWheelAndRows)
{
    Fill(30);
    list.Select(0);
    PressKey(VK_END);
    EXPECT_EQ(list.Selected(), 29);
    EXPECT_EQ(list.vScroll.position, list.vScroll.limit - 1);
    TurnWheel(list, {100, 100}, 1);
    const int top = Top();
    EXPECT_EQ(list.vScroll.position, top);
    // The wheel must also work while the mouse is over the bar and not over the list.
    TurnWheel(list.vScroll, {6, 100}, 1);
    EXPECT_LT(Top(), top);
    list.Clear();
    EXPECT_LE(list.vScroll.limit, 1);
}

TEST_F(List, KeysNotifyTheOwnerOfTheSelectedRow)
{
    CStatic buddy;
    buddy.Create({.className = L"STATIC", .parent = owner});
    list.selectionBuddy = buddy;
    Fill(30);
    PressKey(VK_HOME);
    PressKey(VK_DOWN);
    PressKey(VK_DOWN);
    // Each key sends the row that it selected, and the buddy shows the name of the last one.
    EXPECT_EQ(owner.keyRows, (Steps{0, 1, 2}));
    EXPECT_EQ(buddy.GetText(), "Lesson 2");
    PressKey(VK_NEXT);
    EXPECT_GT(list.Selected(), 5);
    list.SetCellText(20, 0, "Xylophone");
    // Typed letters find a row by the beginning of its name, whatever their case.
    TypeText("xy");
    EXPECT_EQ(list.Selected(), 20);
}

// Most dialogs create their lists before they are shown.
TEST_F(List, BarBeginsBelowTheHeaderOfAHiddenWindow)
{
    owner.Show(false);
    // While the owner is hidden, IsWindowVisible is false for the header too, so the layout must
    // not depend on it.
    list.LayoutScrollBars();
    EXPECT_EQ(list.vScroll.WindowRect().top, list.header.WindowRect().bottom);
}

TEST_F(List, F2EditsTheName)
{
    Fill(3);
    list.Select(1);
    PressKey(VK_F2);
    // Without LVS_EDITLABELS the key must not open an edit box.
    EXPECT_FALSE(list.Send(LVM_GETEDITCONTROL));
    list.ChangeStyle(0, LVS_EDITLABELS);
    PressKey(VK_F2);
    const HWND edit = HWND(list.Send(LVM_GETEDITCONTROL));
    ASSERT_TRUE(edit);
    CRect client;
    GetClientRect(edit, &client);
    // The short name doesn't reach the lower right corner, so this pixel shows the background of
    // the box.
    EXPECT_EQ(GetPixel(CClientDC(edit), client.right - 3, client.bottom - 3), host.Look().fieldColor);
}

TEST_F(List, BoxIsCheckedByClickAndSpace)
{
    list.Send(LVM_SETEXTENDEDLISTVIEWSTYLE, LVS_EX_CHECKBOXES, LVS_EX_CHECKBOXES);
    Fill(3);
    Click(list, Row(1, 10));
    EXPECT_TRUE(list.GetCheck(1));
    // At x = 60 the click meets the text: it selects the row but leaves the box checked. Space
    // then clears it.
    Click(list, Row(1, 60));
    EXPECT_TRUE(list.GetCheck(1));
    EXPECT_EQ(list.Selected(), 1);
    PressKey(VK_SPACE);
    EXPECT_FALSE(list.GetCheck(1));
    Click(list, Row(2, 10));
    // Two quick clicks can arrive as a double click, and the second one must still toggle the box
    // back.
    Click(list, Row(2, 10));
    EXPECT_FALSE(list.GetCheck(2));
}

TEST_F(List, LockedColumnsKeepTheirWidth)
{
    list.lockColumn = 1;
    PumpMessages();
    // Pulls the right edge of a column 30 pixels to the left and returns how much narrower the
    // column became.
    const auto dragEdge = [&](int column) {
        const CRect rect = list.header.ColumnRect(column, list.header);
        const CPoint edge(rect.right - 1, rect.Center().y);
        Drag(list.header, edge, edge + CPoint(-30, 0));
        return rect.Width() - list.header.ColumnWidth(column);
    };
    EXPECT_EQ(dragEdge(0), 30);
    EXPECT_EQ(dragEdge(1), 0);
}

TEST_F(List, SortsWholeRowsByAColumn)
{
    const char* const names[]{"b", "a", "10", "b", "9", "B"};
    for (int i = 0; i < 6; ++i) list.AddRow({names[i], Format("%d", i)}, i);
    list.Send(LVM_SETEXTENDEDLISTVIEWSTYLE, LVS_EX_CHECKBOXES, LVS_EX_CHECKBOXES);
    list.SetCheck(1, true);
    EXPECT_TRUE(SortByColumn(list, 0, true));
    // The order goes by character codes: digits, then capitals, then small letters. "10" stands
    // before "9" because the cells are compared as text.
    EXPECT_EQ(Names(), (CStringArray{"10", "9", "B", "a", "b", "b"}));
    EXPECT_EQ(list.CellText(4, 1), "0"); // equal rows keep their order
    // Row data and check mark have moved with "a" from row 1 to row 3.
    EXPECT_EQ(list.RowData(3), 1);
    EXPECT_TRUE(list.GetCheck(3));
    // Only a range of rows is sorted, descending by column 1: "9" with 4 and "B" with 5 change
    // places, while "10" with 2 stays in row 0.
    EXPECT_TRUE(SortByColumn(list, 1, false, 1, 3));
    EXPECT_EQ(Names(), (CStringArray{"10", "B", "9", "a", "b", "b"}));
    // There is no column 3, and a range from 2 to 2 has nothing to sort.
    EXPECT_FALSE(SortByColumn(list, 3, true));
    EXPECT_FALSE(SortByColumn(list, 0, true, 2, 2));
}

TEST_F(List, ColoursOfCellsOverrideThoseOfColumns)
{
    Fill(3);
    constexpr COLORREF First = RGB(90, 0, 0), Second = RGB(0, 90, 0), Cell = RGB(0, 0, 90);
    list.AddColumnBackColor(1, First);
    list.AddColumnBackColor(1, Second);
    list.AddCellBackColor(1, 2, Cell);
    list.Select(0);
    PumpMessages();
    const CClientDC dc(list);
    // Column 0 is 150 wide, so 155 is just inside column 1, whose text is aligned to the right and
    // leaves this pixel free.
    const auto color = [&](int row) { return GetPixel(dc, 155, Row(row).y); };
    EXPECT_EQ(color(0), host.Look().list.selectionColor);
    // Of two colours for the same column the first one counts. A selected row shows the selection
    // colour instead, and a cell's own colour wins over its column.
    EXPECT_EQ(color(1), First);
    EXPECT_EQ(color(2), Cell);
}

TEST_F(List, HeightsOfRowsAndHeaderChangeAtOnce)
{
    Fill(3);
    const int header = list.header.ClientRect().Height();
    list.SetRowHeight(40);
    list.SetHeaderHeightFactor(1.5);
    EXPECT_EQ(list.RowRect(0).Height(), 40);
    EXPECT_EQ(list.header.ClientRect().Height(), int(header * 1.5));
    EXPECT_EQ(list.RowRect(0).top, list.header.ClientRect().Height());
}

TEST_F(List, RowsFollowAChangeOfScale)
{
    Fill(3);
    // A dialog does this for its controls when it moves to a screen with another scaling.
    list.Send(WM_SETFONT, WPARAM(DialogFont(288)));
    list.Send(WM_DPICHANGED_AFTERPARENT);
    EXPECT_GT(list.RowRect(0).Height(), 36);
}

} // namespace
