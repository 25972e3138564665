/*
 * Creates a real tree list with its header and scroll bars, operates it with simulated mouse and
 * keyboard input, and checks items, texts, selection, colours and positions. The fixture first
 * puts a placeholder into an owner window, then creates the frame there and adds two columns. The
 * owner records what the tree reports, and tests read these records. Input and changes of size
 * take effect through window messages, so several tests pump messages before they measure. The
 * comparison of texts and the header are also tested without the tree.
 */
#include "spare/skin/treelistvariants.h"
#include "skin/lists/treelistframe.h"
#include "spare/skin/treelistdrop.h"
#include "spare/skin/treelistheader.h"
#include "spare/skin/treelistplaceholder.h"

#include <gtest/gtest.h>

#include <array>

#include "framework/font.h"
#include "tests/skin/hosts.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

namespace {

class TreeOwner : public CWnd
{
public:
    TreeOwner()
    {
        frame.tree.onMouseButton = [this] { ++clicks; };
        OnMessage(WM_LBUTTONDBLCLK, &TreeOwner::OnDoubleClick);
        // The notifications of the tree are registered under 373, not under 1223, the id with
        // which the fixture creates the frame.
        OnNotify(373, TVN_SELCHANGEDW, &TreeOwner::OnSelection);
        OnNotify(373, TVN_DELETEITEMW, &TreeOwner::OnDelete);
        Create({.style = WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, .rect = {100, 100, 600, 500}});
        SetForegroundWindow(*this);
    }

    int clicks = 0, doubleClicks = 0, selections = 0;
    std::vector<LPARAM> deleted; // the values of the deleted items
    // Declared after the counters and the list, so it is destroyed before them, and a deletion
    // reported meanwhile would still find the list.
    TreeListFrame frame;

private:
    void OnDoubleClick() { ++doubleClicks; }
    void OnSelection() { ++selections; }
    LRESULT OnDelete(const NMTREEVIEWW& notification)
    {
        // The item still exists while this notification is handled, so its value can be read
        // through the tree.
        deleted.push_back(frame.tree.GetItemValue(notification.itemOld.hItem));
        return 0;
    }
};

class TreeList : public testing::Test
{
protected:
    TreeList()
    {
        // The second call finds the class already registered and must succeed too.
        EXPECT_TRUE(RegisterTreeListPlaceholder() && RegisterTreeListPlaceholder());
        // The placeholder gets the same id, 1223, that is passed to CreateControl afterwards.
        CreateWindowW(treeListPlaceholderClass, L"", WS_CHILD | WS_VISIBLE, 0, 0, 10, 10, owner, HMENU(1223),
                      nullptr, nullptr);
        EXPECT_TRUE(owner.frame.CreateControl(1223, owner, {10, 10, 310, 210}));
        // The columns take 180 + 80 = 260 pixels. The tree's client area is 288 wide, so nothing
        // scrolls sideways until a test adds a third column.
        tree.InsertColumn(0, "Name", 0, 180);
        tree.InsertColumn(1, "Length", 1, 80);
    }
    // Adds an item behind its siblings, at the top level if there is no parent. The image matters
    // to the mouse tests: a click on the picture opens an item with image 0, but not one with
    // image 5.
    HTREEITEM Add(std::string_view name, HTREEITEM parent = nullptr, std::string_view length = {},
                  int image = 2)
    {
        const HTREEITEM item = tree.InsertItem(name, image, parent);
        tree.SetItemText(item, 1, length);
        return item;
    }
    // Lists the first texts of the direct children only, in their present order. The loop ends at
    // the first index for which GetChildAt returns null.
    CStringArray Names(HTREEITEM parent = nullptr) const
    {
        CStringArray names;
        for (int i = 0; HTREEITEM item = tree.GetChildAt(parent, i); ++i)
            names.push_back(tree.GetItemText(item, 0));
        return names;
    }
    // The x coordinates of a row's picture, its first text and its second text.
    enum Place
    {
        // The first column is 180 wide, so 200 lies in the second one. Tests that change the
        // widths can't rely on these values.
        Picture = 10,
        Name = 60,
        Length = 200
    };
    CPoint At(HTREEITEM item, int x) const { return {x, tree.ItemRect(item, false).Center().y}; }
    bool IsOpen(HTREEITEM item) const
    {
        // The answer is masked again, so that other state bits in it can't make a closed item look
        // open.
        return tree.Send(TVM_GETITEMSTATE, WPARAM(item), TVIS_EXPANDED) & TVIS_EXPANDED;
    }

