// The editor of a film, for the pages that list records.
#pragma once

#include "skin/lists/skinlistctrl.h"
#include "tests/editor/panels/filmeditor.h"

class ListEditor : public FilmEditor
{
protected:
    explicit ListEditor(PageNumber page) { Window().TaskPane().ChoosePage(page); }

    SkinGridList& List() { return *Find<SkinGridList>(Window().TaskPane()); }
    CPoint RowPoint(int row) { return List().RowRect(row).Center(); }
    // The cells of a row with "|" behind each.
    CString Row(int row)
    {
        CString text;
        for (int column = 0; column < List().ColumnCount(); ++column)
            text += List().CellText(row, column) + "|";
        return text;
    }

    // Gives the command, lets the user act in its dialog and presses that button.
    void InDialog(int command, int button, const std::function<void(CWnd&)>& user,
                  const char* picture = nullptr)
    {
        bool opened = false;
        WhenDialogOpens([&](CWnd& dialog) {
            opened = true;
            user(dialog);
            if (picture) {
                TakePicture(dialog, picture);
                EXPECT_EQ(LayoutFaults(dialog), "");
            }
            dialog.Send(WM_COMMAND, button);
        });
        PageCommand(command);
        EXPECT_TRUE(opened);
    }
};
