/*
 * Windows enters the program here, and the application's result becomes the exit code.
 */
#include "editor/app/editorapp.h"

int WINAPI WinMain(HINSTANCE, HINSTANCE, char*, int)
{
    return EditorApp().Run();
}
