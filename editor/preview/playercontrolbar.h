// Shows a project's picture on a stage, above a panel from which the user plays it. It is a view of the
// project: it follows the play position and every edit, whoever makes them.
#pragma once

#include <array>

#include "editor/preview/fractionbars.h"
#include "editor/preview/fullscreenwindow.h"
#include "editor/project/timelineproject.h"
#include "editor/render/renderhost.h"
#include "skin/controls/toolbutton.h"
#include "skin/skindialog.h"

class PlayerControlBar : public SkinDialog
{
public:
    enum Button
    {
        PlayPause,
        Stop,
        PreviousFrame,
        NextFrame,
        FullScreen,
        Volume
    };

    PlayerControlBar(TimelineProject& project, RenderHost& host);
    ~PlayerControlBar() override;

    // Where it lies in its parent, now or when the full screen ends.
    void Place(const CRect& rect);

    void OnControlButton(Button button);
    void PlayFromStart();
    void Pause();
    bool IsPlaying() const { return host.IsPlaying(); }
    bool IsFullScreen() const { return fullScreen.has_value(); }
    // Space plays and pauses, the arrows step, Esc ends the full screen. False for other messages.
    bool TakeKey(const MSG& message);

    // The stage begins at the bar's corner. The picture lies on it in the sequence's shape.
    CRect StageRect() const;
    CRect VideoRect() const;
    void PaintStage(const CDC& dc);
    // For a window that lies over the stage: the picture, its place, or whether the film runs has changed.
    std::function<void()> onStageChange;

    // What stands above the picture when a source could not be read.
    const CString& Warning() const { return warning; }
    bool showsEmptyHint = true;

private:
    bool OnInitDialog() override;
    void CreateControls();
    void OnDestroy();
    void Layout();
    CRect TimeRect() const;
    void OnPaint(const CDC& dc) override;
    void DrawTimeText(const CDC& dc) const;
    // Enter and Esc do not close a part of a window.
    void OnOK() override {}
    void OnCancel() override {}

    bool PreTranslateMessage(MSG& message) override;
    void OnButton(int id);
    void OnPress() { SetFocus(*this); }
    void KeepFocus() {} // a dialog would hand it on to a control
    void Seek(int64_t ms);
    void Step(int frames);
    void ToggleFullScreen();
    void SetVolume(double fraction);

    LRESULT OnProjectChanged(WPARAM parts, LPARAM replaced);
    void OnPositionChanged();
    LRESULT OnRenderPosition(WPARAM state, LPARAM ms);
    void OnFrame();
    void ShowPosition();
    void ShowState();
    void RedrawStage();

    TimelineProject& project;
    RenderHost& host;
    std::array<ToolButton, Volume> buttons;
    PositionBar positionBar;
    VolumeBar volumeBar;
    std::optional<FullScreenWindow> fullScreen;
    CRect normalRect;
    std::optional<int64_t> playedMs; // what the host reported last of its run
    bool shownPlaying = false, restartPosted = false;
    CString warning;
};
