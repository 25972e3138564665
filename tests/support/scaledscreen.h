// Tests on a screen with one and a half times as many pixels per inch. A program learns that when it starts:
// so a test starts its own program once more.
#pragma once

#include "framework/text.h"

// Runs the tests of this program that the filter names on such a screen, and expects them to pass.
void RunOnScaledScreen(const CString& filter);
// Whether this is the program that was started for it.
bool IsOnScaledScreen();
