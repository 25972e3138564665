// Reads the keyboard of a console.
#pragma once

bool HasConsole();
// Returns the next key, or -1 if none was pressed.
int ReadConsoleKey(bool waits);
