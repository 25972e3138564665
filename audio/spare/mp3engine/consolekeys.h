// The keyboard of a console.
#pragma once

bool HasConsole();
// The next key, or -1 when none was pressed.
int ReadConsoleKey(bool waits);
