// Writes the test clip as a recording, and reads its numbers and clicks from recordings.
#pragma once

#include "audio/captureparams.h"
#include "common/drawing/images.h"
#include "common/files/settings.h"
#include "recfile/recordingformat.h"

struct TestRecording
{
    double seconds = 4;
    int width = 320, height = 240;
    float rate = 25;
    int firstNumber = 0;
    int sampleRate = 44100; // 0: no sound
    int channels = 2;
    int codec = PcmSound;
    HCURSOR cursor = nullptr;         // is always in the upper left corner
    std::vector<ProfileValue> player; // the recorder's settings for the player's window

    bool Write(const CString& path) const;
};

// Overwrites a quarter of a recording's sound, as if a disk had lost it.
bool DamageSound(const CString& path);

// Returns parameters for a recording with a cursor and keys.
CaptureParams RecordingParams(const CString& path, int width, int height, float rate);

// Returns -1 if there is no picture or if it isn't one of the clip.
int FrameNumber(Gdiplus::Bitmap* picture);
// Return the numbers of all frames, and the clicks of all sounds together.
std::vector<int> RecordedNumbers(const CString& path, const CString& password = {});
std::vector<double> RecordedClicks(const CString& path);
