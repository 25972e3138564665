// Two older ways to select in the task pane: a list of its pages, and a grid of library entries. Also the
// hint that was shown for an empty clip box.
#pragma once

#include "common/files/textfile.h"
#include "spare/editor/app/resource.h"
#include "editor/dialogs/pictures/librarygrid.h"
#include "editor/places.h"
#include "editor/project/notices.h"
#include "editor/resource.h"
#include "framework/resources.h"
#include "skin/skindialog.h"
#include "skin/skinhost.h"
#include "spare/skin/commandlistpopup.h"
#include "skin/windows/skinmessagebox.h"

// Its target gets UWM_SHOW_TASK_PAGE.
class TaskPaneTabStrip : public CommandListPopup
{
public:
    explicit TaskPaneTabStrip(HWND owner) : CommandListPopup(owner)
    {
        target = owner;
        for (const CString& label : ReadTextFileToArray(Places().programFolder + "\\DataManFunc.dat", "\r\n"))
            if (!label.empty()) entries.push_back({label, int(entries.size())});
    }

private:
    void SendToTarget(int page) override { SendMessageW(target, UWM_SHOW_TASK_PAGE, 0, page); }
};

class TaskPaneGridPanel : public SkinDialog
{
public:
    TaskPaneGridPanel() : SkinDialog(IDD_TASK_PANE_GRID)
    {
        noCaption = true;
        grid.columns = grid.rows = 3;
        OnMessage(WM_SIZE, &TaskPaneGridPanel::Arrange);
    }

    LibraryGrid grid;

private:
    bool OnInitDialog() override
    {
        return SkinDialog::OnInitDialog() && grid.Create(*this, IDC_TASK_PANE_GRID);
    }
    void Arrange() { grid.Move(ClientRect()); }
    void OnPaint(const CDC& dc) override { SkinHost::Get().FillSkinBackground(*this, dc); }
};

inline void ShowClipboxHint(HWND owner)
{
    SkinMessageBox box(owner);
    for (const int text : {IDS_HOW_TO_ADD_MEDIA, IDS_HOW_TO_IMPORT, IDS_HOW_TO_RECORD})
        box.lines.push_back(LoadText(text));
    box.DoModal();
}
