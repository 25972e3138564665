// The cells of a list as text, for files and the clipboard: a line for each row, tabs between its cells.
#pragma once

#include "framework/controls.h"

struct Delimiters
{
    CString row = "\r\n", cell = "\t";
};

// Grid lines, whole rows and a column for each caption. Returns the number of these.
int SetupListColumns(CListCtrl& list, bool checkBoxes, const CStringArray& captions,
                     const std::vector<int>& widths);
CStringArray GetColumnCaptions(const CListCtrl& list);

// An entry for each line, the first one selected; a row for each piece, with their number as the result.
void FillComboFromTextFile(const CString& path, CComboBox& combo);
int FillListFromTextFile(CListCtrl& list, const CString& path, std::string_view separator);

struct ListImport
{
    bool headerLine = false; // the first line gives the columns
    bool clear = false;      // else the new rows come before the old ones
    CString path;            // empty: the user is asked
};
// 1 when done, -1 when the user cancelled, 0 for a missing or empty file: the list is then as it was. The map
// names the column of each cell; without one, the cells keep their order.
int ImportListFromTextFile(CListCtrl& list, const ListImport& import, const std::vector<int>& columnMap,
                           const Delimiters& delimiters);
inline int ImportTabbedTextFile(CListCtrl& list, const ListImport& import)
{
    return ImportListFromTextFile(list, import, {}, {});
}

struct ListExport
{
    std::vector<int> columns;
    bool selectedOnly = false;
    bool headerLine = false; // only a new file gets one
    CString path;
};
// Appends to the file. False for an empty list and a failed write.
bool ExportListWithDelimiters(const CListCtrl& list, const ListExport& what, const Delimiters& delimiters);
inline bool ExportListToTextFile(const CListCtrl& list, const ListExport& what)
{
    return ExportListWithDelimiters(list, what, {});
}

// There is a flag for each column. Pasting fills the selected rows and appends what is left; a line's cells
// go to the columns of their own numbers.
CString SelectedRowsToText(const CListCtrl& list, const std::vector<bool>& columnFlags);
CString SelectedRowsRangeToText(const CListCtrl& list, int firstColumn, int lastColumn);
void PasteTextToSelectedRows(CListCtrl& list, const std::vector<bool>& columnFlags, std::string_view text);
void PasteTextToSelectedRowsRange(CListCtrl& list, int firstColumn, int lastColumn, std::string_view text);
