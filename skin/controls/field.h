// Gives Windows' edit boxes, list boxes and combo boxes the look of the program. It draws their borders and
// closed combo boxes; SkinHost::CtlColorTransparent sets the colours of their contents.
#pragma once

#include <windows.h>

// Ignores other controls. A control that has a CWnd object also gets a skinned scroll bar.
void SkinField(HWND control);

// Returns the background of a field. Disabled fields and lines that can't be edited have that of the dialog.
COLORREF FieldColor(HWND field);
