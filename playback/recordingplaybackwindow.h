// Plays a recording with its sound, cursor, overlays and quizzes, inside another window, which also gets the
// mouse messages.
#pragma once

#include "common/system/awake.h"
#include "playback/framefetcher.h"
#include "playback/quizpresentationwindow.h"
#include "playback/recordingclock.h"

// Sent to the parent after each new picture, and when playback starts, pauses or ends.
constexpr UINT UWM_PLAYBACK_FRAME = WM_USER + 200;

// A recording or a self-playing file. Create it on a worker thread, because the disk may not respond.
struct OpenedRecording
{
    explicit OpenedRecording(const CString& path, const CString& password = {});

    CString path, password;
    RecordingError error = RecordingError::None;
    // The rest is only set if there was no error.
    std::unique_ptr<RecordingReader> reader;
    std::unique_ptr<RecordingDocument> sound;
    std::vector<QuizItem> quizItems; // sorted by time
};

class RecordingPlaybackWindow : public CWnd
{
public:
    enum State
    {
        Paused,
        Playing,
        Asking, // waits for the answers to a quiz
        Ended
    };

    RecordingPlaybackWindow();

    bool Create(HWND parent, const CRect& place = {});
    // Shows the recording instead of the previous one, and pauses at its first picture. Returns false if it
    // couldn't be opened.
    bool Open(OpenedRecording recording);

    // Plays from the start.
    void Play();
    void Pause();
    // Continues at the current position, or at the start after the end. Does nothing during a quiz.
    void Resume();
    void MarkEnded();
    // Doesn't interrupt playback.
    void Seek(int64_t milliseconds);

    State GetState() const { return state; }
    int64_t ReadDuration() const { return clock.Length(); }
    int64_t Position() { return clock.Now(); }
    // Returns the overlays of the recording, or null if none is open.
    const RecordingOverlays* Overlays() const { return overlays.get(); }
    bool HasQuizzes() const { return !quizItems.empty(); }
    CRect PictureRect() const;
    // Returns the size of the picture if there is enough room: that of the recording, or a multiple of it on
    // a screen whose pixels are so small that it would be tiny.
    CSize UsualSize() const;
    // The same for a picture of this size on any screen. Whole multiples keep text sharp.
    static CSize UsualSizeOf(CSize picture, CSize screen, int dpi);

    // Returns the place of the message that the recording has no sound or isn't complete, or an empty
    // rectangle.
    CRect WarningRect() const;

    bool enlarges = true; // the picture beyond its usual size if the window is larger
    RecordingClock clock;
    QuizPresentationWindow quizWindow;

    // Only tests and unused code call these.

    int GetCurrentFrame() const { return shown.frame; } // -1 before the first picture

private:
    void Use(OpenedRecording recording);
    void FindLostFile();
    void FindSoundDevice();
    void SetState(State newState);
    int FrameNow();
    void Follow();
    bool IsQuizDue();
    void RunClock();
    void AskQuiz();
    void OnSize();
    void OnPaint();
    const char* Warning() const; // null if there is none
    void PaintWarning(const CDC& dc) const;
    LRESULT OnHitTest(WPARAM, LPARAM) { return HTTRANSPARENT; }

    State state = Ended;
    std::optional<StayAwake> awake; // while it plays
    std::shared_ptr<const RecordingOverlays> overlays;
    VideoStreamInfo video;
    std::vector<QuizItem> quizItems;
    size_t nextQuiz = 0;
    FrameFetcher::Picture shown;
    bool isIncomplete = false; // A part of the file is missing or can't be read.
    CString path, password;    // for the case that the disk is removed and comes back
    bool isFileLost = false, isLookingForFile = false;
    ULONGLONG nextDeviceSearch = 0; // the maximum during a search
    BackgroundPtr<FrameFetcher> fetcher;
};
