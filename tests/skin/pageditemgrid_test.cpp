/*
 * Tests the paged grid and its drop-down variant through clicks, keys and the wheel. `GridOwner`
 * holds both controls, counts their notifications and turns cell and button numbers into points.
 * With 17 items and 16 cells on a page, the second page has a single item, which brings out the
 * edge cases of paging. `Told` resets the counter, so each check sees only the notifications since
 * the last one.
 */
#include "skin/lists/pageditemgrid2.h"

#include <gtest/gtest.h>

#include "tests/skin/hosts.h"
#include "tests/skin/strips.h"
#include "tests/support/input.h"

namespace {

class GridOwner : public CWnd
{
public:
    GridOwner()
    {
        OnMessage(UWM_GRID_ITEM_SELECTED, &GridOwner::OnSelected);
        Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 500, 400}});
        // Both controls share one caption function, which makes the text from the item number
        // alone.
        grid.captionOf = list.captionOf = [](int item) { return Format("Item %d", item); };
        grid.Create(*this, 1, {0, 0, 400, 300});
        grid.SetItemCount(17);
        PumpMessages();
    }
    // Returns the centre of one of the sixteen cells in the client area.
    CPoint Cell(int cell) const { return {40 + cell % 4 * 95, 35 + cell / 4 * 75}; }
    // The buttons stand in a column at the right edge, 24 pixels apart, and the step is the
    // button's number.
    CPoint Pager(int step) const { return {385, 114 + step * 24}; }
    int Told() { return std::exchange(told, 0); }

    // Comes before the grids, so the look is there while they are created and destroyed.
    const EditorHost host;
    PagedItemGrid grid;
    PagedItemGrid2 list;

private:
    LRESULT OnSelected(WPARAM wParam, LPARAM lParam)
    {
        EXPECT_TRUE(wParam == 0 && lParam == 0);
        ++told;
        return 0;
    }
    int told = 0;
};

TEST(PagedItemGrid, SelectsByClickOnEveryPage)
{
    GridOwner owner;
    Click(owner.grid, owner.Cell(5));
    EXPECT_EQ(owner.grid.Selected(), 5);
    EXPECT_EQ(owner.Told(), 1);
    Click(owner.grid, owner.Pager(PagedItemGrid::LastPage));
    EXPECT_EQ(owner.grid.Selected(), 5) << "turning the page selects nothing";
    EXPECT_EQ(owner.Told(), 0);
    // Cell 0 of the second page is item 16.
    Click(owner.grid, owner.Cell(0));
    EXPECT_EQ(owner.grid.Selected(), 16);
    Click(owner.grid, owner.Pager(PagedItemGrid::NextPage)); // there is no next page
    Click(owner.grid, owner.Cell(1));
    EXPECT_EQ(owner.grid.Selected(), -1) << "an empty cell";
    Click(owner.grid, owner.Pager(PagedItemGrid::PreviousPage));
    Click(owner.grid, owner.Cell(15));
    EXPECT_EQ(owner.grid.Selected(), 15);
    owner.Told();
    Click(owner.grid, {93, 35});
    EXPECT_EQ(owner.grid.Selected(), 15) << "between two cells";
    EXPECT_EQ(owner.Told(), 0);
    // A quarter of a notch downwards, -30. Three of them add up to -90 and must not turn the page;
    // the fourth reaches -120 and does.
    constexpr WPARAM aBitDown = MAKEWPARAM(0, WORD(-WHEEL_DELTA / 4));
    for (int i = 0; i < 3; ++i) owner.grid.Send(WM_MOUSEWHEEL, aBitDown);
    Click(owner.grid, owner.Cell(0));
    EXPECT_EQ(owner.grid.Selected(), 0) << "a touchpad has not turned far enough";
    owner.grid.Send(WM_MOUSEWHEEL, aBitDown);
    // One notch up and one down lead back to the second page, so nothing may be left over from the
    // small turns.
    TurnWheel(owner.grid, owner.Cell(0), 1);
    TurnWheel(owner.grid, owner.Cell(0), -1);
    Click(owner.grid, owner.Cell(0));
    EXPECT_EQ(owner.grid.Selected(), 16);
    // Item 16 and its page disappear. The selection is cleared and the grid returns to the first
    // page, where cell 0 is item 0.
    owner.grid.SetItemCount(16);
    EXPECT_EQ(owner.grid.Selected(), -1);
    Click(owner.grid, owner.Cell(0));
    EXPECT_EQ(owner.grid.Selected(), 0) << "the page that is gone";
}

