// Gives Windows' other controls the look of the program: tabs, progress bars, up-down arrows, date pickers
// and hot keys. Disabled labels and edit boxes are included, because Windows would draw them in its own grey.
#pragma once

#include <windows.h>

// Ignores other controls.
void SkinStockControl(HWND control);
