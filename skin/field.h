// Edit boxes, list boxes and combo boxes of Windows in the look of the kit. The colours of their contents
// come from SkinHost::CtlColorTransparent; this draws their borders and the closed combo boxes.
#pragma once

#include <windows.h>

// Does nothing for other controls. The field may have an object, too.
void SkinField(HWND control);
