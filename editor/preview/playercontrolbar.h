// Shows the picture of a project above a bar with which the user plays it. It gets the project's
// notifications, so it follows the play position and every change.
#pragma once

#include <array>

#include "common/system/latestjob.h"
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

    // Sets the place in the parent. During full screen, it applies afterwards.
    void Place(const CRect& rect);

    void OnControlButton(Button button);
    void PlayFromStart();
    void Pause();
    bool IsPlaying() const { return host.IsPlaying(); }
    bool IsFullScreen() const { return fullScreen.has_value(); }
    // Space starts and pauses, the arrow keys move by frames, Page Up and Page Down by ten seconds, and Home
    // and End to the start and the end. Esc ends full screen. Returns false for other messages.
    bool TakeKey(const MSG& message);

    // Returns the area around the picture, relative to this window. The picture has the shape of the
    // sequence's frame.
    CRect StageRect() const;
    CRect VideoRect() const;
    void PaintStage(const CDC& dc);
    // Called for a window above that area when the picture, its place or the playing state has changed.
    std::function<void()> onStageChange;

    bool showsEmptyHint = true;

    // Only tests and unused code call these.

    // Returns the message above the picture if a source could not be read.
    const CString& Warning() const { return warning; }

private:
    bool OnInitDialog() override;
    void CreateControls();
    void OnDestroy();
    void Layout();
    CRect TimeRect() const;
    void OnPaint(const CDC& dc) override;
    void DrawTimeText(const CDC& dc) const;
    // Enter and Esc must not close a part of a window.
    void OnOK() override {}
    void OnCancel() override {}

    bool PreTranslateMessage(MSG& message) override;
    void OnButton(int id);
    void OnPress() { SetFocus(*this); }
    void KeepFocus() {} // A dialog would pass the focus to a control.
    void Seek(int64_t ms);
    void Step(int frames);
    void ToggleFullScreen();
    void SetVolume(double fraction);
    void ShowVolume(int percent); // -1 if there are no speakers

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
    BackgroundPtr<LatestJob> speakers = MakeBackground<LatestJob>(); // A sound card may not respond.
    std::optional<FullScreenWindow> fullScreen;
    CRect normalRect;
    std::optional<int64_t> playedMs; // the last position that the host has reported
    bool shownPlaying = false, followPosted = false;
    CString warning;
};
