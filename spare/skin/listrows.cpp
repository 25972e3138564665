#include "spare/skin/listrows.h"

#include "common/text/textcase.h"
#include "framework/wide.h"
#include "skin/lists/listrows.h"

// `orderOf` returns a negative number if a cell is less than the value.
static void CopyRows(const CListCtrl& source, CListCtrl& target, const RowCopy& copy, auto orderOf)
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

void SetItemSelected(HWND list, int row, bool selected)
{
    LVITEMW item{};
    item.stateMask = LVIS_SELECTED;
    item.state = selected ? LVIS_SELECTED : 0;
    SendMessageW(list, LVM_SETITEMSTATE, row, LPARAM(&item));
}
