// Draws the sample in the dialogs of callouts.
#pragma once

#include "editor/effects/overlays/callouttextstyle.h"
#include "framework/wnd.h"

// Draws a box with the filling of the style at the place that the template reserves for it. The background is
// a checkerboard, and `margin` is the visible border around the box in percent.
void DrawCalloutSample(const CWnd& dialog, const CDC& dc, CalloutTextStyle style, float margin);
