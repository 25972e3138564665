/*
 * Checks the helpers for list views, the cell editor, text import and export, tree copying and
 * desktop dragging on real windows. Most tests fill a `List` from row literals, call a helper and
 * compare `Names` with the expected rows. The editor tests type and click, because cells are
 * written when the focus leaves the box or a key ends the edit. Steps within a test build on each
 * other, so an expected text holds only after the calls above it.
 */
#include "skin/lists/listrows.h"

#include <gtest/gtest.h>

#include "common/files/textfile.h"
#include "spare/skin/desktopdrag.h"
#include "spare/skin/listcelleditor.h"
#include "spare/skin/listrows.h"
#include "spare/skin/listtext.h"
#include "spare/skin/treebranches.h"
#include "tests/support/folder.h"
#include "tests/support/input.h"

namespace {

struct List : CListCtrl
{
    // The columns are 370 wide together in a list of 200, so Kind starts at 220 and is out of view
    // until the list scrolls. `other` lies below the list and can take the focus from it.
    List(std::initializer_list<CStringArray> rows)
    {
        window.Create(
            {.style = WS_POPUP | WS_VISIBLE, .exStyle = WS_EX_TOPMOST, .rect = CRect(20, 20, 320, 220)});
        Create({.className = WC_LISTVIEWW,
                .style = WS_CHILD | WS_VISIBLE | LVS_REPORT | LVS_SHOWSELALWAYS,
                .rect = CRect(0, 0, 200, 120),
                .parent = window});
        other.Create({.className = WC_EDITW, .rect = CRect(0, 140, 100, 160), .parent = window});
        AddColumn("Name", 100);
        AddColumn("Size", 120, LVCFMT_RIGHT);
        AddColumn("Kind", 150);
        for (const CStringArray& row : rows) AddRow(row);
    }
    // Runs before the members are destroyed, so the list goes before its parent `window`.
    ~List() { Destroy(); }

    // Joins columns 0 and 1 without a gap and ends each row with a space: the rows a, 1 and b, 2
    // give "a1 b2 ". Column 2 is left out.
    CString Names() const
    {
        CString names;
        for (int row = 0; row < Count(); ++row) names += CellText(row, 0) + CellText(row, 1) + " ";
        return names;
    }
    int SelectedCount() const { return int(Send(LVM_GETSELECTEDCOUNT)); }

    CWnd window;
    CWnd other;
};

} // namespace

TEST(ListRows, OneRowIsSelectedAndVisible)
{
    List list{};
    for (int row = 0; row < 50; ++row) list.AddRow({Format("%d", row)});
    list.Select(3);
    list.Select(4);
    // Without LVS_SINGLESEL the list can hold several selected rows, so the helper must clear the
    // others as well as scroll to row 40.
    SelectListRow(40, list);
    EXPECT_EQ(list.SelectedCount(), 1);
    EXPECT_EQ(list.Selected(), 40);
    EXPECT_TRUE(list.Send(LVM_ISITEMVISIBLE, 40));
    // The rows are 0 to 49. Both numbers are out of range and leave the selection as it was.
    SelectListRow(-1, list);
    SelectListRow(50, list);
    EXPECT_EQ(list.Selected(), 40);
    EXPECT_EQ(list.SelectedCount(), 1);
}

TEST(ListRows, FoundByText)
{
    const List list{{"Größe 10"}, {"größe 1"}, {"Breite"}};
    EXPECT_EQ(FindListItem(list, "größe 1", true), 1);
    // Without the whole-text flag the beginning of a cell is enough and case is ignored, so "Größe
    // 10" in row 0 is found before the equal text in row 1. Text inside a cell, like "reite" in
    // "Breite", doesn't count.
    EXPECT_EQ(FindListItem(list, "größe 1", false), 0);
    EXPECT_EQ(FindListItem(list, "größe", true), -1);
    EXPECT_EQ(FindListItem(list, "reite", false), -1);
}

