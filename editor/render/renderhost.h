// Shows a project: the still picture at its play position, or the film with its sound. It belongs to the
// window's thread and never waits for media: workers make the pictures, and the owner paints the newest one.
//
//     host.onFrame = [this] { Invalidate(videoRect); };
//     void OnPaint() { ... host.DrawFrame(dc, videoRect); }
//
// After a change of the position, the content or the size it is enough to paint again.
#pragma once

#include <functional>
#include <memory>

#include "framework/geometry.h"
#include "framework/text.h"

class TimelineProject;
struct DrawingLibraries;

class RenderHost
{
public:
    RenderHost(TimelineProject& project, const DrawingLibraries& libraries);
    ~RenderHost(); // stops, and tells nobody

    // Fills the rectangle with the newest picture, at once; black before the first. Unless the film runs, a
    // worker then makes the picture of the play position in this size, if that is another one. Only the
    // newest of such requests counts. A running film takes the size too.
    void DrawFrame(HDC dc, const CRect& rect);
    // The picture that was last asked for has come.
    bool IsFrameCurrent() const;
    // Closes the sources that still pictures keep open, so that they can be moved or deleted.
    void ReleaseSources();

    // Plays from the play position, from 0 when that lies at the end, in the size of the last DrawFrame. It
    // ends the run of any host before. False, and no notice, when there is nothing to play.
    //
    // The host moves the project's play position and sends UWM_RENDER_POSITION to its views: 0 at the start
    // and with each frame, 2 once when the run ends by itself or by Stop, but not at a new Start.
    bool Start();
    void Stop();
    // In a pause the host draws still pictures. When position or content have changed meanwhile, Resume
    // starts anew from there.
    void Pause();
    void Resume();
    bool IsStarted() const; // running or paused
    bool IsPlaying() const; // running

    // Where quizzes are asked: playback waits for their answers. Without a parent they are passed over.
    void SetQuizPlace(HWND parent, const CRect& rect);
    // For editing: shows the quiz that begins with the frame at the play position, or hides the one shown.
    // Does nothing while the film runs.
    void ShowQuizAt();

    // Both are called on the window's thread.
    std::function<void()> onFrame; // DrawFrame has a new picture
    // A source is missing or damaged, or the sound device is gone; once for each in a run or a still picture.
    // The film goes on without it.
    std::function<void(const CString& message)> onSourceFault;

private:
    class State;
    const std::unique_ptr<State> state;
};
