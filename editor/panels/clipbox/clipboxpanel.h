// The page with the recordings and media files of the project. It starts the recorder, receives its result,
// and adds clips to the timeline.
#pragma once

#include "editor/panels/clipbox/clipthumbnails.h"
#include "editor/panels/clipbox/recorderlink.h"
#include "editor/panels/taskpage.h"
#include "skin/lists/pageditemgrid.h"
#include "skin/windows/progressdialog.h"

class ClipboxPanel : public TaskPage
{
public:
    explicit ClipboxPanel(PageHost& host);

    // Hides the editor until the recorder has ended.
    void RecordScreen();
    void ImportRecordings();
    // Adds the files that aren't in the list yet, selects the first one and saves the list.
    void AddRecordings(const CStringArray& paths);
    // Does the same with files that the user may not expect now. If the list is visible, the selection stays,
    // because the user may be choosing a command for it.
    void ReceiveRecordings(const CStringArray& paths);
    void LoadSamples();

    // Only tests and unused code call these.

    const ClipThumbnails& Thumbnails() const { return thumbnails; }

private:
    bool OnInitDialog() override;
    void Arrange(const CRect& content) override;
    void Refill(unsigned parts, bool replaced) override;
    bool IsLive(int command) const override;
    void OnPaint(const CDC& dc) override;
    LRESULT OnTimer(WPARAM timer, LPARAM);
    LRESULT OnHistoryAmended(WPARAM, LPARAM);

    void LookForRecording();
    void RecordVoice();
    void WebCapture();
    void Add(const CStringArray& paths, bool select);
    void AddToList(const CStringArray& paths);
    size_t IndexOf(const CString& path) const; // the number of clips if it isn't in the list
    void ShowList();
    void MakePictures();
    void ShowProgress();
    void OnThumbnail(const CString& path);
    void FollowProgress();

    std::optional<CString> SelectedPath() const;
    void ShowClipMenu();
    void AddToTimeline();
    void PreviewSelected();
    void RemoveSelected();
    void AddToMediaLibrary();
    void ShowProperties();

    std::vector<ClipboxRecord> clips; // that the list shows
    const ImagePtr hintPicture = LoadImageFromResource(IDB_IMPORT_TILE);
    PagedItemGrid grid;
    RecorderLink recorder;
    std::optional<ProgressDialog> progress;
    size_t progressTotal = 0;
    ClipThumbnails thumbnails;
};
