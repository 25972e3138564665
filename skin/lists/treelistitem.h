// The properties of a tree-list item, and the sort order of the items.
#pragma once

#include <windows.h>
#include <optional>

#include "framework/text.h"

struct TreeListItem
{
    CStringArray texts; // one for each column
    LPARAM value = 0;   // free for use by the owner
    int kind = 1000;    // Items of a higher kind come first.
    int image = -1;     // index in the tree-list's pictures; 0 is a closed folder and 1 an open one
    bool bold = false;
    bool detail = false; // This item and those below it are details of their parent.
    std::optional<COLORREF> textColor;

    CString GetColumnText(int column) const;
    void SetColumnText(int column, std::string_view text);
};

// Returns a negative number, 0 or a positive number. The comparison is not case-sensitive. If texts differ
// only in their first number, the number decides: "Clip 2" comes before "Clip 10".
int CompareWithNumbers(std::string_view one, std::string_view other);
