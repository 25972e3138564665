// The test clip: its pictures carry their number and its sound clicks at known times. Whatever is cut,
// moved, mixed or produced, the numbers and clicks in the result say whether it is right.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/text.h"

// The upper half of a picture has 20 columns, white for each bit of the number, the lowest one left; the
// lower half has the opposite. The sound clicks at 500 ms, 1500 ms and so on.
struct TestClip
{
    double seconds = 4;
    int width = 320, height = 240;
    CString rate = "25"; // as FFmpeg takes it: "30000/1001"
    int firstNumber = 0;
    int sampleRate = 44100; // 0: no sound
    int channels = 2;
    CString options = "-pix_fmt yuv420p -preset ultrafast"; // of the output

    // The FFmpeg tool writes it, in the format of the extension.
    bool Write(const CString& path) const;
};

// The same in memory: pixels from the top row on, and 16-bit samples with their channels in turn.
std::vector<uint32_t> TestClipPicture(int number, int width, int height);
std::vector<int16_t> TestClipSound(int sampleRate, int channels, int milliseconds);

// -1 for a picture that is none of these, such as a black one.
int FrameNumber(const uint32_t* pixels, int width, int height);
// The milliseconds at which the clicks of the first channel begin.
std::vector<double> ClickTimes(const std::vector<int16_t>& samples, int sampleRate, int channels);

// Of a file, as the FFmpeg tool reads it: the number of every picture, and the clicks.
std::vector<int> FrameNumbers(const CString& path);
std::vector<double> ClickTimes(const CString& path);
