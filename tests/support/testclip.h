// The test clip: each picture shows its number, and the sound clicks at known times. With them, tests check
// any cut, conversion or mix of it.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/geometry.h"
#include "framework/text.h"

// The upper half of a picture has 20 columns, which are white for each bit of the number that is set,
// starting with the lowest bit. The lower half is inverted. The sound clicks at 500 ms, 1500 ms and so on.
struct TestClip
{
    double seconds = 4;
    int width = 320, height = 240;
    CString rate = "25"; // as an option of FFmpeg, such as "30000/1001"
    int firstNumber = 0;
    int sampleRate = 44100; // 0: no sound
    int channels = 2;
    CString options = "-pix_fmt yuv420p -preset ultrafast"; // for the output

    // Writes the clip with FFmpeg's tool. The extension sets the format.
    bool Write(const CString& path) const;
};

// Return a picture, starting with the top row, and interleaved 16-bit samples.
std::vector<uint32_t> TestClipPicture(int number, int width, int height);
std::vector<int16_t> TestClipSound(int sampleRate, int channels, int milliseconds);

// Returns -1 if it isn't a picture of the clip, for example if it is black.
int FrameNumber(const uint32_t* pixels, int width, int height);
// Returns the start times of the clicks in the first channel in milliseconds.
std::vector<double> ClickTimes(const std::vector<int16_t>& samples, int sampleRate, int channels);

// The pictures of a film in shades of grey, decoded by FFmpeg's tool.
struct DecodedClip
{
    DecodedClip(const CString& path, CSize size);

    int FrameCount() const { return int(pixels.size() / std::max<size_t>(size_t(size.cx) * size.cy, 1)); }
    // Returns the area that isn't black in all frames of the range, which must contain at least 20 pictures
    // of the clip.
    CRect PictureArea(int first, int end) const;
    // Returns the number of a picture that fills the area.
    int NumberAt(int frame, const CRect& area) const;

    CSize size;
    std::vector<uint8_t> pixels;
};

// Decode a file with FFmpeg's tool. Return the number of every picture, and the times of the clicks.
std::vector<int> FrameNumbers(const CString& path);
std::vector<double> ClickTimes(const CString& path);
