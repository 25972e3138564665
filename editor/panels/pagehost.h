// The interface of the task pane for its pages.
#pragma once

#include "framework/text.h"

class TimelineProject;
struct DrawingLibraries;

// UWM_SHOW_TASK_PAGE uses these numbers. The first six pages have buttons.
enum class PageNumber
{
    Clipbox,
    MediaLibrary,
    Callouts,
    Effects,
    CursorEffects,
    Audio,
    Transitions,
    Markers,
    Captions,
    Webcam,
    Quiz
};

class PageHost
{
public:
    virtual TimelineProject& Project() = 0;
    virtual const DrawingLibraries& Libraries() const = 0;
    // Returns the page that the user selected last. It determines what can be edited in the preview.
    virtual PageNumber CurrentTaskPage() const = 0;
    // Adds a file that a page has recorded.
    virtual void AddToClipbox(const CString& path) = 0;
    // Plays a file in the project player window.
    virtual void PreviewMedia(const CString& path) = 0;
    // Ends the recordings of the pages and keeps them. Call it before the project is closed, because they
    // belong to it, and before the editor is hidden, because the user can't see them any more. Waits until
    // they are saved, or until the user leaves them to themselves.
    virtual void FinishWork() = 0;

protected:
    ~PageHost() = default;
};
