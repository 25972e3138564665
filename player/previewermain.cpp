/*
 * Runs the application as the previewer and returns its exit code.
 */
#include "player/playerapp.h"

int WINAPI WinMain(HINSTANCE, HINSTANCE, char*, int)
{
    return PlayerApp(PlayerApp::Previewer).Run();
}
