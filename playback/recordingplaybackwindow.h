// Plays a recording with its sound, cursor, overlays and quizzes, as a part of another window. The mouse goes
// through it to that window.
#pragma once

#include "playback/framefetcher.h"
#include "playback/quizpresentationwindow.h"
#include "playback/recordingclock.h"

// To the parent after each new picture, and when playback begins, pauses or ends.
constexpr UINT UWM_PLAYBACK_FRAME = WM_USER + 200;

class RecordingPlaybackWindow : public CWnd
{
public:
    enum State
    {
        Paused,
        Playing,
        Asking, // a quiz waits for its answers
        Ended
    };

    RecordingPlaybackWindow();

    bool Create(HWND parent, const CRect& place = {});
    // A recording or a self-playing file. It then stands paused at its first picture.
    RecordingError Open(const CString& path, const CString& password = {});

    // From the start.
    void Play();
    void Pause();
    // From where it stands; after the end, from the start.
    void Resume();
    void MarkEnded();
    // It goes on playing when it did.
    void Seek(int64_t milliseconds);

    State GetState() const { return state; }
    int64_t ReadDuration() const { return clock.Length(); }
    int64_t Position() { return clock.Now(); }
    int GetCurrentFrame() const { return shown.frame; } // -1 before the first picture
    // Those of the open recording; null without one.
    const RecordingOverlays* Overlays() const { return overlays.get(); }
    CRect PictureRect() const;

    // Where it says that the sound device is gone; empty while that is not so.
    CRect WarningRect() const;

    bool enlarges = true; // a picture that is smaller than the window
    RecordingClock clock;
    QuizPresentationWindow quizWindow;

private:
    void SetState(State newState);
    void Follow();
    void AskQuiz();
    void OnSize();
    void OnPaint();
    void PaintWarning(const CDC& dc) const;
    LRESULT OnHitTest(WPARAM, LPARAM) { return HTTRANSPARENT; }

    State state = Ended;
    std::shared_ptr<const RecordingOverlays> overlays;
    VideoStreamInfo video;
    std::vector<QuizItem> quizItems; // by time
    size_t nextQuiz = 0;
    FrameFetcher::Picture shown;
    std::optional<FrameFetcher> fetcher;
};
