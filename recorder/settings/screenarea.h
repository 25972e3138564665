// The places on the screen that can be recorded.
#pragma once

#include "framework/geometry.h"
#include "framework/text.h"

CRect PrimaryScreenRect();
// Without the unseen edge that Windows keeps around a frame for sizing it.
CRect VisibleWindowRect(HWND window);
CString SizeText(const CRect& rect); // "800 × 600"
// Its size and the title of its program's window; empty for one that is gone.
CString DescribeWindow(HWND window);
// Keeps a window of ours out of every picture of the screen, or lets it in again. False where Windows cannot.
bool ExcludeFromCapture(HWND window, bool exclude = true);
