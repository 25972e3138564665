// An edit box over one cell of a list. The cell gets the text when the user presses Enter or clicks
// elsewhere. Esc cancels the change.
#pragma once

#include "framework/controls.h"

class ListCellEditor : public CWnd
{
public:
    ListCellEditor() { OnMessage(WM_KILLFOCUS, &ListCellEditor::OnKillFocus); }

    void BeginEdit(CListCtrl& editedList, int editedRow, int editedColumn, bool numberOnly = false);
    // Hides the box. With lettersOnly, the cell only accepts a text that consists of the letters A to Z.
    void EndEdit(bool upperCase = false, bool lettersOnly = false);
    void Commit() { EndEdit(); }

    bool PreTranslateMessage(MSG& message) override;

private:
    LRESULT OnKillFocus(WPARAM, LPARAM);

    CListCtrl* list = nullptr; // null while nothing is edited
    int row = 0, column = 0;
};

// The order in which Enter moves through the cells, and the cell that is edited.
struct CellWalk
{
    struct Column
    {
        int number;
        bool numberOnly = false, upperCase = false, lettersOnly = false;
    };
    std::vector<Column> columns;
    int firstRow = -1, lastRow = 0; // The first edited row comes after firstRow.
    bool acrossColumns = false;     // otherwise down one column
    std::function<void()> onEdited;

    int row = 0;
    size_t position = 0; // index in columns
};
// Call it before the editor gets the message. Returns true if Enter was pressed and the next cell is now
// edited.
bool HandleCellEditKey(const MSG& message, CListCtrl& list, ListCellEditor& editor, CellWalk& walk);
