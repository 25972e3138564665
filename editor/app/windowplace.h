// Remembers the place and size of the editor's window, which may be on any monitor.
#pragma once

#include <windows.h>

void RememberPlace(HWND window);
// Shows the window where it was when it was closed. At the first start, it fills the main monitor.
void ShowAtFormerPlace(HWND window);
