// A developer tool that tests outlined text, and the WAV functions with files that have fixed names.
#pragma once

#include "audio/waveoutput.h"
#include "skin/skindialog.h"

class LabDialog : public SkinDialog
{
public:
    // The files are in this folder and its subfolder "media".
    explicit LabDialog(HWND parent = nullptr, CString root = "c:");

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void MixAudio();
    void PlayAudio(int button);
    void SetAudioHeader();
    void OnOK() override {}

    const CString root;
    WaveOutput output;
};
