// The icon that a program shows in folders and on the taskbar.
#pragma once

#include "framework/text.h"

// Gives the program the first picture of the icon file. False, and the program is as it was, when the icon
// file is none or the program may not be changed.
bool ReplaceExeIcon(std::string_view program, std::string_view iconFile);
