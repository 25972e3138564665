// The small window from which a recording is set up, started and ended. It changes the settings that it
// shows; everything else it asks of another window, by that one's commands.
#pragma once

#include "framework/font.h"
#include "recorder/app/recorderstate.h"
#include "recorder/settings/recordersettings.h"
#include "skin/skindialog.h"

class RecorderPanel : public SkinDialog
{
public:
    RecorderPanel(RecorderSettings& settings, const CWnd& commander);

    void ShowSettings();
    // A rate may have been typed without leaving its box.
    void TakeRate();
    void ShowState(RecorderState newState, const CString& line, int64_t milliseconds);

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    LRESULT OnNcHitTest(CPoint screenPoint) override;
    void OnOK() override {}
    void OnCancel() override;
    void OnCloseButton() override { OnCancel(); }

    void PassOn(int buttonId);
    void TakeMode();
    void NoteMode() { modeBefore = settings.captureMode; }
    void TakeListedMode();
    void TakeFormat();
    void TakeListedRate();
    void TakeRateText(const CString& text);
    void TakeSound();
    void TakeWebcam();
    void ShowButtons();
    void PaintTime(const CDC& dc) const;

    RecorderSettings& settings;
    const CWnd& commander;
    RecorderState state = RecorderState::Idle;
    int modeBefore = CaptureFullScreen; // the list was opened
    ImagePtr recordIcon, stopIcon, pauseIcon, continueIcon;
    FlatButton recordButton, pauseButton;
    CComboBox modes, formats, rates;
};
