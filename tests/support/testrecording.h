// The test clip as a recording of ours, and what a recording shows of it.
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
    HCURSOR cursor = nullptr;         // stands still in the top left corner
    std::vector<ProfileValue> player; // the recorder's settings for the player's window

    bool Write(const CString& path) const;
};

// With cursor and keys.
CaptureParams RecordingParams(const CString& path, int width, int height, float rate);

// -1 for none.
int FrameNumber(Gdiplus::Bitmap* picture);
// Of every frame, and of all its sound together.
std::vector<int> RecordedNumbers(const CString& path, const CString& password = {});
std::vector<double> RecordedClicks(const CString& path);
