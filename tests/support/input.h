// Moves the real mouse and presses real keys. The input goes to the window under the mouse or with the focus,
// so hovering, mouse capture, double clicks and the Tab key work like for a user. Each function returns when
// the program has handled the input. If a modal dialog is open, call them through CWnd::Post.
#pragma once

#include <functional>

#include "framework/wnd.h"

// Is called repeatedly while another window covers the target of a click. By default, the click only waits.
inline std::function<void()> onCoveredTarget;

// The point is in the client area of the window, which must be visible.
void MoveMouse(HWND window, CPoint point);
void PressMouse();
void ReleaseMouse();
// Both wait if Windows would join them with the previous click.
void Click(HWND window, CPoint point);
void Click(HWND window); // in the centre
void DoubleClick(HWND window, CPoint point);

void RightClick(HWND window, CPoint point);
void Drag(HWND window, CPoint from, CPoint to);
void TurnWheel(HWND window, CPoint point, int notches);
// Moves the mouse to a corner of the screen without windows.
void MoveMouseAway();

// Presses a key, together with Shift, Ctrl or Alt if `held` is set.
void PressKey(WORD key, WORD held = 0);
// Presses a key while the program is busy: it handles the key later, even in a window that opens meanwhile.
void QueueKey(WORD key);
// Holds a key until it has repeated this often.
void HoldKey(WORD key, int repetitions);
void TypeText(std::string_view text);

// Handles messages like the program's message loop, including the keys of dialogs.
void PumpMessages(int milliseconds = 30);
