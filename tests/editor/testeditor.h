// The editor's application object without the main window. While it exists, dialogs have the editor's look
// and can show messages.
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

    TestFolder folder; // for the files that the editor writes
};
