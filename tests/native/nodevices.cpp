// Replaces the sound devices and the console, which the Linux tests don't have.
#include "spare/audio/mp3engine/consolekeys.h"
#include "spare/audio/mp3engine/output/outputmodule.h"

std::unique_ptr<OutputModule> MakeWaveOutModule()
{
    CString nowhere = "null:";
    return SelectOutputModule(nowhere);
}

bool HasConsole()
{
    return false;
}

int ReadConsoleKey(bool)
{
    return -1;
}
