/*
 * Keeps a list without texts of its own in step with the project's selection, in both directions.
 * Project changes arrive in Refill and OnSelectionChanged, which both end in FollowSelection.
 * Clicks, the context menu and keys that move the selection go through TakeSelection, which writes
 * the selected row to the project. Double clicks, Enter and Del then send the commands from the
 * layout, and the helpers at the end serve the pages that carry these out.
 */
#include "editor/panels/recordlistpage.h"

#include <ranges>

#include "editor/panels/resource.h"
#include "framework/wide.h"

RecordListPage::RecordListPage(int templateId, PageHost& host, const CString& name, Layout chosen)
    : TaskPage(templateId, host, name), layout(std::move(chosen)),
      hintPicture(LoadImageFromResource(layout.hintPicture))
{
    OnNotify(IDC_RECORD_LIST, LVN_GETDISPINFOW, &RecordListPage::OnCellText);
    OnNotify(IDC_RECORD_LIST, NM_CLICK, &RecordListPage::OnListClick);
    OnNotify(IDC_RECORD_LIST, NM_DBLCLK, &RecordListPage::OnListDoubleClick);
    OnMessage(WM_CONTEXTMENU, &RecordListPage::OnContextMenu);
    OnMessage(UWM_LIST_KEY_SELECT, &RecordListPage::OnListKey);
    OnMessage(UWM_SELECTION_CHANGED, &RecordListPage::OnSelectionChanged);
}

bool RecordListPage::OnInitDialog()
{
    TaskPage::OnInitDialog();
    // LVS_OWNERDATA makes the control store just the number of rows and ask for each text with
    // LVN_GETDISPINFO, which OnCellText answers.
    const DWORD style = WS_CHILD | WS_TABSTOP | LVS_REPORT | LVS_OWNERDATA | LVS_SHOWSELALWAYS |
                        LVS_NOSORTHEADER | (layout.selectsSeveral ? 0 : LVS_SINGLESEL);
    list.Subclass(CreateWindowExW(0, WC_LISTVIEWW, Wide(title).c_str(), style, 0, 0, 0, 0, *this,
                                  HMENU(IDC_RECORD_LIST), nullptr, nullptr));
    list.Send(WM_SETFONT, WPARAM(GetFont()));
    list.Send(LVM_SETEXTENDEDLISTVIEWSTYLE, LVS_EX_GRIDLINES, LVS_EX_GRIDLINES);
    for (const Column& column : layout.columns) list.AddColumn(column.title, Scale(column.width));
    list.CreateScrollBars();
    list.ShowWithVerticalBar();
    return false;
}

void RecordListPage::Arrange(const CRect& content)
{
    CRect rect = content;
    rect.right -= Scale(SkinScrollBar::BarSize);
    list.Move(rect);
    const int last = list.ColumnCount() - 1;
    // The last column gets what the others leave, but at least its own width: with 500 pixels and
    // columns of 120 and 80, it gets 300, or 350 if that is its width in the layout.
    int rest = rect.Width();
    for (int column = 0; column < last; ++column) rest -= int(list.Send(LVM_GETCOLUMNWIDTH, column));
    list.Send(LVM_SETCOLUMNWIDTH, last, std::max(rest, Scale(layout.columns.back().width)));
    Invalidate();
}

void RecordListPage::OnPaint(const CDC& dc)
{
    TaskPage::OnPaint(dc);
    list.Count() ? list.PaintHeaderStrip(dc) : DrawHint(dc, hintPicture.get(), layout.hint);
}

// Updates the list from the project.

void RecordListPage::Refill(unsigned, bool replaced)
{
    const int count = project.Content().Count(layout.kind, -1);
    // With the same count and no replacement, the selected rows and the scroll position stay, and
    // the repaint below fetches changed texts. Otherwise, the rows are deselected first, and
    // FollowSelection selects the project's record again.
    if (count != list.Count() || replaced) {
        list.Select(-1, false);
        list.Send(LVM_SETITEMCOUNT, count, LVSICF_NOSCROLL);
        if (replaced) list.Send(LVM_ENSUREVISIBLE, 0);
        // The list is about to be hidden, and a hidden window with the focus would swallow the
        // keys.
        if (!count && GetFocus() == list) SetFocus(GetAncestor(*this, GA_ROOT));
        list.Show(count > 0);
        Invalidate();
    }
    list.Invalidate();
    FollowSelection();
}

LRESULT RecordListPage::OnCellText(const NMLVDISPINFOW& request)
{
    const LVITEMW& cell = request.item;
    // The row count dates from the last Refill, so the control may ask for a record that has been
    // removed since.
    if (!(cell.mask & LVIF_TEXT) || !project.Content().Has({layout.kind, cell.iItem})) return 0;
    std::wstring text = Wide(CellText(cell.iItem, cell.iSubItem));
    // A cell shows one line. Removing \r before replacing \n turns a Windows line break into one
    // space instead of two. The copy below cuts the text to the control's buffer, including the
    // final null.
    std::erase(text, L'\r');
    std::ranges::replace(text, L'\n', L' ');
    lstrcpynW(cell.pszText, text.c_str(), cell.cchTextMax);
    return 0;
}

