// A sound device as the source of a recording.
#pragma once

#include "audio/waveinput.h"
#include "audio/waveoutput.h"
#include "framework/wnd.h"
#include "audio/capture/soundsource.h"

struct MicrophoneSettings
{
    PcmFormat format;
    CString device;   // empty: Windows' default device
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
    CWnd receiver; // belongs to the sound thread, so that a busy program loses no buffers
    WaveInput input;
    WaveOutput speakers;
    int64_t framesPlayedBack = 0;
};

// Creates a microphone that can't block its caller. Tests replace it by their own device.
extern std::function<std::unique_ptr<SoundSource>(const MicrophoneSettings&)> MakeMicrophone;
