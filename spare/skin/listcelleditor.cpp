#include "spare/skin/listcelleditor.h"

#include "framework/wide.h"

namespace {

CRect CellRect(const CListCtrl& list, int row, int column)
{
    CRect rect(LVIR_BOUNDS, column, 0, 0);
    list.Send(LVM_GETSUBITEMRECT, row, LPARAM(&rect));
    // For the first column, Windows returns the rectangle of the whole row.
    rect.right = rect.left + list.Send(LVM_GETCOLUMNWIDTH, column);
    return rect;
}

DWORD Alignment(const CListCtrl& list, int column)
{
    LVCOLUMNW record{};
    record.mask = LVCF_FMT;
    list.Send(LVM_GETCOLUMNW, column, LPARAM(&record));
    switch (record.fmt & LVCFMT_JUSTIFYMASK) {
    case LVCFMT_LEFT:
        return ES_LEFT;
    case LVCFMT_RIGHT:
        return ES_RIGHT;
    }
    return ES_CENTER;
}

} // namespace

void ListCellEditor::BeginEdit(CListCtrl& editedList, int editedRow, int editedColumn, bool numberOnly)
{
    Commit();
    if (!editedList.Send(LVM_ENSUREVISIBLE, editedRow, TRUE)) return;
    const int right = editedList.ClientRect().right;
    CRect cell = CellRect(editedList, editedRow, editedColumn);
    if (cell.left < 0 || cell.left >= right) {
        editedList.Send(LVM_SCROLL, cell.left, 0);
        cell = CellRect(editedList, editedRow, editedColumn);
    }
    cell.right = std::min<LONG>(cell.right, right);

    Destroy(); // the alignment can only be set when the box is created
    const DWORD style = WS_CHILD | WS_VISIBLE | WS_BORDER | ES_AUTOHSCROLL |
                        Alignment(editedList, editedColumn) | (numberOnly ? ES_NUMBER : 0);
    if (!Create({.className = WC_EDITW,
                 .text = editedList.CellText(editedRow, editedColumn),
                 .style = style,
                 .rect = cell,
                 .parent = editedList}))
        return;
    list = &editedList;
    row = editedRow;
    column = editedColumn;
    SetFocus(*this);
}

void ListCellEditor::EndEdit(bool upperCase, bool lettersOnly)
{
    CListCtrl* const edited = std::exchange(list, nullptr); // first, since hiding removes the focus
    if (!edited || !Exists()) return;
    Show(false);
    std::wstring upper = Wide(GetText());
    CharUpperBuffW(upper.data(), DWORD(upper.size()));
    const bool letters = std::ranges::all_of(upper, [](wchar_t c) { return c >= 'A' && c <= 'Z'; });
    if (lettersOnly && !letters) return;
    if (upperCase) SetText(Narrow(upper));
    edited->SetCellText(row, column, GetText());
}

// Otherwise, Enter and Esc would close the dialog.
bool ListCellEditor::PreTranslateMessage(MSG& message)
{
    if (!list || message.message != WM_KEYDOWN) return false;
    if (message.wParam == VK_ESCAPE)
        SetText(list->CellText(row, column));
    else if (message.wParam != VK_RETURN)
        return false;
    SetFocus(*list);
    return true;
}

LRESULT ListCellEditor::OnKillFocus(WPARAM, LPARAM)
{
    const LRESULT result = Default();
    Commit();
    return result;
}

bool HandleCellEditKey(const MSG& message, CListCtrl& list, ListCellEditor& editor, CellWalk& walk)
{
    if (message.message != WM_KEYDOWN || message.wParam != VK_RETURN || message.hwnd != editor) return false;
    if (walk.firstRow >= list.Count() || walk.position >= walk.columns.size()) return false;
    if (walk.row <= walk.firstRow || walk.row > walk.lastRow) walk.row = walk.firstRow + 1;
    editor.EndEdit(walk.columns[walk.position].upperCase, walk.columns[walk.position].lettersOnly);
    if (walk.onEdited) walk.onEdited();

    if (walk.acrossColumns) walk.position = (walk.position + 1) % walk.columns.size();
    if (!walk.acrossColumns || walk.position == 0) ++walk.row;
    if (walk.row > walk.lastRow) walk.row = walk.firstRow + 1;
    editor.BeginEdit(list, walk.row, walk.columns[walk.position].number,
                     walk.columns[walk.position].numberOnly);
    return true;
}
