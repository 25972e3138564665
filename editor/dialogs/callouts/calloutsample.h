// The sample that a dialog of the callouts shows of its setting.
#pragma once

#include "editor/effects/overlays/callouttextstyle.h"
#include "framework/wnd.h"

// A box with the style's filling in the place that the template keeps for it. The ground is chequered, and
// shows around it by that percentage.
void DrawCalloutSample(const CWnd& dialog, const CDC& dc, CalloutTextStyle style, float margin);
