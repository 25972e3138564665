// The messages that the views of a project get: the timeline, the preview, the task pane with its pages, and
// the main window. They are sent on the window's thread, except UWM_SAVE_REPORT, which is posted.
#pragma once

#include <windows.h>

#include "framework/text.h"

// The project sends these to all views after every change of its content, including Undo, Redo, New and Open.
// The last two are also sent alone.
constexpr UINT UWM_PROJECT_CHANGED = WM_USER + 681;   // wParam: changed parts; lParam: 1 for New and Open
constexpr UINT UWM_SELECTION_CHANGED = WM_USER + 688; // if another track or element is selected now
constexpr UINT UWM_POSITION_CHANGED = WM_USER + 683;  // in any case

// The project sends this before it changes all states of its undo history, for example because its files have
// moved. Apply the change to copies that can be put back into the project.
constexpr UINT UWM_HISTORY_AMENDED =
    WM_USER + 697; // lParam: pointer to a std::function<void(ProjectContent&)>

// The project and the RenderHost send this to all views during playback.
constexpr UINT UWM_RENDER_POSITION = WM_USER + 691; // wParam: one of the following; lParam: milliseconds
constexpr WPARAM RenderPlaying = 0, RenderStopped = 2;

// From the thread that saves the project to the timeline and the main window.
constexpr UINT UWM_SAVE_REPORT = WM_USER + 696; // TakeSaveReport has a message for the user

// From the timeline to the task pane and its pages.
constexpr UINT UWM_SHOW_TASK_PAGE = 0xFBB;          // lParam: a PageNumber
constexpr UINT UWM_SHOW_TRACK_PAGE = WM_USER + 686; // wParam: a TrackType, or -1 for a transition
constexpr LPARAM MarkersTaskPage = 7;

// These add a file. lParam: pointer to a MediaDropPayload
constexpr UINT UWM_MEDIA_DROP = WM_USER + 680;            // from TimelineProject::DropMedia to the timeline
constexpr UINT UWM_MEDIA_LIBRARY_CHANGED = WM_USER + 689; // from the clip box to the media library
struct MediaDropPayload
{
    CString path;
};
