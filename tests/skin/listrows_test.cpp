#include "skin/lists/listrows.h"

#include <gtest/gtest.h>

#include "skin/lists/listcelleditor.h"
#include "tests/support/input.h"

namespace {

struct List : CListCtrl
{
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
    ~List() { Destroy(); }

    CString Names() const
    {
        CString names;
        for (int row = 0; row < Count(); ++row) names += CellText(row, 0) + CellText(row, 1) + " ";
        return names;
    }
    int SelectedCount() const { return int(Send(LVM_GETSELECTEDCOUNT)); }

    CWnd window;
    CEdit other;
};

} // namespace

TEST(ListRows, OneRowIsSelectedAndInView)
{
    List list{};
    for (int row = 0; row < 50; ++row) list.AddRow({Format("%d", row)});
    list.Select(3);
    list.Select(4);
    SelectListRow(40, list);
    EXPECT_EQ(list.SelectedCount(), 1);
    EXPECT_EQ(list.Selected(), 40);
    EXPECT_TRUE(list.Send(LVM_ISITEMVISIBLE, 40));
    SelectListRow(-1, list);
    SelectListRow(50, list);
    EXPECT_EQ(list.Selected(), 40);
    EXPECT_EQ(list.SelectedCount(), 1);
}

TEST(ListRows, FoundByText)
{
    const List list{{"Größe 10"}, {"größe 1"}, {"Breite"}};
    EXPECT_EQ(FindListItem(list, "größe 1", true), 1);
    EXPECT_EQ(FindListItem(list, "größe 1", false), 0);
    EXPECT_EQ(FindListItem(list, "größe", true), -1);
    EXPECT_EQ(FindListItem(list, "reite", false), -1);
}

TEST(ListRows, MoveUpAndDown)
{
    List list{{"a", "1"}, {"b", "2"}, {"c", "3"}};
    MoveSelectedRowDown(list); // nothing is selected
    EXPECT_EQ(list.Names(), "a1 b2 c3 ");
    SelectListRow(0, list);
    MoveSelectedRowUp(list);
    EXPECT_EQ(list.Names(), "a1 b2 c3 ");
    MoveSelectedRowDown(list);
    EXPECT_EQ(list.Names(), "b2 a1 c3 ");
    MoveSelectedRowDown(list, 1);
    EXPECT_EQ(list.Names(), "b2 a3 c1 ");
    MoveSelectedRowDown(list);
    EXPECT_EQ(list.Names(), "b2 a3 c1 ");
    EXPECT_EQ(list.Selected(), 2);
    MoveSelectedRowUp(list);
    EXPECT_EQ(list.Names(), "b2 c1 a3 ");

    NumberListRows(list);
    EXPECT_EQ(list.Names(), "12 21 33 ");
    NumberListRows(list, 1, 1, true);
    EXPECT_EQ(list.Names(), "12 21 32 ");
}

TEST(ListCellEditor, LeavingTheBoxWritesTheCell)
{
    List list{{"a", "1", "x"}, {"b", "2", "y"}};
    ListCellEditor editor;
    editor.BeginEdit(list, 1, 0);
    EXPECT_EQ(editor.GetText(), "b");
    editor.SelectAll();
    TypeText("новое");
    EXPECT_EQ(list.CellText(1, 0), "b");
    Click(list.other);
    EXPECT_EQ(list.CellText(1, 0), "новое");
    EXPECT_FALSE(IsWindowVisible(editor));

    // The next cell: the first one keeps what was typed. The list scrolls to a column outside.
    editor.BeginEdit(list, 0, 1, true);
    editor.SelectAll();
    TypeText("7x8");
    editor.BeginEdit(list, 0, 2);
    EXPECT_EQ(list.CellText(0, 1), "78");
    EXPECT_EQ(editor.GetText(), "x");
    EXPECT_TRUE(list.ClientRect().Common(editor.RectInParent()) == editor.RectInParent());
    EXPECT_GT(editor.RectInParent().Width(), 100);
    editor.EndEdit();

    // A column that begins just where the list ends.
    list.Send(LVM_SCROLL, -1000, 0);
    list.Send(LVM_SETCOLUMNWIDTH, 1, list.ClientRect().Width() - 100);
    editor.BeginEdit(list, 0, 2);
    EXPECT_GT(editor.RectInParent().Width(), 100);
    editor.EndEdit();
    editor.BeginEdit(list, 2, 0); // no such row
    EXPECT_FALSE(IsWindowVisible(editor));
}

TEST(ListCellEditor, EnterWritesAndEscapeDoesNot)
{
    List list{{"a"}};
    ListCellEditor editor;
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
    EXPECT_EQ(editor.GetText(), "É1"); // the box says what the cell got
}
