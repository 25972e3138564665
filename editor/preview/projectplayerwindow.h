// Plays a media file in a separate window, without changing the current project.
#pragma once

#include "common/system/jobqueue.h"
#include "editor/preview/playercontrolbar.h"

class ProjectPlayerWindow : public SkinDialog
{
public:
    explicit ProjectPlayerWindow(const DrawingLibraries& libraries);

    // Returns at once. The window opens when a worker thread has examined the file. If several files are
    // opened, only the last one is played.
    void OpenFile(const CString& path);
    // Also hides the window.
    void CloseFile();

    PlayerControlBar& Bar() { return bar; }

private:
    bool OnInitDialog() override;
    void LayoutBar();
    LRESULT OnMinMax(WPARAM, LPARAM limits);
    LRESULT OnNcHitTest(CPoint screenPoint) override;
    void OnOK() override {}
    void OnCancel() override { CloseFile(); }
    void OnCloseButton() override { CloseFile(); }

    void Play(const CString& path, std::vector<TimelineItem> items, CSize pictureSize);

    TimelineProject project;
    RenderHost host;
    PlayerControlBar bar{project, host};
    JobQueue jobs{*this};
};
