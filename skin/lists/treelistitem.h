// What a tree-list knows of one of its items, and the order in which it sorts them.
#pragma once

#include <windows.h>
#include <optional>

#include "framework/text.h"

struct TreeListItem
{
    CStringArray texts; // by column
    LPARAM value = 0;   // the owner's
    int kind = 1000;    // items of a higher one stand first
    int image = -1;     // in the tree-list's table; a closed folder is 0, an open one 1
    bool bold = false;
    bool detail = false; // the item and those below it are details of their parent
    std::optional<COLORREF> textColor;

    CString GetColumnText(int column) const;
    void SetColumnText(int column, std::string_view text);
};

// Negative, 0 or positive. Case does not count, and texts that differ in their first number alone stand in
// the order of that number: "Clip 2" before "Clip 10".
int CompareWithNumbers(std::string_view one, std::string_view other);
