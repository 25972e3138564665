// A menu has its own loop while it is open, so its user acts from another thread.
#pragma once

#include <functional>

#include "skin/controls/skinmenu.h"

bool TrackMenu(SkinMenu& menu, HWND owner, CPoint point, const std::function<void(HWND window)>& user);
