// A sound device as the source of a recording.
#pragma once

#include "audio/waveinput.h"
#include "audio/waveoutput.h"
#include "framework/wnd.h"
#include "audio/capture/soundsource.h"

struct MicrophoneSettings
{
    PcmFormat format;
    CString device;   // without one: that which Windows prefers
    int volume = 100; // percent
    bool playsBack = false;
};

class Microphone : public SoundSource
{
public:
    explicit Microphone(const MicrophoneSettings& settings);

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
    int64_t framesPlayedBack = 0;
};

// Makes a Microphone that cannot hang. Tests put a device of their own here.
extern std::function<std::unique_ptr<SoundSource>(const MicrophoneSettings&)> MakeMicrophone;
