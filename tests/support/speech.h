// Test sound for microphones, and functions that find it in a file.
#pragma once

#include "audio/capture/microphone.h"
#include "framework/wnd.h"

// While this object exists, the device that `ChooseLoopInput` selects records a tone. Tests that may run at
// the same time need different pitches. The sound server makes the tone, because a program under Wine plays
// it with gaps on a busy computer.
class MicrophoneTone
{
public:
    explicit MicrophoneTone(int hertz);
    ~MicrophoneTone();

private:
    const CString module;
};

// Selects the device in a SoundInputDialog of any program.
void ChooseLoopInput(HWND dialog);

// Returns how many milliseconds of the file contain this tone. FFmpeg's tool decodes it.
int ToneMilliseconds(const CString& path, int hertz);

// While this object exists, it replaces all microphones of this process.
class TestMicrophone
{
public:
    TestMicrophone();
    ~TestMicrophone() { MakeMicrophone = real; }

    // Plays a tone and returns when it was recorded. Windows get their messages meanwhile.
    void Say(int hertz, int milliseconds);

    std::atomic<bool> isBusy = false, isLost = false;
    std::atomic<DWORD> opensFor = 0; // milliseconds
    // While this is set, the driver doesn't respond when the microphone is closed.
    std::atomic<bool> isHeld = false;
    // If set, the microphone clicks 500 ms after every full second of SteadyMicroseconds. Only its device is
    // then replaced.
    std::atomic<bool> clicks = false;
    // How fast the clock of the device runs, compared with that of the computer.
    std::atomic<double> speed = 1;
    // The microseconds that the clock of the computer has counted while it was asleep.
    std::atomic<int64_t> asleep = 0;

private:
    class Source;

    const decltype(MakeMicrophone) real = MakeMicrophone;
    std::atomic<int> hertz = 0, blocksToSay = 0;
};
