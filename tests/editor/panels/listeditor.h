// The editor with one of the pages that list records.
#pragma once

#include "skin/lists/skinlistctrl.h"
#include "tests/editor/panels/editorwithclips.h"

class ListEditor : public EditorWithClips
{
protected:
    explicit ListEditor(PageNumber page) { Window().TaskPane().ChoosePage(page); }

    SkinGridList& List() { return *Find<SkinGridList>(Window().TaskPane()); }
    CPoint RowPoint(int row) { return List().RowRect(row).Center(); }
    // Returns the texts of a row, each followed by "|".
    CString Row(int row)
    {
        CString text;
        for (int column = 0; column < List().ColumnCount(); ++column)
            text += List().CellText(row, column) + "|";
        return text;
    }

    // Sends a command, calls the function with the dialog that opens, and presses a button.
    void InDialog(int command, int button, const std::function<void(CWnd&)>& user,
                  const char* picture = nullptr)
    {
        WhenDialogOpens([&](CWnd& dialog) {
            user(dialog);
            if (picture) {
                TakePicture(dialog, picture);
                EXPECT_EQ(LayoutFaults(dialog), "");
            }
            dialog.Send(WM_COMMAND, button);
        });
        PageCommand(command);
    }
    // Presses Esc in a dialog in which a text was typed, and answers its question with "No". The next one
    // will be answered with "Yes".
    void PressEscOnce(CWnd& dialog)
    {
        TakeMessages();
        PressKey(VK_ESCAPE);
        EXPECT_EQ(TakeMessages(), "Your changes will be lost.\nClose this window all the same?");
        EXPECT_TRUE(IsWindowVisible(dialog));
        answers = {IDYES};
    }
};
