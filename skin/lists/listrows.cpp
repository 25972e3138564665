#include "skin/lists/listrows.h"

#include "common/text/textcase.h"
#include "framework/wide.h"

namespace {

// `orderOf` returns a negative number if a cell is less than the value.
void CopyRows(const CListCtrl& source, CListCtrl& target, const RowCopy& copy, auto orderOf)
{
    if (copy.testColumn < 0) return;
    for (const int row : ListRows(source, copy.row <= RowCopy::SelectedRows)) {
        if (copy.row >= 0 && row != copy.row) continue;
        if (copy.row == RowCopy::AllRows && (row < copy.firstRow || row > copy.lastRow)) continue;
        const auto order = orderOf(source.CellText(row, copy.testColumn));
        const bool holds[]{order <= 0, order<0, order == 0, order> 0, order >= 0};
        if (const size_t relation = copy.relation - RowCopy::AtMost;
            relation < std::size(holds) && holds[relation])
            AppendRowCopy(source, target, row, copy.keyColumn, copy.columnCount);
    }
}

} // namespace

void SelectListRow(int row, CListCtrl& list)
{
    if (row < 0 || row >= list.Count()) return;
    for (int other = list.Selected(); other >= 0; other = list.Selected(other))
        if (other != row) list.Select(other, false);
    list.Select(row);
    list.Send(LVM_ENSUREVISIBLE, row, FALSE);
}

int FindListItem(const CListCtrl& list, std::string_view text, bool whole)
{
    const std::wstring wide = Wide(text);
    LVFINDINFOW wanted{};
    wanted.flags = whole ? LVFI_STRING : LVFI_STRING | LVFI_PARTIAL;
    wanted.psz = wide.c_str();
    return int(list.Send(LVM_FINDITEMW, -1, LPARAM(&wanted)));
}

bool SelectRowByPrefix(std::string_view text, int column, CListCtrl& list)
{
    for (int row = 0; row < list.Count(); ++row)
        if (FindIgnoringCase(list.CellText(row, column), text) == 0) {
            SelectListRow(row, list);
            return true;
        }
    return false;
}

int FindRowByColumns(const CListCtrl& list, const std::vector<int>& columns, const CStringArray& values,
                     bool caseSensitive)
{
    if (columns.empty() || values.size() < columns.size()) return -1;
    for (int row = 0; row < list.Count(); ++row) {
        bool holds = true;
        for (size_t i = 0; holds && i < columns.size(); ++i) {
            const CString cell = list.CellText(row, columns[i]);
            holds = caseSensitive ? cell.find(values[i]) != CString::npos
                                  : FindIgnoringCase(cell, values[i]) >= 0;
        }
        if (holds) return row;
    }
    return -1;
}

std::vector<int> ListRows(const CListCtrl& list, bool selectedOnly)
{
    std::vector<int> rows;
    for (int row = 0; row < list.Count(); ++row)
        if (!selectedOnly || list.Send(LVM_GETITEMSTATE, row, LVIS_SELECTED)) rows.push_back(row);
    return rows;
}

int SelectAllRows(CListCtrl& list)
{
    for (int row = 0; row < list.Count(); ++row) list.Select(row);
    return list.Count();
}

int DeleteSelectedRows(CListCtrl& list, bool firstOnly)
{
    std::vector<int> rows = ListRows(list, true);
    if (firstOnly && !rows.empty()) rows.resize(1);
    for (auto row = rows.rbegin(); row != rows.rend(); ++row) list.RemoveRow(*row);
    return int(rows.size());
}

void SwapRows(CListCtrl& list, int firstColumn, int row, int otherRow)
{
    for (int column = firstColumn; column < list.ColumnCount(); ++column) {
        const CString text = list.CellText(row, column);
        list.SetCellText(row, column, list.CellText(otherRow, column));
        list.SetCellText(otherRow, column, text);
    }
    SelectListRow(otherRow, list);
}

void MoveSelectedRowUp(CListCtrl& list, int firstColumn)
{
    if (const int row = list.Selected(); row > 0) SwapRows(list, firstColumn, row, row - 1);
}

void MoveSelectedRowDown(CListCtrl& list, int firstColumn)
{
    const int row = list.Selected();
    if (row >= 0 && row + 1 < list.Count()) SwapRows(list, firstColumn, row, row + 1);
}

void NumberListRows(CListCtrl& list, int column, int firstRow, bool fromZero)
{
    for (int row = firstRow; row < list.Count(); ++row)
        list.SetCellText(row, column, Format("%d", fromZero ? row : row + 1));
}

void CopyRowTexts(const CListCtrl& source, CListCtrl& target, int sourceRow, int targetRow, int firstColumn,
                  int lastColumn)
{
    for (int column = firstColumn; column <= lastColumn; ++column)
        target.SetCellText(targetRow, column, source.CellText(sourceRow, column));
}

void AppendRowCopy(const CListCtrl& source, CListCtrl& target, int sourceRow, int keyColumn, int columnCount)
{
    CStringArray texts{source.CellText(sourceRow, keyColumn)};
    for (int column = 0; column < columnCount - 1; ++column)
        texts.push_back(source.CellText(sourceRow, column));
    target.AddRow(texts);
}

void CopyRowsByNumber(const CListCtrl& source, CListCtrl& target, const RowCopy& copy, int value)
{
    CopyRows(source, target, copy,
             [value](const CString& cell) { return std::atoll(cell.c_str()) <=> value; });
}

void CopyRowsByText(const CListCtrl& source, CListCtrl& target, const RowCopy& copy, std::string_view value)
{
    CopyRows(source, target, copy, [value](const CString& cell) { return cell.compare(value); });
}
