// The other controls of Windows in the look of the kit: tabs, progress bars, the arrows of a number, date
// pickers and hot keys; and labels and edit boxes while they are disabled, when Windows takes its own grey.
#pragma once

#include <windows.h>

// Does nothing for other controls.
void SkinStockControl(HWND control);
