// Saves pictures of windows, and finds errors in the layout of dialogs.
#pragma once

#include "framework/wnd.h"

// Lets the window handle its messages, for at most this time.
void HandleMessages(int milliseconds = 50);

// Saves the visible window as NAME.png in the folder build/pictures.
void TakePicture(HWND window, const char* name);
// Saves the whole screen or a part of it, without sending messages to a window.
void SaveScreen(const char* name, const CRect& part = {});
void SavePicture(HBITMAP bitmap, const char* name);

// Returns a line for each error: controls outside the dialog, on its bands or over each other, and texts that
// don't fit.
CString LayoutFaults(HWND dialog);
