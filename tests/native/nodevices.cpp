// This machine's tests have neither a sound card nor a console.
#include "audio/spare/mp3engine/consolekeys.h"
#include "audio/spare/mp3engine/output/outputmodule.h"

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
