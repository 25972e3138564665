// The areas of the screen that can be recorded.
#pragma once

#include "framework/geometry.h"
#include "framework/text.h"

CRect PrimaryScreenRect();
// Excludes the invisible border that Windows adds for resizing.
CRect VisibleWindowRect(HWND window);
CString SizeText(const CRect& rect); // "800 × 600"
// Returns its size and the title of its main window, or an empty text if it no longer exists.
CString DescribeWindow(HWND window);
// Hides one of our windows from all screen captures, or shows it again. Returns false if Windows can't.
bool ExcludeFromCapture(HWND window, bool exclude = true);
