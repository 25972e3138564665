// The main window of the editor. It exists as long as the program runs, and owns the project and the panes
// that show it. Its commands are in maincommands.cpp.
#pragma once

#include "editor/app/panelayout.h"
#include "editor/app/productioncommands.h"
#include "editor/app/projectcommands.h"
#include "editor/app/taskpanehost.h"
#include "editor/app/titlebar.h"
#include "editor/preview/previewcanvas.h"
#include "editor/preview/projectplayerwindow.h"
#include "editor/timeline/timelinewindow.h"

class EditorMainWindow : public SkinDialog
{
public:
    EditorMainWindow(const DrawingLibraries& libraries, const Gradient& bandColors);

    std::function<void()> onShown = [] {};

    TimelineProject& Project() { return project; }
    PreviewCanvas& Canvas() { return previewCanvas; }

    // Only tests and unused code call these.

    TaskPaneHost& TaskPane() { return taskPane; }
    PlayerControlBar& PlayerBar() { return playerBar; }
    ProjectPlayerWindow& ProjectPlayer() { return projectPlayer; }

private:
    bool OnInitDialog() override;
    void SetIcons();
    void FitRestoredSize();
    void Greet();
    void ShowFirstStartNote();
    PaneLayout Layout() const;
    LRESULT OnMinMax(WPARAM, LPARAM limits);
    void LayoutPanes();
    void OnPaint(const CDC& dc) override;
    LRESULT OnNcHitTest(CPoint screenPoint) override;
    void ShowProjectName();
    ElementKind EditedOverlays() const;
    LRESULT OnEnable(WPARAM enabled, LPARAM);
    LRESULT OnActivateProgram(WPARAM active, LPARAM);
    LRESULT OnShowWindow(WPARAM shown, LPARAM);
    std::array<HWND, 3> Panes() const;
    void GoToNextPane(bool back);
    HWND PaneWithFocus() const;
    void FramePaneWithFocus();
    bool PreTranslateMessage(MSG& message) override;
    // Enter and Esc must not end the program.
    void OnOK() override {}
    void OnCancel() override {}
    void TellOfMissingFolder();
    void LookAfterLastRun();
    void Exit();
    LRESULT OnQueryEndSession(WPARAM, LPARAM);
    LRESULT OnEndSession(WPARAM isEnding, LPARAM);

    void BindCommands();
    bool IsPossible(int command) const;
    void ShowMenu(int button);
    void FillRecentProjects(HMENU menu);
    void ToggleMaximized();

    void NewProject() { commands.NewProject(); }
    void OpenProject() { commands.OpenProject(); }
    void OpenRecentProject(int command);
    void SaveProject() { commands.SaveProject(); }
    void SaveProjectAs();
    void ShowProjectInfo();
    void SetVideoDimension();
    void ShowColorTest();
    void ShowLab();

    void OnProductionCommand(int command);
    void OnPageCommand(int command);
    void ImportMedia();
    void ImportRecordings();
    void RecordScreen();
    void OnEditCommand(int command);
    void OnPlayCommand(int command);
    void OnWebCommand(int command);
    void ShowWelcome();

    const Gradient bandColors;
    bool usesKeyboard = false; // since the user has changed the pane with a key
    HWND framedPane = nullptr;
    std::optional<CStringArray> offeredProjects; // in the menu or the welcome window that was open last
    TimelineProject project;
    ProjectCommands commands{project, *this};
    ProductionCommands production;
    TitleBar titleBar{*this};
    TimelineWindow timeline;
    ProjectPlayerWindow projectPlayer;
    TaskPaneHost taskPane;
    RenderHost renderHost;
    PlayerControlBar playerBar{project, renderHost};
    PreviewCanvas previewCanvas{project, playerBar, [this] { return EditedOverlays(); }};
};
