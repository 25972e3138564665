// What is seen of the main window: the menus, the list of the recordings and a picture of the selected one.
// Its commands are the derived class's.
#pragma once

#include "common/system/latestjob.h"
#include "recorder/app/list/backgroundpaneldialog.h"
#include "recorder/app/list/recordingfiles.h"
#include "recorder/app/resource.h"
#include "skin/controls/linklabel.h"
#include "skin/lists/skinlistctrl.h"

class RecordingsDialog : public SkinDialog
{
public:
    RecordingsDialog();

protected:
    bool OnInitDialog() override;
    virtual bool IsPossible(int command) const = 0;

    void ShowRecordings(const CString& folder);
    // Selects that file, or the one that was selected, or the newest.
    void ReadFolder(const CString& folder, const CString& wanted = {});
    CString SelectedFile() const;
    // The same, when no file is open any more: until the folder is read again they can be replaced.
    CString ReleaseFiles();
    // Hides the window and waits until the screen shows what lay under it.
    void MakeWay();

private:
    void OnOK() override { PlaySelected(); }
    void OnCancel() override { Show(false); }
    void OnPaint(const CDC& dc) override;
    LRESULT OnItemChanged(const NMLISTVIEW& change);
    LRESULT OnContextMenu(WPARAM window, LPARAM point);
    void OpenMenu(int buttonId);
    void TrackMenu(int menuId, int popup, CPoint point);
    void PlaySelected();
    void ReadDurations();
    void ShowSelected();

    std::vector<ListedFile> files; // as the rows
    SkinGridList list;
    BackgroundPanelDialog picturePanel;
    LinkLabel folderLink;
    FlatButton menuButtons[IDC_LAST_MENU - IDC_FIRST_MENU + 1];
    LatestJob pictureReader;
    CThread durationReader;
};
