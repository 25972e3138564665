// For developers: tries outlined text, and the WAV routines on files of fixed names.
#pragma once

#include "audio/waveoutput.h"
#include "skin/skindialog.h"

class LabDialog : public SkinDialog
{
public:
    // The files lie in the root and in its folder "media".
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
