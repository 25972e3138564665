// The task pane. It shows one page at a time above the buttons that select it.
#pragma once

#include <array>
#include <map>

#include "editor/panels/pagehost.h"
#include "skin/controls/toolbutton.h"
#include "skin/skindialog.h"

class ClipboxPanel;
class ProjectPlayerWindow;

class TaskPaneHost : public SkinDialog, public PageHost
{
public:
    TaskPaneHost(TimelineProject& project, const DrawingLibraries& libraries, ProjectPlayerWindow& player);

    // Selects a page like the user: the preview changes with it. Returns false if there is no such page.
    bool ChoosePage(PageNumber page);
    PageNumber ShownPage() const { return shownPage; }
    // Sends a command to the visible page.
    void SendToPage(int command);
    ClipboxPanel& Clipbox();

    TimelineProject& Project() override { return project; }
    const DrawingLibraries& Libraries() const override { return libraries; }
    PageNumber CurrentTaskPage() const override { return chosenPage; }
    void AddToClipbox(const CString& path) override;
    void PreviewMedia(const CString& path) override;
    void FinishWork() override;

private:
    bool OnInitDialog() override;
    void CreateButtons();
    void OnDestroy();
    void MarkRecordingPages();
    void LayoutPane();
    CRect PageRect() const;
    void OnPaint(const CDC& dc) override;

    CDialog& Page(PageNumber page);
    bool ShowPage(PageNumber page);
    void OnPageButton(int id);
    void ShowMoreMenu();
    void OnMoreCommand(int command);
    LRESULT OnShowTaskPage(WPARAM, LPARAM page);
    LRESULT OnShowTrackPage(WPARAM trackType, LPARAM);

    TimelineProject& project;
    const DrawingLibraries& libraries;
    ProjectPlayerWindow& player;
    std::array<ToolButton, 7> buttons; // the last one is "More ..."
    PageNumber shownPage = PageNumber::Clipbox, chosenPage = PageNumber::Clipbox;
    std::map<PageNumber, std::unique_ptr<CDialog>> pages;
};
