// The visible part of the main window: the menus, the list of recordings, and a picture of the selected one.
// The derived class handles the commands.
#pragma once

#include "framework/thread.h"
#include "recorder/app/list/backgroundpaneldialog.h"
#include "recorder/app/list/recordingfiles.h"
#include "recorder/app/resource.h"
#include "skin/controls/linklabel.h"
#include "skin/lists/skinlistctrl.h"

class RecordingsDialog : public SkinDialog
{
public:
    RecordingsDialog();
    ~RecordingsDialog() override { StopReading(); }

protected:
    bool OnInitDialog() override;
    virtual bool IsPossible(int command) const = 0;

    void ShowRecordings(const CString& folder);
    // Selects the first of the wanted files that exists, or else the newest one. If none is wanted, that is
    // the previously selected one. If the folder doesn't respond and the user cancels, the list is empty.
    void ReadFolder(const CString& folder, CStringArray wanted = {});
    CString SelectedFile() const;
    // Closes the files of the list, so that they can be replaced until the next ReadFolder. Shows a progress
    // window if a disk doesn't respond, and returns false if the user cancels.
    bool CloseFiles();
    // Hides the window and waits until the screen behind it has been repainted.
    void MakeWay();

private:
    void OnOK() override { PlaySelected(); }
    void OnCancel() override;
    void OnPaint(const CDC& dc) override;
    LRESULT OnItemChanged(const NMLISTVIEW& change);
    LRESULT OnContextMenu(WPARAM window, LPARAM point);
    void OpenMenu(int buttonId);
    void TrackMenu(int menuId, int popup, CPoint point);
    void PlaySelected();
    LRESULT OnShowWindow(WPARAM isShown, LPARAM);
    void StopReading();
    void ShowTexts(int row);
    void ReadNextDuration();
    void ShowSelected();

    std::vector<ListedFile> files; // in the order of the rows
    bool hasReadFolder = false;
    SkinGridList list;
    BackgroundPanelDialog picturePanel;
    LinkLabel folderLink;
    FlatButton menuButtons[IDC_LAST_MENU - IDC_FIRST_MENU + 1];
    CThread pictureReader, durationReader;
    // Every thread that may have a file open has a copy. The event is set when the last one has ended.
    struct FileUse
    {
        ~FileUse() { SetEvent(*end); }
        const std::shared_ptr<CHandle> end =
            std::make_shared<CHandle>(CreateEventW(nullptr, TRUE, FALSE, nullptr));
    };
    std::shared_ptr<FileUse> fileUse = std::make_shared<FileUse>();
};
