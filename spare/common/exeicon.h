// Replaces the icon that a program shows in folders and on the taskbar.
#pragma once

#include "framework/text.h"

// Gives the program the first picture of the icon file. Returns false, and leaves the program unchanged, if
// the icon file is invalid or the program can't be changed.
bool ReplaceExeIcon(std::string_view program, std::string_view iconFile);
