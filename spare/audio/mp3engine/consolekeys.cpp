/*
 * Tests standard input for a terminal, and reads single keys with or without waiting.
 */
#include "spare/audio/mp3engine/consolekeys.h"

#include <conio.h>
#include <io.h>
#include <cstdio>

bool HasConsole()
{
    const int input = _fileno(stdin);
    return input >= 0 && _isatty(input);
}

int ReadConsoleKey(bool waits)
{
    return waits || _kbhit() ? _getch() : -1;
}
