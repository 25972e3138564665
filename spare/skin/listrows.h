// Finds, selects, deletes and copies the rows of lists.
#pragma once

#include <climits>

#include "framework/controls.h"

// Returns the first row whose text equals the given one or, unless `whole` is set, begins with it. Returns -1
// if there is none. The comparison is not case-sensitive.
int FindListItem(const CListCtrl& list, std::string_view text, bool whole);
// Selects the first row whose cell begins with the text, in any case. Returns false if there is none.
bool SelectRowByPrefix(std::string_view text, int column, CListCtrl& list);
// Returns the first row in which each of the columns contains its value, or -1.
int FindRowByColumns(const CListCtrl& list, const std::vector<int>& columns, const CStringArray& values,
                     bool caseSensitive = true);

std::vector<int> ListRows(const CListCtrl& list, bool selectedOnly);
// Both return the number of rows.
int SelectAllRows(CListCtrl& list);
int DeleteSelectedRows(CListCtrl& list, bool firstOnly = false);

void SetItemSelected(HWND list, int row, bool selected);

void CopyRowTexts(const CListCtrl& source, CListCtrl& target, int sourceRow, int targetRow, int firstColumn,
                  int lastColumn);
// Appends a row with the cells of the key column and the first ones of the source.
void AppendRowCopy(const CListCtrl& source, CListCtrl& target, int sourceRow, int keyColumn, int columnCount);

// Describes which rows are appended to another list, and how.
struct RowCopy
{
    enum Relation
    {
        AtMost = -2,
        Less,
        Equal,
        Greater,
        AtLeast
    };
    static constexpr int AllRows = -1, SelectedRows = -2;

    int row = AllRows;
    int firstRow = 0, lastRow = INT_MAX; // used by AllRows
    int keyColumn = 0, columnCount = 1;
    int testColumn = 0;
    Relation relation = Equal; // of the cell to the value
};
void CopyRowsByNumber(const CListCtrl& source, CListCtrl& target, const RowCopy& copy, int value);
void CopyRowsByText(const CListCtrl& source, CListCtrl& target, const RowCopy& copy, std::string_view value);
