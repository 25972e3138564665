// Plays one media file in a window of its own, without touching the project that is being edited.
#pragma once

#include "common/system/jobqueue.h"
#include "editor/preview/playercontrolbar.h"

class ProjectPlayerWindow : public SkinDialog
{
public:
    explicit ProjectPlayerWindow(const DrawingLibraries& libraries);

    // Returns at once: the window shows and plays when a worker has looked into the file. Of several files
    // the last one counts.
    void OpenFile(const CString& path);

    PlayerControlBar& Bar() { return bar; }

private:
    bool OnInitDialog() override;
    void LayoutBar();
    LRESULT OnMinMax(WPARAM, LPARAM limits);
    LRESULT OnNcHitTest(CPoint screenPoint) override;
    void OnOK() override {}
    void OnCancel() override;
    void OnCloseButton() override { OnCancel(); }

    void Play(const CString& path, std::vector<TimelineItem> items, CSize pictureSize);

    TimelineProject project;
    RenderHost host;
    PlayerControlBar bar{project, host};
    JobQueue jobs{*this};
};
