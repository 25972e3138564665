// A recording session whose time passes only when the test says so, however busy the machine is. It sees and
// hears the test clip: each picture carries the number of its moment, and the sound clicks once a second.
#pragma once

#include <gtest/gtest.h>

#include "recorder/capture/recordingsession.h"
#include "tests/recorder/testrecorder.h"

class CaptureFixture
{
public:
    explicit CaptureFixture(OutputFormat format = OutputFormat::Wqz);

    void Start();
    // Frame by frame; the session has dealt with each before the next one comes.
    void Pass(int frames);
    // At once.
    void Skip(int64_t microseconds);
    const RecordingResult& Finish();

    QuietRecorder recorder;
    RecorderSettings& settings = recorder.settings;
    CSize size{320, 240};
    CString name = "take";
    SessionSources sources;                       // in the place of the studio's own
    std::function<void(const DibCanvas&)> change; // what the test clip picture gets on top
    std::atomic<bool> soundIsLost = false;
    std::atomic<bool> writerIsStuck = false; // then nobody waits for it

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

// Of a file in any format: the number of every picture, and the milliseconds of the clicks.
std::vector<int> NumbersIn(const CString& path);
std::vector<double> ClicksIn(const CString& path);
// All files of a folder, with blanks between them.
CString NamesIn(const CString& folder);

std::vector<int> Counting(int first, int last);
// The milliseconds are the expected ones but for that many.
testing::AssertionResult AreNear(const std::vector<double>& found, const std::vector<double>& expected,
                                 double within);
