// The window that plays a recording, with the controls and the look that the recording specifies.
#pragma once

#include "playback/recordingplaybackwindow.h"
#include "player/resource.h"
#include "skin/controls/skinslider.h"
#include "skin/controls/toolbutton.h"
#include "skin/skindialog.h"

class PlayerDialog : public SkinDialog
{
public:
    PlayerDialog(CString path, CString password, int templateId = IDD_PLAYER);

    CStringArray furtherParts; // of a recording that was split; they are played after the first one

    RecordingPlaybackWindow playback;

protected:
    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override;
    bool PreTranslateMessage(MSG& message) override;
    virtual void Layout();
    virtual void PlayOrPause();
    // Returns the look and behaviour of the window. By default, they are those of the recording.
    virtual PlayerWindowBlock WindowSettings() const;

    const CString path;

private:
    bool Wants(PlayerWindowBlock::PlayControl control) const { return settings.playControls[control]; }
    void FitWindow();
    // The first part has the number 0. If it can't be played, opens the following ones with the direction 1
    // or the ones before with -1, until one can be played or the user cancels. Returns whether one is open.
    bool OpenPart(size_t number, int direction = 0);
    void PlayPart(size_t number);
    const CString& ShownFile() const { return part > 0 ? furtherParts[part - 1] : path; }
    void WaitForFirstPicture();
    void ShowTitle();
    void ShowFrame();
    void Follow();
    void Stop();
    void Step(int milliseconds);
    void ToggleFullScreen();
    void OnDisplayChange();
    void ToggleControls();
    LRESULT OnSlider(WPARAM, LPARAM position);
    LRESULT OnMinMax(WPARAM, LPARAM lParam);
    void OnRightClick(UINT, CPoint point);
    void OnDoubleClick(UINT, CPoint point);
    void OnPaint(const CDC& dc) override;
    LRESULT OnNcHitTest(CPoint screenPoint) override;

    const CString password;
    size_t part = 0; // the one that is shown
    bool isPartMissing = false;
    bool isOpening = false;
    LPARAM sought = -1; // the slider's position after the latest seek, while the mouse is pressed
    PlayerWindowBlock settings;
    bool showsControls = true;
    bool showsPause = false;
    std::optional<WINDOWPLACEMENT> beforeFullScreen;
    CRect bar;
    ToolButton playButton, stopButton, fullScreenButton;
    SkinSlider slider;
};
