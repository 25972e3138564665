/*
 * Reads single keys from the console, without Enter and without echo.
 */
#include "audio/spare/mp3engine/consolekeys.h"

#include <conio.h>
#include <io.h>
#include <cstdio>

bool HasConsole()
{
    return _isatty(_fileno(stdin));
}

int ReadConsoleKey(bool waits)
{
    return waits || _kbhit() ? _getch() : -1;
}
