// The editor without its main window: while it lives, dialogs have their look and messages reach the user.
#pragma once

#include "editor/app/editorapp.h"

struct TestEditor : EditorApp
{
    TestEditor() { LoadLook(); }
};