TEST(PagedItemGrid, CallsItsOwnerOnTheSelectedItem)
{
    GridOwner owner;
    std::string calls;
    owner.grid.onClick = [&] { calls += 'c'; };
    owner.grid.onDoubleClick = [&] { calls += 'd'; };
    owner.grid.onRightClick = [&] { calls += 'r'; };
    // Item 6 isn't selected yet, so a right click on it calls nothing.
    RightClick(owner.grid, owner.Cell(6));
    EXPECT_EQ(calls, "") << "not selected";
    DoubleClick(owner.grid, owner.Cell(6));
    // The first click selects and calls `onClick`; the second press calls `onDoubleClick` and its
    // release `onClick` again.
    EXPECT_EQ(calls, "cdc");
    EXPECT_EQ(owner.grid.clickPoint, owner.Cell(6));
    RightClick(owner.grid, owner.Cell(6));
    // Return does the same as a double click on the selected item.
    PressKey(VK_RETURN);
    EXPECT_EQ(calls, "cdcrd");
}

TEST(PagedItemGrid, FitsALargePictureOnlyOnce)
{
    GridOwner owner;
    const ImagePtr picture = MakePicture({400, 300}, {RGB(200, 0, 0)});
    int asked = 0;
    owner.grid.pictureOf = [&](int) {
        ++asked;
        return picture.get();
    };
    owner.grid.InvalidateGrid();
    PumpMessages();
    EXPECT_EQ(GetPixel(CClientDC(owner.grid), 40, 35), RGB(200, 0, 0));
    // Each of the 16 visible cells asks once. Selecting and hovering repaint the grid but must not
    // ask again.
    EXPECT_EQ(asked, 16);
    Click(owner.grid, owner.Cell(3));
    MoveMouse(owner.grid, owner.Pager(PagedItemGrid::NextPage));
    EXPECT_EQ(asked, 16);
    Click(owner.grid, owner.Pager(PagedItemGrid::NextPage));
    // The second page shows one more item, so there is one more question.
    EXPECT_EQ(asked, 17);
}

TEST(PagedItemGrid, TellsWhatDoesNotFitAndWhatTheButtonsDo)
{
    GridOwner owner;
    owner.grid.captionOf = [](int item) {
        return Format(item == 5 ? "Recording %d of a long day" : "%d", item);
    };
    const auto shownTip = [] {
        HWND popup = nullptr;
        // Goes through the top-level windows of the dialog class. The cast gives null for other
        // windows, so only a tooltip's text is returned.
        while ((popup = FindWindowExW(nullptr, popup, L"#32770", nullptr)))
            if (dynamic_cast<TooltipPopup*>(CWnd::FromHandle(popup))) return WindowText(popup);
        return CString();
    };
    MoveMouse(owner.grid, owner.Cell(5));
    EXPECT_EQ(shownTip(), "Recording 5 of a long day");
    MoveMouse(owner.grid, owner.Cell(6));
    EXPECT_EQ(shownTip(), "");
    MoveMouse(owner.grid, owner.Pager(PagedItemGrid::NextPage));
    EXPECT_EQ(shownTip(), "Next page");
    MoveMouse(owner.grid, owner.Cell(5));
    // The mouse stays where it is, but another page is now under it, so the old tip must go.
    TurnWheel(owner.grid, owner.Cell(5), -1);
    EXPECT_EQ(shownTip(), "") << "another page";
}

