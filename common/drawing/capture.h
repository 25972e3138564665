// Captures pictures of the screen.
#pragma once

#include "framework/geometry.h"
#include "framework/handles.h"
#include "framework/text.h"

// Returns the rectangle that encloses all monitors.
CRect VirtualScreenRect();
// Cuts off what lies beside all monitors. They may have different sizes, so a corner without a picture can
// remain.
CRect PartOnMonitors(const CRect& rect);
// Returns the scaling of the monitor at this point, or of the nearest one: 96 for 100%.
int MonitorDpi(CPoint point);

// Captures the part of the rectangle that lies on the screen. Returns null if there is none.
CBitmap CaptureScreenRect(const RECT& rect, bool drawCursor = false);
