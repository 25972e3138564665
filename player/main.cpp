#include <windows.h>

#include "media/engine/libraries.h"
#include "player/playerapp.h"

// A self-playing file is often started in the downloads folder, so it must not load libraries from there.
int WINAPI WinMain(HINSTANCE, HINSTANCE, char*, int)
{
    SetDefaultDllDirectories(LOAD_LIBRARY_SEARCH_SYSTEM32);
    ForgoFFmpegLibraries();
    return PlayerApp(PlayerApp::Player).Run();
}
