#include "media/engine/libraries.h"
#include "player/playerapp.h"

int WINAPI WinMain(HINSTANCE, HINSTANCE, char*, int)
{
    ForgoFFmpegLibraries(); // a self-playing file is started wherever downloads lie
    return PlayerApp(PlayerApp::Player).Run();
}
