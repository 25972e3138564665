// The task pane as its pages see it.
#pragma once

#include "framework/text.h"

class TimelineProject;
struct DrawingLibraries;

// UWM_SHOW_TASK_PAGE carries these numbers. The first six have a button each.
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
    // The page that the user chose last. It decides what the preview lets them edit.
    virtual PageNumber CurrentTaskPage() const = 0;
    // For what a page has recorded.
    virtual void AddToClipbox(const CString& path) = 0;
    // Plays a file in the project player window.
    virtual void PreviewMedia(const CString& path) = 0;

protected:
    ~PageHost() = default;
};
