/*
 * Runs the recorder and returns its result as the exit code.
 */
#include "recorder/app/recorderapp.h"

int WINAPI WinMain(HINSTANCE, HINSTANCE, char*, int)
{
    return RecorderApp().Run();
}
