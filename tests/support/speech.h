// What tests say into a microphone, and how they find it again in a file.
#pragma once

#include "audio/capture/microphone.h"
#include "framework/wnd.h"

// While it lives, a tone reaches the real device that `ChooseLoopInput` selects. Tests that may run side by
// side take different pitches.
class MicrophoneTone
{
public:
    explicit MicrophoneTone(int hertz);

private:
    int64_t frame = 0;
    WaveOutput output;
};

// In a SoundInputDialog of any program.
void ChooseLoopInput(HWND dialog);

// How many milliseconds of the file have that tone, as FFmpeg's tool reads it.
int ToneMilliseconds(const CString& path, int hertz);

// While it lives, it is every microphone of this process: one that the test speaks into and unplugs.
class TestMicrophone
{
public:
    TestMicrophone();
    ~TestMicrophone() { MakeMicrophone = real; }

    // Returns when the recording has taken it all. Windows go on meanwhile.
    void Say(int hertz, int milliseconds);

    std::atomic<bool> isBusy = false, isLost = false;
    // It clicks by itself instead, at 500 ms past every second of SteadyMicroseconds.
    std::atomic<bool> clicks = false;

private:
    class Source;

    const decltype(MakeMicrophone) real = MakeMicrophone;
    std::atomic<int> hertz = 0, blocksToSay = 0;
};
