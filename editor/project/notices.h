// The messages by which the project and its views tell each other of changes. All of them are sent on the
// window's thread, but UWM_RENDER_POSITION and UWM_SAVE_FAILED, which are posted.
#pragma once

#include <windows.h>

#include "framework/text.h"

struct MediaDropPayload
{
    CString path;
};

// Sent by the project after every change of its content, also by Undo, Redo, New and Open. In this order:
constexpr UINT UWM_PROJECT_CHANGED = WM_USER + 681; // wParam: the ProjectParts; lParam: 1 for New and Open
constexpr UINT UWM_FIRST_TRACK_CHANGED = WM_USER + 692; // when the clips of the first track changed
constexpr UINT UWM_OVERLAYS_CHANGED = WM_USER + 685; // when callouts, captions, cursor effects or quizzes did
constexpr UINT UWM_POSITION_CHANGED = WM_USER + 683; // always; also when only the play position moved

// Sent by the project, too.
constexpr UINT UWM_SELECTION_CHANGED = WM_USER + 688; // the current track, or what is selected on it
constexpr UINT UWM_MARKER_ADDED = WM_USER + 693;      // wParam: its index
constexpr UINT UWM_MARKER_SELECTED = WM_USER + 697;   // wParam: its index
constexpr UINT UWM_SAVE_FAILED = WM_USER + 696; // a change could not be written, and the one before could
constexpr UINT UWM_MEDIA_DROP = WM_USER + 680;  // lParam: the address of a MediaDropPayload

// From one view to the others.
constexpr LPARAM MarkersTaskPage = 7;
constexpr UINT UWM_SHOW_TASK_PAGE = 0xFBB;          // lParam: the page
constexpr UINT UWM_SHOW_TRACK_PAGE = WM_USER + 686; // wParam: a TrackType, or -1 for a transition
constexpr UINT UWM_MEDIA_LIBRARY_CHANGED = WM_USER + 689;
constexpr UINT UWM_SPLIT_AT_TIME = WM_USER + 690;   // wParam: milliseconds; lParam: a track, or -1 for all
constexpr UINT UWM_RENDER_POSITION = WM_USER + 691; // wParam: 0 playing, 2 stopped; lParam: milliseconds
