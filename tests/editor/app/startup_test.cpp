/*
 * Checks that the start-up window is visible before LoadModules fills the libraries, and that
 * LoadModules reports data files it can't find in a message.
 */
#include "editor/app/startup.h"

#include <gtest/gtest.h>

#include "editor/effects/libraries.h"
#include "media/engine/libraries.h"
#include "tests/editor/testeditor.h"
#include "tests/support/picture.h"

TEST(Startup, ShowsItsWindowWhileItLoadsTheLibraries)
{
    const TestEditor editor;
    DrawingLibraries libraries;
    Startup startup;
    const HWND window = FindWindowW(nullptr, L"Pendrolix Vestrel Pro");
    ASSERT_TRUE(IsWindowVisible(window));
    TakePicture(window, "editor-start-up");
    startup.LoadModules(libraries);
    EXPECT_FALSE(libraries.calloutShapes.empty() || libraries.transitions.empty());
}

// Otherwise, the next film would show what a callout hides.
TEST(Startup, SaysThatDataFilesAreMissing)
{
    struct : TestEditor
    {
        int DoMessageBox(const CString& text, UINT) override
        {
            told += text;
            return IDOK;
        }
        CString told;
    } editor;
    InitFFmpegLibraries(Places().programFolder);
    DrawingLibraries libraries;
    Startup startup;
    startup.LoadModules(libraries);
    EXPECT_EQ(editor.told, "");
    // The same libraries have just loaded without a message, so the one that follows must come
    // from the folders, which now point to the test's own folder.
    Places().SetFolders(editor.folder.path, editor.folder.path);
    startup.LoadModules(libraries);
    EXPECT_NE(editor.told.find("missing"), CString::npos);
}
