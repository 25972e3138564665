// What lies under a control.
#pragma once

#include "framework/wnd.h"

// Paints the part of the parent that the control covers: for controls that do not fill their whole rectangle.
void DrawParentBackground(HWND control, const CDC& dc);

// The same as a brush, for controls of Windows that ask for one. It stays good until the next one is made.
HBRUSH ParentBackgroundBrush(HWND control, HDC dc);
