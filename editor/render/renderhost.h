// Shows a project: the still picture at its play position, or moving pictures with their sound. Use it on the
// window's thread. It never waits for media: worker threads make the pictures and close the files, and the
// owner paints the latest one.
//
//     host.onFrame = [this] { Invalidate(videoRect); };
//
//     void OnPaint() { ... host.DrawFrame(dc, videoRect); }
//
// After a change of the position, the content or the size, just paint again.
#pragma once

#include <functional>
#include <memory>

#include "audio/waveoutput.h"
#include "framework/geometry.h"
#include "framework/text.h"

class TimelineProject;
struct DrawingLibraries;

class RenderHost
{
public:
    RenderHost(TimelineProject& project, const DrawingLibraries& libraries);
    ~RenderHost(); // stops without notifications

    // Draws the latest picture at once, or black before the first one. If the project isn't playing and the
    // picture is outdated, a worker thread then makes a new one in this size. Only the latest request is
    // processed. A playing project also adapts to the size.
    void DrawFrame(HDC dc, const CRect& rect);
    // Call it when files may have changed. Makes the still picture again. A paused project keeps its picture,
    // and shows the new files when it goes on.
    void Refresh();
    // Returns whether the requested picture is ready.
    bool IsFrameCurrent() const;
    // Closes the files that still pictures keep open, so that they can soon be moved or deleted.
    void ReleaseSources();

    // Plays from the play position (or from 0 if it is at the end) in the size of the last DrawFrame. Stops
    // any other host. Returns false without a notification if there is nothing to play.
    //
    // Changes the project's play position and sends UWM_RENDER_POSITION to its views: RenderPlaying at the
    // start and with each frame, and RenderStopped once at the end or after Stop, but not if Start is called
    // again.
    bool Start();
    void Stop();
    // During a pause, still pictures are shown. If the position or the content has changed, or the sound
    // device was missing, Resume starts again from there.
    void Pause();
    void Resume();
    // Call it when the content has changed during playback. Continues with the new content.
    void FollowEdits();
    bool IsStarted() const; // playing or paused
    bool IsPlaying() const; // not paused

    // Sets where quizzes are shown. Playback waits for the answers. Without a parent, quizzes are skipped.
    void SetQuizPlace(HWND parent, const CRect& rect);
    // For editing: shows the quiz at the current frame, or hides the visible one. Does nothing during
    // playback.
    void ShowQuizAt();

    // Both are called on the window's thread.
    std::function<void()> onFrame; // DrawFrame has a new picture.
    // Called once for each source that is missing or damaged, and if the sound device was removed. The
    // project continues without it. The message is empty if a still picture could be completed after all.
    std::function<void(const CString& message)> onSourceFault;

    decltype(WaveOutput::openDevice) openDevice = WaveOutput().openDevice;

private:
    class State;
    const std::unique_ptr<State> state;
};