TEST(PagedItemGrid, TakesOtherColors)
{
    GridOwner owner;
    SkinLook light = owner.host.Look();
    light.panelColor = RGB(240, 240, 240);
    light.bottomBandColor = RGB(255, 255, 255);
    owner.grid.look = &light;
    owner.grid.pagerWidth = 60;
    owner.grid.InvalidateGrid();
    PumpMessages();
    const CClientDC dc(owner.grid);
    EXPECT_EQ(GetPixel(dc, 1, 1), light.panelColor);
    EXPECT_EQ(GetPixel(dc, 7, 7), light.bottomBandColor);
    // The pager takes 60 of 400 pixels, so the cells end before 340 and 345 lies beside them.
    EXPECT_EQ(GetPixel(dc, 345, 35), light.panelColor) << "beside the cells";
}

TEST(PagedItemGrid, CanBeUsedWithTheKeyboard)
{
    GridOwner owner;
    SetFocus(owner.grid);
    owner.grid.SetItemCount(18);
    PumpMessages();
    EXPECT_EQ(GetPixel(CClientDC(owner.grid), 5, 5), owner.host.Look().accentColor) << "has the focus";
    // Each entry starts from the selection of the one before, beginning with none. Keys stop at
    // the edges: Up stays at 1 in the top row, and Down stays at 16 because no row follows. Page
    // Up goes back a whole page from there, 16 - 16 = 0.
    const struct
    {
        WORD key;
        int selected;
    } keys[]{{VK_DOWN, 0}, {VK_RIGHT, 1}, {VK_DOWN, 5},   {VK_UP, 1},    {VK_UP, 1},    {VK_LEFT, 0},
             {VK_LEFT, 0}, {VK_END, 17},  {VK_RIGHT, 17}, {VK_LEFT, 16}, {VK_DOWN, 16}, {VK_PRIOR, 0}};
    for (const auto& [key, selected] : keys) {
        PressKey(key);
        EXPECT_EQ(owner.grid.Selected(), selected) << "key " << key;
    }
}

TEST(PagedItemGrid2, DropsDownForOneChoice)
{
    GridOwner owner;
    owner.list.columns = 1;
    owner.list.Create(owner);
    owner.list.notifyWindow = owner;
    owner.list.SetItemCount(4);
    SetFocus(owner.grid);
    // Selects item 1 anew for each way, so the cases don't depend on each other. This must not
    // notify the owner, or cancelling would not give a count of 0.
    const auto open = [&] {
        owner.list.Select(1);
        owner.list.DropDown({150, 150, 270, 310});
        PumpMessages();
    };
    const struct
    {
        std::function<void()> choose;
        int selected, told;
    } ways[]{
        {[&] {
             // Four items share a height of 160, so each is 40 high and 140 is the middle of item
             // 3.
             Click(owner.list, {60, 140});
         },
         3, 1},
        {[] {
             PressKey(VK_DOWN);
             PressKey(VK_RETURN);
         },
         2, 1},
        {[] {
             PressKey(VK_DOWN);
             // Escape drops the move to item 2 and restores the selection from before the list
             // opened.
             PressKey(VK_ESCAPE);
         },
         1, 0},
        {[&] {
             Click(owner, {300, 250});
         },
         1, 0},
        {[] { ReleaseCapture(); }, 1, 0},
    };
    for (const auto& [choose, selected, told] : ways) {
        open();
        choose();
        EXPECT_EQ(owner.list.Selected(), selected);
        EXPECT_EQ(owner.Told(), told);
        EXPECT_FALSE(IsWindowVisible(owner.list));
        // The focus must be back on the grid that had it before the list opened.
        EXPECT_EQ(GetFocus(), HWND(owner.grid));
    }
}

} // namespace
