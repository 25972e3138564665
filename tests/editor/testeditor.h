// The editor without its main window: while it lives, dialogs have their look and messages reach the user.
#pragma once

#include "editor/app/editorapp.h"
#include "editor/places.h"
#include "tests/support/folder.h"

struct TestEditor : EditorApp
{
    TestEditor()
    {
        Places().SetFolders(NamedFolder(L"APP_FOLDER"), folder.path);
        LoadLook();
    }

    TestFolder folder; // what the editor writes
};
