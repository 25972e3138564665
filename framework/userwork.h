// What the user is doing, for work that starts by itself: timers, and the results of other threads.
#pragma once

#include <windows.h>

// Returns whether a dialog may appear over the window, or over the one that contains it: the window is
// visible, and no dialog is open. IsWindowEnabled doesn't tell that, because a minimised window is also
// enabled under a dialog.
bool MayShowDialog(HWND window);

// Returns whether the user is in a dialog, a menu or a drag, or holds an arrow key, which may move something.
// They refer to elements by index, which must not change then. Also returns true if no dialog may appear,
// because the work could lead to a question.
bool IsUserAtWork(HWND window);
