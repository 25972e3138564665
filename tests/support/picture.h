// Pictures of windows for a person to look at, and the faults that a program can see in a dialog by itself.
#pragma once

#include "framework/wnd.h"

// Lets the window handle what waits for it, at most for that long.
void HandleMessages(int milliseconds = 50);

// Writes what the screen shows of the window to NAME.png in the folder of pictures.
void TakePicture(HWND window, const char* name);
// The same without touching any window: a part of the screen, or the whole of it.
void SaveScreen(const char* name, const CRect& part = {});
void SavePicture(HBITMAP bitmap, const char* name);

// The controls that reach over the dialog's edge, its bands or each other, and the texts that do not fit:
// one line each.
CString LayoutFaults(HWND dialog);
