#include "spare/skin/listtext.h"

#include "common/files/fileaccess.h"
#include "common/files/filedialogs.h"
#include "common/files/textfile.h"
#include "common/text/strings.h"
#include "framework/wide.h"
#include "skin/lists/listrows.h"
#include "spare/common/textfile.h"
#include "spare/skin/listrows.h"

namespace {

// Joins the pieces without the empty ones at the end.
CString Join(CStringArray pieces, const CString& between)
{
    while (!pieces.empty() && pieces.back().empty()) pieces.pop_back();
    CString text;
    for (size_t i = 0; i < pieces.size(); ++i) text += (i ? between : "") + pieces[i];
    return text;
}

CString Line(const std::vector<bool>& columnFlags, const CString& between, auto textOf)
{
    CStringArray cells;
    for (size_t column = 0; column < columnFlags.size(); ++column)
        if (columnFlags[column]) cells.push_back(textOf(int(column)));
    return Join(std::move(cells), between);
}

CString RowsToText(const CListCtrl& list, bool selectedOnly, const std::vector<bool>& columnFlags,
                   const Delimiters& delimiters)
{
    CStringArray lines;
    for (const int row : ListRows(list, selectedOnly))
        lines.push_back(
            Line(columnFlags, delimiters.cell, [&](int column) { return list.CellText(row, column); }));
    return Join(std::move(lines), delimiters.row);
}

std::vector<bool> FlagsOfRange(const CListCtrl& list, int first, int last)
{
    std::vector<bool> flags;
    for (int column = 0; column < list.ColumnCount(); ++column)
        flags.push_back(column >= first && column <= last);
    return flags;
}

} // namespace

int SetupListColumns(CListCtrl& list, bool checkBoxes, const CStringArray& captions,
                     const std::vector<int>& widths)
{
    list.Send(LVM_SETEXTENDEDLISTVIEWSTYLE, 0,
              LVS_EX_GRIDLINES | LVS_EX_FULLROWSELECT | (checkBoxes ? LVS_EX_CHECKBOXES : 0));
    const int count = int(std::min(captions.size(), widths.size()));
    for (int i = 0; i < count; ++i) list.InsertColumn(i, captions[i], LVCFMT_LEFT, widths[i]);
    return count;
}

CStringArray GetColumnCaptions(const CListCtrl& list)
{
    CStringArray captions;
    for (int column = 0; column < list.ColumnCount(); ++column) {
        wchar_t text[MAX_PATH]{};
        LVCOLUMNW record{.mask = LVCF_TEXT, .pszText = text, .cchTextMax = MAX_PATH};
        list.Send(LVM_GETCOLUMNW, column, LPARAM(&record));
        captions.push_back(Narrow(text));
    }
    return captions;
}

void FillComboFromTextFile(const CString& path, CComboBox& combo)
{
    const CStringArray lines = SplitString(ReadTextFile(path), "\r\n");
    for (const CString& line : lines) combo.Add(line);
    if (!lines.empty()) combo.Select(0);
}

int FillListFromTextFile(CListCtrl& list, const CString& path, std::string_view separator)
{
    const CStringArray pieces = SplitString(Trim(ReadTextFile(path)), separator);
    for (const CString& piece : pieces) list.AddRow({piece});
    return int(pieces.size());
}

int ImportListFromTextFile(CListCtrl& list, const ListImport& import, const std::vector<int>& columnMap,
                           const Delimiters& delimiters)
{
    CString path = import.path;
    if (path.empty())
        path = ChooseOpenFile(list, {{"Text files (*.txt)", "*.txt"}, {"All files (*.*)", "*.*"}});
    if (path.empty()) return -1;
    // Tabs at the start of a line stand for empty cells.
    CString text = ReadTextFile(path);
    text.erase(text.find_last_not_of(" \t\r\n") + 1).erase(0, text.find_first_not_of(" \r\n"));
    CStringArray lines = SplitString(text, delimiters.row);
    if (lines.empty()) return 0;

    if (import.clear) list.Clear();
    if (import.headerLine) {
        for (int column = import.clear ? list.ColumnCount() : 0; column-- > 0;) list.DeleteColumn(column);
        int column = 0;
        for (const CString& caption : SplitString(lines[0], delimiters.cell))
            list.InsertColumn(column++, caption, LVCFMT_LEFT, list.Scale(80));
        lines.erase(lines.begin());
    }
    for (size_t line = 0; line < lines.size(); ++line) {
        const int row = list.InsertRow(int(line), {""});
        const CStringArray cells = SplitString(lines[line], delimiters.cell);
        for (size_t i = 0; i < cells.size() && (columnMap.empty() || i < columnMap.size()); ++i)
            list.SetCellText(row, columnMap.empty() ? int(i) : columnMap[i], cells[i]);
    }
    return 1;
}

bool ExportListWithDelimiters(const CListCtrl& list, const ListExport& what, const Delimiters& delimiters)
{
    if (!list.Count()) return false;
    const CStringArray captions = GetColumnCaptions(list);
    std::vector<bool> flags;
    for (int column = 0; column < int(captions.size()); ++column)
        flags.push_back(FindIntInArray(what.columns, column) >= 0);
    CString text;
    if (GetFileSizeByName(what.path))
        text = delimiters.row;
    else if (what.headerLine)
        text = Line(flags, delimiters.cell, [&](int column) { return captions[column]; }) + delimiters.row;
    return AppendTextToFile(what.path, text + RowsToText(list, what.selectedOnly, flags, delimiters));
}

CString SelectedRowsToText(const CListCtrl& list, const std::vector<bool>& columnFlags)
{
    return RowsToText(list, true, columnFlags, {});
}

CString SelectedRowsRangeToText(const CListCtrl& list, int firstColumn, int lastColumn)
{
    return SelectedRowsToText(list, FlagsOfRange(list, firstColumn, lastColumn));
}

void PasteTextToSelectedRows(CListCtrl& list, const std::vector<bool>& columnFlags, std::string_view text)
{
    const std::vector<int> rows = ListRows(list, true);
    const CStringArray lines = SplitString(text, "\r\n");
    for (size_t line = 0; line < lines.size(); ++line) {
        const int row = line < rows.size() ? rows[line] : list.AddRow({""});
        const CStringArray cells = SplitString(lines[line], "\t");
        for (size_t column = 0; column < std::min(cells.size(), columnFlags.size()); ++column)
            if (columnFlags[column]) list.SetCellText(row, int(column), cells[column]);
    }
}

void PasteTextToSelectedRowsRange(CListCtrl& list, int firstColumn, int lastColumn, std::string_view text)
{
    PasteTextToSelectedRows(list, FlagsOfRange(list, firstColumn, lastColumn), text);
}
