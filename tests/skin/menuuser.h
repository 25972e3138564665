// An open menu has its own message loop, so the test uses it from another thread.
#pragma once

#include <functional>

#include "skin/controls/skinmenu.h"

bool TrackMenu(SkinMenu& menu, HWND owner, CPoint point, const std::function<void(HWND window)>& user);
