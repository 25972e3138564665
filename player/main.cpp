#include <windows.h>

#include "media/engine/libraries.h"
#include "player/playerapp.h"

// A self-playing file is started wherever downloads lie: no library that lies beside it may run.
int WINAPI WinMain(HINSTANCE, HINSTANCE, char*, int)
{
    SetDefaultDllDirectories(LOAD_LIBRARY_SEARCH_SYSTEM32);
    ForgoFFmpegLibraries();
    return PlayerApp(PlayerApp::Player).Run();
}
