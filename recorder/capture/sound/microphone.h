// The sound device of the settings, at their volume.
#pragma once

#include "audio/waveinput.h"
#include "audio/waveoutput.h"
#include "framework/wnd.h"
#include "recorder/capture/sound/soundsource.h"
#include "recorder/settings/recordersettings.h"

class Microphone : public SoundSource
{
public:
    explicit Microphone(const RecorderSettings& settings);

    bool Open() override;
    Samples Read() override;
    bool IsLost() const override { return input.IsInputLost(); }
    Samples Close() override;

private:
    Samples TakeBuffers();
    void PlayBack(const Samples& samples);

    const PcmFormat format;
    const CString device;
    const int volume;
    const bool playsBack;
    CWnd receiver; // of the sound thread, so that a busy program loses no buffer
    WaveInput input;
    WaveOutput speakers;
};
