/*
 * Runs a modal dialog with a list and a tree list to check what depends on the dialog: positions
 * from the template, the strip that it paints above the scroll bar, and the way of keys between
 * controls. `OnInitDialog` fills both lists and posts `whenShown`, so the checks run inside the
 * message loop of `DoModal`. `whenShown` must be set before `DoModal`, and it has to end with a
 * key that closes the dialog, or the test would not return.
 */
#include <gtest/gtest.h>

#include "spare/skin/listvariants.h"
#include "spare/skin/listcelleditor.h"
#include "skin/lists/skinlistctrl.h"
#include "skin/lists/treelistframe.h"
#include "skin/skindialog.h"
#include "tests/skin/hosts.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

namespace {

class ListsDialog : public SkinDialog
{
public:
    ListsDialog() : SkinDialog(IDD_LISTS) { Control(IDC_LIST, list); }

    std::function<void()> whenShown;
    SkinGridList list;
    TreeListFrame frame;
    ListCellEditor editor;

private:
    bool OnInitDialog() override
    {
        SkinDialog::OnInitDialog();
        // With a mask of 0 the message sets all extended styles to this value, so any others are
        // cleared.
        list.Send(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_GRIDLINES | LVS_EX_FULLROWSELECT);
        list.InsertColumn(0, "Name", LVCFMT_LEFT, 150);
        list.InsertColumn(1, "Length", LVCFMT_RIGHT, 80);
        list.CreateScrollBars();
        for (int i = 0; i < 30; ++i) list.AddRow({Format("Lesson %d", i), Format("%d s", i)});

        CRect place;
        GetWindowRect(Item(IDC_TREE), &place);
        // The rectangle is in screen coordinates and the frame is placed in the dialog's own, so
        // both of its corners are converted.
        MapWindowPoints(nullptr, *this, reinterpret_cast<POINT*>(&place), 2);
        frame.CreateControl(IDC_TREE, *this, place);
        frame.tree.InsertColumn(0, "Name", 0, 150);
        frame.tree.InsertColumn(1, "Type", 0, 100);
        for (int i = 0; i < 30; ++i) frame.tree.InsertItem(Format("Clip %d", i), 2);
        // Posted and not called, because the dialog isn't shown until this method has returned.
        Post([this] { whenShown(); });
        return true;
    }
    void OnPaint(const CDC& dc) override
    {
        PaintFrame(dc);
        list.PaintHeaderStrip(dc);
    }
};

} // namespace

TEST(ListsInDialog, HaveTheirPositionInTheTemplateAndHandleKeys)
{
    const EditorHost host;
    ListsDialog dialog;
    dialog.whenShown = [&] {
        host.TakePicture(dialog, "lists");
        EXPECT_EQ(LayoutFaults(dialog), "");
        EXPECT_EQ(dialog.list.vScroll.WindowRect().top, dialog.list.header.WindowRect().bottom);

        // The header must also cover the space above the scroll bar when the list moves.
        const CRect place = dialog.list.RectInParent();
        // Reads a pixel of the header's height. A negative distance lies inside the list, a
        // positive one above the scroll bar beside it.
        const auto color = [&](int fromRight) {
            PumpMessages();
            const CRect now = dialog.list.RectInParent();
            return GetPixel(CClientDC(dialog), now.right + fromRight, now.top + 3);
        };
        const COLORREF header = color(-3);
        // The list loses 5 pixels on its right side, and the first pixel beyond the new edge must
        // be painted as header again.
        dialog.list.Move(CRect(place.left, place.top, place.right - 5, place.bottom));
        EXPECT_EQ(color(0), header);
        dialog.list.Move(place);
        EXPECT_EQ(color(11), header);
        HideAll(dialog.list);
        EXPECT_NE(color(5), header);
        dialog.list.ShowAll();
        EXPECT_EQ(color(5), header);
        SetFocus(dialog.list);

        EXPECT_EQ(GetFocus(), dialog.list);
        PressKey(VK_DOWN);
        EXPECT_EQ(dialog.list.Selected(), 0);
        dialog.editor.BeginEdit(dialog.list, 0, 0);
        dialog.editor.SetText("Intro");
        // Return goes to the cell editor here and must not press OK. The same key closes the
        // dialog at the end, when no cell is being edited.
        PressKey(VK_RETURN);
        EXPECT_EQ(dialog.list.CellText(0, 0), "Intro");
        PressKey(VK_TAB);
        EXPECT_EQ(GetFocus(), dialog.frame.tree);
        PressKey(VK_DOWN);
        // Item 0 is current as soon as the tree has the focus, so one Down leads to 1. The list
        // above had no selection and began with 0.
        EXPECT_EQ(dialog.frame.tree.GetSelectedIndex(), 1);
        PressKey(VK_TAB);
        EXPECT_EQ(GetFocus(), dialog.Item(IDOK));
        PressKey(VK_TAB);
        EXPECT_EQ(GetFocus(), dialog.list);
        PressKey(VK_RETURN);
    };
    EXPECT_EQ(dialog.DoModal(), IDOK);
}