    // The order of these members matters: the host exists before the windows and outlives them,
    // and the reference can only be bound once the owner is there.
    const EditorHost host;
    TreeOwner owner;
    TreeListCtrl& tree = owner.frame.tree;
};

TEST_F(TreeList, TextsOfColumns)
{
    const HTREEITEM item = tree.InsertItem("it's", 2);
    // There is no column 2 yet, but its text is kept all the same. Column 1, which was skipped,
    // and column 3 read as empty.
    tree.SetItemText(item, 2, "c");
    EXPECT_EQ(tree.GetItemText(item, 0), "it's");
    EXPECT_EQ(tree.GetItemText(item, 1), "");
    EXPECT_EQ(tree.GetItemText(item, 2), "c");
    EXPECT_EQ(tree.GetItemText(item, 3), "");
    EXPECT_FALSE(tree.SetItemText(nullptr, 0, "x"));
    EXPECT_EQ(tree.GetItemText(nullptr, 0), "");
    EXPECT_EQ(tree.GetItemKind(nullptr), -1);
}

TEST_F(TreeList, FindsItemsByPositionTextAndValue)
{
    const HTREEITEM folder = Add("Folder"), one = Add("Clip", folder), two = Add("Clip", folder),
                    last = Add("Clip");
    // This value needs more than 32 bits. If it were cut to 0x3456789A anywhere, the search for it
    // below would fail.
    tree.SetItemValue(two, LPARAM(0x123456789A));
    EXPECT_EQ(tree.GetChildAt(folder, 1), two);
    EXPECT_EQ(tree.GetChildAt(folder, 2), nullptr);
    EXPECT_EQ(tree.GetRootChildAt(1), last);
    EXPECT_EQ(tree.GetIndexInParent(two), 1);
    EXPECT_EQ(tree.GetIndexInParent(last), 1);
    EXPECT_EQ(tree.GetChildIndex(folder, last), -1);
    // Without a start, the search finds the item at the top level, not the equal ones in the
    // folder. With a start, it includes that item and goes on to its siblings, where the value can
    // tell equal texts apart. Case matters.
    EXPECT_EQ(FindItem(tree, "Clip", 0), last);
    EXPECT_EQ(FindItem(tree, "Clip", 0, one), one);
    EXPECT_EQ(FindItem(tree, "Clip", 0, one, LPARAM(0x123456789A)), two);
    EXPECT_EQ(FindItem(tree, "clip", 0), nullptr);
}

TEST_F(TreeList, DeletedItemsReportTheirValues)
{
    const HTREEITEM folder = Add("Folder"), child = Add("Child", folder), other = Add("Other");
    tree.SetItemValue(folder, 1);
    tree.SetItemValue(child, 2);
    tree.SetItemValue(other, 3);
    EXPECT_TRUE(tree.DeleteItem(folder));
    // Deleting the folder also reports its child. Sorting makes the check independent of the order
    // in which the two are reported.
    std::ranges::sort(owner.deleted);
    EXPECT_EQ(owner.deleted, (std::vector<LPARAM>{1, 2}));
    EXPECT_FALSE(tree.DeleteItem(folder));
    // The handle of the child is stale by now and must give 0 instead of an old value.
    EXPECT_EQ(tree.GetItemValue(child), 0);
    EXPECT_TRUE(tree.DeleteAllItems());
    EXPECT_EQ(owner.deleted.back(), 3);
    EXPECT_EQ(tree.GetRootChildAt(0), nullptr);
    tree.SetItemValue(Add("Last"), 4);
    // Destroying the window deletes the remaining items, and these must be reported as well.
    owner.frame.Destroy();
    EXPECT_EQ(owner.deleted.back(), 4);
}

TEST_F(TreeList, MovesItemsWithoutChildren)
{
    const HTREEITEM folder = Add("Folder"), item = Add("Clip", nullptr, "7 s");
    tree.SetItemValue(item, 7);
    const HTREEITEM copy = tree.CopyItem(item, folder);
    EXPECT_EQ(Names(folder), CStringArray{"Clip"});
    // Moving creates a new item and removes the old one, so only the returned handle may be used
    // afterwards. TVI_FIRST puts it before the copy, which therefore gets index 1.
    const HTREEITEM moved = tree.MoveItem(item, folder, TVI_FIRST);
    EXPECT_EQ(tree.GetIndexInParent(copy), 1);
    EXPECT_EQ(tree.GetItemText(moved, 1), "7 s");
    EXPECT_EQ(tree.GetItemValue(moved), 7);
    EXPECT_EQ(Names(), CStringArray{"Folder"});
    // The folder has children now, so it is refused and null is returned.
    EXPECT_EQ(tree.MoveItem(folder, nullptr), nullptr);
}

TEST_F(TreeList, ItemsMayHaveImagesOfTheControlsOwnList)
{
    constexpr UINT cut = TVIS_CUT;
    // Asks the control itself for image, selected image and cut state, without the methods of the
    // class that are tested here.
    const auto imagesAndState = [&](HTREEITEM item) {
        TVITEMW fields{
            .mask = TVIF_IMAGE | TVIF_SELECTEDIMAGE | TVIF_STATE, .hItem = item, .stateMask = TVIS_CUT};
        tree.Send(TVM_GETITEMW, 0, LPARAM(&fields));
        return std::array{fields.iImage, fields.iSelectedImage, int(fields.state & TVIS_CUT)};
    };
    const HTREEITEM folder = Add("Folder"), plain = tree.InsertImageItem("it's", 3, 4, folder);
    EXPECT_EQ(tree.GetItemText(plain, 0), "it's");
    EXPECT_EQ(imagesAndState(plain), (std::array{3, 4, 0}));
    // The mask names neither text nor value, but both are set. It also lacks TVIF_IMAGE, so the 5
    // is ignored and the image reads as 0.
    const HTREEITEM full = tree.InsertItemFull(TVIF_SELECTEDIMAGE | TVIF_STATE, "Full", 5, 6, cut, cut,
                                               LPARAM(0x123456789A), folder, TVI_FIRST);
    EXPECT_EQ(Names(folder), (CStringArray{"Full", "it's"}));
    EXPECT_EQ(tree.GetItemValue(full), LPARAM(0x123456789A));
    EXPECT_EQ(imagesAndState(full), (std::array{0, 6, int(cut)})) << "the mask leaves the image out";
    EXPECT_EQ(imagesAndState(tree.CopyItem(full, nullptr)), (std::array{0, 6, int(cut)}));
}

TEST_F(TreeList, BackgroundCoversTheRowsUntilTheNextRepaint)
{
    const HTREEITEM item = Add("Clip");
    tree.Send(TVM_SELECTITEM, TVGN_CARET, LPARAM(item));
    const auto colorAt = [&](const CPoint& point) { return GetPixel(CClientDC(tree), point.x, point.y); };
    // Both points have the same height. The first is in the selected row, the second two pixels
    // from the right edge, at 286 and thus beyond the columns, which end at 260.
    const CPoint onRow = At(item, 170), outside(int(tree.ClientRect().right) - 2, onRow.y);
    // RDW_UPDATENOW paints before the call returns, so the next pixel that is read is already the
    // new one.
    const auto repaint = [&] { RedrawWindow(tree, nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW); };
    repaint();
    EXPECT_NE(colorAt(onRow), colorAt(outside));
    FillBackground(tree);
    EXPECT_EQ(colorAt(onRow), colorAt(outside));
    repaint();
    EXPECT_NE(colorAt(onRow), colorAt(outside));
}

TEST_F(TreeList, DroppedItemsGoToTheTarget)
{
    const HTREEITEM folder = Add("Folder"), old = Add("m", folder), shelf = Add("Shelf"),
                    plain = Add("Plain");
    // Shelf and Plain both have no children. Only the bold one takes a dropped item as its child;
    // an item dropped on the other becomes its sibling.
    tree.SetItemBold(shelf, true);
    HTREEITEM item = Add("b", nullptr, "7 s");
    EXPECT_EQ(DropTreeItem(tree, folder, old), nullptr) << "below itself";
    EXPECT_EQ(DropTreeItem(tree, item, item), nullptr);
    // Each drop returns a new handle, which has to replace the old one before the next drop. The
    // target is a child here, so the item goes to the folder around it, which is opened.
    item = DropTreeItem(tree, item, old);
    EXPECT_EQ(Names(folder), (CStringArray{"b", "m"}));
    EXPECT_EQ(tree.GetItemText(item, 1), "7 s");
    EXPECT_EQ(tree.Selected(), item);
    EXPECT_TRUE(IsOpen(folder));
    item = DropTreeItem(tree, item, plain);
    EXPECT_EQ(tree.Next(item, TVGN_PARENT), nullptr);
    item = DropTreeItem(tree, item, shelf);
    EXPECT_EQ(Names(shelf), CStringArray{"b"});
    // If the last child of an item was moved, the item is removed.
    DropTreeItem(tree, item, nullptr);
    EXPECT_EQ(Names(), (CStringArray{"Folder", "b", "Plain"}));
}

TEST_F(TreeList, ItemsAreDraggedWithTheMouse)
{
    const HTREEITEM folder = Add("Folder", nullptr, "", 0);
    Add("m", folder);
    const HTREEITEM item = Add("b");
    const auto drag = [&](const std::function<void()>& end) {
        MoveMouse(tree, At(item, Name));
        PressMouse();
        // DragTreeItem returns only when the drag has ended. The rest of the input is therefore
        // posted before the call and runs while it waits; the captured references stay valid until
        // then.
        owner.Post([&] {
            MoveMouse(tree, At(folder, Name));
            end();
        });
        return DragTreeItem(tree, item);
    };
    EXPECT_EQ(drag([] { PressKey(VK_ESCAPE); }), nullptr);
    // Escape ends the drag with the button still down. It must be up before the next drag can
    // press it.
    ReleaseMouse();
    EXPECT_EQ(Names(folder), CStringArray{"m"});
    EXPECT_NE(drag([] { ReleaseMouse(); }), nullptr);
    EXPECT_EQ(Names(folder), (CStringArray{"b", "m"}));
}

TEST_F(TreeList, CanBeMirrored)
{
    const HTREEITEM folder = Add("Folder", nullptr, "7 s", 0);
    Add("Child", folder);
    MirrorTreeList(owner.frame);
    PumpMessages();
    EXPECT_LT(owner.frame.vertBar.WindowRect().left, tree.WindowRect().left);
    EXPECT_EQ(tree.header.WindowRect().right, tree.WindowRect().right);
    Click(tree, At(folder, Picture)); // in a mirrored window, x starts at the right edge
    EXPECT_TRUE(IsOpen(folder));
    TakePicture(owner, "treelist-mirrored");
}

TEST(TreeListOrder, NumbersCountAsNumbers)
{
    const struct
    {
        // Case is ignored, and digits are compared by value: 2 comes before 10. If the values are
        // equal, as in 007 and 7, the texts still get a fixed order. The last pair exceeds 64
        // bits, so the digits can't simply be converted to an integer.
        const char *one, *other;
        int expected;
    } cases[]{{"Clip 2", "Clip 10", -1},
              {"abc", "abc5", -1},
              {"b", "B", 0},
              {"b", "a", 1},
              {"Clip 2", "clip 10", 1},
              {"Clip 2b", "Clip 2a", 1},
              {"007", "7", -1},
              {"99999999999999999999998", "99999999999999999999999", -1}};
    for (const auto& [one, other, expected] : cases) {
        const int result = CompareWithNumbers(one, other);
        // Only the sign of the result counts, so it is reduced to -1, 0 or 1: a result of 5
        // becomes 1.
        EXPECT_EQ((result > 0) - (result < 0), expected) << one << " and " << other;
    }
}

TEST_F(TreeList, HeaderClickSortsEveryLevelDownwards)
{
    const HTREEITEM folder = Add("Folder", nullptr, "Clip 1");
    for (const HTREEITEM parent : {HTREEITEM(), folder}) {
        Add("two", parent, "Clip 2");
        Add("ten", parent, "Clip 10");
        // Without its kind, this item would come last in a descending order, as it has the lowest
        // number. With it, it stays ahead of the ordinary items in both directions.
        tree.SetItemKind(Add("first", parent, "Clip 0"), 2000);
    }
    Click(tree.header, tree.header.ColumnRect(1, tree.header).Center());
    EXPECT_EQ(Names(), (CStringArray{"Folder", "first", "ten", "two"}));
    EXPECT_EQ(Names(folder), (CStringArray{"first", "ten", "two"}));
    // Sorts upwards, so Clip 2 now comes before Clip 10. The folder with Clip 1 stays at the top
    // either way.
    tree.SortChildren(1, true);
    EXPECT_EQ(Names(), (CStringArray{"Folder", "first", "two", "ten"}));
}

TEST_F(TreeList, ClicksSelectRowsAndOpenFolders)
{
    const HTREEITEM folder = Add("Folder", nullptr, "", 0), child = Add("Child", folder);
    const HTREEITEM fixed = Add("Fixed", nullptr, "", 5);
    Add("Below", fixed);
    SetFocus(tree); // also selects the first row
    // The selection made by the focus was counted too, so counting starts again. The next click
    // hits the row that is already selected and must report no change.
    owner.selections = 0;
    Click(tree, At(folder, Picture));
    EXPECT_TRUE(IsOpen(folder));
    EXPECT_EQ(owner.selections, 0);
    EXPECT_EQ(owner.clicks, 2); // one for pressing, one for releasing
    // The child has a row to click only because the folder was opened before.
    Click(tree, At(child, Length));
    EXPECT_EQ(tree.Selected(), child);
    EXPECT_EQ(tree.clickedIndex, 0);
    EXPECT_EQ(owner.selections, 1);
    EXPECT_EQ(GetFocus(), tree);
    Click(tree, At(fixed, Picture));
    EXPECT_FALSE(IsOpen(fixed));
    // Fixed is the second item of the top level. The click on its picture selected it although it
    // didn't open it.
    EXPECT_EQ(tree.GetSelectedIndex(), 1);
    DoubleClick(tree, At(folder, Name));
    EXPECT_FALSE(IsOpen(folder));
    EXPECT_EQ(owner.doubleClicks, 1);
    RightClick(tree, At(fixed, Name));
    EXPECT_EQ(tree.Selected(), fixed);
    Click(tree, {60, 150}); // below the last row
    EXPECT_EQ(tree.clickedItem, nullptr);
    EXPECT_EQ(tree.clickedIndex, -1);
}

TEST_F(TreeList, KeysMoveExpandAndSearch)
{
    const HTREEITEM folder = Add("Folder", nullptr, "", 0), child = Add("Child", folder),
                    other = Add("Other");
    // The search starts at the owner and must reach the tree inside the frame, or the Tab key
    // couldn't get there.
    EXPECT_EQ(GetNextDlgTabItem(owner, nullptr, FALSE), tree);
    SetFocus(tree);
    PressKey(VK_HOME);
    PressKey(VK_RIGHT);
    PressKey(VK_DOWN);
    EXPECT_EQ(tree.Selected(), child);
    PressKey(VK_END);
    EXPECT_EQ(tree.Selected(), other);
    // The search by typing ignores case and continues from the last row at the first one.
    TypeText("fo");
    EXPECT_EQ(tree.Selected(), folder);
}

TEST_F(TreeList, BarsScrollRowsAndColumns)
{
    for (int i = 0; i < 30; ++i) Add(Format("Clip %d", i));
    EXPECT_TRUE(HasVerticalRange(owner.frame));
    SkinVScrollBar& rows = owner.frame.vertBar;
    Click(rows, {6, int(rows.ClientRect().bottom) - 18});
    // A click near the end of the bar moves the rows by one, not by a page.
    EXPECT_EQ(tree.Next(nullptr, TVGN_FIRSTVISIBLE), tree.GetRootChildAt(1));
    while (rows.position < rows.limit - 1) rows.PageDown();
    TurnWheel(tree, {100, 50}, 1);
    EXPECT_LT(rows.position, rows.limit - 1);

    SkinHScrollBar& columns = owner.frame.horzBar;
    // The highest position is limit - 1, so a limit of 1 or less means that there is nothing to
    // scroll.
    EXPECT_LE(columns.limit, 1);
    tree.InsertColumn(2, "Type", 0, 200);
    PumpMessages();
    const auto lastEnd = [&] { return tree.header.ColumnRect(2, tree).right - tree.ClientRect().right; };
    // The three columns take 180 + 80 + 200 = 460 pixels, of which 288 are visible, so the last
    // one ends 172 pixels beyond the edge.
    EXPECT_EQ(lastEnd(), 460 - 288);
    while (columns.position < columns.limit - 1) columns.PageRight();
    EXPECT_EQ(lastEnd(), 0);
}

TEST_F(TreeList, RowsAndColumnsFollowTheDraggedThumb)
{
    {
        // The pause ends with this block, before messages are pumped and the bar is measured.
        const RedrawPause pause(tree);
        for (int i = 0; i < 300; ++i) Add(Format("Clip %d", i));
    }
    const HTREEITEM first = tree.GetRootChildAt(0), last = tree.GetRootChildAt(299);
    PumpMessages();
    const SkinVScrollBar& rows = owner.frame.vertBar;
    const int end = rows.ClientRect().bottom;
    const auto top = [&] { return tree.GetIndexInParent(tree.Next(nullptr, TVGN_FIRSTVISIBLE)); };
    Drag(rows, {6, 18}, {6, end / 2 - 6});
    // The thumb can't hit a row exactly, so ten rows of 300 are allowed as a difference.
    EXPECT_NEAR(top(), 150, 10);
    // The mouse goes 50 pixels past the bar here, and above it in the next drag. The rows must
    // stop at the last and the first one.
    Drag(rows, {6, end / 2 - 6}, {6, end + 50});
    EXPECT_GT(top(), 270);
    EXPECT_LE(tree.ItemRect(last, false).bottom, tree.ClientRect().bottom);
    Drag(rows, {6, end - 30}, {6, -50});
    EXPECT_EQ(tree.Next(nullptr, TVGN_FIRSTVISIBLE), first);

    tree.InsertColumn(2, "Type", 0, 400);
    PumpMessages();
    Drag(owner.frame.horzBar, {18, 6}, {400, 6});
    EXPECT_EQ(tree.header.ColumnRect(2, tree).right, tree.ClientRect().right);
}

TEST_F(TreeList, NarrowerColumnScrollsBack)
{
    tree.InsertColumn(2, "Type", 0, 200);
    PumpMessages();
    const auto dragEdge = [&](int by) {
        // The mouse needs the edge relative to the header, while the result below is relative to
        // the tree, where a column scrolled to the left has a negative position.
        const CRect rect = tree.header.ColumnRect(0, tree.header);
        const CPoint edge(rect.right - 1, rect.Center().y);
        Drag(tree.header, edge, edge + CPoint(by, 0));
        PumpMessages();
        return int(tree.header.ColumnRect(0, tree).left);
    };
    EXPECT_EQ(dragEdge(20), 0);
    EXPECT_EQ(tree.GetColumnWidth(0), 200);
    EXPECT_EQ(dragEdge(-40), -(440 - 288));
    EXPECT_EQ(tree.GetColumnWidth(0), 160);
    // The columns now take 160 + 80 + 20 = 260 pixels and fit into 288, so the first one must be
    // back at 0.
    tree.header.SetColumnWidth(2, 20);
    PumpMessages();
    EXPECT_EQ(tree.header.ColumnRect(0, tree).left, 0);
}

TEST_F(TreeList, RowsAreMeasuredAgainAfterAChangeOfScale)
{
    const LRESULT height = tree.Send(TVM_GETITEMHEIGHT);
    tree.Send(TVM_SETITEMHEIGHT, 2 * height); // like after moving from a screen with another scaling
    tree.Send(WM_DPICHANGED_AFTERPARENT);
    EXPECT_EQ(tree.Send(TVM_GETITEMHEIGHT), height);
    // A dialog gives its controls a new font, but not the windows inside them.
    owner.frame.Send(WM_SETFONT, WPARAM(DialogFont(288)));
    // The handles are compared, so DialogFont has to return the same font for the same argument.
    for (CWnd* const inner : std::initializer_list<CWnd*>{&tree, &tree.header})
        EXPECT_EQ(inner->Send(WM_GETFONT), LRESULT(DialogFont(288)));
}

TEST(TreeListHeader, HiddenOneNeedsNoSpace)
{
    const EditorHost host;
    CWnd parent;
    parent.Create({.style = WS_POPUP});
    SkinHeaderCtrl header;
    header.Create({.className = WC_HEADERW, .style = WS_CHILD | HDS_HIDDEN, .parent = parent});
    CRect room(0, 0, 300, 200);
    WINDOWPOS place{};
    // The header writes its answer into these two variables: its own height, and what is left of
    // the room below it.
    HDLAYOUT layout{&room, &place};
    header.Send(HDM_LAYOUT, 0, LPARAM(&layout));
    EXPECT_EQ(place.cy, 0);
    EXPECT_EQ(room.top, 0);
}

TEST(TreeListHeader, ColumnsShareTheParentsWidth)
{
    const EditorHost host;
    CWnd parent;
    parent.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 500, 100}});
    TreeListHeader header;
    header.Create({.className = WC_HEADERW, .rect = {0, 0, 500, 20}, .parent = parent});
    for (int i = 0; i < 3; ++i) header.InsertColumn(i, "Column", HDF_LEFT, i < 2 ? 100 : 50);
    const auto widths = [&] {
        return std::array{header.ColumnWidth(0), header.ColumnWidth(1), header.ColumnWidth(2)};
    };
    // Without fitToParent, the widths must stay as they are. With it, the 250 pixels grow to the
    // 500 of the parent, so each column is doubled.
    header.FitColumns();
    EXPECT_EQ(widths(), (std::array{100, 100, 50}));
    header.fitToParent = true;
    header.FitColumns();
    EXPECT_EQ(widths(), (std::array{200, 200, 100}));
    // Column 2 keeps its 100 pixels, and the other two share the remaining 200 of the 300. Scaling
    // all of them would give 120, 120 and 60.
    header.FitColumns(2, 300);
    EXPECT_EQ(widths(), (std::array{100, 100, 100}));
    header.SetColumnImage(1, 4);
    EXPECT_EQ(header.GetColumnImage(1), 4);
    EXPECT_EQ(header.GetColumnImage(0), -1);
}

TEST(TreeListHeader, TheCaptionMovesWhileItIsPressed)
{
    const EditorHost host;
    CWnd parent;
    parent.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 200, 100}});
    TreeListHeader header;
    header.Create({.className = WC_HEADERW,
                   .style = WS_CHILD | WS_VISIBLE | HDS_BUTTONS,
                   .rect = {0, 0, 200, 30},
                   .parent = parent});
    header.InsertColumn(0, "H", HDF_LEFT, 100);
    const auto caption = [&] {
        PumpMessages();
        const CClientDC dc(header);
        // Finds the topmost bright pixel of the letter, and the leftmost one in that row. The scan
        // ends at 90, before the edge of the column at 100.
        for (int y = 0; y < 30; ++y)
            for (int x = 0; x < 90; ++x)
                if (GetGValue(GetPixel(dc, x, y)) > 200) return CPoint(x, y);
        return CPoint();
    };
    const CPoint rest = caption();
    MoveMouse(header, {50, 15});
    PressMouse();
    EXPECT_EQ(caption(), rest + CPoint(1, 2));
    ReleaseMouse();
    EXPECT_EQ(caption(), rest);
}

} // namespace
