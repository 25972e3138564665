// Finds the size in which the user sees the mouse cursor.
#pragma once

#include "framework/geometry.h"
#include "framework/handles.h"

// Windows returns the current cursor in the scale of the primary screen, and not in the pointer size that the
// user has chosen. These functions return the width of an ordinary cursor as it is shown at this point of the
// screen, and a copy of a cursor in this size. Cursors that aren't scaled by Windows keep their size.
int ShownCursorSize(CPoint point);
CIcon CopyCursorInSize(HCURSOR cursor, int size);
