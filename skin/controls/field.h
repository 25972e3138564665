// Edit boxes, list boxes and combo boxes of Windows in the look of the kit. The colours of their contents
// come from SkinHost::CtlColorTransparent; this draws their borders and the closed combo boxes.
#pragma once

#include <windows.h>

// Does nothing for other controls. A field that has an object gets a scroll bar of the kit, too.
void SkinField(HWND control);
