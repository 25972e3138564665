// Converts the cells of a list to text for files and the clipboard. Rows are lines, with tabs between the
// cells.
#pragma once

#include "framework/controls.h"

struct Delimiters
{
    CString row = "\r\n", cell = "\t";
};

// Sets up grid lines, selection of whole rows, and a column for each caption. Returns the number of columns.
int SetupListColumns(CListCtrl& list, bool checkBoxes, const CStringArray& captions,
                     const std::vector<int>& widths);
CStringArray GetColumnCaptions(const CListCtrl& list);

// Add an entry for each line and select the first one, or add a row for each part and return their number.
void FillComboFromTextFile(const CString& path, CComboBox& combo);
int FillListFromTextFile(CListCtrl& list, const CString& path, std::string_view separator);

struct ListImport
{
    bool headerLine = false; // The first line names the columns.
    bool clear = false;      // otherwise inserts the new rows before the existing ones
    CString path;            // empty: asks the user
};
// Returns 1 on success, -1 if the user cancelled, and 0 for a missing or empty file, which leaves the list
// unchanged. The map sets the column of each cell; without it, the cells keep their order.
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
    bool headerLine = false; // written only to a new file
    CString path;
};
// Appends to the file. Returns false for an empty list or if writing fails.
bool ExportListWithDelimiters(const CListCtrl& list, const ListExport& what, const Delimiters& delimiters);
inline bool ExportListToTextFile(const CListCtrl& list, const ListExport& what)
{
    return ExportListWithDelimiters(list, what, {});
}

// There is one flag for each column. Pasting fills the selected rows and appends the remaining lines. The
// cells of a line go to the columns with the same numbers.
CString SelectedRowsToText(const CListCtrl& list, const std::vector<bool>& columnFlags);
CString SelectedRowsRangeToText(const CListCtrl& list, int firstColumn, int lastColumn);
void PasteTextToSelectedRows(CListCtrl& list, const std::vector<bool>& columnFlags, std::string_view text);
void PasteTextToSelectedRowsRange(CListCtrl& list, int firstColumn, int lastColumn, std::string_view text);
