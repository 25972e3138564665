// The messages between the project and its views. They are sent on the window's thread, except
// UWM_SAVE_REPORT, which is posted.
#pragma once

#include <windows.h>

#include "framework/text.h"

struct MediaDropPayload
{
    CString path;
};

// Sent by the project after every change of its content, including Undo, Redo, New and Open, in this order:
constexpr UINT UWM_PROJECT_CHANGED = WM_USER + 681;     // wParam: changed parts; lParam: 1 for New and Open
constexpr UINT UWM_FIRST_TRACK_CHANGED = WM_USER + 692; // if the clips of the first track have changed
constexpr UINT UWM_OVERLAYS_CHANGED = WM_USER + 685; // if callouts, captions, cursor effects or quizzes have
constexpr UINT UWM_POSITION_CHANGED = WM_USER + 683; // always, and when only the play position has changed

// Also sent by the project.
constexpr UINT UWM_SELECTION_CHANGED = WM_USER + 688; // the current track or its selected element
constexpr UINT UWM_MARKER_ADDED = WM_USER + 693;      // wParam: its index
constexpr UINT UWM_MARKER_SELECTED = WM_USER + 697;   // wParam: its index
constexpr UINT UWM_SAVE_REPORT = WM_USER + 696;       // TakeSaveReport has a message for the user
constexpr UINT UWM_MEDIA_DROP = WM_USER + 680;        // lParam: pointer to a MediaDropPayload

// Sent from one view to the others.
constexpr LPARAM MarkersTaskPage = 7;
constexpr UINT UWM_SHOW_TASK_PAGE = 0xFBB;          // lParam: the page
constexpr UINT UWM_SHOW_TRACK_PAGE = WM_USER + 686; // wParam: a TrackType, or -1 for a transition
constexpr UINT UWM_MEDIA_LIBRARY_CHANGED = WM_USER + 689;
constexpr UINT UWM_SPLIT_AT_TIME = WM_USER + 690;   // wParam: milliseconds; lParam: a track, or -1 for all
constexpr UINT UWM_RENDER_POSITION = WM_USER + 691; // wParam: one of the following; lParam: milliseconds
constexpr WPARAM RenderPlaying = 0, RenderStopped = 2;
