// A user's hands. The input is real: it goes through Windows to the window under the mouse or with the focus,
// so hovering, capture, double clicks and the walk with Tab happen as they do on a desk. Every call returns
// when the program has handled what it caused; inside a modal dialog call them from CWnd::Post.
#pragma once

#include "framework/wnd.h"

// Points are in the client area of the window. The window must be visible.
void MoveMouse(HWND window, CPoint point);
void PressMouse();
void ReleaseMouse();
void Click(HWND window, CPoint point);
void Click(HWND window); // in its middle
void DoubleClick(HWND window, CPoint point);
void RightClick(HWND window, CPoint point);
void Drag(HWND window, CPoint from, CPoint to);
void TurnWheel(HWND window, CPoint point, int notches);
// To a corner of the screen where no window is.
void MoveMouseAway();

// A key for the window with the focus, with Shift, Ctrl or Alt held when they are named.
void PressKey(WORD key, WORD held = 0);
void TypeText(std::string_view text);

// Handles what waits for the program as its own loop would: dialogs get their keys.
void PumpMessages(int milliseconds = 30);
