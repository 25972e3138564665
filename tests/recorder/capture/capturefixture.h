// A recording session with an artificial clock, so that its results don't depend on the speed of the
// computer. It records the test clip: each picture shows its number, and the sound has a click every second.
#pragma once

#include <gtest/gtest.h>

#include "recorder/capture/recordingsession.h"
#include "tests/recorder/testrecorder.h"

class CaptureFixture
{
public:
    explicit CaptureFixture(OutputFormat format = OutputFormat::Wqz);

    void Start();
    // Advances the clock by single frames, and waits after each until the session has processed it.
    void Pass(int frames);
    // Advances the clock in one step.
    void Skip(int64_t microseconds);
    const RecordingResult& Finish();

    QuietRecorder recorder;
    RecorderSettings& settings = recorder.settings;
    CSize size{320, 240};
    CString name = "take";
    SessionSources sources;                       // replace the real devices
    std::function<void(const DibCanvas&)> change; // can draw on the pictures of the test clip
    std::atomic<bool> soundIsLost = false, soundIsMuted = false;
    std::atomic<bool> soundIsBusy = false;   // another program uses the device
    DWORD soundOpensFor = 0;                 // milliseconds
    bool recordedBeforeSound = false;        // whether there was a frame before the sound device was open
    std::atomic<bool> writerIsStuck = false; // if set, nothing waits for the writer

private:
    class Pictures;
    class Sound;
    void WaitForThreads();

    std::atomic<int64_t> now = 0;
    std::atomic<DWORD> captureThread = 0;
    std::atomic<int> captureRounds = 0, soundRounds = 0;

public:
    std::optional<RecordingSession> session;
};

// Return the number of every picture and the times of the clicks in milliseconds, for a file in any format.
std::vector<int> NumbersIn(const CString& path);
std::vector<double> ClicksIn(const CString& path);
// Returns the names of all files in a folder, separated by spaces.
CString NamesIn(const CString& folder);

std::vector<int> Counting(int first, int last);
// Returns whether the times differ from the expected ones by at most this number of milliseconds.
testing::AssertionResult AreNear(const std::vector<double>& found, const std::vector<double>& expected,
                                 double within);