TEST(ListRows, MoveUpAndDown)
{
    List list{{"a", "1"}, {"b", "2"}, {"c", "3"}};
    MoveSelectedRowDown(list); // does nothing without a selection
    EXPECT_EQ(list.Names(), "a1 b2 c3 ");
    SelectListRow(0, list);
    MoveSelectedRowUp(list);
    EXPECT_EQ(list.Names(), "a1 b2 c3 ");
    MoveSelectedRowDown(list);
    EXPECT_EQ(list.Names(), "b2 a1 c3 ");
    // With column 1 given, "1" and "3" change places while "a" and "c" stay. The selection still
    // moves on to row 2, which is why the next call has nowhere to go.
    MoveSelectedRowDown(list, 1);
    EXPECT_EQ(list.Names(), "b2 a3 c1 ");
    MoveSelectedRowDown(list);
    EXPECT_EQ(list.Names(), "b2 a3 c1 ");
    EXPECT_EQ(list.Selected(), 2);
    MoveSelectedRowUp(list);
    EXPECT_EQ(list.Names(), "b2 c1 a3 ");

    NumberListRows(list);
    EXPECT_EQ(list.Names(), "12 21 33 ");
    // Column 1 is numbered 1, 2 from the selected row 1 on, and row 0 keeps its "2".
    NumberListRows(list, 1, 1, true);
    EXPECT_EQ(list.Names(), "12 21 32 ");
}

TEST(ListCellEditor, LeavingTheBoxWritesTheCell)
{
    List list{{"a", "1", "x"}, {"b", "2", "y"}};
    ListCellEditor editor;
    editor.BeginEdit(list, 1, 0);
    EXPECT_EQ(editor.GetText(), "b");
    editor.Send(EM_SETSEL, 0, -1);
    TypeText("новое");
    // Typing changes only the edit box. The cell is written when the click below takes the focus
    // away.
    EXPECT_EQ(list.CellText(1, 0), "b");
    Click(list.other);
    EXPECT_EQ(list.CellText(1, 0), "новое");
    EXPECT_FALSE(IsWindowVisible(editor));

    // When another cell is edited, the previous one keeps the typed text. If its column isn't visible, the
    // list scrolls to it.
    editor.BeginEdit(list, 0, 1, true);
    editor.Send(EM_SETSEL, 0, -1);
    TypeText("7x8");
    editor.BeginEdit(list, 0, 2);
    // This edit was begun with the number flag, so the "x" of "7x8" was dropped.
    EXPECT_EQ(list.CellText(0, 1), "78");
    EXPECT_EQ(editor.GetText(), "x");
    // The common part equals the whole box, so no edge of the box lies outside the client area.
    EXPECT_TRUE(list.ClientRect().Common(editor.RectInParent()) == editor.RectInParent());
    EXPECT_GT(editor.RectInParent().Width(), 100);
    editor.EndEdit();

    // The column starts exactly at the right edge of the list.
    list.Send(LVM_SCROLL, -1000, 0);
    // Column 0 is 100 wide, so columns 0 and 1 now fill the client width exactly. The box would
    // have no visible pixel unless the list scrolls.
    list.Send(LVM_SETCOLUMNWIDTH, 1, list.ClientRect().Width() - 100);
    editor.BeginEdit(list, 0, 2);
    EXPECT_GT(editor.RectInParent().Width(), 100);
    editor.EndEdit();
    editor.BeginEdit(list, 2, 0); // the row doesn't exist
    EXPECT_FALSE(IsWindowVisible(editor));
}

TEST(ListCellEditor, EnterWritesAndEscapeDoesNot)
{
    List list{{"a"}};
    ListCellEditor editor;
    // Escape has to come first: it must leave "a" in the cell, while Return replaces it with "b".
    for (const auto& [key, expected] : {std::pair(VK_ESCAPE, "a"), std::pair(VK_RETURN, "b")}) {
        editor.BeginEdit(list, 0, 0);
        editor.SetText("b");
        PressKey(key);
        EXPECT_EQ(list.CellText(0, 0), expected);
        EXPECT_FALSE(IsWindowVisible(editor));
        EXPECT_EQ(GetFocus(), list);
    }
}

