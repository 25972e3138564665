// An edit box over one cell of a list. The cell gets the text when the user presses Enter or goes elsewhere;
// Esc leaves it as it was.
#pragma once

#include "framework/controls.h"

class ListCellEditor : public CEdit
{
public:
    ListCellEditor() { OnMessage(WM_KILLFOCUS, &ListCellEditor::OnKillFocus); }

    void BeginEdit(CListCtrl& editedList, int editedRow, int editedColumn, bool numberOnly = false);
    // Hides the box. With lettersOnly the cell keeps its text when the new one is not made of A to Z alone.
    void EndEdit(bool upperCase = false, bool lettersOnly = false);
    void Commit() { EndEdit(); }

    bool PreTranslateMessage(MSG& message) override;

private:
    LRESULT OnKillFocus(WPARAM, LPARAM);

    CListCtrl* list = nullptr; // null while nothing is edited
    int row = 0, column = 0;
};

// The cells that Enter leads through, and the one that is edited.
struct CellWalk
{
    struct Column
    {
        int number;
        bool numberOnly = false, upperCase = false, lettersOnly = false;
    };
    std::vector<Column> columns;
    int firstRow = -1, lastRow = 0; // the walk begins behind the first one
    bool acrossColumns = false;     // else it goes down one column
    std::function<void()> onEdited;

    int row = 0;
    size_t position = 0; // in columns
};
// For a message before the editor sees it. True when it was Enter and the next cell is edited now.
bool HandleCellEditKey(const MSG& message, CListCtrl& list, ListCellEditor& editor, CellWalk& walk);
