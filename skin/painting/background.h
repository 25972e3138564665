// Paints the background of controls.
#pragma once

#include "framework/wnd.h"

// Paints the part of the parent that the control covers, for controls that aren't fully opaque.
void DrawParentBackground(HWND control, const CDC& dc);

// Returns the same as a brush, for Windows' own controls. It is valid until the next call.
HBRUSH ParentBackgroundBrush(HWND control, HDC dc);