TEST(ListCellEditor, LettersOnly)
{
    List list{{"a"}};
    ListCellEditor editor;
    // With `lettersOnly`, a text with any other character is refused as a whole: "ab1" leaves the
    // "a" that the list started with, so this case must stay first. Upper case also covers "é",
    // which becomes "É".
    const struct
    {
        const char *typed, *written;
        bool upperCase, lettersOnly;
    } cases[] = {
        {"ab1", "a", true, true},
        {"abC", "ABC", true, true},
        {"xyZ", "xyZ", false, true},
        {"é1", "É1", true, false},
    };
    for (const auto& [typed, written, upperCase, lettersOnly] : cases) {
        editor.BeginEdit(list, 0, 0);
        editor.SetText(typed);
        editor.EndEdit(upperCase, lettersOnly);
        EXPECT_EQ(list.CellText(0, 0), written) << typed;
    }
    EXPECT_EQ(editor.GetText(), "É1"); // the edit box contains the text that was stored
}

TEST(ListCellEditor, EnterMovesThroughTheCells)
{
    List list{{"head", "0"}, {"a", "1"}, {"b", "2"}};
    ListCellEditor editor;
    int edits = 0;
    CellWalk walk{{{.number = 0, .upperCase = true}, {.number = 1}}, 0, 2, true, [&] { ++edits; }, 2};
    editor.BeginEdit(list, 2, 0);
    // The walk goes from row 2, column 0 to column 1 and then on to row 1, skipping the head row.
    // "x" becomes "X" and "y" becomes "Y", because column 0 is set to upper case.
    for (const char* typed : {"x", "7", "y"}) {
        editor.SetText(typed);
        // Tab is not handled and must not move the walk, or the texts would land in other cells.
        EXPECT_FALSE(HandleCellEditKey({editor, WM_KEYDOWN, VK_TAB}, list, editor, walk));
        EXPECT_TRUE(HandleCellEditKey({editor, WM_KEYDOWN, VK_RETURN}, list, editor, walk));
    }
    EXPECT_EQ(list.Names(), "head0 Y1 X7 ");
    EXPECT_EQ(edits, 3);
}

TEST(ListRows, RowsAreFoundByTheirCellsAndDeleted)
{
    List list{{"One", "1", "Film"}, {"Two", "2", "Sound"}, {"Three", "3", "Soundtrack"}};
    // Each text may stand anywhere in the cell of its column, and all must match in the same row:
    // "hre" is in "Three" and "Sound" in "Soundtrack".
    EXPECT_EQ(FindRowByColumns(list, {0, 2}, {"hre", "Sound"}), 2);
    EXPECT_EQ(FindRowByColumns(list, {0, 2}, {"t", "sound"}), -1);
    // Ignoring case, "t" matches "Two" and "sound" matches "Sound" in row 1.
    EXPECT_EQ(FindRowByColumns(list, {0, 2}, {"t", "sound"}, false), 1);
    EXPECT_FALSE(SelectRowByPrefix("track", 2, list));
    EXPECT_TRUE(SelectRowByPrefix("SOU", 2, list));
    // Rows 1 and 2 are now both selected. With true, only the first of them is deleted, so "Three"
    // stays.
    list.Select(2);
    EXPECT_EQ(DeleteSelectedRows(list, true), 1);
    EXPECT_EQ(list.Names(), "One1 Three3 ");
    EXPECT_EQ(SelectAllRows(list), 2);
    EXPECT_EQ(DeleteSelectedRows(list), 2);
}

