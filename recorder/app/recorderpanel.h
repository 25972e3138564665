// The small window in which the user sets up, starts and stops a recording. It changes the settings directly,
// and sends commands to another window for everything else.
#pragma once

#include "framework/font.h"
#include "recorder/app/recorderstate.h"
#include "recorder/settings/recordersettings.h"
#include "skin/skindialog.h"

class RecorderPanel : public SkinDialog
{
public:
    RecorderPanel(RecorderSettings& settings, const CWnd& commander);

    void Open(); // and lets the user go on with the dialog above it, if there is one
    void ShowSettings();
    // Reads the frame rate, which may have been typed without leaving the control.
    void TakeRate();
    void ShowState(RecorderState newState, const CString& line, int64_t milliseconds);
    bool HasRoomFor(const CString& line) const;

private:
    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG& message) override;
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
    bool isUsedWithKeys = false;        // since the recording has begun
    int modeBefore = CaptureFullScreen; // before the list was opened
    ImagePtr recordIcon, stopIcon, pauseIcon, continueIcon;
    FlatButton recordButton, pauseButton;
    CComboBox modes, formats, rates;
};