void RecordListPage::FollowSelection()
{
    const int row = project.Selected(layout.kind);
    if (row == list.Selected()) return; // otherwise, additional selected rows would be deselected
    list.Select(-1, false);
    if (row < 0) return;
    list.Select(row);
    // The selection mark is where a range selected with Shift begins, so it has to follow the row
    // too.
    list.Send(LVM_SETSELECTIONMARK, 0, row);
    list.Send(LVM_ENSUREVISIBLE, row);
}

// The user has selected something elsewhere. The next command must not change other rows that are still
// selected here.
void RecordListPage::OnSelectionChanged()
{
    // Selected(row) returns the next selected row after the given one, or a negative number, so
    // this asks for a second selected row.
    const bool hasSeveral = list.Selected() >= 0 && list.Selected(list.Selected()) >= 0;
    if (hasSeveral && !isTakingSelection) list.Select(-1, false);
    FollowSelection();
}

void RecordListPage::FocusRow(int row)
{
    project.Select({layout.kind, row});
    SetFocus(list);
}

// Updates the project from the list.

void RecordListPage::TakeSelection()
{
    // Selecting in the project can come back here as OnSelectionChanged. Without the flag, that
    // would reduce several selected rows to one. If no row is selected, the current track is
    // selected instead, so that the project lets go of its record.
    isTakingSelection = true;
    if (const int row = list.Selected(); row >= 0)
        project.Select({layout.kind, row});
    else if (project.Selected(layout.kind) >= 0)
        project.SelectTrack(project.CurrentTrackIndex());
    isTakingSelection = false;
}

void RecordListPage::OnListClick()
{
    TakeSelection();
    if (list.Selected() >= 0) project.GoToStartOf(project.Selection());
}

// Keys that don't change the selection don't move the play position either.
void RecordListPage::OnListKey()
{
    if (list.Selected() != project.Selected(layout.kind)) OnListClick();
}

void RecordListPage::OnListDoubleClick()
{
    TakeSelection();
    Send(WM_COMMAND, layout.openCommand);
}

LRESULT RecordListPage::OnContextMenu(WPARAM, LPARAM lParam)
{
    TakeSelection();
    CPoint point = CPoint::FromMessage(lParam);
    if (lParam == -1) { // opened with the keyboard
        // Without a selected row, the menu opens at the top left corner of the list.
        point = list.Selected() < 0 ? CPoint() : list.RowRect(list.Selected()).Center();
        ClientToScreen(list, &point);
    }
    ShowMenu(layout.menuId, point);
    return 0;
}

bool RecordListPage::PreTranslateMessage(MSG& message)
{
    if (message.hwnd != list || message.message != WM_KEYDOWN) return false;
    if (message.wParam != VK_RETURN && message.wParam != VK_DELETE) return false;
    // Repeats of a held key are swallowed but not carried out, so holding Del down deletes once
    // and doesn't go on through the list.
    if (!(HIWORD(message.lParam) & KF_REPEAT))
        Send(WM_COMMAND, message.wParam == VK_RETURN ? layout.openCommand : layout.deleteCommand);
    return true;
}

// Helper functions for commands.

int RecordListPage::RowToChange() const
{
    const int row = list.Selected();
    return RequireSelection(row, list.Count()) && MayChange() ? row : -1;
}

void RecordListPage::DeleteSelected()
{
    const int first = RowToChange();
    if (first < 0) return;
    std::vector<int> rows;
    for (int row = first; row >= 0; row = list.Selected(row)) rows.push_back(row);
    // Removes from the last row upwards, because each removal moves the later records up by one:
    // after removing row 1 first, the former row 3 would be row 2.
    project.ChangeAroundSelection([&](ProjectContent& content) {
        for (const int row : rows | std::views::reverse) content.Remove({layout.kind, row});
    });
    // Selects the row that has moved into the gap, or the new last row: after deleting row 4 of
    // rows 0 to 4, that is row 3. The count must already be the new one here.
    if (list.Count()) project.Select({layout.kind, std::min(first, list.Count() - 1)});
}

void RecordListPage::BringIntoView(int row)
{
    const Element element{layout.kind, row};
    const auto [startMs, endMs] = project.Content().SpanOf(element);
    const int64_t ms = project.ShownFrameMs();
    // The end doesn't belong to the record: for one from 2000 to 5000, position 4999 stays and
    // 5000 jumps to the start.
    if (ms < startMs || ms >= endMs) project.GoToStartOf(element);
}