TEST(ListRows, RowsAreCopiedByTheirRelation)
{
    List source{{"a", "9"}, {"b", "10 kB"}, {"c", "none"}, {"d", "11"}}, target{};
    source.Select(0);
    source.Select(3);
    using enum RowCopy::Relation;
    // The limit is 10. "10 kB" counts as 10, and "none" counts as less than 10. The last case
    // starts with column 1 and copies two columns, so "11" stands before "d".
    const std::pair<RowCopy, const char*> cases[]{
        {{.relation = AtLeast}, "b d "},
        {{.relation = Greater}, "d "},
        {{.relation = Equal}, "b "},
        {{.relation = Less}, "a c "},
        {{.firstRow = 1, .lastRow = 1, .relation = AtMost}, "b "},
        {{.row = RowCopy::SelectedRows, .relation = AtMost}, "a "},
        {{.row = 2, .relation = Less}, "c "},
        {{.keyColumn = 1, .columnCount = 2, .relation = Greater}, "11d "}};
    // Taken by value, because the loop sets `testColumn` in its own copy and `cases` is const.
    for (auto [copy, names] : cases) {
        target.Clear();
        copy.testColumn = 1;
        CopyRowsByNumber(source, target, copy, 10);
        EXPECT_EQ(target.Names(), names);
    }
    // Compared as text, "10 kB" and "11" come before "9", so b and d are copied. The target still
    // holds "11d" from the last case.
    CopyRowsByText(source, target, {.testColumn = 1, .relation = Less}, "9");
    CopyRowTexts(source, target, 0, 1, 1, 1);
    EXPECT_EQ(target.Names(), "11d b9 d ");
}

TEST(ListText, ExportsAreAppendedAndImported)
{
    const TestFolder folder;
    const CString path = folder.path + "\\rows.txt";
    List list{{"ä", "1", "x"}, {"b", "2", ""}}, other{{"old"}};
    // The file doesn't exist yet. Even with `clear`, the old row must survive a failed import.
    EXPECT_EQ(ImportTabbedTextFile(other, {.clear = true, .path = path}), 0);
    EXPECT_EQ(other.Names(), "old ");

    ASSERT_TRUE(ExportListToTextFile(list, {{0, 2}, false, true, path}));
    list.Select(0);
    // The second export adds the selected row without a second header line. Row b has an empty
    // Kind, so its line has no tab at the end.
    ASSERT_TRUE(ExportListToTextFile(list, {{0, 2}, true, true, path}));
    EXPECT_EQ(ReadTextFile(path), "Name\tKind\r\nä\tx\r\nb\r\nä\tx");
    EXPECT_FALSE(ExportListToTextFile(list, {.columns{0}, .path = folder.path}));
    // The first line becomes the captions. The result is 1 although three rows are read, so it is
    // not a row count.
    EXPECT_EQ(ImportTabbedTextFile(other, {true, true, path}), 1);
    EXPECT_EQ(GetColumnCaptions(other), (CStringArray{"Name", "Kind"}));
    EXPECT_EQ(other.Names(), "äx b äx ");

    EXPECT_TRUE(WriteTextToFile(path, "1,p,lost;2,q\r\n"));
    // ";" separates rows and "," cells. The first field goes to column 1 and the second to column
    // 0, so "1,p" becomes "p1". The third field is dropped, and the new rows stand before the old
    // ones.
    EXPECT_EQ(ImportListFromTextFile(list, {.path = path}, {1, 0}, {";", ","}), 1);
    EXPECT_EQ(list.Names(), "p1 q2 ä1 b2 ");
    // With only a row separator, "2,q" stays one cell. Three rows were there, so the two new ones
    // are rows 3 and 4.
    EXPECT_EQ(FillListFromTextFile(other, path, ";"), 2);
    EXPECT_EQ(other.CellText(4, 0), "2,q");
}

