// Runs tests on a screen with 150% scaling. A program reads the scaling when it starts, so the test program
// is started again.
#pragma once

#include "framework/text.h"

// Runs the tests of this program that match the filter, and expects them to pass.
void RunOnScaledScreen(const CString& filter);
// Returns whether this process was started by RunOnScaledScreen.
bool IsOnScaledScreen();