TEST(ListText, ColumnsAndChoicesComeFromTexts)
{
    List list{};
    while (list.ColumnCount() > 0) list.DeleteColumn(0);
    // Three captions but two widths make two columns.
    EXPECT_EQ(SetupListColumns(list, true, {"Größe", "Kind", "no width"}, {40, 70}), 2);
    EXPECT_EQ(GetColumnCaptions(list), (CStringArray{"Größe", "Kind"}));
    EXPECT_EQ(list.Send(LVM_GETCOLUMNWIDTH, 1), 70);
    EXPECT_TRUE(list.Send(LVM_GETEXTENDEDLISTVIEWSTYLE) & LVS_EX_CHECKBOXES);

    const TestFolder folder;
    const CString path = folder.path + "\\choices.txt";
    CComboBox combo;
    combo.Create({.className = WC_COMBOBOXW, .style = WS_CHILD | CBS_DROPDOWNLIST, .parent = list.window});
    FillComboFromTextFile(path, combo);
    EXPECT_EQ(combo.Send(CB_GETCOUNT), 0);
    // The empty line in the middle becomes an item of its own.
    EXPECT_TRUE(WriteTextToFile(path, "a\r\n\r\nc"));
    FillComboFromTextFile(path, combo);
    EXPECT_EQ(combo.Send(CB_GETCOUNT), 3);
    EXPECT_EQ(combo.Selected(), 0);
}

TEST(ListText, PastingFillsTheSelectedRowsAndAppendsTheRest)
{
    List list{{"a", "1"}, {"b", "2"}, {"c", "3"}};
    list.Select(0);
    list.Select(2);
    EXPECT_EQ(SelectedRowsRangeToText(list, 0, 2), "a\t1\r\nc\t3");
    EXPECT_EQ(SelectedRowsToText(list, {false, true}), "1\r\n3");
    // Only column 1 is filled, from the second field of each line, so "x" and "y" are dropped. Two
    // rows are selected; the third line becomes a new row with an empty first cell.
    PasteTextToSelectedRowsRange(list, 1, 2, "x\t7\r\ny\t8\r\nz\t9");
    EXPECT_EQ(list.Names(), "a7 b2 c8 9 ");
}

TEST(TreeBranches, CopiesHaveTheirOwnData)
{
    List host{};
    CTreeCtrl source, target;
    for (CTreeCtrl* tree : {&source, &target})
        tree->Create({.className = WC_TREEVIEWW, .parent = host.window});
    char data[] = "path";
    source.Add("leaf", source.Add("branch"), LPARAM(data));
    const HTREEITEM top = target.Add("top");
    TreeTexts texts;
    CopyTreeBranches(source, target, texts);
    // The source string now reads "math". The copied leaf must still say "path", and the branch,
    // which had no data, must have none.
    data[0] = 'm';
    const HTREEITEM branch = target.Next(top, TVGN_CHILD), leaf = target.Next(branch, TVGN_CHILD);
    EXPECT_EQ(target.ItemText(branch) + target.ItemText(leaf), "branchleaf");
    EXPECT_EQ(target.ItemData(branch), 0);
    EXPECT_STREQ(reinterpret_cast<const char*>(target.ItemData(leaf)), "path");
}

TEST(DesktopDrag, CapturesTheMouseAndFindsItsTarget)
{
    List list{};
    PumpMessages();
    for (const CWnd* end : std::initializer_list<const CWnd*>{&list, &list.other}) {
        CImageList images(ImageList_Create(8, 8, ILC_COLOR32, 1, 1));
        // A new image list has room but no images, so the count is set to give the drag one.
        ImageList_SetImageCount(images, 1);
        BeginDesktopDrag(list, std::move(images), {30, 30});
        EXPECT_EQ(GetCapture(), HWND(list.window));
        MoveDesktopDrag(end->WindowRect().Center());
        // The result is true over the list where the drag began and false over the edit box.
        EXPECT_EQ(EndDesktopDrag(end->WindowRect().Center()), end == &list);
        EXPECT_FALSE(IsDesktopDragging() || GetCapture());
    }
}
